/*
 * Plays clips through OpenAL and moves to another sound card when the present one is lost. A
 * Connection owns an OpenAL device and its context, and a Scope makes that context current on the
 * calling thread for as long as the calls need it. Clips and voices share ownership of the
 * connection they were made on, so an old one closes only after the last of them has let go.
 * SetListener looks for a lost card now and then and calls Reconnect; voices of the old connection
 * then report their end, and clips fill a new buffer when they are next played.
 */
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

// Extension functions are looked up by name at run time. F must match the function's real
// signature, as the cast checks nothing.
template<class F>
F Function(const char* name)
{
    return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

// The drivers that OpenAL tries complain on the error stream when there is no sound card.
class SilentErrors
{
public:
    // Keeps a duplicate of the real error stream to put back later. The stream belongs to the
    // process, so what other threads write to it meanwhile is lost as well.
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

// Pairs of a name and its value, ended by a 0.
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
    // Takes over the device. If there is no context it must be closed here, because the destructor
    // doesn't run after a constructor that throws.
    Connection(ALCdevice* device, std::span<const ALCint> attributes)
        : m_device(device),
          m_context(alcCreateContext(device, attributes.data()))
    {
        if (!m_context)
        {
            alcCloseDevice(m_device);
            throw std::runtime_error("OpenAL gives no context");
        }
        const Scope current(*this);
        // Full volume up to the reference distance, then falling with the inverse of the distance:
        // with a reach of 5, a sound 10 away is heard at 5 / 10, or half.
        alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
    }
    ~Connection()
    {
        // The context goes first, since a device doesn't close while it has one.
        alcDestroyContext(m_context);
        alcCloseDevice(m_device);
    }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // Any call needs one: several devices may be open, and workers make clips. OpenAL complains of threads that end
    // with a connection of theirs.
    class Scope
    {
    public:
        explicit Scope(const Connection& connection) { SetThreadContext(connection.m_context); }
        ~Scope() { SetThreadContext(m_former); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        static ALCcontext* ThreadContext()
        {
            static const auto get = Function<PFNALCGETTHREADCONTEXTPROC>("alcGetThreadContext");
            return get();
        }
        static void SetThreadContext(ALCcontext* context)
        {
            static const auto set = Function<PFNALCSETTHREADCONTEXTPROC>("alcSetThreadContext");
            set(context);
        }

        // Initialised before the constructor's body sets the new context, so it holds the one from
        // before. That lets scopes nest, as they do when HasEnded calls State.
        ALCcontext* m_former = ThreadContext();
    };

    ALCdevice* Device() const { return m_device; }
    // The card, too, so that it rests. Those that can't go on with silence.
    void SetPaused(bool paused) const
    {
        static const auto pause = Function<LPALCDEVICEPAUSESOFT>("alcDevicePauseSOFT");
        static const auto resume = Function<LPALCDEVICERESUMESOFT>("alcDeviceResumeSOFT");
        if (alcIsExtensionPresent(m_device, "ALC_SOFT_pause_device") == ALC_TRUE)
            (paused ? pause : resume)(m_device);
    }
    bool IsLost() const
    {
        // Starts as connected, so a query that writes nothing doesn't count as a loss.
        ALCint isConnected = ALC_TRUE;
        alcGetIntegerv(m_device, ALC_CONNECTED, 1, &isConnected);
        return isConnected == ALC_FALSE;
    }

    // There is another one now.
    void Leave() const { m_isLeft = true; }
    bool IsLeft() const { return m_isLeft; }

private:
    ALCdevice* m_device;
    ALCcontext* m_context;
    // Mutable because connections are shared as pointers to const.
    mutable bool m_isLeft = false;
};

// m_connect is declared before m_connection and so is ready when it is called here.
OpenAlDevice::OpenAlDevice(Connect connect) : m_connect(std::move(connect)), m_connection(m_connect()) {}

std::shared_ptr<OpenAlDevice> OpenAlDevice::Open()
{
    const auto connect = []() -> std::shared_ptr<const Connection>
    {
        const SilentErrors silent;
        ALCdevice* card = alcOpenDevice(nullptr);
        return card ? std::make_shared<Connection>(card, CardAttributes) : nullptr;
    };
    // The constructor is private, which rules out make_shared.
    const std::shared_ptr<OpenAlDevice> device(new OpenAlDevice(connect));
    return device->m_connection ? device : nullptr;
}

std::shared_ptr<OpenAlDevice> OpenAlDevice::OpenLoopback(int samplesPerSecond)
{
    const auto connect = [samplesPerSecond]
    {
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
        ALCdevice* device = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
        return std::make_shared<const Connection>(device, attributes);
    };
    return std::shared_ptr<OpenAlDevice>(new OpenAlDevice(connect));
}

// MakeClip may run on a worker while Reconnect swaps the pointer. The copy made under the lock
// keeps its connection open even if it is replaced right after.
std::shared_ptr<const OpenAlDevice::Connection> OpenAlDevice::Current() const
{
    const std::scoped_lock lock(m_mutex);
    return m_connection;
}

void OpenAlDevice::Reconnect()
{
    // Connects before giving up the old one. If there is no card, nothing changes, and SetListener
    // tries again 60 calls later. The lock is held for the swap alone, so workers don't wait while
    // a card is opened.
    std::shared_ptr<const Connection> connection = m_connect();
    if (!connection)
        return;
    m_connection->Leave();
    const std::scoped_lock lock(m_mutex);
    m_connection = std::move(connection);
}

void OpenAlDevice::Render(std::span<float> samples)
{
    static const auto render = Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    // OpenAL counts frames of two floats, left and right: 960 floats are 480 frames.
    render(m_connection->Device(), samples.data(), ALCsizei(samples.size() / 2));
}

void OpenAlDevice::SetPaused(bool paused)
{
    m_connection->SetPaused(paused);
}

void OpenAlDevice::SetListener(const Vector3& position, const Quaternion& rotation)
{
    constexpr int FramesBetweenLooks = 60;
    if (++m_frames % FramesBetweenLooks == 0 && m_connection->IsLost())
        Reconnect();
    const Connection::Scope current(*m_connection);
    alListenerfv(AL_POSITION, Mirrored(position).data());
    const auto [atX, atY, atZ] = Mirrored(rotation * Vector3::Forward);
    const auto [upX, upY, upZ] = Mirrored(rotation * Vector3::Up);
    // OpenAL wants the direction of view first, then the one that leads up.
    const float orientation[] = {atX, atY, atZ, upX, upY, upZ};
    alListenerfv(AL_ORIENTATION, orientation);
}

// ---- Clips and voices ----------------------------------------------------------------------------------------------

class OpenAlDevice::BufferClip : public Clip
{
public:
    // Keeps the bytes of the file, not just the buffer, because a buffer belongs to one device and
    // has to be filled again for the next.
    BufferClip(std::shared_ptr<const Connection> connection, std::string_view file) : m_file(file)
    {
        Fill(std::move(connection));
    }
    ~BufferClip() override { Empty(); }

    // Made anew for another card.
    ALuint BufferFor(const std::shared_ptr<const Connection>& connection) const
    {
        if (m_connection != connection)
        {
            // Must come before Fill, which replaces the connection that the old buffer has to be
            // deleted on.
            Empty();
            Fill(connection);
        }
        return m_buffer;
    }

private:
    void Fill(std::shared_ptr<const Connection> connection) const
    {
        // Decoded before a buffer is made, so if this throws, none is left behind.
        const SoundFile sound = SoundFile::Read(m_file);
        m_connection = std::move(connection);
        const Connection::Scope current(*m_connection);
        alGenBuffers(1, &m_buffer);
        // The size is in bytes: 1000 samples of 16 bits are 2000.
        alBufferData(
            m_buffer, sound.m_channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, sound.m_samples.data(),
            ALsizei(sound.m_samples.size() * sizeof(std::int16_t)), sound.m_samplesPerSecond);
    }
    void Empty() const
    {
        const Connection::Scope current(*m_connection);
        alDeleteBuffers(1, &m_buffer);
    }

    std::string m_file;
    mutable std::shared_ptr<const Connection> m_connection;
    mutable ALuint m_buffer = 0;
};

// Owns one OpenAL source, and holds the clip so that the buffer outlives the source that plays it.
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
        const Connection::Scope current(*m_connection);
        // Runs before the members are released, so the source lets go of the buffer before the
        // clip can delete it.
        alDeleteSources(1, &m_source);
    }

    void SetVolume(float volume) override
    {
        const Connection::Scope current(*m_connection);
        alSourcef(m_source, AL_GAIN, volume);
    }

    void SetPosition(const Vector3& position) override
    {
        const Connection::Scope current(*m_connection);
        alSourcefv(m_source, AL_POSITION, Mirrored(position).data());
    }

    void SetPaused(bool paused) override
    {
        const Connection::Scope current(*m_connection);
        // Acts only on a source in the opposite state. Resuming one that has stopped would play it
        // from the beginning again.
        if (State() == (paused ? AL_PLAYING : AL_PAUSED))
            paused ? alSourcePause(m_source) : alSourcePlay(m_source);
    }

    // OpenAL stops everything where the card is lost, but what plays for ever waits for the next one.
    bool HasEnded() const override
    {
        const Connection::Scope current(*m_connection);
        ALint isLooping = AL_FALSE;
        const bool hasStopped = State() == AL_STOPPED;
        alGetSourcei(m_source, AL_LOOPING, &isLooping);
        return m_connection->IsLeft() || (hasStopped && isLooping == AL_FALSE);
    }

private:
    ALint State() const
    {
        const Connection::Scope current(*m_connection);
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
    return std::make_shared<BufferClip>(Current(), file);
}

std::unique_ptr<AudioDevice::Voice> OpenAlDevice::Play(const ClipPointer& clip, const VoiceSettings& settings)
{
    const Connection::Scope current(*m_connection);
    ALuint source = 0;
    // Clears any earlier error, so that the check below speaks of alGenSources alone. That fails
    // when the device has no source left.
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR)
        return nullptr;

    // The voice owns the source from here on, so it is deleted even if filling the buffer throws.
    auto voice = std::make_unique<SourceVoice>(m_connection, clip, source);
    // The cast holds only for clips that came from MakeClip of an OpenAlDevice. After a change of
    // card, this is where the clip is decoded anew.
    alSourcei(source, AL_BUFFER, ALint(static_cast<const BufferClip&>(*clip).BufferFor(m_connection)));
    alSourcei(source, AL_LOOPING, settings.m_isLooping);
    // Without a position the source is relative to the listener and lies at zero, so it stays with
    // him wherever he goes.
    alSourcei(source, AL_SOURCE_RELATIVE, !settings.m_position);
    alSourcef(source, AL_REFERENCE_DISTANCE, settings.m_reach);
    alSourcef(source, AL_PITCH, settings.m_pitch);
    voice->SetVolume(settings.m_volume);
    voice->SetPosition(settings.m_position.value_or(Vector3::Zero));
    // Last, so that the very first samples have the right volume, pitch and place.
    alSourcePlay(source);
    return voice;
}

} // namespace Engine
