#pragma once
#include "pagelib/api/Call.h"

/// The rows of the tables of properties. `PROPERTY(PenSize, Length, &Pen::size)` defines TyxSetPenSize and
/// TyxGetPenSize from a form, which says how the host's value is stored, and a place. What a handle has no place for
/// is not set, and reads as 0.
#define PROPERTY(Name, Form, place) SETTER(TyxSet##Name, Form, place) GETTER(TyxGet##Name, Form, place)

#define SETTER(Function, Form, place)                                                                                  \
    void Function(TyxHandle handle, Form::Value value) { tyx::SetProperty<Form>(handle, place, value); }
#define GETTER(Function, Form, place)                                                                                  \
    Form::Value Function(TyxHandle handle) { return tyx::GetProperty<Form>(handle, place); }

namespace tyx {

// ---- Places: a member of one of these parts

struct ObjectFlags {}; // the whole word
template <class Part> Part* PartOf(TyxBase& target, DocData& document)
{
    if constexpr (std::is_same_v<Part, Pen>) return target.GetPen();
    else if constexpr (std::is_same_v<Part, Fill>) return target.GetFill();
    else {
        DrawingState& state = document.state;
        ExportOptions& options = document.exportOptions;
        const auto parts = std::tie(document,
            document.settings,
            state,
            state.gradient,
            state.paragraph,
            state.picture,
            state.pictureExport,
            state.barcode,
            state.dataMatrix,
            state.pdf417,
            state.aztec,
            state.chart,
            state.bookmark,
            options,
            options.pdf,
            options.html,
            options.odt);
        return &target == &document ? &std::get<Part&>(parts) : nullptr;
    }
}

template <class Field, class Part> Field* FieldOf(TyxBase& target, DocData& document, Field Part::* member)
{
    Part* part = PartOf<Part>(target, document);
    return part ? &(part->*member) : nullptr;
}

inline std::uint32_t* FieldOf(TyxBase& target, DocData&, ObjectFlags) { return &target.GetFlags(); }

template <class Form> void SetProperty(TyxHandle handle, auto place, typename Form::Value value)
{
    On<TyxBase>(handle, [&](TyxBase& target, DocData& document) {
        if (auto* field = FieldOf(target, document, place)) Form::Store(*field, value, document);
    });
}

template <class Form, class Value = typename Form::Value> Value GetProperty(TyxHandle handle, auto place)
{
    return On<TyxBase>(handle, [&](TyxBase& target, DocData& document) {
        const auto* field = FieldOf(target, document, place);
        return field ? Value(Form::Load(*field, document)) : Value();
    });
}

// ---- Forms

namespace form {

/// As it is, in the width of its field; a bool makes it a flag.
template <class T> struct Plain {
    using Value = T;
    template <class Field> static void Store(Field& field, Value value, const DocData&) { field = Field(value); }
    static auto Load(auto field, const DocData&) { return field; }
};
using Number = Plain<std::int32_t>;
using Real = Plain<double>;
using Colour = Plain<TyxColor>;

struct Length : Real {
    static void Store(int& field, double value, const DocData& document) { field = document.ToInternal(value); }
    static double Load(int field, const DocData& document) { return document.ToExternal(field); }
};

struct Hundredths : Real {
    static void Store(int& field, double value, const DocData&) { field = Truncated(value * 100); }
    static double Load(int field, const DocData&) { return field / 100.0; }
};

struct Rotation : Number {
    static void Store(std::int16_t& field, int angle, const DocData&) { field = QuarterTurns(angle); }
};

/// A flag that is a bit of its field. Setting it may clear another that excludes it.
template <unsigned bit, unsigned rival = 0> struct Bit : Number {
    static void Store(auto& field, bool on, const DocData&) { field = on ? (field | bit) & ~rival : field & ~bit; }
    static bool Load(unsigned field, const DocData&) { return field & bit; }
};

template <unsigned bit> struct ClearBit : Number {
    static void Store(auto& field, bool on, const DocData& document) { Bit<bit>::Store(field, !on, document); }
    static bool Load(unsigned field, const DocData&) { return !(field & bit); }
};

struct Bytes {
    using Value = const char*;
    static void Store(std::string& field, Value text, const DocData&) { field = TextOf(text); }
};

}

}
