#pragma once

class CByteReader;
class CRasterImage;

/// Kinds that `image` does not know, or not whole, and that take few lines to read. False for a damaged picture: a run that leaves
/// its row is one, and so is a row that is not filled.
namespace tyx {

bool ReadCut(CByteReader& in, CRasterImage& image);
bool ReadFaxG3(CByteReader& in, CRasterImage& image); // a page of 1728 pixels in a row, without a header
bool ReadIcon(CByteReader& in, CRasterImage& image);  // the entry that the frame names, of any size, or a PNG
bool ReadIff(CByteReader& in, CRasterImage& image);   // what fits a palette, or 24 planes
bool ReadMng(CByteReader& in, CRasterImage& image);   // the first picture of a film, or a JNG
bool ReadPsd(CByteReader& in, CRasterImage& image);   // the picture that all layers make together
bool ReadXpm(CByteReader& in, CRasterImage& image);

}
