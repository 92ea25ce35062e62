#pragma once

#include "engine/device/Input.h"
#include "engine/maths/Vector.h"

#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Script
{

// A script that makes no sense, or that the game didn't follow. It begins with the line.
class ScriptError : public std::runtime_error
{
public:
    ScriptError(int line, const std::string& reason);
};

// An object by its name or the end of its path ("Shop/BuyButton"), or a point in fractions of the screen, from (0, 0)
// at the lower left to (1, 1).
struct Place
{
    std::string m_object;
    Engine::Vector2 m_point;
};

struct Press
{
    Place m_place;
};
struct Drag
{
    Place m_from;
    Place m_to;
    bool m_isRelative = false; // The point to go to is measured from where the drag begins.
    float m_seconds = 0.3F;
    bool m_letsGo = true;
};
struct Release
{
};
struct Type
{
    std::string m_text;
};
struct PressKey
{
    Engine::Key m_key;
};
struct Wait
{
    float m_seconds;
};
// Each with the seconds that it may take.
struct WaitForObject
{
    std::string m_name;
    float m_seconds;
};
struct WaitForState
{
    std::string m_name;
    float m_seconds;
};
struct WaitForFile
{
    std::string m_name;
    float m_seconds;
};
// Presses, drags and types whatever comes to mind, for so long or until a state is reached.
struct PlayAround
{
    std::string m_state; // None when empty.
    float m_seconds;
    std::vector<std::string> m_without; // Objects that it leaves alone.
};
// Leaves the application, and comes back after so many seconds.
struct Leave
{
    float m_seconds;
};
struct ShowScene
{
    std::string m_name;
};
struct TakePicture
{
    std::string m_file;
};

using Action = std::variant<
    Press, Drag, Release, Type, PressKey, Wait, WaitForObject, WaitForState, WaitForFile, PlayAround, Leave, ShowScene,
    TakePicture>;

struct Line
{
    int m_number;
    Action m_action;
};

// How many seconds a person waits for something that isn't there yet.
inline constexpr float Patience = 15;

// What a person does, a line for each thing. Names and texts with blanks stand in quotes; '#' begins a remark.
//
//     wait for state MainMenu
//     press PlayButton
//     press 0.5,0.25
//     drag 0.5,0.4 by 0,-0.2 in 0.5       # Or: to a place. Seconds may be left out.
//     pull 0.5,0.4 by 0,-0.2              # A drag that doesn't let go, until:
//     release
//     type "Ann" into NameField           # Or into what has been pressed before.
//     key Return
//     wait for Shop/BuyButton             # Until it shows.
//     wait for state GameResults in 200   # Seconds at the most, where 15 are too few.
//     wait for file ben.png               # A picture that somebody else takes, who plays along.
//     wait 1.5
//     leave for 90000                     # With another application meanwhile, or asleep.
//     play around for 60 without QuitButton   # Random presses; the log tells them as lines of a script.
//     play around to MainMenu in 200          # Until that state is there.
//     picture menu.png
//     show Gallery                        # A scene of the content, beside what is there.
std::vector<Line> Read(std::string_view text);

} // namespace Script
