#pragma once

#include "game/stage/StageView.h"
#include "packages/models/Model.h"

namespace Game
{

// Shows a model where its object stands in a scene.
class ModelView : public StageView
{
public:
    void OnWake() override { Show("Model", m_model->GetMesh(), MakeMaterial("Stage/Toy")); }

    static void Describe(Engine::TypeBuilder<ModelView>& type);

private:
    Engine::Ref<Models::Model> m_model;
};

} // namespace Game
