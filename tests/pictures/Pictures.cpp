#include "tests/pictures/Pictures.h"

#include "engine/scenes/AssetSource.h"

#include <filesystem>
#include <fstream>

// Drivers leave some memory behind when they are unloaded. Test programs that draw nothing look for leaks of ours.
extern "C" int __lsan_is_turned_off()
{
    return 1;
}

namespace Tests
{

namespace
{

using Engine::Image;

// Pictures are compared in squares of this many pixels a side: a moved edge changes one little, a missing letter much.
constexpr int Square = 16;
constexpr float Tolerance = 8; // In a square, on average, of 255.

float Difference(Engine::Colour32 a, Engine::Colour32 b)
{
    return float(std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b)) / 3;
}

// The squares that differ, white on black.
Image Compare(const Image& picture, const Image& expected, int& count)
{
    Image differing(picture.Width(), picture.Height());
    for (int top = 0; top < picture.Height(); top += Square)
        for (int left = 0; left < picture.Width(); left += Square)
        {
            const int right = std::min(left + Square, picture.Width());
            const int bottom = std::min(top + Square, picture.Height());
            const auto forEach = [&](const auto& visit)
            {
                for (int y = top; y < bottom; ++y)
                    for (int x = left; x < right; ++x)
                        visit(x, y);
            };
            float sum = 0;
            forEach([&](int x, int y) { sum += Difference(picture.Pixel(x, y), expected.Pixel(x, y)); });
            if (sum <= Tolerance * float((right - left) * (bottom - top)))
                continue;
            ++count;
            forEach([&](int x, int y) { differing.Pixel(x, y) = {}; });
        }
    return differing;
}

void Write(const std::filesystem::path& file, const Image& image)
{
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << Engine::WritePng(image);
}

} // namespace

testing::AssertionResult LooksLike(const Image& picture, const std::string& file)
{
    const std::filesystem::path left = Engine::BuiltFolder() / "differing" / std::filesystem::path(file).filename();
    const auto png = Engine::FolderSource(".").Read(file);
    const std::optional<Image> expected = png ? Engine::ReadPng(*png) : std::nullopt;
    if (!expected || expected->Width() != picture.Width() || expected->Height() != picture.Height())
    {
        Write(left, picture);
        return testing::AssertionFailure()
               << file << " is missing or of another size. If " << left << " looks right, put it there.";
    }
    int count = 0;
    const Image differing = Compare(picture, *expected, count);
    if (count == 0)
        return testing::AssertionSuccess();
    Write(left, picture);
    const std::filesystem::path places = left.parent_path() / (left.stem().string() + ".places.png");
    Write(places, differing);
    return testing::AssertionFailure() << left << " differs in " << count << " places, see " << places
                                       << ". If it looks right, put it in place of " << file;
}

} // namespace Tests
