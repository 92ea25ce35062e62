#pragma once

#include "engine/graphics/Image.h"

#include <string>

#include <gtest/gtest.h>

namespace Tests
{

// Whether a picture looks as it did when somebody last found it good: like the PNG file, by its path in the repository.
// Edges may differ a little, as machines draw them in their own ways. A picture that differs is left in the build's
// folder "differing", and says what to do with it.
testing::AssertionResult LooksLike(const Engine::Image& picture, const std::string& file);

} // namespace Tests
