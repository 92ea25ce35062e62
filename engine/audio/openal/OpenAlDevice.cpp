#include "engine/audio/openal/OpenAlDevice.h"

#include "engine/audio/openal/SoundFile.h"

#include <array>

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <fcntl.h>
#include <unistd.h>

namespace Engine
{

namespace
{

template<class F>
F Function(const char* name)
{
    return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

// The drivers that OpenAL tries complain on the error stream when there is no sound card.
class SilentErrors
{
public:
    SilentErrors() : m_errors(dup(STDERR_FILENO))
    {
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    ~SilentErrors()
    {
        dup2(m_errors, STDERR_FILENO);
        close(m_errors);
    }
    SilentErrors(const SilentErrors&) = delete;
    SilentErrors& operator=(const SilentErrors&) = delete;

private:
    int m_errors;
};

constexpr ALCint CardAttributes[] = {ALC_HRTF_SOFT, ALC_FALSE, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};

// The game's z leads away from the viewer, OpenAL's towards him.
std::array<float, 3> Mirrored(const Vector3& v)
{
    return {v.x, v.y, -v.z};
}

} // namespace

// ---- The connection ------------------------------------------------------------------------------------------------

class OpenAlDevice::Connection
{
public:
    Connection(ALCdevice* device, std::span<const ALCint> attributes)
        : m_device(device),
          m_context(alcCreateContext(device, attributes.data()))
    {
        if (!m_context)
        {
            alcCloseDevice(m_device);
            throw std::runtime_error("OpenAL gives no context");
        }
        Use();
        alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
    }
    ~Connection()
    {
        SetThreadContext(nullptr);
        alcDestroyContext(m_context);
        alcCloseDevice(m_device);
    }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // Before any call: several devices may be open, and workers make clips.
    void Use() const { SetThreadContext(m_context); }
    ALCdevice* Device() const { return m_device; }
    // Headphones that are pulled out take the card along, and another one may be there by now.
    void RestoreIfLost() const
    {
        static const auto reset = Function<LPALCRESETDEVICESOFT>("alcResetDeviceSOFT");
        ALCint isConnected = ALC_TRUE;
        alcGetIntegerv(m_device, ALC_CONNECTED, 1, &isConnected);
        if (isConnected != ALC_FALSE)
            return;
        const SilentErrors silent;
        reset(m_device, CardAttributes);
    }

private:
    static void SetThreadContext(ALCcontext* context)
    {
        static const auto set = Function<PFNALCSETTHREADCONTEXTPROC>("alcSetThreadContext");
        set(context);
    }

    ALCdevice* m_device;
    ALCcontext* m_context;
};

std::shared_ptr<OpenAlDevice> OpenAlDevice::Open()
{
    const SilentErrors silent;
    ALCdevice* device = alcOpenDevice(nullptr);
    if (!device)
        return nullptr;
    return std::shared_ptr<OpenAlDevice>(new OpenAlDevice(std::make_shared<Connection>(device, CardAttributes)));
}

std::shared_ptr<OpenAlDevice> OpenAlDevice::OpenLoopback(int samplesPerSecond)
{
    ALCdevice* device = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
    const ALCint attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT,
        ALC_STEREO_SOFT,
        ALC_FORMAT_TYPE_SOFT,
        ALC_FLOAT_SOFT,
        ALC_FREQUENCY,
        samplesPerSecond,
        ALC_HRTF_SOFT,
        ALC_FALSE,
        ALC_OUTPUT_LIMITER_SOFT,
        ALC_TRUE,
        0};
    return std::shared_ptr<OpenAlDevice>(new OpenAlDevice(std::make_shared<Connection>(device, attributes)));
}

void OpenAlDevice::Render(std::span<float> samples)
{
    static const auto render = Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    render(m_connection->Device(), samples.data(), ALCsizei(samples.size() / 2));
}

void OpenAlDevice::SetListener(const Vector3& position, const Quaternion& rotation)
{
    constexpr int FramesBetweenLooks = 60;
    if (++m_frames % FramesBetweenLooks == 0)
        m_connection->RestoreIfLost();
    m_connection->Use();
    alListenerfv(AL_POSITION, Mirrored(position).data());
    const auto [atX, atY, atZ] = Mirrored(rotation * Vector3::Forward);
    const auto [upX, upY, upZ] = Mirrored(rotation * Vector3::Up);
    const float orientation[] = {atX, atY, atZ, upX, upY, upZ};
    alListenerfv(AL_ORIENTATION, orientation);
}

// ---- Clips and voices ----------------------------------------------------------------------------------------------

class OpenAlDevice::BufferClip : public Clip
{
public:
    BufferClip(std::shared_ptr<const Connection> connection, const SoundFile& sound)
        : m_connection(std::move(connection))
    {
        m_connection->Use();
        alGenBuffers(1, &m_buffer);
        alBufferData(
            m_buffer, sound.m_channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, sound.m_samples.data(),
            ALsizei(sound.m_samples.size() * sizeof(std::int16_t)), sound.m_samplesPerSecond);
    }
    ~BufferClip() override
    {
        m_connection->Use();
        alDeleteBuffers(1, &m_buffer);
    }

    ALuint Buffer() const { return m_buffer; }

private:
    std::shared_ptr<const Connection> m_connection;
    ALuint m_buffer = 0;
};

class OpenAlDevice::SourceVoice : public Voice
{
public:
    SourceVoice(std::shared_ptr<const Connection> connection, ClipPointer clip, ALuint source)
        : m_connection(std::move(connection)),
          m_clip(std::move(clip)),
          m_source(source)
    {
    }
    ~SourceVoice() override
    {
        m_connection->Use();
        alDeleteSources(1, &m_source);
    }

    void SetVolume(float volume) override
    {
        m_connection->Use();
        alSourcef(m_source, AL_GAIN, volume);
    }

    void SetPosition(const Vector3& position) override
    {
        m_connection->Use();
        alSourcefv(m_source, AL_POSITION, Mirrored(position).data());
    }

    void SetPaused(bool paused) override
    {
        if (State() == (paused ? AL_PLAYING : AL_PAUSED))
            paused ? alSourcePause(m_source) : alSourcePlay(m_source);
    }

    // What plays for ever only stops with the card, and goes on when that is back.
    bool HasEnded() const override
    {
        if (State() != AL_STOPPED)
            return false;
        ALint isLooping = AL_FALSE;
        alGetSourcei(m_source, AL_LOOPING, &isLooping);
        if (isLooping == AL_TRUE)
            alSourcePlay(m_source);
        return isLooping != AL_TRUE;
    }

private:
    ALint State() const
    {
        m_connection->Use();
        ALint state = 0;
        alGetSourcei(m_source, AL_SOURCE_STATE, &state);
        return state;
    }

    std::shared_ptr<const Connection> m_connection;
    ClipPointer m_clip;
    ALuint m_source;
};

AudioDevice::ClipPointer OpenAlDevice::MakeClip(std::string_view file)
{
    return std::make_shared<BufferClip>(m_connection, SoundFile::Read(file));
}

std::unique_ptr<AudioDevice::Voice> OpenAlDevice::Play(const ClipPointer& clip, const VoiceSettings& settings)
{
    m_connection->Use();
    ALuint source = 0;
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR)
        return nullptr;

    auto voice = std::make_unique<SourceVoice>(m_connection, clip, source);
    alSourcei(source, AL_BUFFER, ALint(static_cast<const BufferClip&>(*clip).Buffer()));
    alSourcei(source, AL_LOOPING, settings.m_isLooping);
    alSourcei(source, AL_SOURCE_RELATIVE, !settings.m_position);
    alSourcef(source, AL_REFERENCE_DISTANCE, settings.m_reach);
    alSourcef(source, AL_PITCH, settings.m_pitch);
    voice->SetVolume(settings.m_volume);
    voice->SetPosition(settings.m_position.value_or(Vector3::Zero));
    alSourcePlay(source);
    return voice;
}

} // namespace Engine
