#pragma once
#include "core/LateLibrary.h"
#include <hpdf.h>

/// The functions of libharu, which is loaded for the first PDF.
struct LibHaru : LateLibrary {
    LibHaru() : LateLibrary("libhpdf-" HPDF_VERSION_TEXT ".so") {}
    LATE_FUNCTION(HPDF_, New);
    LATE_FUNCTION(HPDF_, Free);
    LATE_FUNCTION(HPDF_, GetError);
    LATE_FUNCTION(HPDF_, GetErrorDetail);
    LATE_FUNCTION(HPDF_, ResetError);
    LATE_FUNCTION(HPDF_, SetCompressionMode);
    LATE_FUNCTION(HPDF_, SetPageMode);
    LATE_FUNCTION(HPDF_, SaveToStream);
    LATE_FUNCTION(HPDF_, GetStreamSize);
    LATE_FUNCTION(HPDF_, ReadFromStream);
    LATE_FUNCTION(HPDF_, AddPage);
    LATE_FUNCTION(HPDF_, UseUTFEncodings);
    LATE_FUNCTION(HPDF_, LoadTTFontFromFile);
    LATE_FUNCTION(HPDF_, LoadTTFontFromFile2);
    LATE_FUNCTION(HPDF_, GetFont);
    LATE_FUNCTION(HPDF_, LoadJpegImageFromMem);
    LATE_FUNCTION(HPDF_, LoadRawImageFromMem);
    LATE_FUNCTION(HPDF_, Image_AddSMask);
    LATE_FUNCTION(HPDF_, Page_SetWidth);
    LATE_FUNCTION(HPDF_, Page_SetHeight);
    LATE_FUNCTION(HPDF_, Page_Concat);
    LATE_FUNCTION(HPDF_, Page_GSave);
    LATE_FUNCTION(HPDF_, Page_GRestore);
    LATE_FUNCTION(HPDF_, Page_SetRGBFill);
    LATE_FUNCTION(HPDF_, Page_SetRGBStroke);
    LATE_FUNCTION(HPDF_, Page_SetLineWidth);
    LATE_FUNCTION(HPDF_, Page_SetDash);
    LATE_FUNCTION(HPDF_, Page_MoveTo);
    LATE_FUNCTION(HPDF_, Page_LineTo);
    LATE_FUNCTION(HPDF_, Page_CurveTo);
    LATE_FUNCTION(HPDF_, Page_ClosePath);
    LATE_FUNCTION(HPDF_, Page_Rectangle);
    LATE_FUNCTION(HPDF_, Page_Fill);
    LATE_FUNCTION(HPDF_, Page_Eofill);
    LATE_FUNCTION(HPDF_, Page_Stroke);
    LATE_FUNCTION(HPDF_, Page_Clip);
    LATE_FUNCTION(HPDF_, Page_EndPath);
    LATE_FUNCTION(HPDF_, Page_BeginText);
    LATE_FUNCTION(HPDF_, Page_EndText);
    LATE_FUNCTION(HPDF_, Page_SetFontAndSize);
    LATE_FUNCTION(HPDF_, Page_SetTextMatrix);
    LATE_FUNCTION(HPDF_, Page_ShowText);
    LATE_FUNCTION(HPDF_, Page_ExecuteXObject);
};
