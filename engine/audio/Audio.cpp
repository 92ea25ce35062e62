/*
 * Loads banks of sound events and drives the playbacks made from them. Read fetches a bundle and
 * its clips on workers and hands each event to Add, which ties it to its buses; IdOf and
 * MakePlayback search that list, so an event is unknown until its bank has been read. A started
 * Playback enters m_playing through Keep, and Update, run in the Draw phase, drops it once it no
 * longer plays. Clips come from the device that is set while the bank is read, so without one by
 * then its events stay silent.
 */
#include "engine/audio/Audio.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/audio/Playback.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"

namespace Engine
{

namespace
{

const ApplicationState<Audio> s_audio;

// An event that names no clip and a game without a device both give null, which Playback takes for
// silence. A clip that is named but absent throws, and with it the whole bank fails.
AudioDevice::ClipPointer
ReadClip(const AssetBundle& bundle, const std::string& path, const std::shared_ptr<AudioDevice>& device)
{
    if (path.empty() || !device)
        return nullptr;
    const std::optional<std::string> file = bundle.Read(path);
    if (!file)
        throw AssetBundleError("There is no clip " + path);
    return device->MakeClip(*file);
}

} // namespace

Audio& Audio::Current()
{
    return *s_audio;
}

Audio::Audio()
{
    FrameLoop::Current().Add(FramePhase::Draw, [this] { Update(); });
}

Audio::~Audio() = default;

Task<void> Audio::Read(std::filesystem::path file)
{
    // Raised before the first wait and lowered after the catch, so a bank that fails stops
    // counting too.
    ++m_banksToLoad;
    try
    {
        const auto open = [&file] { return AssetBundle::Load(file); };
        const AssetBundle::Pointer bundle = co_await RunOnWorker(open);
        const auto* bank = bundle->LoadAsset<AudioBank>(AudioBank::AssetName);
        if (!bank)
            throw AssetBundleError("It is no bank of sounds");
        // Taken once, so that all clips of the bank come from one device even if SetDevice
        // replaces it meanwhile.
        const std::shared_ptr<AudioDevice> device = m_device;
        const std::vector<AudioEvent> events = bank->m_events;
        const auto readClips = [&events, &bundle, &device]
        {
            std::vector<AudioDevice::ClipPointer> clips;
            for (const AudioEvent& event : events)
                clips.push_back(ReadClip(*bundle, event.m_clip, device));
            return clips;
        };
        // Every clip is there before the first event is added, so one bad clip leaves m_events as
        // it was.
        const std::vector<AudioDevice::ClipPointer> clips = co_await RunOnWorker(readClips);
        for (std::size_t i = 0; i < events.size(); ++i)
            Add(events[i], clips[i]);
    }
    catch (const std::exception& error)
    {
        Console::Current().Error("Can't read the sounds in " + file.string() + ": " + error.what());
    }
    --m_banksToLoad;
}

void Audio::Add(const AudioEvent& event, AudioDevice::ClipPointer clip)
{
    // Bus makes what doesn't exist yet. No bus is ever removed, so these raw pointers hold as long
    // as Audio does.
    m_events.push_back(std::make_shared<KnownEvent>(KnownEvent{
        event, std::move(clip), &Bus(event.m_bus), event.m_silencedBus.empty() ? nullptr : &Bus(event.m_silencedBus)}));
}

Hash128 Audio::IdOf(std::string_view path) const
{
    const auto found = std::ranges::find(m_events, path, [](const auto& event) { return event->m_data.m_path; });
    return found == m_events.end() ? Hash128() : (*found)->m_data.m_id;
}

std::shared_ptr<Playback> Audio::MakePlayback(const Hash128& id)
{
    const auto found = std::ranges::find(m_events, id, [](const auto& event) { return event->m_data.m_id; });
    return found == m_events.end() ? nullptr : std::make_shared<Playback>(*this, *found);
}

Sound Audio::Create(const Hash128& id)
{
    return Sound(MakePlayback(id));
}

Sound Audio::PlayOneShot(const Hash128& id, const Vector3& position)
{
    Sound sound = Create(id);
    // Before the start, because the voice gets its first position when it is made.
    sound.SetPosition(position);
    sound.Start();
    return sound;
}

Sound Audio::PlayOneShotAttached(const Hash128& id, const GameObject& object)
{
    const std::shared_ptr<Playback> playback = MakePlayback(id);
    if (playback)
    {
        playback->Follow(object);
        playback->SetPosition(object.GetTransform().Position());
        playback->Start();
    }
    return Sound(playback);
}

AudioBus& Audio::Bus(std::string_view path)
{
    if (const auto found = m_buses.find(path); found != m_buses.end())
        return *found->second;

    // "bus:/SFX/Timers" lies in "bus:/SFX", and that in "bus:/".
    const std::size_t slash = path.rfind('/');
    const AudioBus* parent = nullptr;
    // A path that ends in its slash is a root: in "bus:/" the slash is at 4 and the size is 5.
    // "bus:/SFX" is cut to "bus:", which gets its slash back to become that root.
    if (slash != std::string_view::npos && slash + 1 < path.size())
    {
        const std::string_view above = path.substr(0, slash);
        parent = &Bus(above.ends_with(':') ? path.substr(0, slash + 1) : above);
    }
    return *m_buses.emplace(path, std::make_unique<AudioBus>(parent)).first->second;
}

void Audio::SetListener(const Vector3& position, const Quaternion& rotation)
{
    if (m_device)
        m_device->SetListener(position, rotation);
}

void Audio::SetPaused(bool paused)
{
    // Set first, since PauseOrResume reads it. A playback that was paused by itself stays so when
    // this is lifted.
    m_isPaused = paused;
    for (const auto& playback : m_playing)
        playback->PauseOrResume();
    if (m_device)
        m_device->SetPaused(paused);
}

void Audio::Keep(std::shared_ptr<Playback> playback)
{
    // One that is started again may still be listed; listed twice, it would fade at double speed.
    if (std::ranges::find(m_playing, playback) == m_playing.end())
        m_playing.push_back(std::move(playback));
}

void Audio::Update()
{
    const float seconds = Clock::Current().UnscaledDeltaTime();
    for (const auto& playback : m_playing)
        playback->Update(seconds);
    std::erase_if(m_playing, [](const auto& playback) { return !playback->IsPlaying(); });
}

} // namespace Engine
