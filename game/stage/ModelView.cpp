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
    type.Fields<&ModelView::m_model, &ModelView::m_material>();
}

} // namespace Game
