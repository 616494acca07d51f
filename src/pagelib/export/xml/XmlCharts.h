#pragma once
#include "pagelib/core/objects/VChart.h"
#include "pagelib/export/xml/XmlFields.h"

/// What follows a chart's frame block: its type, its data and its properties.
namespace tyx {

void WriteXmlChart(const XmlFieldWriter& out, const VChart& chart);
void ReadXmlChart(const XmlFieldReader& in, VChart& chart);

}
