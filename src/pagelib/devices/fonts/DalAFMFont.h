#pragma once
#include "pagelib/devices/fonts/DalBinaryFont.h"
#include "pagelib/devices/fonts/VfmFile.h"
#include <memory>

namespace tyx {

/// A font that is known by its measures alone.
class DalAFMFont : public DalBinaryFont {
public:
    /// The bare names of the catalogue, in any letter case, are built in; any other is a file. Null when it fails.
    static std::shared_ptr<const DalAFMFont> Load(std::string_view fileName);
    explicit DalAFMFont(VfmFile file);

    Kind GetKind() const override { return Kind::MetricsFile; }
    size_t GetMemorySize() const override { return characters.size() * sizeof(VCharacterDetails); }

private:
    Widths MeasureCharacters(uint8_t charset) const override;
    const VCharacterDetails* Find(uint8_t code, uint8_t charset) const;

    std::vector<VCharacterDetails> characters;
};

}
