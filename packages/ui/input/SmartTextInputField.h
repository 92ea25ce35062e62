#pragma once

#include "engine/device/ScreenKeyboard.h"
#include "engine/ui/controls/ControlEvent.h"
#include "engine/ui/controls/Selectable.h"
#include "packages/ui/input/CaretPlaces.h"
#include "packages/ui/input/CharacterValidation.h"
#include "packages/ui/input/EditedText.h"
#include "packages/ui/text/SmartText.h"

namespace UI
{

// A field to type in. It shows its text through a SmartText, which lies in the viewport and moves there with the caret:
//
//     field (this, an image) > viewport (a RectMask2D) > text, placeholder
//
// A press or ActivateInputField gives it the keys. Return or a press elsewhere ends that; Escape also brings back the
// text from before. Positions count 16-bit units of the text as it is written, with its tags.
class SmartTextInputField : public Engine::Selectable,
                            public Engine::IUpdateSelectedHandler,
                            public Engine::IBeginDragHandler,
                            public Engine::IDragHandler,
                            public Engine::IEndDragHandler,
                            public Engine::IPointerClickHandler,
                            public Engine::ISubmitHandler,
                            public Engine::ILayoutElement
{
public:
    static constexpr std::size_t MaxTextLength = 16382;

    // Brings the fitting line type, input type, keyboard and validation.
    enum class ContentType
    {
        Standard,
        Autocorrected,
        IntegerNumber,
        DecimalNumber,
        Alphanumeric,
        Name,
        EmailAddress,
        Password,
        Pin,
        Custom
    };
    enum class InputType
    {
        Standard,
        AutoCorrect,
        Password
    };
    enum class LineType
    {
        SingleLine,
        MultiLineSubmit, // Wraps. Return submits.
        MultiLineNewline
    };
    using KeyboardType = Engine::ScreenKeyboard::Layout;

    const std::string& GetText() const { return m_text; }
    void SetText(std::string_view text);
    void SetTextWithoutNotify(std::string_view text);

    // Each with the text.
    Engine::ControlEvent<std::string> m_onValueChanged;
    Engine::ControlEvent<std::string> m_onEndEdit;
    Engine::ControlEvent<std::string> m_onSubmit; // Before the end.

    // From the frame's late update on.
    void ActivateInputField();
    void DeactivateInputField();
    bool IsFocused() const { return m_isFocused; }
    bool WasCanceled() const { return m_wasCanceled; }

    std::size_t SelectionAnchorPosition() const { return m_edited.Anchor(); }
    std::size_t SelectionFocusPosition() const { return m_edited.Focus(); }
    void SetSelection(std::size_t anchor, std::size_t focus);
    void SetCaretPosition(std::size_t position) { SetSelection(position, position); }
    void SelectAll() { SetSelection(m_edited.Length(), 0); }
    std::string GetSelectedString() const;

    // As if it was typed.
    void Append(std::string_view text);
    void Append(char32_t character);
    void ProcessEvent(const Engine::KeyEvent& event) { KeyPressed(event); }

    // ---- Settings --------------------------------------------------------------------------------------------------
    void SetTextComponent(SmartText* text);
    void SetContentType(ContentType type);
    void SetLineType(LineType type);
    void SetInputType(InputType type);
    void SetKeyboardType(KeyboardType type);
    void SetCharacterValidation(CharacterValidation validation);
    void SetCharacterLimit(int limit); // 0 for none.
    bool IsMultiLine() const { return m_lineType != LineType::SingleLine; }

    // In place of the validation: gives the character to insert, or 0.
    std::function<char16_t(std::u16string_view text, std::size_t position, char16_t added)> m_onValidateInput;
    bool m_readOnly = false;
    bool m_shouldActivateOnSelect = true;
    bool m_hideMobileInput = false; // Asks a phone's keyboard for no text line of its own.

    // Its look. Changes show with the next character, or at once after UpdateLabel.
    Engine::Ref<Engine::RectTransform> m_textViewport;
    Engine::Ref<Engine::Graphic> m_placeholder; // Seen while there is no text.
    std::string m_asteriskChar = "*";           // For each character of a password.
    Engine::Colour m_caretColour{0.196F, 0.196F, 0.196F, 1};
    bool m_customCaretColour = false; // Otherwise the text's.
    Engine::Colour m_selectionColour{0.659F, 0.808F, 1, 0.753F};
    float m_caretBlinkRate = 0.85F; // Times a second; 0 for never.
    int m_caretWidth = 1;
    void UpdateLabel();

    // ---- Called by the engine --------------------------------------------------------------------------------------
    void OnUpdateSelected(Engine::EventData& eventData) override;
    void OnSelect(Engine::EventData& eventData) override;
    void OnDeselect(Engine::EventData& eventData) override;
    void OnSubmit(Engine::EventData& eventData) override;
    void OnPointerDown(Engine::PointerEventData& eventData) override;
    void OnPointerClick(Engine::PointerEventData& eventData) override;
    void OnBeginDrag(Engine::PointerEventData& eventData) override;
    void OnDrag(Engine::PointerEventData& eventData) override;
    void OnEndDrag(Engine::PointerEventData& eventData) override;

    float MinWidth() override { return 5; }
    float PreferredWidth() override { return m_textComponent ? m_textComponent->PreferredWidth() : 0; }
    float MinHeight() override { return 0; }
    float PreferredHeight() override { return m_textComponent ? m_textComponent->PreferredHeight() : 0; }
    int LayoutPriority() override { return 1; }

    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<SmartTextInputField>& type);

protected:
    void DoStateTransition(SelectionState state, bool instant) override;

private:
    class Caret; // Draws it, and the selection, behind the text.

    void ApplyContentType();

    // Keys and text.
    enum class EditState
    {
        Continue,
        Finish
    };
    EditState KeyPressed(const Engine::KeyEvent& event);
    bool CommandPressed(const Engine::KeyEvent& event);
    void MoveHorizontally(bool isRight, const Engine::KeyEvent& event);
    void MoveVertically(bool isDown, bool selects);
    void MoveToLineEdge(bool isEnd, const Engine::KeyEvent& event);
    void MoveTo(std::size_t position, bool selects);
    void CopySelection() const;
    void Cut();
    void Type(char32_t character);
    void Insert(char16_t character);
    void EraseWith(bool (EditedText::*erase)(bool), bool wholeWord);
    char16_t ValidateInput(std::u16string_view text, std::size_t position, char16_t added) const;
    void StoreText(std::u16string text);
    void OnTextChanged();

    // The label.
    void EnforceTextHOverflow();
    void FollowTextComponent();
    CaretPlaces Places();
    std::size_t ToLabel(std::size_t position) const;
    std::size_t FromLabel(std::size_t position) const;

    // Fingers.
    bool MayDrag(const Engine::PointerEventData& eventData) const;
    std::optional<std::size_t> PositionAt(Engine::Vector2 screenPoint, const Engine::Camera* camera);
    void DragOutside();

    // Focus and the platform's keyboard.
    void Activate();
    void OpenKeyboard();
    void Deselect();
    bool IsEditingInPlace() const;
    bool ShouldHideMobileInput() const;
    void FollowKeyboard();
    void TakeKeyboardText(const std::string& text);
    void FollowKeyboardSelection();
    void EndWithKeyboard();

    // Drawing.
    void RestartBlink();
    void Blink();
    void RefreshCaret();
    void Draw(Engine::Mesh& mesh, Caret& caret);
    void DrawCaret(Engine::Mesh& mesh, Caret& caret, const CaretPlaces& places);
    void DrawSelection(Engine::Mesh& mesh, const CaretPlaces& places);
    void KeepInView(Engine::Vector2 place, float lineHeight, const CaretPlaces& places);

    Engine::Ref<SmartText> m_textComponent;
    ContentType m_contentType = ContentType::Standard;
    InputType m_inputType = InputType::Standard;
    KeyboardType m_keyboardType = KeyboardType::Default;
    LineType m_lineType = LineType::SingleLine;
    CharacterValidation m_characterValidation = CharacterValidation::None;
    int m_characterLimit = 0;

    std::string m_text;
    EditedText m_edited; // The same text.
    std::string m_originalText;
    std::u16string m_composition; // What an input method works on, in the label at the caret.
    bool m_isUpdatingLabel = false;
    Engine::Subscription<> m_textDirtied;

    bool m_isFocused = false;
    bool m_shouldActivate = false; // With the next late update.
    bool m_wasCanceled = false;
    bool m_hasDoneFocusTransition = false;
    std::unique_ptr<Engine::ScreenKeyboard> m_keyboard;
    bool m_allowedInPlaceEditing = false;

    double m_lastPressTime = -1;
    Engine::Vector2 m_lastPressPosition;
    bool m_isDragging = false;
    bool m_isDragOutside = false;
    Engine::Vector2 m_dragPosition;
    Engine::Ref<Engine::Camera> m_dragCamera;
    double m_nextDragStep = 0;

    Engine::Ref<Engine::Graphic> m_caret;
    bool m_isCaretVisible = true;
    double m_blinkStart = 0;
    bool m_hasErased = false; // The text follows the caret then, so that this stays where it is.
    Engine::Vector2 m_lastTarget;
};
constexpr auto EnumNames(SmartTextInputField::ContentType)
{
    using enum SmartTextInputField::ContentType;
    return Engine::NamesBetween<Standard, Custom>();
}
constexpr auto EnumNames(SmartTextInputField::InputType)
{
    using enum SmartTextInputField::InputType;
    return Engine::NamesBetween<Standard, Password>();
}
constexpr auto EnumNames(SmartTextInputField::LineType)
{
    using enum SmartTextInputField::LineType;
    return Engine::NamesBetween<SingleLine, MultiLineNewline>();
}

} // namespace UI
