#pragma once

#include "engine/ui/controls/ScrollRect.h"
#include "game/interface/RIROPopup.h"
#include "packages/ui/text/LocaliseText.h"

#include <span>

namespace Game
{

// Who and what the game owes its being to, out of the CreditsData. There a line that begins with "#" is the key of a
// title, and an empty one stays empty.
class CreditsPopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    static void Describe(Engine::TypeBuilder<CreditsPopup>& type);

private:
    void Refresh();
    // A title alone adds nothing.
    void Populate(std::span<const std::string> lines);
    void AddText(std::string text);
    template<class T>
    T& Add(const T& templateOfLine);

    Engine::Ref<UI::LocaliseSmartText> m_titleTemplate;
    Engine::Ref<UI::SmartText> m_nameTemplate;
    Engine::Ref<UI::SmartText> m_noticeTemplate;
    Engine::Ref<Engine::GameObject> m_logo; // Between the names and the notices.
    std::vector<std::string> m_notices;     // That licences want to be shown, word for word.
    Engine::Ref<Engine::Transform> m_container;
    Engine::Ref<Engine::ScrollRect> m_scroll;
};

} // namespace Game
