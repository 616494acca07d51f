// Writing and reading documents, and the host's streams.
#include "pagelib/api/Call.h"
#include "pagelib/export/DocFormats.h"

using namespace tyx;

int32_t TyxWriteDoc(TyxHandle doc, const char* fileName) { return TyxWriteDocPageRange(doc, fileName, 1, 0); }
int32_t TyxWriteDocStream(TyxHandle doc, TyxStream stream) { return TyxWriteDocStreamPageRange(doc, stream, 1, 0); }
int32_t TyxReadDoc(TyxHandle doc, const char* fileName) { return TyxReadDocPageRange(doc, fileName, 1, 0); }
int32_t TyxReadDocStream(TyxHandle doc, TyxStream stream) { return TyxReadDocStreamPageRange(doc, stream, 1, 0); }

int32_t TyxWriteDocPageRange(TyxHandle doc, const char* fileName, int32_t from, int32_t to)
{
    return Attempt(doc,
        [&](DocData& document) { return WriteDocByExtension(document, std::string(TextOf(fileName)), {from, to}); });
}

int32_t TyxWriteDocStreamPageRange(TyxHandle doc, TyxStream stream, int32_t from, int32_t to)
{
    return Attempt(doc, [&](DocData& document) {
        HostStream* target = FindStream(stream);
        return target ? WriteDocByExtension(document, *target, {from, to}) : TyxError::CannotCreate;
    });
}

int32_t TyxReadDocPageRange(TyxHandle doc, const char* fileName, int32_t from, int32_t to)
{
    return Attempt(doc,
        [&](DocData& document) { return ReadDocByExtension(document, std::string(TextOf(fileName)), {from, to}); });
}

int32_t TyxReadDocStreamPageRange(TyxHandle doc, TyxStream stream, int32_t from, int32_t to)
{
    return Attempt(doc, [&](DocData& document) {
        const HostStream* source = FindStream(stream);
        if (!source || !source->IsGood()) return TyxError::CannotOpen;
        RfwStaticMemoryStream bytes(source->GetBuffer()); // which no bad offset can make grow
        return ReadDocByExtension(document, bytes, {from, to});
    });
}

// ---- Streams

/// For the host a stream's state is that of its last operation.
static RfwStream* BeginOperation(TyxStream handle)
{
    RfwStream* stream = FindStream(handle);
    if (stream) stream->SetGood(true);
    return stream;
}

static int32_t Ask(TyxStream handle, auto question)
{
    const RfwStream* stream = FindStream(handle);
    return stream ? int32_t(std::invoke(question, *stream)) : 0;
}

TyxStream TyxCreateMemoryStream(TyxHandle doc, int32_t)
{
    return OnDocument(doc, [](DocData& document) {
        document.lastError = TyxError::None;
        return Keep(std::make_shared<HostStream>(), nullptr);
    });
}

int32_t TyxStreamRead(TyxStream stream, void* buffer, int32_t size)
{
    RfwStream* source = BeginOperation(stream);
    return source && buffer && size > 0 ? int32_t(source->Read(buffer, size)) : 0;
}

int32_t TyxStreamWrite(TyxStream stream, const void* buffer, int32_t size)
{
    RfwStream* target = BeginOperation(stream);
    return target && buffer && size > 0 ? int32_t(target->Write(buffer, size)) : 0;
}

void TyxStreamSeek(TyxStream stream, int32_t position)
{
    if (RfwStream* found = BeginOperation(stream)) found->SeekSet(position);
}

void TyxStreamSeekEnd(TyxStream stream, int32_t offset)
{
    if (RfwStream* found = BeginOperation(stream)) found->SeekEnd(offset);
}

void TyxStreamSeekRel(TyxStream stream, int32_t offset)
{
    if (RfwStream* found = BeginOperation(stream)) found->SeekCur(offset);
}

int32_t TyxGetStreamSize(TyxStream stream) { return Ask(stream, &RfwStream::GetSize); }
int32_t TyxGetStreamPosition(TyxStream stream) { return Ask(stream, &RfwStream::Tell); }
int32_t TyxGetStreamState(TyxStream stream) { return Ask(stream, &RfwStream::IsGood); }
int32_t TyxStreamIsEof(TyxStream stream) { return !TyxGetStreamState(stream); } // also of a dead one, so that loops end
