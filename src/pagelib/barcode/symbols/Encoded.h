#pragma once
#include <utility>

namespace tyx {

/// Why a symbol cannot be made. Hosts see these numbers, raised by 548.
enum class BarcodeError {
    None = 0,
    Failed = 1,
    NoFormat = 2,
    UnknownFormat = 3,
    BadField = 6,
    EmptyText = 9,
    TextTooLong = 11,
    BadCharacter = 12,
    SizeBelowLeast = 13,
    NoRoom = 15,
    NoSuchSize = 19,
    SizeAboveMost = 20,
    UnknownEccType = 21,
    BadBorder = 22,
};

/// What an encoder answers: a value or an error.
template <class Value> struct Encoded {
    Encoded(Value value) : value(std::move(value)) {}
    Encoded(BarcodeError error) : error(error) {}
    explicit operator bool() const { return error == BarcodeError::None; }

    Value value{};
    BarcodeError error = BarcodeError::None;
};

}
