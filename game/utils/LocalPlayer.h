#pragma once

#include "game/utils/PlayerId.h"

namespace Game
{

// Names are no longer than this, in bytes: those of a whole match have to fit into its saved state.
inline constexpr std::size_t MaxPlayerNameLength = 40;

// The rule for every name that comes into the game: too long a one ends after the last character that is whole.
std::string FitPlayerName(std::string_view name);

// Who plays on this device. Whoever signs a player in tells it here, and nobody else keeps it.
class LocalPlayer
{
public:
    void SignIn(PlayerId id, std::string_view name)
    {
        m_id = id;
        m_name = FitPlayerName(name);
    }
    void SignOut() { *this = {}; }

    bool IsSignedIn() const { return !m_id.IsNone(); }
    PlayerId Id() const { return m_id; }
    const std::string& Name() const { return m_name; }

private:
    PlayerId m_id;
    std::string m_name;
};

} // namespace Game
