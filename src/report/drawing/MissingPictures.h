#pragma once
#include <QStringList>

/// What a preview says of pictures that are gone, as a sponsor's whose stick was taken away: those given, the logo and the
/// banner of all reports. Empty: none is.
QString DescribeMissingPictures(QStringList names = {});
