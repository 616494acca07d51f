#pragma once

namespace tyx {

/// What a host reads as a document's last error.
enum class TyxError {
    None = 0,
    Failed = 1,
    Cancelled = 2,
    CannotOpen = 200,
    BadFormat = 201,
    CannotCreate = 202,
    FileInUse = 203,
    ReadFailed = 204,
    WriteFailed = 205,
    PictureNotLoaded = 300,
    PictureNotExported = 350,
    MailNotAvailable = 450,
    MailFailed = 453,
    MailAttachmentMissing = 462,
    Barcode = 548, // plus a BarcodeError
    RtfUnbalanced = 1001,
    RtfFontTable = 1003,
    RtfColorTable = 1004,
};

}
