#pragma once

#include "game/cloudsave/ICloudSaveScreens.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/LevelUI.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Shows what counts of a saved state, and whether it is the one that the player has marked.
class CloudSaveIdentifierComposite : public Engine::Component
{
public:
    void Show(const RiroCloudSaveIdentifier& identifier) const;
    void Mark(bool isMarked) const { m_mark->SetActive(isMarked); }
    static void Describe(Engine::TypeBuilder<CloudSaveIdentifierComposite>& type);

private:
    Engine::Ref<LevelShieldUI> m_level;
    Engine::Ref<UI::SmartText> m_currency;
    Engine::Ref<UI::SmartText> m_customisation;
    Engine::Ref<UI::SmartText> m_time;
    Engine::Ref<UI::LocaliseSmartText> m_orvaneId;
    Engine::Ref<Engine::GameObject> m_mark;
};

// The player marks one of two states, and goes on with it. There is no other way out. None is marked first: more coins
// may only mean that what was bought for them is in the other one.
class CloudSavePopup : public RIROPopup
{
public:
    // With a CloudConflictData.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnUpdate() override;

    // For buttons.
    void SelectCloud() { Mark(true); }
    void SelectLocal() { Mark(false); }
    void ConfirmSelection();

    static void Describe(Engine::TypeBuilder<CloudSavePopup>& type);

private:
    void Mark(std::optional<bool> isCloud);
    void Close();

    Engine::Ref<CloudSaveIdentifierComposite> m_cloudSaveUI;
    Engine::Ref<CloudSaveIdentifierComposite> m_localSaveUI;
    Engine::Ref<RIROSuperButton> m_keepButton;

    std::optional<CloudConflictData> m_conflictData; // Until the popup closes.
    std::optional<bool> m_isCloudMarked;             // None as long as neither is.
    bool m_hasChosen = false;
};

} // namespace Game
