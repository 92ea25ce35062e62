#pragma once

#include "game/match/Match.h"

namespace Game
{

// Decides when bots come and go, and who they are. Works on the match alone, so every peer has the same bots.
class BotIdentityManager
{
public:
    explicit BotIdentityManager(Match& match) : m_match(match) {}

    // Answers whether the slot has a bot now.
    bool TryAddBot(int slot, bool lobby);

    // Plays on for somebody who left, under their name.
    void AddBotClone(const PlayerState& leaver);

    // Whoever comes back has the points that were made for them.
    void ReplaceStandIn(PlayerState& human);

    void RemoveBotPlayer(int slot);
    bool HasBotExpired(const PlayerState& bot) const;
    // The bot that has been there longest leaves, if its time is over. The others follow in later rounds.
    void UpdateForNewRound();

private:
    bool ShouldAddBot(bool lobby) const;
    void Add(int slot, PlayerId id, std::string name, int level, int xp, int score);

    Match& m_match;
};

} // namespace Game
