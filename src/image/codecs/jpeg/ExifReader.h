#pragma once
#include "image/codecs/Bytes.h"
#include <vector>

/// What a camera tells about a photograph. What it does not tell is 0.
struct ExifInfo {
    bool isExif = false;
    QString version, cameraMake, cameraModel, dateTime, comments;
    int height = 0, width = 0, process = 0; // of the frame header, and its marker
    bool isColor = false, flashUsed = false;
    int orientation = 0, whiteBalance = 0, meteringMode = 0, exposureProgram = 0, isoEquivalent = 0;
    int compressionLevel = 0;
    float focalLength = 0, exposureTime = 0, aperture = 0, distance = 0, ccdWidth = 0, exposureBias = 0, brightness = 0;
    float xResolution = 0, yResolution = 0, resolutionUnit = 0; // units are in inches
    float focalPlaneXResolution = 0, focalPlaneYResolution = 0, focalPlaneUnit = 0;
    QByteArray thumbnail;
};

/// Splits a JPEG file into its sections, reads those that describe it, and can put a file together again.
class CExifReader {
public:
    enum Mode { ReadExif = 1, ReadImage = 2 }; // the EXIF section and the first comment; what follows the headers
    enum Marker { StartOfScan = 0xDA, Jfif = 0xE0, Exif = 0xE1, Comment = 0xFE, ImageData = 0x123 };
    struct Section {
        int marker;
        QByteArray data; // without its length
    };

    bool Decode(CByteReader& in, int mode = ReadExif); // adds to the sections; bad EXIF data alone is no failure
    bool Encode(CByteWriter& out);
    void DiscardAllButExif(); // and the comment
    const Section* FindSection(int marker) const;

    const ExifInfo& GetInfo() const { return info; }
    QString GetLastError() const { return lastError; }

private:
    bool Fail(const QString& text);
    bool ReadSection(CByteReader& in, Section& section);
    bool Process(const Section& section, int mode);

    ExifInfo info;
    std::vector<Section> sections;
    QString lastError;
};
