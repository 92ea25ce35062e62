#pragma once

#include "engine/objects/Asset.h"

namespace Engine
{

// Pictures that data refers to. As long as nothing is drawn, an application only tells one from another.
class Sprite : public Asset
{
};

class TextureAsset : public Asset
{
};

} // namespace Engine
