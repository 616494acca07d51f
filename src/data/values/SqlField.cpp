#include "data/values/SqlField.h"

CSqlField::CSqlField(const CSqlData& value, QString name, QString format, QString title, int width)
    : name(std::move(name)),
      title(title.isEmpty() ? this->name : std::move(title)),
      format(std::move(format)),
      width(width),
      value(value)
{}
