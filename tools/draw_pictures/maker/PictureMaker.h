#pragma once

#include <filesystem>

namespace Tools
{

// Draws the SVG files of a folder and those below it. Each becomes a sprite of its path and name without the ending, as
// many pixels large as the file says, and those of one folder share a texture. A sprite's other fields come from the
// file beside the drawing, if there is one:
//
//     Resources/Pictures/Buttons/Round.svg
//     Resources/Pictures/Buttons/Round.json    {"asset": {"type": "Engine::Sprite", "m_border": [40, 40, 40, 40]}}
//
// Those of the texture come from Atlas.json in the same way.
//
// In a folder with a file Texture.json each drawing becomes a texture with that file's fields instead, for surfaces:
//
//     Bundles/customisation/BallImages/Texture.json    {"asset": {"type": "Engine::Texture", "m_repeats": true}}
//
// The output folder is made anew.
void MakePictures(const std::filesystem::path& content, const std::filesystem::path& output);

} // namespace Tools
