#pragma once

#include "engine/audio/Audio.h"

namespace Engine
{
class Archive;
} // namespace Engine

namespace Sounds
{

// An audio event as scenes and code name it, by its path: "event:/SFX/Goal". An empty one plays nothing.
class AudioEventGuid
{
public:
    AudioEventGuid() = default;
    explicit AudioEventGuid(std::string sound) : m_sound(std::move(sound)) {}

    // Found once; the bank may come later than this.
    const Engine::Hash128& Get() const;
    bool IsValid() const { return Get().IsValid(); }
    // Once. A place matters only to events that have a reach.
    Engine::Sound PlayOneShot(const Engine::Vector3& position = {}) const;
    Engine::Sound PlayOneShotAttached(const Engine::GameObject& object) const;

    void Visit(Engine::Archive& archive);

private:
    std::string m_sound;
    mutable Engine::Hash128 m_guid;
};

} // namespace Sounds
