#include "game/customization/VisualDatabases.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<BallVisualDatabase> s_balls;
const Engine::RegisteredType<BallTrailVisualDatabase> s_trails;
const Engine::RegisteredType<FlagVisualDatabase> s_flags;
const Engine::RegisteredType<GoalVFXVisualDatabase> s_goalVFX;
const Engine::RegisteredType<EmoteVisualDatabase> s_emotes;
} // namespace

template<class Definition>
void VisualDatabase<Definition>::Describe(Engine::TypeBuilder<VisualDatabase>& type)
{
    type.template Base<AVisualDatabase>();
    type.template Field<&VisualDatabase::m_default>("m_default");
    type.template Field<&VisualDatabase::m_data>("m_data");
}

template class VisualDatabase<BallVisualDefinition>;
template class VisualDatabase<BallTrailVisualDefinition>;
template class VisualDatabase<FlagDefinition>;
template class VisualDatabase<GoalVFXVisualDefinition>;
template class VisualDatabase<EmoteDefinition>;

void BallVisualDefinition::Visit(Engine::Archive& archive)
{
    AVisualDefinition::Visit(archive);
    archive.Field("m_rarity", m_rarity);
    archive.Field("m_imageResource", m_imageResource);
    archive.Field("m_materialResource", m_materialResource);
    archive.Field("m_prefabResource", m_prefabResource);
    archive.Field("m_menuLookRotation", m_menuLookRotation);
}

void BallTrailVisualDefinition::Visit(Engine::Archive& archive)
{
    AVisualDefinition::Visit(archive);
    archive.Field("m_rarity", m_rarity);
    archive.Field("m_prefabResource", m_prefabResource);
}

void FlagDefinition::Visit(Engine::Archive& archive)
{
    AVisualDefinition::Visit(archive);
    archive.Field("m_rarity", m_rarity);
    archive.Field("m_textureResource", m_textureResource);
    archive.Field("m_materialResource", m_materialResource);
}

void GoalVFXVisualDefinition::Visit(Engine::Archive& archive)
{
    AVisualDefinition::Visit(archive);
    archive.Field("m_rarity", m_rarity);
    archive.Field("m_prefabResource", m_prefabResource);
}

void EmoteDefinition::Visit(Engine::Archive& archive)
{
    AVisualDefinition::Visit(archive);
    archive.Field("m_image", m_image);
    archive.Field("m_text", m_text);
    archive.Field("m_pallet", m_pallet);
}

} // namespace Game
