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

void BallVisualDefinition::Describe(Engine::TypeBuilder<BallVisualDefinition>& type)
{
    type.Base<AVisualDefinition>();
    type.Field<&BallVisualDefinition::m_rarity>("m_rarity");
    type.Field<&BallVisualDefinition::m_imageResource>("m_imageResource");
    type.Field<&BallVisualDefinition::m_materialResource>("m_materialResource");
    type.Field<&BallVisualDefinition::m_prefabResource>("m_prefabResource");
    type.Field<&BallVisualDefinition::m_menuLookRotation>("m_menuLookRotation");
}

void BallTrailVisualDefinition::Describe(Engine::TypeBuilder<BallTrailVisualDefinition>& type)
{
    type.Base<AVisualDefinition>();
    type.Field<&BallTrailVisualDefinition::m_rarity>("m_rarity");
    type.Field<&BallTrailVisualDefinition::m_prefabResource>("m_prefabResource");
}

void FlagDefinition::Describe(Engine::TypeBuilder<FlagDefinition>& type)
{
    type.Base<AVisualDefinition>();
    type.Field<&FlagDefinition::m_rarity>("m_rarity");
    type.Field<&FlagDefinition::m_textureResource>("m_textureResource");
    type.Field<&FlagDefinition::m_materialResource>("m_materialResource");
}

void GoalVFXVisualDefinition::Describe(Engine::TypeBuilder<GoalVFXVisualDefinition>& type)
{
    type.Base<AVisualDefinition>();
    type.Field<&GoalVFXVisualDefinition::m_rarity>("m_rarity");
    type.Field<&GoalVFXVisualDefinition::m_prefabResource>("m_prefabResource");
}

void EmoteDefinition::Describe(Engine::TypeBuilder<EmoteDefinition>& type)
{
    type.Base<AVisualDefinition>();
    type.Field<&EmoteDefinition::m_image>("m_image");
    type.Field<&EmoteDefinition::m_text>("m_text");
    type.Field<&EmoteDefinition::m_pallet>("m_pallet");
}

} // namespace Game
