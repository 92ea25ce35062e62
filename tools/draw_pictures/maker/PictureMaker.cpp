/*
 * Draws SVG files with librsvg and cairo and writes PNG textures with a JSON asset for each.
 * MakePictures groups the drawings by folder, empties the output and then either makes a texture
 * of each drawing or packs a folder's drawings into an atlas with a sprite for each. Fields are
 * read from the content folder first, and the computed ones are set over them. Failures are thrown
 * and end the run, which can leave the output partly made.
 */
#include "tools/draw_pictures/maker/PictureMaker.h"

#include "engine/json/JSON.h"
#include "engine/scenes/AssetSource.h"
#include "tools/draw_pictures/maker/Atlas.h"

#include <cmath>
#include <fstream>
#include <map>

#include <librsvg/rsvg.h>

namespace Tools
{

using Engine::Colour32;
using Engine::Image;
using Engine::JsonDictionary;
using Engine::JsonValue;
namespace fs = std::filesystem;

namespace
{

constexpr std::string_view AtlasName = "Atlas";
constexpr std::string_view TextureFile = "Texture.json";

// ---- Drawing -------------------------------------------------------------------------------------------------------

template<class T, auto Destroy>
struct Destroyer
{
    // The function is part of the type, so a Handle needs no room for it. A unique_ptr doesn't
    // call it for null.
    void operator()(T* value) const { Destroy(value); }
};
template<class T, auto Destroy>
using Handle = std::unique_ptr<T, Destroyer<T, Destroy>>;

// The drawing library weighs colours by their opacity, from the top row down.
Image FromSurface(cairo_surface_t* surface, int width, int height)
{
    Image image(width, height);
    const unsigned char* const data = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
        {
            std::uint32_t pixel;
            // Row 0 of the image is the lowest, so the rows are read in reverse. Cairo may pad its
            // rows, hence the stride in place of four times the width.
            std::memcpy(&pixel, data + std::ptrdiff_t(height - 1 - y) * stride + std::ptrdiff_t(x) * 4, sizeof pixel);
            const std::uint32_t opacity = pixel >> 24;
            // Undoes the weighting, rounded to the nearest: a stored 64 at opacity 128 gives (64 *
            // 255 + 64) / 128 = 128. A clear pixel has no colour to restore and would divide by
            // zero.
            const auto channel = [&](int shift)
            { return std::uint8_t(opacity ? ((pixel >> shift & 0xFF) * 255 + opacity / 2) / opacity : 0); };
            image.Pixel(x, y) = {channel(16), channel(8), channel(0), std::uint8_t(opacity)};
        }
    return image;
}

// Clear pixels take the colour of neighbours that show: mixing them at an edge would darken it else.
void SpreadColours(Image& image)
{
    // Each step carries colours one pixel further, so they reach three pixels into the clear area.
    constexpr int Steps = 3;
    for (int step = 0; step < Steps; ++step)
    {
        // Neighbours are read from this copy. Read from the image itself, a colour just written
        // would run on along the loops within the same step.
        const Image before = image;
        const auto isBare = [&](int x, int y)
        {
            const Colour32& pixel = before.Pixel(x, y);
            // A pixel that got its colour in an earlier step is still clear but no longer bare, so
            // it passes the colour on.
            return pixel.a == 0 && pixel.r == 0 && pixel.g == 0 && pixel.b == 0;
        };
        for (int y = 0; y < image.Height(); ++y)
            for (int x = 0; x < image.Width(); ++x)
            {
                if (!isBare(x, y))
                    continue;
                int count = 0;
                int sum[3]{};
                for (int nextY = std::max(y - 1, 0); nextY <= std::min(y + 1, image.Height() - 1); ++nextY)
                    for (int nextX = std::max(x - 1, 0); nextX <= std::min(x + 1, image.Width() - 1); ++nextX)
                        if (!isBare(nextX, nextY))
                        {
                            const Colour32& next = before.Pixel(nextX, nextY);
                            ++count;
                            sum[0] += next.r;
                            sum[1] += next.g;
                            sum[2] += next.b;
                        }
                // Without a coloured neighbour the pixel stays bare and may have its turn in the
                // next step. The opacity stays 0, so the shape of the drawing doesn't change.
                if (count > 0)
                    image.Pixel(x, y) = {
                        std::uint8_t(sum[0] / count), std::uint8_t(sum[1] / count), std::uint8_t(sum[2] / count), 0};
            }
    }
}

[[noreturn]] void Fail(const fs::path& file, std::string_view reason)
{
    throw std::runtime_error(file.string() + ": " + std::string(reason));
}

Image DrawPicture(const fs::path& file)
{
    GError* error = nullptr;
    const Handle<RsvgHandle, g_object_unref> drawing(rsvg_handle_new_from_file(file.c_str(), &error));
    // The temporary Handle lives until Fail has copied the message, and frees the error as the
    // exception leaves.
    if (!drawing)
        Fail(file, Handle<GError, g_error_free>(error)->message);
    double width = 0;
    double height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height))
        Fail(file, "it needs a width and height in pixels");

    // A part of a pixel takes a whole one: a width of 40.2 gives 41 columns. The drawing keeps its
    // exact size in them, as the area below isn't rounded.
    const int columns = int(std::ceil(width));
    const int rows = int(std::ceil(height));
    const Handle<cairo_surface_t, cairo_surface_destroy> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, columns, rows));
    const Handle<cairo_t, cairo_destroy> canvas(cairo_create(surface.get()));
    const RsvgRectangle area{0, 0, width, height};
    if (!rsvg_handle_render_document(drawing.get(), canvas.get(), &area, &error))
        Fail(file, Handle<GError, g_error_free>(error)->message);
    // Cairo may hold back what was drawn, so the surface is flushed before its bytes are read
    // directly.
    cairo_surface_flush(surface.get());
    Image image = FromSurface(surface.get(), columns, rows);
    SpreadColours(image);
    return image;
}

// ---- Files ---------------------------------------------------------------------------------------------------------

void Write(const fs::path& path, std::string_view bytes)
{
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    // Finds a file that couldn't be opened as well as a disk that is full. Left to the destructor,
    // a failed write would go unnoticed.
    if (!file.flush())
        Fail(path, "it can't be written");
}

// The fields that its author gave it.
JsonDictionary ReadAsset(const fs::path& path)
{
    const std::optional<std::string> text = Engine::FolderSource("").Read(path.string());
    if (!text)
        return JsonDictionary{{"type", "Engine::Sprite"}};
    try
    {
        const JsonValue file = Engine::JSON::Parse(*text);
        const auto* members = file.As<JsonDictionary>();
        const auto* asset = members ? members->Find<JsonDictionary>("asset") : nullptr;
        if (!asset)
            Fail(path, "it is no asset");
        return *asset;
    }
    catch (const Engine::JsonError& error)
    {
        Fail(path, error.what());
    }
}

void WriteAsset(const fs::path& path, JsonDictionary fields)
{
    Write(path, Engine::JSON::Serialise(JsonDictionary{{"asset", std::move(fields)}}));
}

void WriteTexture(const Image& image, const fs::path& name, const fs::path& output, JsonDictionary fields)
{
    // The ending is added, not replaced, so a name with a dot stays whole: "Ball.v2" becomes
    // "Ball.v2.png".
    const std::string file = name.generic_string() + ".png";
    Write(output / file, WritePng(image));
    fields["m_file"] = file;
    fields["m_width"] = image.Width();
    fields["m_height"] = image.Height();
    WriteAsset(output / (name.generic_string() + ".json"), std::move(fields));
}

void MakeAtlas(
    const fs::path& content, const fs::path& folder, const std::vector<fs::path>& drawings, const fs::path& output)
{
    // Drawings, pictures and the atlas's places share one index, so all three must keep the same
    // order.
    std::vector<Image> pictures;
    for (const fs::path& drawing : drawings)
        pictures.push_back(DrawPicture(drawing));
    const Atlas atlas(pictures);

    const fs::path name = folder / AtlasName;
    const fs::path settings = content / (name.generic_string() + ".json");
    JsonDictionary plain{{"type", "Engine::Texture"}};
    // ReadAsset falls back to a sprite if there is no file, which would be the wrong type here.
    WriteTexture(atlas.m_image, name, output, fs::exists(settings) ? ReadAsset(settings) : std::move(plain));
    for (std::size_t i = 0; i < drawings.size(); ++i)
    {
        const fs::path file = folder / drawings[i].filename().replace_extension(".json");
        JsonDictionary sprite = ReadAsset(content / file);
        const Atlas::Place& place = atlas.m_places[i];
        sprite["m_texture"] = name.generic_string();
        // The rectangle leaves out the margin. A folder's only drawing of 40 by 30 gets 2, 2, 40,
        // 30 in a texture of 44 by 34.
        sprite["m_textureRect"] = std::array{place.m_left, place.m_bottom, pictures[i].Width(), pictures[i].Height()};
        WriteAsset(output / file, std::move(sprite));
    }
}

} // namespace

void MakePictures(const fs::path& content, const fs::path& output)
{
    std::map<fs::path, std::vector<fs::path>> folders;
    for (const auto& entry : fs::recursive_directory_iterator(content))
        if (entry.path().extension() == ".svg")
            folders[entry.path().parent_path().lexically_relative(content)].push_back(entry.path());
    // All that is in the output folder goes, also sprites whose drawings no longer exist. It must
    // therefore never be the content folder or one around it.
    fs::remove_all(output);
    fs::create_directories(output);
    for (auto& [folder, drawings] : folders)
    {
        std::ranges::sort(drawings); // The same files give the same atlas.
        // The fields are read again for each drawing, as WriteTexture takes them over and adds the
        // drawing's own file and size.
        if (const fs::path texture = content / folder / TextureFile; fs::exists(texture))
            for (const fs::path& drawing : drawings)
                WriteTexture(DrawPicture(drawing), folder / drawing.stem(), output, ReadAsset(texture));
        else
            MakeAtlas(content, folder, drawings, output);
    }
}

} // namespace Tools
