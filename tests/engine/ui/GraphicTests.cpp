/*
 * Checks the meshes and materials that images, masks and outlines hand over for drawing, and in
 * one test where an image can be hit. A test builds its graphics, lets the application step and
 * reads the result from the first canvas in Drawn; after a further change it steps and fetches the
 * result again. The graphics have their lower left corner at 0, 0, so positions can be read as
 * pixels from there.
 */
#include "engine/graphics/Drawn.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/Shadow.h"
#include "tests/engine/ui/UITest.h"

namespace Engine
{

namespace
{

// Takes the first draw whatever graphic is given, so it suits tests in which that graphic comes
// first. With nothing drawn, at() throws.
const Mesh& MeshOf(const Graphic&)
{
    return *Drawn::Current().m_canvases.at(0)->Draws().at(0).m_mesh;
}

Rect BoundsOf(const Mesh& mesh, std::size_t firstVertex, std::size_t count)
{
    Rect bounds{mesh.m_vertices[firstVertex].m_position.x, mesh.m_vertices[firstVertex].m_position.y, 0, 0};
    for (std::size_t i = firstVertex; i < firstVertex + count; ++i)
    {
        const Vector3& place = mesh.m_vertices[i].m_position;
        // Taken before x and y move, since the far edges are worked out from them.
        const Vector2 max{std::max(bounds.XMax(), place.x), std::max(bounds.YMax(), place.y)};
        bounds.x = std::min(bounds.x, place.x);
        bounds.y = std::min(bounds.y, place.y);
        bounds.width = max.x - bounds.x;
        bounds.height = max.y - bounds.y;
    }
    return bounds;
}

// A texture of 64 pixels a side, with a sprite in it that has clear padding and unequal borders.
Sprite& MakeSprite()
{
    // Padding and borders count from left, bottom, right, top. With its padding the sprite is 2 +
    // 30 + 3 = 35 wide and 1 + 24 + 5 = 30 high.
    Sprite& sprite = Sprite::Create(Texture::Create(Image(64, 64)), {10, 20, 30, 24});
    sprite.m_padding = {2, 1, 3, 5};
    sprite.m_border = {8, 6, 10, 7};
    return sprite;
}

} // namespace

// Every corner of every part shows the place of the texture that belongs there: borders pixel by pixel, the middle
// stretched.
TEST_F(UITest, SlicedImagesKeepTheirBordersAndStretchTheRest)
{
    UIImage& image = AddImage("image", {0, 0, 200, 100});
    image.SetSprite(&MakeSprite());
    image.SetType(UIImage::Type::Sliced);
    m_application.Step();

    const Mesh& mesh = MeshOf(image);
    ASSERT_EQ(mesh.m_vertices.size(), 36U);
    // Gives the texture coordinate for a position along one axis. At x 190 of 200 the right border
    // of 10 begins, so the pixel is 35 - 10 = 25 and the coordinate (10 - 2 + 25) / 64. The
    // tolerance counts a vertex on the border's inner edge as part of the border.
    const auto expected =
        [](float at, float size, float first, float last, float padding, float spriteSize, float origin)
    {
        float pixel = at; // From the sprite's edge, with the padding.
        if (at > size - last - 0.01F)
            pixel = spriteSize - (size - at);
        else if (at > first)
            pixel = first + (at - first) / (size - first - last) * (spriteSize - first - last);
        return (origin - padding + pixel) / 64;
    };
    for (const Vertex& vertex : mesh.m_vertices)
    {
        EXPECT_NEAR(vertex.m_uv.x, expected(vertex.m_position.x, 200, 8, 10, 2, 35, 10), 1e-5F) << vertex.m_position.x;
        EXPECT_NEAR(vertex.m_uv.y, expected(vertex.m_position.y, 100, 6, 7, 1, 30, 20), 1e-5F) << vertex.m_position.y;
    }
    ExpectNear(BoundsOf(mesh, 0, 36), {2, 1, 195, 94});

    // Borders that don't fit share what there is.
    image.GetRectTransform().SetSizeDelta({9, 100});
    // Borders of 8 and 10 in a width of 9 shrink to 4 and 5, so the middle part, vertices 16 to
    // 19, starts at 4 and has no width.
    m_application.Step();
    ExpectNear(BoundsOf(MeshOf(image), 16, 4), {4, 6, 0, 87});

    image.SetFillCentre(false);
    m_application.Step();
    EXPECT_EQ(MeshOf(image).m_vertices.size(), 32U);
}

TEST_F(UITest, SimpleImagesMayKeepTheSpritesShape)
{
    UIImage& image = AddImage("image", {0, 0, 70, 100});
    image.SetSprite(&MakeSprite());
    m_application.Step();
    // Scaled by 70 / 35 = 2 across and by 100 / 30 upwards, so the clear 2 on the left become 4
    // and the 24 pixels of height 80.
    ExpectNear(BoundsOf(MeshOf(image), 0, 4), {4, 100 / 30.0F, 60, 80});

    // 70 wide is twice the sprite; what is left of the height lies above, as the pivot is at the lower edge.
    image.SetPreserveAspect(true);
    m_application.Step();
    ExpectNear(BoundsOf(MeshOf(image), 0, 4), {4, 2, 60, 48});

    image.SetNativeSize();
    EXPECT_EQ(image.GetRectTransform().Size(), (Vector2{35, 30}));
}

TEST_F(UITest, ClearPlacesOfAnImageMayLetPointersThrough)
{
    Image pixels(10, 10, {255, 255, 255, 0});
    for (int y = 0; y < 10; ++y)
        for (int x = 5; x < 10; ++x)
            pixels.Pixel(x, y).a = 255;
    UIImage& image = AddImage("image", {0, 0, 100, 100});
    image.SetSprite(&Sprite::Create(Texture::Create(pixels)));
    m_application.Step();
    // Pixel columns 0 to 4 are clear, 5 to 9 opaque; x 20 falls on column 2 and x 80 on column 8.
    // A threshold above 1 lets pointers through opaque places too.
    for (const float threshold : {0.0F, 0.5F, 1.5F})
    {
        image.m_alphaHitTestMinimumThreshold = threshold;
        EXPECT_EQ(EventSystem::Raycast({20, 50}).m_object != nullptr, threshold == 0);
        EXPECT_EQ(EventSystem::Raycast({80, 50}).m_object != nullptr, threshold <= 1);
    }
}

TEST_F(UITest, MasksWriteABitForTheirDepthAndClearItAgain)
{
    UIImage& outer = AddImage("outer", {0, 0, 100, 100});
    outer.GetGameObject().AddComponent<Mask>();
    UIImage& inner = AddImage("inner", {0, 0, 100, 100}, &outer.GetTransform());
    auto& innerMask = inner.GetGameObject().AddComponent<Mask>();
    innerMask.SetShowMaskGraphic(false);
    AddImage("picture", {0, 0, 100, 100}, &inner.GetTransform());
    AddImage("after", {0, 0, 100, 100});
    m_application.Step();

    struct State
    {
        int m_stencil, m_operation, m_comparison, m_readMask, m_writeMask, m_colourMask;
        bool operator==(const State&) const = default;
    };
    const auto states = []
    {
        std::vector<State> result;
        for (const CanvasDraw& draw : Drawn::Current().m_canvases.at(0)->Draws())
        {
            const auto get = [&](const char* name) { return int(draw.m_material->GetFloat(name)); };
            result.push_back(
                {get("_Stencil"), get("_StencilOp"), get("_StencilComp"), get("_StencilReadMask"),
                 get("_StencilWriteMask"), get("_ColorMask")});
        }
        return result;
    };
    constexpr int Keep = 0, Zero = 1, Replace = 2, Equal = 3, Always = 8;
    const State plain{0, Keep, Always, 255, 255, 15};
    // In order: the outer mask writes bit 1; the inner one, unseen, writes 3 where bit 1 is set;
    // the picture needs both bits and writes none; the inner mask puts 1 back, the outer one 0,
    // and what comes after is drawn without a test.
    EXPECT_EQ(
        states(), (std::vector<State>{
                      {1, Replace, Always, 255, 255, 15},
                      {3, Replace, Equal, 1, 3, 0},
                      {3, Keep, Equal, 3, 0, 15},
                      {1, Replace, Equal, 1, 3, 0},
                      {1, Zero, Always, 255, 255, 0},
                      plain}));

    // The inner image is now an ordinary picture in the outer mask and needs no clearing draw.
    // That leaves five draws, and the third, the picture, is tested against bit 1 alone.
    innerMask.SetEnabled(false);
    m_application.Step();
    EXPECT_EQ(states().size(), 5U);
    EXPECT_EQ(states()[2], (State{1, Keep, Equal, 1, 0, 15}));
}

TEST_F(UITest, OutlinesLieBehindTheGraphicInAllDirections)
{
    UIImage& image = AddImage("image", {0, 0, 100, 100});
    image.SetColour({1, 1, 1, 0.5F});
    auto& outline = image.GetGameObject().AddComponent<Outline>();
    outline.SetEffectDistance({3, 2});
    outline.SetEffectColour({1, 0, 0, 1});
    m_application.Step();

    const Mesh& mesh = MeshOf(image);
    const Mesh::Indices& indices = mesh.m_subMeshes[0];
    // Nine quads of six indices: eight copies around and the graphic itself. The copies come
    // first, so they lie beneath. Their alpha is the effect's times the graphic's 0.5, which gives
    // 128.
    ASSERT_EQ(indices.size(), 54U);
    EXPECT_EQ(mesh.m_vertices[indices.front()].m_colour, (Colour32{255, 0, 0, 128}));
    EXPECT_EQ(mesh.m_vertices[indices.back()].m_colour, (Colour32{255, 255, 255, 128}));
    ExpectNear(BoundsOf(mesh, 0, mesh.m_vertices.size()), {-3, -2, 106, 104});
}

} // namespace Engine
