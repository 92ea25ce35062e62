#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/DeviceResource.h"
#include "engine/graphics/Image.h"
#include "engine/objects/Asset.h"

#include <memory>
#include <utility>

namespace Engine
{

// A picture that surfaces are drawn with.
class Texture : public Asset
{
public:
    static Texture& Create(Image image);
    // One pixel, for surfaces without a picture.
    static Texture& White();

    int Width() const { return m_width; }
    int Height() const { return m_height; }

    // Pictures from files are read at the first need. None for what a camera draws into, and for a missing file.
    const Image* Pixels() const;
    // Reads the file on a worker, so that no frame has to when it is first drawn. Nothing without a device.
    Task<> ReadAhead() const;
    // Of the same size; the area is what will differ.
    Image& ChangePixels(int left, int bottom, int width, int height);
    void SetPixels(Image image);

    bool m_repeats = false;
    bool m_hasMipmaps = false; // Smaller copies for when it is drawn far away.

    static void Describe(TypeBuilder<Texture>& type);

    // For the device: what it holds, and where that is out of date.
    struct Area
    {
        int m_left = 0;
        int m_bottom = 0;
        int m_right = 0;
        int m_top = 0;
    };
    Area TakeChanges() const { return std::exchange(m_changed, {}); }
    mutable std::unique_ptr<DeviceResource> m_onDevice;
    // Once that has its copy. What lies in a file can be read again.
    void ForgetPixels() const;

protected:
    int m_width = 0;
    int m_height = 0;

private:
    Task<> ReadOnWorker() const;

    std::string m_file; // A path among the assets.
    mutable bool m_isRead = false;
    mutable std::optional<Task<>> m_reading;
    mutable Image m_image;
    mutable Area m_changed;
};

// A picture that cameras draw.
class RenderTexture : public Texture
{
public:
    static RenderTexture& Create(int width, int height);
    // Only how far things are.
    static RenderTexture& CreateDepth(int width, int height);

    bool IsDepth() const { return m_isDepth; }

private:
    bool m_isDepth = false;
};

} // namespace Engine
