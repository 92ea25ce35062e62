#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"

namespace Engine
{

namespace
{
const RegisteredType<Sprite> s_sprite;
const RegisteredType<TextureAsset> s_texture;
const RegisteredType<Material> s_material;
} // namespace

} // namespace Engine
