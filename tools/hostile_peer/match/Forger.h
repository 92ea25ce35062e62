#pragma once

#include "game/match/RIROSimulation.h"
#include "packages/rollback/ARollbackNetwork.h"

#include <limits>
#include <random>

// Makes what no honest game would say: each message in its form, with values from the edges, and then sometimes not
// even in its form.
class Forger
{
public:
    explicit Forger(std::uint32_t seed) : m_random(seed) {}

    int Below(int n) { return int(m_random() % unsigned(n)); }
    bool Chance(int ofSo) { return Below(ofSo) == 0; }
    const auto& Pick(const auto& values) { return std::data(values)[Below(int(std::size(values)))]; }

    // Most often close to the true value, or by so much from it as all others.
    template<std::integral T>
    T Number(std::int64_t truth = 0);
    float Fraction();
    std::string Text();
    std::vector<std::uint8_t> Bytes(std::size_t size);
    void Damage(std::vector<std::uint8_t>& bytes);

    // The rest of a message of this type, from somebody in that session.
    std::vector<std::uint8_t> Message(Rollback::MessageType type, Game::RIROSimulation& simulation);
    // The whole match, as a host hands it out, changed somewhere.
    std::vector<std::uint8_t> State(Game::RIROSimulation& simulation);
    // Leaves it in a state in which matches can be, but nobody likes them to.
    void SpoilMatch(Game::Match& match);
    // Changes one or two fields of the match as it was saved for that frame, so that others take it all the same.
    void ForgeMatch(Rollback::RollbackDataBuffer& state, Rollback::Frame frame, Game::RIROSimulation& simulation);
    Game::HostEventInput HostEvent(Game::RIROSimulation& simulation);

private:
    void WriteNumberLike(std::span<std::uint8_t> field);
    std::string PlayerOf(Game::RIROSimulation& simulation);
    Rollback::PlayerData Player(Game::RIROSimulation& simulation);
    Game::LevelOverrideData Level(Game::RIROSimulation& simulation);
    Game::PlayerInput Input(Game::RIROSimulation& simulation);
    std::vector<std::uint8_t>
    ChangeFields(std::span<const std::uint8_t> state, std::span<const Rollback::ByteField> fields);
    void WriteFieldLike(
        std::span<std::uint8_t> field, std::span<const std::uint8_t> state,
        std::span<const Rollback::ByteField> fields);

    std::mt19937 m_random;
    const int m_lean = Below(3) == 0 ? 0 : Below(60) - 30; // So that lies add up.
};

template<std::integral T>
T Forger::Number(std::int64_t truth)
{
    using Limits = std::numeric_limits<T>;
    switch (Below(12))
    {
    case 0:
        return Limits::max();
    case 1:
        return Limits::min();
    case 2:
        return T(Limits::max() - truth);
    case 3:
        return T(-1);
    case 4:
        return T(std::uint64_t(m_random()) << 32 | m_random());
    case 5:
        return T(std::uint64_t(1) << Below(8 * sizeof(T)));
    case 6:
        return T(Below(9));
    case 7:
    case 8:
        return T(truth + Below(60) - 30);
    default:
        return T(truth + m_lean);
    }
}
