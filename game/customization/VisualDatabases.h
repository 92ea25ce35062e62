#pragma once

#include "engine/maths/Quaternion.h"
#include "game/customization/AVisualDatabase.h"

namespace Game
{

template<class Definition>
class VisualDatabase : public AVisualDatabase
{
public:
    std::size_t Count() const override { return m_data.size(); }
    const Definition& GetAtIndex(std::size_t index) const override { return m_data.at(index); }
    const Definition& Default() const override { return m_default; }
    const Definition* GetFromID(std::int32_t id) const
    {
        return static_cast<const Definition*>(AVisualDatabase::GetFromID(id));
    }

    static void Describe(Engine::TypeBuilder<VisualDatabase>& type);

    Definition m_default;
    std::vector<Definition> m_data;
};

struct BallVisualDefinition : AVisualDefinition
{
    BallVisualDefinition() : AVisualDefinition(CustomizationType::Balls) {}

    AssetBundles::TextureResourceField m_imageResource;
    AssetBundles::MaterialResourceField m_materialResource;
    AssetBundles::PrefabResourceField m_prefabResource; // In place of a sphere. Its part ball_main/ball_main rolls.
    Engine::Quaternion m_menuLookRotation;

    void Visit(Engine::Archive& archive);
};
class BallVisualDatabase : public VisualDatabase<BallVisualDefinition>
{
};

struct BallTrailVisualDefinition : AVisualDefinition
{
    BallTrailVisualDefinition() : AVisualDefinition(CustomizationType::Trails) {}

    AssetBundles::PrefabResourceField m_prefabResource;

    void Visit(Engine::Archive& archive);
};
class BallTrailVisualDatabase : public VisualDatabase<BallTrailVisualDefinition>
{
};

struct FlagDefinition : AVisualDefinition
{
    FlagDefinition() : AVisualDefinition(CustomizationType::Flags) {}

    AssetBundles::TextureResourceField m_textureResource;
    AssetBundles::MaterialResourceField m_materialResource;

    void Visit(Engine::Archive& archive);
};
class FlagVisualDatabase : public VisualDatabase<FlagDefinition>
{
};

// What plays when the ball sinks.
struct GoalVFXVisualDefinition : AVisualDefinition
{
    GoalVFXVisualDefinition() : AVisualDefinition(CustomizationType::GoalVFX) {}

    AssetBundles::PrefabResourceField m_prefabResource;

    void Visit(Engine::Archive& archive);
};
class GoalVFXVisualDatabase : public VisualDatabase<GoalVFXVisualDefinition>
{
};

// Everybody has all emotes; they are always Common.
struct EmoteDefinition : AVisualDefinition
{
    EmoteDefinition() : AVisualDefinition(CustomizationType::Emotes) {}

    Engine::Ref<Engine::Sprite> m_image; // Shown when there is one, and otherwise
    std::string m_text;                  // the text with this key.
    Engine::Colour m_pallet;

    void Visit(Engine::Archive& archive);
};
class EmoteVisualDatabase : public VisualDatabase<EmoteDefinition>
{
};

} // namespace Game
