#pragma once

#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Both fill the {0} in the text of their label.

// The game's version, which support asks for.
class VersionText : public Engine::Component
{
public:
    void OnWake() override;
    static void Describe(Engine::TypeBuilder<VersionText>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_versionInfo;
};

// The player's id at the back-end. It is hidden until there is one.
class OrvaneIDText : public Engine::Component
{
public:
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<OrvaneIDText>& type);

private:
    void Refresh();

    Engine::Ref<UI::SmartText> m_smartText;
    Engine::Ref<UI::LocaliseSmartText> m_localiseSmartText;
};

} // namespace Game
