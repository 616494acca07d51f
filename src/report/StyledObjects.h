#pragma once
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"

/// New objects with what both ways of writing, the document's own and the Rdi functions, take from the style.

std::unique_ptr<CReportEntityLabel> LabelInStyle(const CArvContext& style); // at the top of its place, without a frame
std::unique_ptr<CReportEntityPicture> PictureInStyle(const CArvContext& style, const QString& file);
