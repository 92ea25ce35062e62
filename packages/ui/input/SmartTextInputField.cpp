#include "packages/ui/input/SmartTextInputField.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/text/Utf16.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/ScreenPoints.h"
#include "engine/ui/events/EventSystem.h"

namespace UI
{

using Engine::Key;
using Engine::KeyEvent;
using Engine::ScreenKeyboard;

namespace
{

const Engine::RegisteredType<SmartTextInputField> s_type;

constexpr char16_t EndOfTextCharacter = 3; // Some keypads' Return.

// The end of a line under the name that texts have for it.
char16_t ToLineFeed(char32_t character)
{
    return character == '\r' || character == EndOfTextCharacter ? u'\n' : char16_t(character);
}

} // namespace

void SmartTextInputField::Describe(Engine::TypeBuilder<SmartTextInputField>& type)
{
    type.Base<Selectable>();
    type.Field<&SmartTextInputField::m_textComponent>("m_TextComponent");
    type.Field<&SmartTextInputField::m_textViewport>("m_TextViewport");
    type.Field<&SmartTextInputField::m_placeholder>("m_Placeholder");
    type.Field<&SmartTextInputField::m_contentType>("m_ContentType");
    type.Field<&SmartTextInputField::m_inputType>("m_InputType");
    type.Field<&SmartTextInputField::m_keyboardType>("m_KeyboardType");
    type.Field<&SmartTextInputField::m_lineType>("m_LineType");
    type.Field<&SmartTextInputField::m_characterValidation>("m_CharacterValidation");
    type.Field<&SmartTextInputField::m_characterLimit>("m_CharacterLimit");
    type.Field<&SmartTextInputField::m_asteriskChar>("m_AsteriskChar");
    type.Field<&SmartTextInputField::m_caretColour>("m_CaretColor");
    type.Field<&SmartTextInputField::m_customCaretColour>("m_CustomCaretColor");
    type.Field<&SmartTextInputField::m_selectionColour>("m_SelectionColor");
    type.Field<&SmartTextInputField::m_caretBlinkRate>("m_CaretBlinkRate");
    type.Field<&SmartTextInputField::m_caretWidth>("m_CaretWidth");
    type.Field<&SmartTextInputField::m_readOnly>("m_ReadOnly");
    type.Field<&SmartTextInputField::m_shouldActivateOnSelect>("m_ShouldActivateOnSelect");
    type.Field<&SmartTextInputField::m_hideMobileInput>("m_HideMobileInput");
    type.Field<&SmartTextInputField::m_text>("m_Text");
    type.Field<&SmartTextInputField::m_onValueChanged>("m_OnValueChanged");
    type.Field<&SmartTextInputField::m_onEndEdit>("m_OnDidEndEdit");
    type.Field<&SmartTextInputField::m_onSubmit>("m_OnSubmit");
    type.Method<&SmartTextInputField::SetText>("SetText");
    type.Method<&SmartTextInputField::ActivateInputField>("ActivateInputField");
}

class SmartTextInputField::Caret : public Engine::MaskableGraphic
{
public:
    Engine::Ref<SmartTextInputField> m_field;

protected:
    void OnPopulateMesh(Engine::Mesh& mesh) override
    {
        if (m_field)
            m_field->Draw(mesh, *this);
    }
};

// ---- Life ----------------------------------------------------------------------------------------------------------

void SmartTextInputField::OnEnable()
{
    Selectable::OnEnable();
    if (m_contentType != ContentType::Standard) // A scene names it only.
        ApplyContentType();
    m_edited.SetText(Engine::ToUtf16(m_text));
    FollowTextComponent();
}

void SmartTextInputField::OnDisable()
{
    DeactivateInputField();
    m_shouldActivate = false;
    m_textDirtied.Reset();
    Selectable::OnDisable();
}

void SmartTextInputField::OnDestroy()
{
    if (m_caret)
        Engine::Destroy(&m_caret->GetGameObject());
}

void SmartTextInputField::SetTextComponent(SmartText* text)
{
    if (m_textComponent.Get() == text)
        return;
    m_textComponent = text;
    if (IsActiveAndEnabled())
        FollowTextComponent();
}

void SmartTextInputField::FollowTextComponent()
{
    m_textDirtied.Reset();
    if (!m_textComponent)
        return;
    m_textComponent->SetCacheForInputField(true);
    EnforceTextHOverflow();
    m_textDirtied = {m_textComponent->m_verticesDirtied, [this] { UpdateLabel(); }};

    Engine::Transform* parent = m_textComponent->GetTransform().Parent();
    if (!m_caret)
    {
        auto& caret = Engine::RectTransform::Create("Caret", parent).GetGameObject().AddComponent<Caret>();
        caret.m_field = this;
        caret.m_raycastTarget = false;
        m_caret = &caret;
    }
    m_caret->GetTransform().SetParent(parent);
    m_caret->GetTransform().SetSiblingIndex(0);
    UpdateLabel();
}

void SmartTextInputField::DoStateTransition(SelectionState state, bool instant)
{
    if (state == SelectionState::Pressed)
        m_hasDoneFocusTransition = true;
    else if (m_hasDoneFocusTransition)
        state = SelectionState::Selected;
    Selectable::DoStateTransition(state, instant);
}

// ---- Settings ------------------------------------------------------------------------------------------------------

void SmartTextInputField::SetContentType(ContentType type)
{
    if (std::exchange(m_contentType, type) == type)
        return;
    ApplyContentType();
    EnforceTextHOverflow();
    UpdateLabel();
}

void SmartTextInputField::ApplyContentType()
{
    const auto set = [this](InputType input, KeyboardType keyboard, CharacterValidation validation, bool isSingleLine)
    {
        m_inputType = input;
        m_keyboardType = keyboard;
        m_characterValidation = validation;
        if (isSingleLine)
            m_lineType = LineType::SingleLine;
    };
    using Validation = CharacterValidation;
    switch (m_contentType)
    {
    case ContentType::Standard:
        set(InputType::Standard, KeyboardType::Default, Validation::None, false);
        break;
    case ContentType::Autocorrected:
        set(InputType::AutoCorrect, KeyboardType::Default, Validation::None, false);
        break;
    case ContentType::IntegerNumber:
        set(InputType::Standard, KeyboardType::NumberPad, Validation::Integer, true);
        break;
    case ContentType::DecimalNumber:
        set(InputType::Standard, KeyboardType::NumbersAndPunctuation, Validation::Decimal, true);
        break;
    case ContentType::Alphanumeric:
        set(InputType::Standard, KeyboardType::ASCIICapable, Validation::Alphanumeric, true);
        break;
    case ContentType::Name:
        set(InputType::Standard, KeyboardType::NamePhonePad, Validation::Name, true);
        break;
    case ContentType::EmailAddress:
        set(InputType::Standard, KeyboardType::EmailAddress, Validation::EmailAddress, true);
        break;
    case ContentType::Password:
        set(InputType::Password, KeyboardType::Default, Validation::None, true);
        break;
    case ContentType::Pin:
        set(InputType::Password, KeyboardType::NumberPad, Validation::Integer, true);
        break;
    case ContentType::Custom:
        break;
    }
}

void SmartTextInputField::SetLineType(LineType type)
{
    if (std::exchange(m_lineType, type) == type)
        return;
    if (m_contentType != ContentType::Standard && m_contentType != ContentType::Autocorrected)
        m_contentType = ContentType::Custom;
    EnforceTextHOverflow();
}

void SmartTextInputField::SetInputType(InputType type)
{
    if (std::exchange(m_inputType, type) == type)
        return;
    m_contentType = ContentType::Custom;
    UpdateLabel();
}

void SmartTextInputField::SetKeyboardType(KeyboardType type)
{
    if (std::exchange(m_keyboardType, type) != type)
        m_contentType = ContentType::Custom;
}

void SmartTextInputField::SetCharacterValidation(CharacterValidation validation)
{
    if (std::exchange(m_characterValidation, validation) != validation)
        m_contentType = ContentType::Custom;
}

void SmartTextInputField::SetCharacterLimit(int limit)
{
    m_characterLimit = std::max(limit, 0);
    if (m_keyboard)
        m_keyboard->SetCharacterLimit(m_characterLimit);
}

void SmartTextInputField::EnforceTextHOverflow()
{
    if (!m_textComponent)
        return;
    m_textComponent->SetFontData(
        &FontData::m_horizontalOverflow, IsMultiLine() ? HorizontalWrapMode::Wrap : HorizontalWrapMode::Overflow);
    m_textComponent->SetFontData(&FontData::m_verticalOverflow, VerticalWrapMode::Overflow);
}

// ---- The text ------------------------------------------------------------------------------------------------------

void SmartTextInputField::SetText(std::string_view text)
{
    if (text == m_text)
        return;
    SetTextWithoutNotify(text);
    m_onValueChanged.Raise(m_text);
}

void SmartTextInputField::SetTextWithoutNotify(std::string_view text)
{
    if (text == m_text)
        return;
    std::u16string units = Engine::ToUtf16(text);
    std::erase_if(units, [this](char16_t c) { return c == 0 || (!IsMultiLine() && (c == '\n' || c == '\t')); });
    if (m_onValidateInput || m_characterValidation != CharacterValidation::None)
    {
        const std::size_t limit = m_characterLimit > 0 ? std::size_t(m_characterLimit) : units.size();
        std::u16string valid;
        for (const char16_t unit : std::u16string_view(units).substr(0, limit))
            if (const char16_t result = ValidateInput(valid, valid.size(), unit))
                valid += result;
        StoreText(std::move(valid));
        m_edited.MoveTo(m_edited.Length(), false);
    }
    else
        StoreText(std::move(units));
    if (m_keyboard)
        m_keyboard->SetText(m_text);
    UpdateLabel();
}

void SmartTextInputField::StoreText(std::u16string text)
{
    if (m_characterLimit > 0 && text.size() > std::size_t(m_characterLimit))
    {
        text.resize(std::size_t(m_characterLimit));
        if (Engine::IsHighSurrogate(text.back()))
            text.pop_back();
    }
    m_edited.SetText(std::move(text));
    m_text = Engine::ToUtf8(m_edited.Text());
}

void SmartTextInputField::OnTextChanged()
{
    m_text = Engine::ToUtf8(m_edited.Text());
    if (m_keyboard)
        m_keyboard->SetText(m_text);
    m_onValueChanged.Raise(m_text);
}

char16_t SmartTextInputField::ValidateInput(std::u16string_view text, std::size_t position, char16_t added) const
{
    if (m_onValidateInput)
        return m_onValidateInput(text, position, added);
    return Enabled() ? Validate(m_characterValidation, text, position, added) : added;
}

void SmartTextInputField::Append(std::string_view text)
{
    while (!text.empty())
        if (const char32_t c = Engine::TakeCodePoint(text); c >= ' ' || c == '\t' || c == '\n' || c == '\r')
            Append(c);
}

void SmartTextInputField::Append(char32_t character)
{
    if (character > 0xFFFF || Engine::IsSurrogate(character) || m_readOnly || m_edited.Length() >= MaxTextLength ||
        !IsEditingInPlace())
        return;
    const std::u16string rest = m_edited.TextWithoutSelection();
    if (const char16_t valid = ValidateInput(rest, m_edited.SelectionStart(), char16_t(character)))
        Insert(valid);
}

void SmartTextInputField::Insert(char16_t character)
{
    const bool isFull = m_characterLimit > 0 && m_edited.Length() >= std::size_t(m_characterLimit);
    if (isFull && !m_edited.HasSelection())
        return;
    m_edited.Insert(character);
    OnTextChanged();
}

void SmartTextInputField::EraseWith(bool (EditedText::*erase)(bool), bool wholeWord)
{
    if (m_readOnly)
        return;
    m_hasErased = true;
    if ((m_edited.*erase)(wholeWord))
        OnTextChanged();
}

void SmartTextInputField::SetSelection(std::size_t anchor, std::size_t focus)
{
    if (!m_composition.empty())
        return;
    m_edited.Select(anchor, focus);
    RefreshCaret();
}

std::string SmartTextInputField::GetSelectedString() const
{
    return Engine::ToUtf8(m_edited.SelectedText());
}

// ---- The label -----------------------------------------------------------------------------------------------------

void SmartTextInputField::UpdateLabel()
{
    if (!m_textComponent || !m_textComponent->ActiveFont() || m_isUpdatingLabel)
        return;
    m_isUpdatingLabel = true;
    m_composition = m_isFocused ? Engine::ToUtf16(Engine::Input::Current().m_composition) : u"";
    std::u16string shown = m_edited.Text();
    shown.insert(m_edited.Anchor(), m_composition);
    if (m_placeholder)
        m_placeholder->SetEnabled(shown.empty());
    if (m_inputType == InputType::Password)
        shown.assign(shown.size(), Engine::ToUtf16(m_asteriskChar).at(0));
    m_textComponent->SetText(Engine::ToUtf8(shown));
    RestartBlink();
    m_isUpdatingLabel = false;
}

CaretPlaces SmartTextInputField::Places()
{
    return CaretPlaces(m_textComponent->CachedSmartTextGenerator());
}

std::size_t SmartTextInputField::ToLabel(std::size_t position) const
{
    return position < m_edited.Anchor() ? position : position + m_composition.size();
}

std::size_t SmartTextInputField::FromLabel(std::size_t position) const
{
    if (position <= m_edited.Anchor())
        return position;
    return std::max(m_edited.Anchor(), position - std::min(position, m_composition.size()));
}

// ---- Keys ----------------------------------------------------------------------------------------------------------

void SmartTextInputField::OnUpdateSelected(Engine::EventData& eventData)
{
    if (!m_isFocused)
        return;
    const Engine::Input& input = Engine::Input::Current();
    if (m_composition != Engine::ToUtf16(input.m_composition))
    {
        // The key that took its last character belongs to the input method.
        const bool hasEnded = input.m_composition.empty();
        UpdateLabel();
        if (hasEnded && input.m_keys.size() == 1 && input.m_keys[0].m_character == 0)
            return eventData.Use();
    }
    const std::vector<KeyEvent> keys = input.m_keys; // Handlers may bring others.
    for (const KeyEvent& key : keys)
    {
        const EditState state = KeyPressed(key);
        UpdateLabel();
        if (state == EditState::Continue)
            continue;
        if (!m_wasCanceled)
            m_onSubmit.Raise(m_text);
        DeactivateInputField();
        break;
    }
    eventData.Use();
}

SmartTextInputField::EditState SmartTextInputField::KeyPressed(const KeyEvent& event)
{
    const bool isControlOnly = event.m_control && !event.m_shift && !event.m_alt;
    switch (event.m_key)
    {
    case Key::Backspace:
        EraseWith(&EditedText::EraseBefore, isControlOnly);
        break;
    case Key::Delete:
        EraseWith(&EditedText::EraseBehind, isControlOnly);
        break;
    case Key::Home:
    case Key::End:
        MoveToLineEdge(event.m_key == Key::End, event);
        break;
    case Key::Left:
    case Key::Right:
        MoveHorizontally(event.m_key == Key::Right, event);
        break;
    case Key::Up:
    case Key::Down:
        MoveVertically(event.m_key == Key::Down, event.m_shift);
        break;
    case Key::Return:
        if (m_lineType != LineType::MultiLineNewline)
            return EditState::Finish;
        Type('\n');
        break;
    case Key::Escape:
        m_wasCanceled = true;
        return EditState::Finish;
    default:
        if (!CommandPressed(event))
            Type(event.m_character);
        break;
    }
    return EditState::Continue;
}

bool SmartTextInputField::CommandPressed(const KeyEvent& event)
{
    const bool isControlOnly = event.m_control && !event.m_shift && !event.m_alt;
    const bool isShiftOnly = event.m_shift && !event.m_control && !event.m_alt;
    if (event.m_key == Key::A && isControlOnly)
        SelectAll();
    else if ((event.m_key == Key::C || event.m_key == Key::Insert) && isControlOnly)
        CopySelection();
    else if ((event.m_key == Key::V && isControlOnly) || (event.m_key == Key::Insert && isShiftOnly))
    {
        const std::string pasted = Engine::Device::Current().m_clipboard;
        Append(pasted);
    }
    else if (event.m_key == Key::X && isControlOnly)
        Cut();
    else
        return false;
    return true;
}

void SmartTextInputField::CopySelection() const
{
    Engine::Device::Current().m_clipboard = m_inputType == InputType::Password ? "" : GetSelectedString();
}

void SmartTextInputField::Cut()
{
    CopySelection();
    if (!m_readOnly && m_edited.Erase())
        OnTextChanged();
}

void SmartTextInputField::Type(char32_t character)
{
    const char32_t typed = character > 0xFFFF ? character : ToLineFeed(character);
    if (!IsMultiLine() && (character == '\t' || character == '\n' || character == '\r'))
        return;
    constexpr char32_t Del = 127;
    if (typed == 0 || typed == Del)
        return;
    Engine::Font* font = m_textComponent ? m_textComponent->ActiveFont() : nullptr;
    if (typed == '\t' || typed == '\n' || (font && font->HasCharacter(typed)))
        Append(typed);
}

void SmartTextInputField::MoveTo(std::size_t position, bool selects)
{
    m_edited.MoveTo(position, selects);
    RestartBlink();
}

void SmartTextInputField::MoveHorizontally(bool isRight, const KeyEvent& event)
{
    if (!m_textComponent)
        return;
    const bool isForward = isRight != Places().IsRTL(ToLabel(m_edited.Anchor()));
    if (m_edited.HasSelection() && !event.m_shift)
        return MoveTo(isForward ? m_edited.SelectionEnd() : m_edited.SelectionStart(), false);
    const std::size_t from = m_edited.Focus();
    if (event.m_control)
        MoveTo(isForward ? m_edited.NextWordBegin(from) : m_edited.PreviousWordBegin(from), event.m_shift);
    else
        MoveTo(isForward ? m_edited.Behind(from) : m_edited.Before(from), event.m_shift);
}

void SmartTextInputField::MoveVertically(bool isDown, bool selects)
{
    if (m_edited.HasSelection() && !selects)
        m_edited.MoveTo(isDown ? m_edited.SelectionEnd() : m_edited.SelectionStart(), false);
    if (!IsMultiLine())
        return MoveTo(isDown ? m_edited.Length() : 0, selects);
    if (!m_textComponent)
        return;
    const CaretPlaces places = Places();
    const std::size_t from = ToLabel(m_edited.Focus());
    if (!places.IsEmpty())
        MoveTo(FromLabel(isDown ? places.Below(from) : places.Above(from)), selects);
}

void SmartTextInputField::MoveToLineEdge(bool isEnd, const KeyEvent& event)
{
    if (event.m_control)
        return MoveTo(isEnd ? m_edited.Length() : 0, event.m_shift);
    if (!m_textComponent)
        return;
    const CaretPlaces places = Places();
    const std::size_t from = ToLabel(m_edited.Focus());
    if (!places.IsEmpty())
        MoveTo(FromLabel(isEnd ? places.LineEnd(from) : places.LineStart(from)), event.m_shift);
}

// ---- Fingers -------------------------------------------------------------------------------------------------------

bool SmartTextInputField::MayDrag(const Engine::PointerEventData& eventData) const
{
    return IsActiveAndEnabled() && IsInteractable() && eventData.m_button == Engine::PointerEvent::Button::Left &&
           m_textComponent && (IsEditingInPlace() || ShouldHideMobileInput());
}

std::optional<std::size_t> SmartTextInputField::PositionAt(Engine::Vector2 screenPoint, const Engine::Camera* camera)
{
    auto point = Engine::ScreenPointToLocalPoint(m_textComponent->GetRectTransform(), screenPoint, camera);
    const CaretPlaces places = Places();
    if (!point || places.IsEmpty())
        return std::nullopt;
    *point = *point * m_textComponent->PixelsPerUnit();
    if (!IsMultiLine()) // The only line is as high as the field.
        point->y = places.LineOf(0).m_y2;
    return FromLabel(places.PositionAt(*point));
}

void SmartTextInputField::OnPointerDown(Engine::PointerEventData& eventData)
{
    if (!MayDrag(eventData))
        return;
    const bool wasFocused = m_isFocused;
    Selectable::OnPointerDown(eventData);
    if (!IsEditingInPlace() && !m_keyboard)
        return ActivateInputField();

    constexpr double DoubleClickDelay = 0.5;
    constexpr float DoubleClickReach = 5; // Squared.
    const double now = Engine::Clock::Current().UnscaledTime();
    const Engine::Vector2 way = eventData.m_position - std::exchange(m_lastPressPosition, eventData.m_position);
    const bool isDouble = m_lastPressTime >= 0 && now < m_lastPressTime + DoubleClickDelay &&
                          way.x * way.x + way.y * way.y < DoubleClickReach;
    m_lastPressTime = isDouble ? -1 : now;
    const auto position = wasFocused ? PositionAt(eventData.m_position, eventData.m_pressCamera.Get()) : std::nullopt;
    if (position && isDouble)
        m_edited.SelectWordAt(*position);
    else if (position)
        m_edited.MoveTo(*position, false);
    UpdateLabel();
    eventData.Use();
}

void SmartTextInputField::OnPointerClick(Engine::PointerEventData& eventData)
{
    if (eventData.m_button == Engine::PointerEvent::Button::Left)
        ActivateInputField();
}

void SmartTextInputField::OnBeginDrag(Engine::PointerEventData& eventData)
{
    m_isDragging = m_isDragging || MayDrag(eventData);
}

void SmartTextInputField::OnEndDrag(Engine::PointerEventData& /*eventData*/)
{
    m_isDragging = false;
    m_isDragOutside = false;
}

void SmartTextInputField::OnDrag(Engine::PointerEventData& eventData)
{
    if (!MayDrag(eventData) || !m_isFocused)
        return;
    m_dragPosition = eventData.m_position;
    m_dragCamera = eventData.m_pressCamera;
    m_isDragOutside =
        m_textViewport && !Engine::RectangleContainsScreenPoint(*m_textViewport, m_dragPosition, m_dragCamera.Get());
    if (const auto position = PositionAt(m_dragPosition, m_dragCamera.Get()))
        MoveTo(*position, true);
    eventData.Use();
}

// The selection goes on in that direction for as long as the finger stays there.
void SmartTextInputField::DragOutside()
{
    const double now = Engine::Clock::Current().UnscaledTime();
    if (!m_isDragging || !m_isDragOutside || now < m_nextDragStep || !m_textViewport)
        return;
    constexpr double HScrollSpeed = 0.05;
    constexpr double VScrollSpeed = 0.1;
    m_nextDragStep = now + (IsMultiLine() ? VScrollSpeed : HScrollSpeed);
    const auto point = Engine::ScreenPointToLocalPoint(*m_textViewport, m_dragPosition, m_dragCamera.Get());
    if (!point)
        return;
    const Engine::Rect view = m_textViewport->GetRect();
    if (IsMultiLine())
    {
        if (point->y > view.YMax() || point->y < view.y)
            MoveVertically(point->y < view.y, true);
        return;
    }
    const CaretPlaces places = Places();
    const std::size_t from = ToLabel(m_edited.Focus());
    if (!places.IsEmpty() && (point->x < view.x || point->x > view.XMax()))
        MoveTo(FromLabel(point->x < view.x ? places.LeftOf(from) : places.RightOf(from)), true);
}

// ---- Focus ---------------------------------------------------------------------------------------------------------

void SmartTextInputField::ActivateInputField()
{
    if (m_textComponent && m_textComponent->ActiveFont() && IsActiveAndEnabled() && IsInteractable())
        m_shouldActivate = true;
}

void SmartTextInputField::OnSelect(Engine::EventData& eventData)
{
    Selectable::OnSelect(eventData);
    if (m_shouldActivateOnSelect)
        ActivateInputField();
}

void SmartTextInputField::OnSubmit(Engine::EventData& /*eventData*/)
{
    if (!m_isFocused)
        ActivateInputField();
}

void SmartTextInputField::OnDeselect(Engine::EventData& eventData)
{
    m_shouldActivate = false;
    DeactivateInputField();
    Selectable::OnDeselect(eventData);
}

void SmartTextInputField::Deselect()
{
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (events && events->CurrentSelected() == &GetGameObject())
        events->SetSelected(nullptr);
    DeactivateInputField();
}

void SmartTextInputField::OnLateUpdate()
{
    if (std::exchange(m_shouldActivate, false) && !m_isFocused)
        return Activate();
    if (!m_isFocused)
        return;
    if (Engine::ScreenKeyboards::Current().m_allowsInPlaceEditing != m_allowedInPlaceEditing)
        return DeactivateInputField();
    if (!IsEditingInPlace())
        FollowKeyboard();
    DragOutside();
    Blink();
}

void SmartTextInputField::Activate()
{
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (!events)
        return;
    events->SetSelected(&GetGameObject());
    m_shouldActivate = false;
    m_allowedInPlaceEditing = Engine::ScreenKeyboards::Current().m_allowsInPlaceEditing;
    OpenKeyboard();
    if (IsEditingInPlace())
    {
        Engine::Input::Current().m_wantsText = true;
        SelectAll();
    }
    else
        m_edited.MoveTo(m_edited.Length(), false);
    m_isFocused = true;
    m_originalText = m_text;
    m_wasCanceled = false;
    UpdateLabel();
}

void SmartTextInputField::DeactivateInputField()
{
    m_hasDoneFocusTransition = false;
    if (!std::exchange(m_isFocused, false))
        return;
    m_keyboard.reset();
    Engine::Input::Current().m_wantsText = false;
    m_isDragging = false;
    if (m_textComponent && IsInteractable())
    {
        if (m_wasCanceled)
            SetText(m_originalText);
        m_onEndEdit.Raise(m_text);
    }
    m_edited.Select(0, 0);
    if (m_textComponent)
        m_textComponent->GetRectTransform().SetAnchoredPosition({});
    UpdateLabel();
}

// ---- The platform's keyboard ---------------------------------------------------------------------------------------

bool SmartTextInputField::IsEditingInPlace() const
{
    const Engine::ScreenKeyboards& keyboards = Engine::ScreenKeyboards::Current();
    return !keyboards.m_open || (m_isFocused ? m_allowedInPlaceEditing : keyboards.m_allowsInPlaceEditing);
}

bool SmartTextInputField::ShouldHideMobileInput() const
{
    return m_hideMobileInput || Engine::Device::Current().m_platform != Engine::Platform::Android;
}

void SmartTextInputField::OpenKeyboard()
{
    const Engine::ScreenKeyboards& keyboards = Engine::ScreenKeyboards::Current();
    const bool isPhone = Engine::Device::Current().m_platform == Engine::Platform::Android;
    if (!keyboards.m_open || (isPhone && m_allowedInPlaceEditing))
        return;
    m_keyboard = keyboards.m_open(
        {.m_text = m_text,
         .m_layout = m_keyboardType,
         .m_corrects = m_inputType == InputType::AutoCorrect,
         .m_isMultiLine = IsMultiLine(),
         .m_isSecret = m_inputType == InputType::Password,
         .m_characterLimit = m_characterLimit,
         .m_hidesText = ShouldHideMobileInput()});
}

void SmartTextInputField::FollowKeyboard()
{
    if (!m_keyboard)
        return Deselect();
    const std::string text = m_keyboard->GetText();
    if (m_keyboard->GetStatus() != ScreenKeyboard::Status::Visible)
    {
        if (!m_readOnly)
            SetText(text);
        return EndWithKeyboard();
    }
    if (text == m_text)
        FollowKeyboardSelection();
    else if (m_readOnly)
        m_keyboard->SetText(m_text);
    else
        TakeKeyboardText(text);
}

void SmartTextInputField::TakeKeyboardText(const std::string& text)
{
    std::u16string taken;
    bool submits = false;
    for (const char16_t unit : Engine::ToUtf16(text))
    {
        const char16_t valid = ValidateInput(taken, taken.size(), ToLineFeed(unit));
        submits = valid == '\n' && m_lineType == LineType::MultiLineSubmit;
        if (submits)
            break;
        if (valid != 0)
            taken += valid;
    }
    const std::string before = m_text;
    StoreText(std::move(taken));
    m_edited.MoveTo(m_edited.Length(), false);
    if (m_text != text)
        m_keyboard->SetText(m_text);
    if (const auto selection = m_keyboard->GetSelection())
        m_edited.Select(selection->m_start, selection->m_end);
    if (m_text != before)
        m_onValueChanged.Raise(m_text);
    UpdateLabel();
    if (!submits)
        return;
    m_onSubmit.Raise(m_text);
    Deselect();
}

void SmartTextInputField::FollowKeyboardSelection()
{
    const ScreenKeyboard::Selection own{m_edited.SelectionStart(), m_edited.SelectionEnd()};
    const auto selection = m_keyboard->GetSelection();
    if (!selection || *selection == own)
        return;
    if (ShouldHideMobileInput()) // Fingers select here then.
        return m_keyboard->SetSelection(own);
    m_edited.Select(selection->m_start, selection->m_end);
    RestartBlink();
}

void SmartTextInputField::EndWithKeyboard()
{
    if (!m_keyboard) // A handler was faster.
        return;
    const ScreenKeyboard::Status status = m_keyboard->GetStatus();
    m_wasCanceled = m_wasCanceled || status == ScreenKeyboard::Status::Canceled;
    if (status == ScreenKeyboard::Status::Done)
        m_onSubmit.Raise(m_text);
    Deselect();
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

void SmartTextInputField::RestartBlink()
{
    m_isCaretVisible = true;
    m_blinkStart = Engine::Clock::Current().UnscaledTime();
    RefreshCaret();
}

void SmartTextInputField::Blink()
{
    bool isVisible = true;
    if (m_caretBlinkRate > 0)
    {
        const double period = 1 / m_caretBlinkRate;
        isVisible = std::fmod(Engine::Clock::Current().UnscaledTime() - m_blinkStart, period) < period / 2;
    }
    if (std::exchange(m_isCaretVisible, isVisible) != isVisible && !m_edited.HasSelection())
        RefreshCaret();
}

void SmartTextInputField::RefreshCaret()
{
    if (m_caret)
        m_caret->SetVerticesDirty();
}

void SmartTextInputField::Draw(Engine::Mesh& mesh, Caret& caret)
{
    if (!m_isFocused || !m_textComponent || (!IsEditingInPlace() && !ShouldHideMobileInput()))
        return;
    const CaretPlaces places = Places();
    if (places.IsEmpty())
        return;
    if (m_edited.HasSelection())
        DrawSelection(mesh, places);
    else
        DrawCaret(mesh, caret, places);

    const Engine::RectTransform& text = m_textComponent->GetRectTransform();
    Engine::RectTransform& own = caret.GetRectTransform();
    own.SetAnchorMin(text.AnchorMin());
    own.SetAnchorMax(text.AnchorMax());
    own.SetPivot(text.Pivot());
    own.SetSizeDelta(text.SizeDelta());
    own.SetAnchoredPosition(text.AnchoredPosition());
}

void SmartTextInputField::DrawCaret(Engine::Mesh& mesh, Caret& caret, const CaretPlaces& places)
{
    const float unit = 1 / m_textComponent->PixelsPerUnit();
    const std::size_t position = m_edited.Anchor() + m_composition.size();
    const CaretPlaces::Line& line = places.LineOf(position);
    const Engine::Rect rect{places.XOf(position) * unit, line.m_y1 * unit, float(m_caretWidth), line.Height() * unit};
    const Engine::Colour colour = m_customCaretColour ? m_caretColour : m_textComponent->GetColour();
    if (m_isCaretVisible)
        Engine::AddQuad(mesh, rect, {}, Engine::ToColour32(colour));
    KeepInView({rect.x, rect.YMax()}, rect.height, places);

    const Engine::Vector3 corner = m_textComponent->GetTransform().TransformPoint({rect.x, rect.y, 0});
    const Engine::Camera* camera = caret.GetCanvas() ? caret.GetCanvas()->ViewCamera() : nullptr;
    const Engine::Vector3 onScreen = camera ? camera->WorldToScreenPoint(corner) : corner;
    Engine::Input::Current().m_caret = {onScreen.x, onScreen.y};
}

void SmartTextInputField::DrawSelection(Engine::Mesh& mesh, const CaretPlaces& places)
{
    const float unit = 1 / m_textComponent->PixelsPerUnit();
    const std::size_t start = ToLabel(m_edited.SelectionStart());
    for (const Engine::Rect& rect : places.RectanglesOf(start, ToLabel(m_edited.SelectionEnd())))
        Engine::AddQuad(
            mesh, {rect.x * unit, rect.y * unit, rect.width * unit, rect.height * unit}, {},
            Engine::ToColour32(m_selectionColour));
    const std::size_t focus = ToLabel(m_edited.Focus());
    const CaretPlaces::Line& line = places.LineOf(focus);
    KeepInView({places.XOf(focus) * unit, line.m_y2 * unit}, line.Height() * unit, places);
}

// Moves the text in the viewport, no further than it reaches with its caret.
void SmartTextInputField::KeepInView(Engine::Vector2 place, float lineHeight, const CaretPlaces& places)
{
    if (!m_textViewport)
        return;
    Engine::RectTransform& text = m_textComponent->GetRectTransform();
    const Engine::Rect view = m_textViewport->GetRect();
    const Engine::Vector2 last = std::exchange(m_lastTarget, place);
    const Engine::Vector3 seen = m_textViewport->InverseTransformPoint(text.TransformPoint({place.x, place.y, 0}));
    const float rightmost = std::max(view.XMax() - float(m_caretWidth), view.x);
    Engine::Vector2 way = last - place;
    if (!std::exchange(m_hasErased, false))
    {
        const float lowest = std::min(view.y + lineHeight, view.YMax());
        way = {std::clamp(seen.x, view.x, rightmost) - seen.x, std::clamp(seen.y, lowest, view.YMax()) - seen.y};
    }
    const Engine::Vector2 size = places.Size() / m_textComponent->PixelsPerUnit();
    const Engine::TextAnchor alignment = m_textComponent->GetFontData().m_alignment;
    const float fromLeft = FractionOf(alignment, 0);
    const float fromTop = FractionOf(alignment, 1);
    const Engine::Vector2 excess{std::max(size.x - view.width, 0.0F), std::max(size.y - view.height, 0.0F)};
    const Engine::Vector2 before = text.AnchoredPosition();
    const float leftmost = std::min(-excess.x * (1 - fromLeft), before.x + rightmost - seen.x);
    text.SetAnchoredPosition(
        {std::clamp(before.x + way.x, leftmost, excess.x * fromLeft),
         std::clamp(before.y + way.y, -excess.y * fromTop, excess.y * (1 - fromTop))});
}

} // namespace UI
