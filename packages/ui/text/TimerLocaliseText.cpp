#include "packages/ui/text/TimerLocaliseText.h"

#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "packages/localisation/TimeSpanFormatter.h"
#include "packages/ui/timer/TimerManager.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<TimerLocaliseText> s_type;
} // namespace

void TimerLocaliseText::Describe(Engine::TypeBuilder<TimerLocaliseText>& type)
{
    type.Base<LocaliseTextBase>();
    type.Fields<
        &TimerLocaliseText::m_mode, &TimerLocaliseText::m_useShort, &TimerLocaliseText::m_keepZeros,
        &TimerLocaliseText::m_text>();
}

void TimerLocaliseText::SetTimer(std::shared_ptr<const Core::ITimeModel> model)
{
    m_model = std::move(model);
    m_hasCompleted = false;
    TimerManager& timers = *TimerManager::Instance();
    timers.RegisterTimer(*this, [this] { return Refresh(); });
    if (!Refresh())
        timers.UnregisterTimer(*this);
}

void TimerLocaliseText::OnDestroy()
{
    if (TimerManager::Exists())
        TimerManager::Instance()->UnregisterTimer(*this);
}

void TimerLocaliseText::SetValue(std::string text)
{
    m_localisedFormat = std::move(text);
    if (m_model)
        Refresh();
}

bool TimerLocaliseText::Refresh()
{
    SmartText* label = m_text ? m_text.Get() : GetComponent<SmartText>();
    if (!m_localisedFormat || !label)
        return true;
    const std::string time = Localisation::TimeSpanFormatter::ToString(
        m_model->RemainingSeconds(), m_useShort, m_keepZeros,
        Localisation::LocalisationManager::Instance()->CurrentLanguageDetails());
    switch (m_mode)
    {
    case TimerUIMode::Simple:
        label->SetText(time);
        break;
    case TimerUIMode::GlyphPrefix:
        label->SetText(std::string(TIME_GLYPH) + time);
        break;
    case TimerUIMode::Localised:
        label->SetText(Engine::Format(*m_localisedFormat, time));
        break;
    }
    if (!m_model->IsComplete())
        return true;
    if (!std::exchange(m_hasCompleted, true))
        m_onTimerCompleted.Raise();
    return false;
}

} // namespace UI
