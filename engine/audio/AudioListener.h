#pragma once

#include "engine/objects/Component.h"

namespace Engine
{

// Sounds with a place are heard from where this component is.
class AudioListener : public Component
{
public:
    void OnLateUpdate() override;
};

} // namespace Engine
