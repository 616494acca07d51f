// The module rdi: the objects of a document, by their identifier. One that is missing, or of another kind, answers false
// or nothing.
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"
#include "script/modules/rdi/RdiTypes.h"

namespace {

using Object = CDiagramEntity;
using Label = CReportEntityLabel;
using Picture = CReportEntityPicture;

template <class Entity, auto... path> bool Set(RdiDoc doc, int id, FieldOf<Entity, path...> value)
{
    Entity* object = doc->GetObjectAs<Entity>(id);
    if (object) (*object.*....*path) = value;
    return object;
}

template <class Entity, auto... path> FieldOf<Entity, path...> Get(RdiDoc doc, int id)
{
    if (Entity* object = doc->GetObjectAs<Entity>(id)) return (*object.*....*path);
    return std::is_same_v<FieldOf<Entity, path...>, char> ? ' ' : 0;
}

std::optional<LuaRecord> GetObject(RdiDoc doc, int id)
{
    const Object* object = doc->GetObjectAt(id);
    if (!object) return {};
    const PageRect& place = object->GetRect();
    return LuaRecord{{"type", object->GetTypeName()},
        {"text", object->GetText()},
        {"section", object->section},
        {"page", object->GetPageNumber()},
        {"left", doc->FromPixels(place.left)},
        {"top", doc->FromPixels(place.top)},
        {"right", doc->FromPixels(place.right)},
        {"bottom", doc->FromPixels(place.bottom)},
        {"visible", object->visible},
        {"printable", object->printable},
        {"clickable", object->clickable},
        {"editable", object->editable},
        {"dockable", object->dockable}};
}

}

const LuaModule& RdiObjectsModule()
{
    static const LuaModule module{"rdi",
        {
            {"GetNbObjects", OfDocument(&ReportDocument::GetObjectCount)},
            {"GetObject", GetObject},
            {"SetObjectText", OfDocument(&ReportDocument::SetObjectText)},
            {"GetObjectText", OfDocument(&ReportDocument::GetObjectText)},
            {"ApplyFitAll", OfDocument(&ReportDocument::ApplyFitAll)},

            {"SetObjectVisible", Set<Object, &Object::visible>},
            {"SetObjectPrintable", Set<Object, &Object::printable>},
            {"SetObjectClickable", Set<Object, &Object::clickable>},
            {"SetObjectEditable", Set<Object, &Object::editable>},
            {"SetObjectDockable", Set<Object, &Object::dockable>},

            {"SetObjectFontName", Set<Label, &Label::font, &ReportFont::name>},
            {"SetObjectFontSize", Set<Label, &Label::font, &ReportFont::size>},
            {"SetObjectFitFontSize", Set<Label, &Label::autoFit>},
            {"SetObjectBold", Set<Label, &Label::font, &ReportFont::bold>},
            {"SetObjectItalic", Set<Label, &Label::font, &ReportFont::italic>},
            {"SetObjectRotation", Set<Label, &Label::rotation>},
            {"SetObjectTextColor", Set<Label, &Label::font, &ReportFont::color>},
            {"GetObjectTextColor", Get<Label, &Label::font, &ReportFont::color>},
            {"SetObjectBkgMode", Set<Label, &Label::background, &Backdrop::mode>},
            {"GetObjectBkgMode", Get<Label, &Label::background, &Backdrop::mode>},
            {"SetObjectBkgColor", Set<Label, &Label::background, &Backdrop::color>},
            {"GetObjectBkgColor", Get<Label, &Label::background, &Backdrop::color>},
            {"SetObjectBkgGradientStartColor", Set<Label, &Label::background, &Backdrop::gradientStart>},
            {"GetObjectBkgGradientStartColor", Get<Label, &Label::background, &Backdrop::gradientStart>},
            {"SetObjectBkgGradientEndColor", Set<Label, &Label::background, &Backdrop::gradientEnd>},
            {"GetObjectBkgGradientEndColor", Get<Label, &Label::background, &Backdrop::gradientEnd>},
            {"SetObjectPenSize", OfDocument(&ReportDocument::SetObjectPenSize)},
            {"GetObjectPenSize", Get<Label, &Label::border, &Stroke::width>},
            {"SetObjectPenStyle", Set<Label, &Label::border, &Stroke::style>},
            {"GetObjectPenStyle", Get<Label, &Label::border, &Stroke::style>},
            {"SetObjectPenColor", Set<Label, &Label::border, &Stroke::color>},
            {"GetObjectPenColor", Get<Label, &Label::border, &Stroke::color>},

            {"SetObjectPictureAdjust", Set<Picture, &Picture::adjustMode>},
            {"GetObjectPictureAdjust", Get<Picture, &Picture::adjustMode>},
        }};
    return module;
}
