#pragma once

#include "engine/events/Event.h"
#include "packages/core/keyvaluesave/KVSChunk.h"
#include "packages/core/keyvaluesave/KVSList.h"
#include "packages/core/keyvaluesave/SaveQueue.h"

#include <functional>
#include <map>

namespace Core
{

// The store behind every persisted value: typed values by key, in chunks by number.
//
// Values change in memory; Save has a worker write them all. Interrupted at any moment, it leaves the old or the new
// save, whole. Damaged data is replaced by the backup. Without a sound backup, every chunk that is sound in either
// is kept and the damaged files are set aside. For the main thread only.
class KeyValueSave
{
public:
    using Key = std::string_view;
    using ChunkId = std::uint16_t;
    static constexpr ChunkId DEFAULT_CHUNK = 0;

    // A write that failed, with the sizes of the chunks by their ids in the file.
    struct KeyValueIOException
    {
        const std::system_error& m_error;
        std::vector<std::pair<std::uint32_t, std::size_t>> m_chunkSizes;
    };
    Engine::Event<const KeyValueIOException&> WriteException;

    // Data was damaged and the backup could not replace it.
    Engine::Event<const KVSChunkCorruptedException&> ReadException;

    // Loads the storage at once.
    explicit KeyValueSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream);
    ~KeyValueSave(); // What was saved is on the disk then.
    KeyValueSave(const KeyValueSave&) = delete;
    KeyValueSave& operator=(const KeyValueSave&) = delete;

    // Typed values, as KVSDictionary has them. Naming a chunk creates it.
    bool GetBool(Key key, bool defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetBool(Key key, bool value, ChunkId chunk = DEFAULT_CHUNK);
    std::uint8_t GetByte(Key key, std::uint8_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetByte(Key key, std::uint8_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::int16_t GetShort(Key key, std::int16_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetShort(Key key, std::int16_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::uint16_t GetUShort(Key key, std::uint16_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetUShort(Key key, std::uint16_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::int32_t GetInt(Key key, std::int32_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetInt(Key key, std::int32_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::uint32_t GetUInt(Key key, std::uint32_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetUInt(Key key, std::uint32_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::int64_t GetLong(Key key, std::int64_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetLong(Key key, std::int64_t value, ChunkId chunk = DEFAULT_CHUNK);
    std::uint64_t GetULong(Key key, std::uint64_t defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetULong(Key key, std::uint64_t value, ChunkId chunk = DEFAULT_CHUNK);
    float GetFloat(Key key, float defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetFloat(Key key, float value, ChunkId chunk = DEFAULT_CHUNK);
    double GetDouble(Key key, double defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetDouble(Key key, double value, ChunkId chunk = DEFAULT_CHUNK);
    Decimal GetDecimal(Key key, Decimal defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetDecimal(Key key, Decimal value, ChunkId chunk = DEFAULT_CHUNK);
    Engine::DateTime GetDateTime(Key key, Engine::DateTime defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    void SetDateTime(Key key, Engine::DateTime value, ChunkId chunk = DEFAULT_CHUNK);
    std::string GetString(Key key, std::string_view defaultValue, ChunkId chunk = DEFAULT_CHUNK);
    std::optional<std::string> GetString(Key key, std::nullopt_t, ChunkId chunk = DEFAULT_CHUNK);
    void SetString(Key key, std::optional<std::string_view> value, ChunkId chunk = DEFAULT_CHUNK);
    std::shared_ptr<KVSDictionary> GetDictionary(Key key, bool createIfDoesntExist, ChunkId chunk = DEFAULT_CHUNK);
    std::shared_ptr<KVSDictionary>
    SetDictionary(Key key, std::shared_ptr<KVSDictionary> dictionary, ChunkId chunk = DEFAULT_CHUNK);
    std::shared_ptr<KVSList> GetList(Key key, bool createIfDoesntExist, ChunkId chunk = DEFAULT_CHUNK);
    std::shared_ptr<KVSList> SetList(Key key, std::shared_ptr<KVSList> list, ChunkId chunk = DEFAULT_CHUNK);
    void RemoveKey(Key key, ChunkId chunk = DEFAULT_CHUNK);
    bool ContainsKey(Key key, ChunkId chunk = DEFAULT_CHUNK);

    bool HasUnsavedModifications() const;

    // Reads the storage into the store. With unsaved changes it does nothing unless forced.
    void Load(bool forceLoad);
    // Writes everything if anything changed, in the background. A failure leaves the changes unsaved; it is logged and
    // raised as WriteException at the next of these calls.
    void Save();
    void WaitUntilSaved();
    // Whether that would take no time.
    bool IsSaved() const { return !m_saves->IsWriting(); }
    bool HasWriteFailed(); // The last one.

    // Another storage, such as the payload of a cloud save. Loading replaces the chunks that it holds, all or, when one
    // is damaged, none; they count as changed then. Keys of the default chunk that are this device's own stay as they
    // are.
    void SaveTo(IKeyValueSaveFileStream& fileStream);
    void LoadFrom(const IKeyValueSaveFileStream& fileStream, const std::function<bool(Key)>& isOwn = {});
    // Whether LoadFrom would find a whole save there.
    static bool IsSound(const IKeyValueSaveFileStream& fileStream);

    // Replaces the chunks by those of the backup and saves them. From a damaged backup it takes only chunks that the
    // store lacks, and returns the damage.
    std::optional<KVSChunkCorruptedException> RestoreBackup();

    void EraseChunk(ChunkId chunkId, bool autoSave);
    void EraseAll(bool autoSave);
    void EraseAllCustomChunks();

    // The values in memory stay.
    void DeleteFile() { m_saves->Storage().DeleteFile(); }

    // A chunk in a format of its own, as its parser class. Ids start at 1.
    template<std::derived_from<IKVSChunk> T>
    T& GetCustomChunk(ChunkId customChunkId)
    {
        return CustomChunk(customChunkId).Parse<T>();
    }

    // Reads one chunk of a storage without a store.
    static KVSDictionary PeekChunkFromFile(const IKeyValueSaveFileStream& fileStream, ChunkId chunk);
    template<std::derived_from<IKVSChunk> T>
    static T PeekCustomChunkFromFile(const IKeyValueSaveFileStream& fileStream, ChunkId chunk)
    {
        T parser;
        parser.Load(Peek(fileStream, std::uint32_t(chunk) << CUSTOM_BITSHIFT));
        return parser;
    }

private:
    // In the file, ids from CUSTOM_CHUNKS_START on are those of custom chunks.
    static constexpr int CUSTOM_BITSHIFT = 16;
    static constexpr std::uint32_t CUSTOM_CHUNKS_START = 1 << CUSTOM_BITSHIFT;

    // A list in the default chunk of the ids of all chunks in the file. Without it a lost record wouldn't be missed,
    // and older saves have none.
    static constexpr std::string_view CHUNK_IDS_KEY = "kvs.chunks";

    // The sound part of a stream, and its first damage.
    struct Content
    {
        std::string m_streamName;
        std::map<ChunkId, KVSChunk> m_chunks;
        std::map<ChunkId, std::vector<std::uint8_t>> m_customChunks;
        std::optional<std::vector<std::uint32_t>> m_expectedIds;
        std::optional<KVSChunkCorruptedException> m_damage;

        bool IsEmpty() const { return m_chunks.empty() && m_customChunks.empty(); }
        bool Contains(std::uint32_t id) const;
        bool TakeExpectedIds(KVSDictionary& data); // False when it has none.
        void CheckIds();
    };

    KVSDictionary& Chunk(ChunkId chunkId) { return m_chunks[chunkId].Data(); }
    KVSCustomChunk& CustomChunk(ChunkId customChunkId);

    // Calls the function with each chunk and its id in the file.
    void ForEachChunk(const std::function<void(std::uint32_t, IKVSChunk&)>& function);

    static Content ReadFromStream(std::string streamName, const std::function<KeyValueSaveReader()>& open);
    static void ReadRecords(Content& content, KeyValueSaveReader reader);
    static void AddRecord(Content& content, const SaveRecord& record);
    static bool IsDefaultChunk(Content& content, std::span<const std::uint8_t> data);
    static std::vector<std::uint8_t> Peek(const IKeyValueSaveFileStream& fileStream, std::uint32_t chunkId);
    KeyValueSaveWriter WriteToStream();
    void ListChunkIds();

    // Chunks that the store has already are replaced, or kept.
    void Apply(Content& content, bool replace);
    void KeepOwn(KVSDictionary& data, const std::function<bool(Key)>& isOwn);
    // Saves twice, so that the backup has everything too.
    void SaveRecovered();
    void ReportFailure();
    void DispatchWriteException(const std::system_error& error);

    std::shared_ptr<SaveQueue> m_saves;
    std::map<ChunkId, KVSChunk> m_chunks;
    std::map<ChunkId, KVSCustomChunk> m_customChunks;
    bool m_isModified = false; // Beside the chunks' own marks.
};

} // namespace Core
