#include "engine/graphics/Drawn.h"
#include "packages/ui/masks/InverseStencilMask.h"
#include "packages/ui/masks/SoftMask.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;

namespace
{

class MaskTest : public Engine::UITest
{
protected:
    Engine::UIImage& AddMaskable(Engine::Transform* parent)
    {
        auto& image = AddImage("image", {0, 0, 100, 100}, parent);
        image.GetGameObject().AddComponent<SoftMaskable>();
        return image;
    }

    static const std::vector<Engine::CanvasDraw>& Draws() { return Engine::Drawn::Current().m_canvases.at(0)->Draws(); }
};

} // namespace

TEST_F(MaskTest, GraphicsOfOneMaterialShareItsReplacement)
{
    auto& outer = AddRect("outer", {0, 0, 100, 100}).GetGameObject().AddComponent<SoftMask>();
    auto& inner = AddRect("inner", {0, 0, 50, 50}, &outer.GetTransform()).GetGameObject().AddComponent<SoftMask>();
    AddMaskable(&inner.GetTransform());
    AddMaskable(&inner.GetTransform());
    AddMaskable(&outer.GetTransform());
    m_application.Step();
    EXPECT_EQ(Draws()[0].m_material, Draws()[1].m_material);
    EXPECT_NE(Draws()[0].m_material, Draws()[2].m_material);
    EXPECT_EQ(Draws()[0].m_material->GetFloat("_SoftMask_Count"), 2);
    EXPECT_EQ(Draws()[2].m_material->GetFloat("_SoftMask_Count"), 1);

    // Only what has changed is written again.
    const unsigned version = Draws()[0].m_material->Version();
    m_application.Step();
    EXPECT_EQ(Draws()[0].m_material->Version(), version);
    outer.GetRectTransform().SetSizeDelta({120, 100});
    m_application.Step();
    EXPECT_GT(Draws()[0].m_material->Version(), version);

    inner.SetEnabled(false);
    m_application.Step();
    EXPECT_EQ(Draws()[0].m_material, Draws()[2].m_material);
    outer.SetEnabled(false);
    m_application.Step();
    EXPECT_EQ(Draws()[0].m_material.Get(), &Engine::Graphic::DefaultMaterial());
}
