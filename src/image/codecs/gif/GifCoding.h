#pragma once
#include "image/codecs/Bytes.h"
#include <functional>
#include <span>

/// How the indexes of a GIF frame are compressed. All three give codes that any reader takes for LZW.
enum class GifCompression { Lzw, Plain, RunLength };

QByteArray ReadGifBlocks(CByteReader& in); // a chain of blocks, joined; of a cut file, what there is
void SkipGifBlocks(CByteReader& in);
void WriteGifBlocks(QByteArrayView bytes, int blockSize, CByteWriter& out);

/// From the code size to the end of its blocks. Hands out rows of that width, the last of which may be shorter, until
/// the answer is false or the codes end.
void ReadGifPixels(CByteReader& in, int width, const std::function<bool(std::span<const uchar>)>& takeRow);
void WriteGifPixels(std::span<const uchar> indexes, int bits, GifCompression compression, CByteWriter& out);
