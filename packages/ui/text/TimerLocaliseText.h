#pragma once

#include "packages/core/text/TimeModel.h"
#include "packages/ui/text/LocaliseText.h"

#include <memory>

namespace UI
{

// A countdown, written as the player's language has it.
class TimerLocaliseText : public LocaliseTextBase
{
public:
    static constexpr std::string_view TIME_GLYPH = "<img=Timer/>";

    enum class TimerUIMode
    {
        Simple,
        GlyphPrefix, // Behind TIME_GLYPH.
        Localised    // In the place of {0} in the key's text.
    };

    const Core::ITimeModel* Model() const { return m_model.get(); }
    void SetTimer(std::shared_ptr<const Core::ITimeModel> model);
    Engine::Event<> m_onTimerCompleted;

    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<TimerLocaliseText>& type);

protected:
    void SetValue(std::string text) override;

private:
    bool Refresh(); // False once the time is up.

    TimerUIMode m_mode = TimerUIMode::Simple;
    bool m_useShort = false;
    bool m_keepZeros = false;
    Engine::Ref<SmartText> m_text; // The one on its object when none is set.
    std::shared_ptr<const Core::ITimeModel> m_model;
    bool m_hasCompleted = false;
    std::optional<std::string> m_localisedFormat; // Once it has been localised.
};
constexpr auto EnumNames(TimerLocaliseText::TimerUIMode)
{
    using enum TimerLocaliseText::TimerUIMode;
    return Engine::NamesBetween<Simple, Localised>();
}

} // namespace UI
