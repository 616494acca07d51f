#pragma once
#include "metafile/Canvas.h"
#include "metafile/Fields.h"

/// The two formats, each from its header on. Records that are not known are skipped. False when the chain of records
/// is broken or the canvas gave up.
namespace metafile {

bool PlayWmf(CFields file, CCanvas& canvas);
bool PlayEmf(CFields file, CCanvas& canvas);

QByteArray EmbeddedEmf(CFields wmf); // the original that a converted WMF carries in its first comments, if it does

}
