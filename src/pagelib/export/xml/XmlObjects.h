#pragma once
#include "pagelib/export/xml/XmlFields.h"

/// The element of each kind of object.
namespace tyx {

/// Into the group of its kind, which the page's first such object begins. A kind without an element is left out.
void WriteXmlObject(const XmlFieldWriter& page, const TyxObject& object);

std::unique_ptr<TyxObject> ReadXmlObject(const XmlFieldReader& in); // null for what is no object

}
