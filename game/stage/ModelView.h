#pragma once

#include "game/stage/StageView.h"
#include "packages/models/Model.h"

namespace Game
{

// Shows a model where its object stands in a scene.
class ModelView : public StageView
{
public:
    void OnWake() override { Show("Model", m_model->GetMesh(), m_material ? *m_material : MakeMaterial("Stage/Toy")); }

    static void Describe(Engine::TypeBuilder<ModelView>& type);

private:
    Engine::Ref<Models::Model> m_model;
    Engine::Ref<Engine::Material> m_material; // None for the model's own colours.
};

} // namespace Game
