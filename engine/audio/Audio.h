#pragma once

#include "engine/async/Task.h"
#include "engine/audio/AudioBank.h"
#include "engine/audio/AudioBus.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/Sound.h"
#include "engine/random/Random.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

class AssetBundle;
class GameObject;
struct KnownEvent;

// The current application's sounds. Without a device (see ApplicationSettings) all goes on as with one, unheard.
//
//     Audio& audio = Audio::Current();
//     audio.PlayOneShot(audio.IdOf("event:/SFX/Bumper"), place);
//     audio.Bus("bus:/Music").SetVolume(0.5F);
class Audio
{
public:
    Audio();
    ~Audio();
    Audio(const Audio&) = delete;
    Audio& operator=(const Audio&) = delete;
    static Audio& Current();

    // Adds the events of a bank. One that can't be read is reported, and the game goes on without its sounds.
    void LoadBank(std::filesystem::path file) { Read(std::move(file)).Forget(); }
    // False while a bank is being read.
    bool AreBanksLoaded() const { return m_banksToLoad == 0; }

    // Not valid for an unknown path.
    Hash128 IdOf(std::string_view path) const;

    // Not started yet. An unknown event gives none.
    Sound Create(const Hash128& id);
    // A place matters only to events that have a reach.
    Sound PlayOneShot(const Hash128& id, const Vector3& position = {});
    // Follows the object; when that goes, it plays on where it was.
    Sound PlayOneShotAttached(const Hash128& id, const GameObject& object);

    // By path: "bus:/", "bus:/SFX", and others below those.
    AudioBus& Bus(std::string_view path);

    void SetListener(const Vector3& position, const Quaternion& rotation);

    // The application's own: the device to be heard on, and a phone that is put aside.
    void SetDevice(std::shared_ptr<AudioDevice> device) { m_device = std::move(device); }
    void SetPaused(bool paused);

private:
    friend class Playback;

    Task<void> Read(std::filesystem::path file);
    void Add(const AudioEvent& event, AudioDevice::ClipPointer clip);
    std::shared_ptr<Playback> MakePlayback(const Hash128& id);
    void Keep(std::shared_ptr<Playback> playback);
    void Update();

    std::shared_ptr<AudioDevice> m_device;
    std::map<std::string, std::unique_ptr<AudioBus>, std::less<>> m_buses;
    std::vector<std::shared_ptr<const KnownEvent>> m_events;
    std::vector<std::shared_ptr<Playback>> m_playing;
    Random m_random; // Of its own, so that sound changes nothing else.
    int m_banksToLoad = 0;
    bool m_isPaused = false;
};

} // namespace Engine
