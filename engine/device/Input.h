#pragma once

#include "engine/maths/Vector.h"
#include "engine/text/EnumNames.h"

#include <string>
#include <vector>

namespace Engine
{

// A finger or the mouse. Positions are pixels from the screen's lower left corner.
struct PointerEvent
{
    static constexpr int Mouse = -1; // Fingers have ids from 0, free again once they are up.

    enum class Phase
    {
        Down,
        Move,
        Up,
        Cancelled, // The device took the pointer away: nothing was pressed.
        Scroll
    };
    enum class Button
    {
        Left, // Fingers too.
        Right,
        Middle
    };

    Phase m_phase;
    int m_id = 0;
    Vector2 m_position;
    Button m_button = Button::Left;
    Vector2 m_scroll = {}; // In notches of the wheel, upwards.
};

enum class Key
{
    None, // Text that no single key stands for.
    Backspace,
    Delete,
    Insert,
    Home,
    End,
    Left,
    Right,
    Up,
    Down,
    Return, // The keypad's too.
    Tab,
    Escape, // A phone's key to go back as well.
    A,
    C,
    V,
    X
};
constexpr auto EnumNames(Key)
{
    return NamesBetween<Key::Backspace, Key::X>();
}

// A key that goes down, or repeats.
struct KeyEvent
{
    Key m_key = Key::None;
    char32_t m_character = 0; // What it types: a line feed for Return, 0 for keys that type nothing.
    bool m_shift = false;
    bool m_control = false;
    bool m_alt = false;
};

// What the person at the device has done since it was last looked at. The window fills it before a frame, as do tests
// and scripts; the interface's event system takes it out.
struct Input
{
    static Input& Current();

    std::vector<PointerEvent> m_pointers;
    std::vector<KeyEvent> m_keys;
    std::string m_composition; // Text that an input method still works on.

    // Asked for by the text field that is edited: characters, and the place where the input method may show its choice.
    bool m_wantsText = false;
    Vector2 m_caret;
};

} // namespace Engine
