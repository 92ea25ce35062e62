/*
 * Turns the recipes in a folder into sounds, packed in one bank or written as single files. The
 * recipes are loaded by path, each score is played, and the recording is encoded in memory. For a
 * bank, each recording also gets an event that says how to play it, and snapshots get events
 * without a sound. Recipes are loaded through the current assets, so both ways in set up an
 * application and its scope before they read anything.
 */
#include "tools/make_sounds/synthesis/SoundBank.h"

#include "engine/application/Application.h"
#include "engine/audio/AudioBank.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/text/Format.h"
#include "tools/make_sounds/synthesis/Synthesiser.h"

#include <cmath>
#include <cstring>
#include <fstream>
#include <map>

#include <openssl/sha.h>
#include <sndfile.h>

namespace Tools
{

namespace
{

// ---- Sound files ---------------------------------------------------------------------------------------------------

struct Writer
{
    // Stands in for a file on disk: libsndfile calls the functions below with a pointer to this
    // object.
    std::string m_bytes;
    std::size_t m_position = 0;

    static Writer& Of(void* data) { return *static_cast<Writer*>(data); }

    static sf_count_t Size(void* data) { return sf_count_t(Of(data).m_bytes.size()); }
    static sf_count_t Tell(void* data) { return sf_count_t(Of(data).m_position); }

    // The encoder may go back, as it does to put the final length into the header of a WAV file.
    static sf_count_t Seek(sf_count_t offset, int from, void* data)
    {
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? Tell(data) : Size(data);
        Of(data).m_position = std::size_t(start + offset);
        return Tell(data);
    }

    static sf_count_t Read(void* target, sf_count_t count, void* data)
    {
        const std::size_t copied =
            Of(data).m_bytes.copy(static_cast<char*>(target), std::size_t(count), Of(data).m_position);
        Of(data).m_position += copied;
        return sf_count_t(copied);
    }

    static sf_count_t Write(const void* source, sf_count_t count, void* data)
    {
        Writer& writer = Of(data);
        const std::size_t end = writer.m_position + std::size_t(count);
        // Grows only when the end is passed: 44 bytes written at the start of 100 replace the
        // first 44 and leave 100.
        writer.m_bytes.resize(std::max(writer.m_bytes.size(), end));
        std::memcpy(writer.m_bytes.data() + writer.m_position, source, std::size_t(count));
        writer.m_position = end;
        return count;
    }
};

// The format is one of libsndfile's, a container joined with an encoding.
std::string ToFile(const Recording& recording, int format)
{
    const auto& [left, right] = recording;
    std::vector<float> samples;
    for (std::size_t i = 0; i < left.size(); ++i)
    {
        // Both sides alternate, left first, as libsndfile expects. The right one is empty for
        // mono.
        samples.push_back(left[i]);
        if (!right.empty())
            samples.push_back(right[i]);
    }

    Writer writer;
    SF_VIRTUAL_IO functions = {Writer::Size, Writer::Seek, Writer::Read, Writer::Write, Writer::Tell};
    SF_INFO info{};
    info.samplerate = SamplesPerSecond;
    info.channels = right.empty() ? 1 : 2;
    info.format = format;
    SNDFILE* file = sf_open_virtual(&functions, SFM_WRITE, &info, &writer);
    // There is no file to ask yet; with a null pointer libsndfile tells why the last opening
    // failed.
    if (!file)
        throw std::runtime_error(sf_strerror(nullptr));
    double quality = 0.6;
    // Matters to Vorbis; the samples of a WAV file aren't compressed.
    sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    // In pieces: the encoder puts each call's samples on the stack.
    constexpr std::size_t Piece = 4096;
    // The size of a piece is even, so the two sides of a moment are never parted between calls.
    for (std::size_t i = 0; i < samples.size(); i += Piece)
        sf_write_float(file, samples.data() + i, sf_count_t(std::min(Piece, samples.size() - i)));
    // Closing writes what the encoder still holds, so the bytes are complete only after it and may
    // not be taken before.
    if (sf_close(file) != 0)
        throw std::runtime_error("The sound can't be written");
    return std::move(writer.m_bytes);
}

// ---- Recipes -------------------------------------------------------------------------------------------------------

using Recipes = std::map<std::string, const Engine::Asset*>; // By their paths, without the ending.

// Needs the scope of an application, since it loads from the current assets. The map sorts by
// path, so the order of the events doesn't hang on the order in which the disk lists its files.
Recipes ReadRecipes(const std::filesystem::path& folder)
{
    Recipes recipes;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    {
        // "SFX/Timers/Tick.json" below the folder becomes "SFX/Timers/Tick", with the same slashes
        // on all platforms. This is the name for loading, for the event and for errors.
        const std::string path = entry.path().lexically_relative(folder).replace_extension().generic_string();
        if (entry.path().extension() != ".json" || path.starts_with("Instruments/"))
            continue;
        recipes[path] = Engine::Assets::Current().Load<Engine::Asset>(path);
    }
    return recipes;
}

// Calls a function for each score with its path and what was played.
template<class F>
void PlayAll(const Recipes& recipes, F&& use)
{
    for (const auto& [path, recipe] : recipes)
    {
        const auto* score = dynamic_cast<const Score*>(recipe);
        if (!score)
            continue;
        try
        {
            // The recording is gone after the call, so the function must take what it needs at
            // once. Its errors are caught here too and get the path in front.
            use(path, *score, Play(*score));
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(path + ": " + error.what());
        }
    }
}

Engine::AudioEvent MakeEvent(const std::string& path)
{
    Engine::AudioEvent event;
    event.m_path = "event:/" + path;
    // Without a '/' in the path, the whole of it becomes the name of the bus.
    event.m_bus = "bus:/" + path.substr(0, path.rfind('/'));
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(event.m_path.data()), event.m_path.size(), digest);
    // The first bytes of the hash serve as the number. It stays the same from build to build as
    // long as the path does; moving or renaming a recipe gives its event a new one.
    std::memcpy(&event.m_id, digest, sizeof event.m_id);
    return event;
}

Engine::AudioEvent MakeEvent(const std::string& path, const Score& score, const Recording& recording)
{
    Engine::AudioEvent event = MakeEvent(path);
    event.m_clip = path + ".ogg";
    // The left side has samples even for mono, so it gives the length.
    event.m_seconds = float(recording[0].size()) / SamplesPerSecond;
    const float loudest = LoudnessOf(recording);
    // Playing has already raised the sound as far as it could; a volume above 1 would be needed
    // for the rest.
    if (score.m_loudness > loudest)
        throw std::runtime_error(Engine::Format("It can't be louder than {0:F1}", loudest));
    // The clip is kept as it was recorded and turned down when played: -20 wanted and -14 recorded
    // give 10^(-6 / 20), about 0.5.
    event.m_volume = std::pow(10.0F, (score.m_loudness - loudest) / 20);
    event.m_pitchVariation = score.m_pitchVariation;
    event.m_fadeOut = score.m_fadeOut;
    event.m_reach = score.m_reach;
    event.m_isLooping = score.m_isLooping;
    return event;
}

} // namespace

std::string MakeSoundBank(const std::filesystem::path& folder)
{
    Engine::Application application({.m_assets = std::make_shared<Engine::FolderSource>(folder)});
    // Must last as long as recipes are loaded and used.
    const Engine::Context::Scope current(application.GetContext());
    const Recipes recipes = ReadRecipes(folder);
    std::map<std::string, std::string> files;
    auto& bank = Engine::Asset::Create<Engine::AudioBank>();
    PlayAll(
        recipes,
        [&](const std::string& path, const Score& score, const Recording& recording)
        {
            bank.m_events.push_back(MakeEvent(path, score, recording));
            // Stored under the very name the event has for its clip.
            files[bank.m_events.back().m_clip] = ToFile(recording, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
        });
    // Snapshots have no clip and no length; only path, bus and number are made as for sounds.
    for (const auto& [path, recipe] : recipes)
        if (const auto* snapshot = dynamic_cast<const Snapshot*>(recipe))
        {
            bank.m_events.push_back(MakeEvent(path));
            bank.m_events.back().m_isLooping = true;
            bank.m_events.back().m_silencedBus = snapshot->m_silencedBus;
        }
    // Comes last, since it writes down the events gathered until here.
    files[std::string(Engine::AudioBank::AssetName) + ".json"] = Engine::WriteObjectFile(bank);
    return Engine::AssetBundle::Write(files);
}

// The files have the loudness of the recording: the volume that a bank's event would add isn't
// applied, so sounds can't be compared for loudness by them.
void WriteSounds(const std::filesystem::path& folder, const std::filesystem::path& target)
{
    Engine::Application application({.m_assets = std::make_shared<Engine::FolderSource>(folder)});
    const Engine::Context::Scope current(application.GetContext());
    PlayAll(
        ReadRecipes(folder),
        [&](const std::string& path, const Score&, const Recording& recording)
        {
            const std::filesystem::path file = target / (path + ".wav");
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file, std::ios::binary) << ToFile(recording, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
        });
}

} // namespace Tools
