#include "game/stage/ModelView.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ModelView> s_type;
} // namespace

void ModelView::Describe(Engine::TypeBuilder<ModelView>& type)
{
    type.Base<Engine::Component>();
    type.Field<&ModelView::m_model>("m_model");
    type.Field<&ModelView::m_material>("m_material");
}

} // namespace Game
