#include "engine/graphics/Jpeg.h"

#include <csetjmp>
#include <cstdio>
#include <stdexcept>

#include <jpeglib.h>

namespace Engine
{

namespace
{

// The library leaves a failed call by a jump, over which nothing may lie that has a destructor.
struct Errors : jpeg_error_mgr
{
    Errors() : jpeg_error_mgr()
    {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr jpeg) { std::longjmp(static_cast<Errors*>(jpeg->err)->m_return, 1); };
        output_message = [](j_common_ptr) {};
    }
    std::jmp_buf m_return{};
};

JSAMPROW RowOf(Image& image, unsigned fromTop)
{
    return &image.Pixel(0, image.Height() - 1 - int(fromTop)).r;
}

bool Compress(Image& image, unsigned char*& file, unsigned long& size)
{
    Errors errors;
    jpeg_compress_struct jpeg{};
    jpeg.err = &errors;
    bool isWritten = false;
    if (setjmp(errors.m_return) == 0)
    {
        jpeg_create_compress(&jpeg);
        jpeg_mem_dest(&jpeg, &file, &size);
        jpeg.image_width = JDIMENSION(image.Width());
        jpeg.image_height = JDIMENSION(image.Height());
        jpeg.input_components = 4;
        jpeg.in_color_space = JCS_EXT_RGBA;
        jpeg_set_defaults(&jpeg);
        jpeg_start_compress(&jpeg, TRUE);
        while (jpeg.next_scanline < jpeg.image_height)
        {
            JSAMPROW row = RowOf(image, jpeg.next_scanline);
            jpeg_write_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_compress(&jpeg);
        isWritten = true;
    }
    jpeg_destroy_compress(&jpeg);
    return isWritten;
}

bool Decompress(std::string_view file, Image& image)
{
    Errors errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &errors;
    bool isRead = false;
    if (setjmp(errors.m_return) == 0)
    {
        jpeg_create_decompress(&jpeg);
        jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
        jpeg_read_header(&jpeg, TRUE);
        jpeg.out_color_space = JCS_EXT_RGBA;
        jpeg_start_decompress(&jpeg);
        image = Image(int(jpeg.output_width), int(jpeg.output_height));
        while (jpeg.output_scanline < jpeg.output_height)
        {
            JSAMPROW row = RowOf(image, jpeg.output_scanline);
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
        isRead = true;
    }
    jpeg_destroy_decompress(&jpeg);
    return isRead && errors.num_warnings == 0; // A file that is cut off gives a warning.
}

} // namespace

std::string WriteJpeg(const Image& image)
{
    Image pixels = image;
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const bool isWritten = Compress(pixels, bytes, size);
    const std::unique_ptr<unsigned char, decltype(&std::free)> owner(bytes, std::free);
    if (!isWritten)
        throw std::runtime_error("The picture can't be written");
    return {reinterpret_cast<const char*>(bytes), size};
}

std::optional<Image> ReadJpeg(std::string_view file)
{
    Image image;
    if (!Decompress(file, image))
        return std::nullopt;
    return image;
}

} // namespace Engine
