#include "image/codecs/jpeg2000/Jpeg2000.h"
#include "image/codecs/jpeg2000/CodeStream.h"
#include "image/codecs/jpeg2000/Samples.h"
#include <openjpeg.h>
#include <QBuffer>

namespace {

const int mostComponents = 64, bufferSize = 64 * 1024;

template <class T, auto Free> using Owned = std::unique_ptr<T, std::integral_constant<decltype(Free), Free>>;
using Codec = Owned<opj_codec_t, opj_destroy_codec>; // silent unless it is given handlers
using Stream = Owned<opj_stream_t, opj_stream_destroy>;
using Picture = Owned<opj_image_t, opj_image_destroy>;

OPJ_CODEC_FORMAT FormatOf(ImageType type) { return type == ImageType::Jp2 ? OPJ_CODEC_JP2 : OPJ_CODEC_J2K; }

Stream StreamOver(QBuffer& buffer)
{
    static constexpr auto Of = [](void* data) { return static_cast<QBuffer*>(data); };
    static constexpr auto Seek = [](OPJ_OFF_T to, void* data) -> OPJ_BOOL {
        return to >= 0 && (Of(data)->isWritable() || to <= Of(data)->size()) && Of(data)->seek(to);
    };
    Stream stream(opj_stream_create(bufferSize, buffer.isReadable()));
    if (!stream) return {};
    opj_stream_set_user_data(stream.get(), &buffer, nullptr);
    opj_stream_set_user_data_length(stream.get(), buffer.size());
    opj_stream_set_read_function(stream.get(), [](void* to, OPJ_SIZE_T most, void* data) -> OPJ_SIZE_T {
        return Of(data)->atEnd() ? -1 : Of(data)->read(static_cast<char*>(to), most);
    });
    opj_stream_set_write_function(stream.get(), [](void* from, OPJ_SIZE_T count, void* data) -> OPJ_SIZE_T {
        return Of(data)->write(static_cast<const char*>(from), count);
    });
    opj_stream_set_seek_function(stream.get(), Seek);
    opj_stream_set_skip_function(
        stream.get(), [](OPJ_OFF_T count, void* data) { return Seek(Of(data)->pos() + count, data) ? count : -1; });
    return stream;
}

// ---- Reading

Picture Decompress(QByteArray file, ImageType type)
{
    QBuffer buffer(&file);
    buffer.open(QIODevice::ReadOnly);
    const Stream stream = StreamOver(buffer);
    const Codec codec(opj_create_decompress(FormatOf(type)));
    opj_dparameters_t parameters;
    opj_set_default_decoder_parameters(&parameters);
    if (!stream || !codec || !opj_setup_decoder(codec.get(), &parameters)) return {};

    opj_image_t* header = nullptr;
    const bool hasHeader = opj_read_header(stream.get(), codec.get(), &header);
    Picture picture(header);
    if (!hasHeader || !opj_decode(codec.get(), stream.get(), header) || !opj_end_decompress(codec.get(), stream.get()))
        return {};
    return picture;
}

struct Component : opj_image_comp_t {
    QSize GetSize() const { return QSize(w, h); }
    qint64 GetMaximum() const { return (1LL << prec) - 1; }
    bool IsSound() const { return data && w > 0 && h > 0 && prec >= 1 && prec <= 32; }
    bool IsLike(const Component& other) const { return GetSize() == other.GetSize() && prec == other.prec; }
    qint64 At(qint64 x, qint64 y) const { return data[y * w + x] + (sgnd ? 1LL << (prec - 1) : 0); }

    // At a pixel of a picture that may have more of them.
    int ByteAt(qint64 x, qint64 y, QSize of) const
    {
        if (of == GetSize()) return Scaled(At(x, y), GetMaximum());
        const auto step = [](qint64 all, qint64 own) { return (all + own - 1) / own; };
        return Scaled(At(x / step(of.width(), w), y / step(of.height(), h)), GetMaximum());
    }
};

QRgb FromYcc(int luma, int blue, int red)
{
    const auto channel = [=](double ofBlue, double ofRed) {
        return std::clamp(qRound(luma + ofBlue * (blue - 128) + ofRed * (red - 128)), 0, 255);
    };
    return qRgb(channel(0, 1.402), channel(-0.344136, -0.714136), channel(1.772, 0));
}

bool StoreColors(const std::vector<Component>& components, bool isYcc, ImageType type, CRasterImage& image)
{
    const QSize size = components[0].GetSize();
    const bool hasAlpha = components.size() == 4;
    if (!image.Create(size.width(), size.height(), 24, type) || (hasAlpha && !image.AlphaCreate())) return false;
    for (int row = 0; row < size.height(); ++row) {
        uchar* const line = image.GetLine(row);
        for (int x = 0; x < size.width(); ++x) {
            const auto of = [&](int component) { return components[component].ByteAt(x, row, size); };
            ToBgr(isYcc ? FromYcc(of(0), of(1), of(2)) : qRgb(of(0), of(1), of(2)), line + 3 * x);
            if (hasAlpha) image.AlphaSet(x, size.height() - 1 - row, of(3));
        }
    }
    return true;
}

bool StoreGray(const Component& component, ImageType type, CRasterImage& image)
{
    if (!CreateGray(image, component.GetSize(), component.GetMaximum(), type)) return false;
    for (int row = 0; row < image.GetHeight(); ++row)
        for (int x = 0; x < image.GetWidth(); ++x) SetGray(image, x, row, component.At(x, row), component.GetMaximum());
    return true;
}

// ---- Writing

Picture PictureOf(const CRasterImage& image)
{
    opj_image_cmptparm_t shape{};
    shape.dx = shape.dy = 1, shape.w = image.GetWidth(), shape.h = image.GetHeight(), shape.prec = 8;
    std::vector shapes(ComponentsOf(image), shape);
    Picture picture(
        opj_image_create(shapes.size(), shapes.data(), image.IsIndexed() ? OPJ_CLRSPC_GRAY : OPJ_CLRSPC_SRGB));
    if (!picture) return {};
    picture->x1 = shape.w, picture->y1 = shape.h;
    for (int component = 0; component < ComponentsOf(image); ++component) {
        OPJ_INT32* sample = picture->comps[component].data;
        for (int row = 0; row < image.GetHeight(); ++row)
            for (int x = 0; x < image.GetWidth(); ++x) *sample++ = SampleOf(image, x, row, component);
    }
    return picture;
}

opj_cparameters_t ParametersFor(const CRasterImage& image)
{
    opj_cparameters_t parameters;
    opj_set_default_encoder_parameters(&parameters);
    const int quality = std::max(image.GetJpegQuality(), 1);
    parameters.tcp_numlayers = parameters.cp_disto_alloc = 1;
    parameters.tcp_rates[0] = quality >= 100 ? 0 : 100.0f / quality;
    parameters.tcp_mct = !image.IsIndexed();
    const unsigned shorterSide = std::min(image.GetWidth(), image.GetHeight()); // is halved for each resolution
    parameters.numresolution = std::min<int>(parameters.numresolution, std::bit_width(shorterSide));
    return parameters;
}

}

QSize CJpeg2000::ReadSize(CByteReader& in)
{
    const auto announced = CodeStream::Read(in, type == ImageType::Jp2);
    return announced && announced->channels <= mostComponents ? announced->size : QSize();
}

bool CJpeg2000::Decode(CByteReader& in, CRasterImage& image)
{
    const auto announced = CodeStream::Read(in, type == ImageType::Jp2);
    if (!announced) return Fail(cannotLoad);
    if (announced->channels > mostComponents) return Fail("error: too much components");
    if (announced->samples * sizeof(OPJ_INT32) > CRasterImage::maxBytes)
        return Fail("CRasterImage::Create can't allocate memory");
    if (!announced->IsPlausible(in) || !in.Seek(0)) return Fail(cannotLoad);
    const Picture picture = Decompress(in.Bytes(in.Size()), type);
    if (!picture) return Fail(cannotLoad);

    std::vector<Component> components;
    for (const opj_image_comp_t& component : std::span(picture->comps, picture->numcomps))
        components.push_back({component});
    const int count = components.size();
    if (count == 0 || !std::ranges::all_of(components, &Component::IsSound)) return Fail(cannotLoad);

    const bool isYcc = picture->color_space == OPJ_CLRSPC_SYCC; // whose colours often have fewer samples
    const bool areAlike =
        std::ranges::all_of(components, [&](const Component& one) { return one.IsLike(components[0]); });
    if ((count == 3 || count == 4) && (isYcc || areAlike)) return StoreColors(components, isYcc, type, image);
    if (!StoreGray(components[std::clamp(image.GetFrame(), 0, count - 1)], type, image)) return false;
    image.SetNumFrames(count);
    return true;
}

bool CJpeg2000::Encode(const CRasterImage& image, CByteWriter& out)
{
    const Picture picture = PictureOf(image);
    if (!picture) return Fail("error : can't allocate memory");
    QBuffer buffer(&out.bytes);
    buffer.open(QIODevice::WriteOnly);
    const Stream stream = StreamOver(buffer);
    const Codec codec(opj_create_compress(FormatOf(type)));
    opj_cparameters_t parameters = ParametersFor(image);
    const bool isWritten = stream && codec && opj_setup_encoder(codec.get(), &parameters, picture.get()) &&
                           opj_start_compress(codec.get(), picture.get(), stream.get()) &&
                           opj_encode(codec.get(), stream.get()) && opj_end_compress(codec.get(), stream.get());
    return isWritten || Fail("error: cannot encode image\n");
}
