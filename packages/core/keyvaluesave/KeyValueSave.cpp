/*
 * Keeps chunks of values in memory and moves them to and from a storage of records. Reading
 * collects the sound records and the first damage in a Content, which Apply then merges into the
 * store; Load turns to RestoreBackup when something was damaged. Saving encodes the chunks on the
 * calling thread and hands the result to the SaveQueue, whose failures surface in ReportFailure at
 * a later call. The store's own flag, the chunks' marks and the queue's failure together decide
 * whether there is anything to save.
 */
#include "packages/core/keyvaluesave/KeyValueSave.h"

#include "packages/core/keyvaluesave/KVSSerializer.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

#include <algorithm>
#include <stdexcept>

namespace Core
{

KeyValueSave::KeyValueSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream)
    : m_saves(std::make_shared<SaveQueue>(std::move(fileStream)))
{
    Load(false);
}

KeyValueSave::~KeyValueSave()
{
    // Called for its waiting alone, as in WaitUntilSaved.
    m_saves->Storage();
}

bool KeyValueSave::HasUnsavedModifications() const
{
    const auto isModified = [](const auto& entry) { return entry.second.IsModified(); };
    // By the time a worker fails, Save has already cleared the flag and the marks. Without asking
    // the queue, the next Save would find nothing to do and the changes would stay off the disk.
    return m_isModified || m_saves->HasFailed() || std::ranges::any_of(m_chunks, isModified) ||
           std::ranges::any_of(m_customChunks, isModified);
}

void KeyValueSave::Load(bool forceLoad)
{
    if (!forceLoad && HasUnsavedModifications())
    {
        Log::Warning(LogID::KVS, "Attempted to load with local modifications! Did not load data!");
        return;
    }
    IKeyValueSaveFileStream& storage = m_saves->Storage();
    if (!storage.Exists())
    {
        if (storage.BackupExists())
            RestoreBackup();
        return;
    }

    Content content = ReadFromStream(storage.Name(), [&] { return storage.OpenRead(); });
    // Without a backup, an empty file is taken as an empty save and raises nothing.
    if (content.IsEmpty() && !content.m_damage && storage.BackupExists())
        content.m_damage.emplace(content.m_streamName, DEFAULT_CHUNK); // Cut to nothing: every save has a chunk.
    // Sound chunks go in even beside damaged ones, and before the backup is tried, so that a
    // damaged backup only fills the gaps. Apply can also add damage of its own, so the check has
    // to follow it.
    Apply(content, true);
    m_isModified = false;
    if (!content.m_damage)
        return;

    std::optional<KVSChunkCorruptedException> damage = content.m_damage;
    // A whole backup returns no damage, which keeps ReadException for data that is really lost.
    if (storage.BackupExists())
        damage = RestoreBackup();
    else
    {
        Log::Error(LogID::KVS, "No backup exists! Failed to restore backup,");
        // Has to come before SaveRecovered, whose writes replace the damaged file.
        storage.SetDamagedAside();
        SaveRecovered();
    }
    if (damage)
    {
        Log::Exception(LogID::KVS, damage->what()); // Nobody can listen yet while the store is being made.
        ReadException.Raise(*damage);
    }
}

void KeyValueSave::Save()
{
    if (!HasUnsavedModifications())
    {
        Log::Warning(LogID::KVS, "Attempted to save with no local modifications, ignoring.");
        return;
    }
    // Tells of the earlier write before a new one follows. It comes before the flag is set because
    // dispatching a failure encodes the chunks too.
    ReportFailure();
    m_isModified = true; // Encoding clears the chunks' own marks, whether or not it succeeds.
    m_saves->Write(WriteToStream());
    // Reached only when neither encoding nor queueing threw; otherwise the flag stays up and a
    // later Save tries again.
    m_isModified = false;
    ReportFailure(); // Where workers' jobs run on this thread.
}

void KeyValueSave::WaitUntilSaved()
{
    m_saves->Storage();
    ReportFailure();
}

bool KeyValueSave::HasWriteFailed()
{
    ReportFailure();
    return m_saves->HasFailed();
}

// Rethrows the worker's exception to learn its type. Anything other than a system_error passes on
// to the caller.
void KeyValueSave::ReportFailure()
{
    const std::exception_ptr failure = m_saves->TakeError();
    if (!failure)
        return;
    try
    {
        std::rethrow_exception(failure);
    }
    catch (const std::system_error& error)
    {
        Log::Error(LogID::KVS, "Exception when writing to disk! {0}", error.what());
        DispatchWriteException(error);
    }
}

// This copy goes elsewhere, so changes that the store's own storage lacks must still count as
// unsaved afterwards.
void KeyValueSave::SaveTo(IKeyValueSaveFileStream& fileStream)
{
    m_isModified = HasUnsavedModifications(); // Encoding clears the chunks' own marks.
    fileStream.Write(WriteToStream());
}

void KeyValueSave::LoadFrom(const IKeyValueSaveFileStream& fileStream, const std::function<bool(Key)>& isOwn)
{
    Content content = ReadFromStream(fileStream.Name(), [&] { return fileStream.OpenRead(); });
    if (!content.m_damage)
    {
        // Own values are merged into the content before it replaces the chunk. If the content has
        // no default chunk, the store's one isn't replaced and there is nothing to merge.
        if (const auto found = content.m_chunks.find(DEFAULT_CHUNK); isOwn && found != content.m_chunks.end())
            KeepOwn(found->second.Data(), isOwn);
        m_isModified = true;
        Apply(content, true);
    }
    // Asked again because Apply notes a custom chunk whose parser refused its bytes.
    if (content.m_damage)
        throw KVSChunkCorruptedException(*content.m_damage);
}

bool KeyValueSave::IsSound(const IKeyValueSaveFileStream& fileStream)
{
    const Content content = ReadFromStream(fileStream.Name(), [&] { return fileStream.OpenRead(); });
    // An empty stream shows no damage, yet it isn't a save.
    return !content.m_damage && !content.IsEmpty();
}

// Own keys are first removed from the incoming data, then put back from the store. A key that is
// own but unknown to the store therefore ends up absent, instead of taking the other device's
// value.
void KeyValueSave::KeepOwn(KVSDictionary& data, const std::function<bool(Key)>& isOwn)
{
    for (const std::string& key : data.Keys())
        if (isOwn(key))
            data.RemoveKey(key);
    for (const auto& [key, value] : Chunk(DEFAULT_CHUNK).Values())
        if (isOwn(key))
            data.Put(key, value);
}

std::optional<KVSChunkCorruptedException> KeyValueSave::RestoreBackup()
{
    Log::Warning(LogID::KVS, "Restoring backup!");
    IKeyValueSaveFileStream& storage = m_saves->Storage();
    Content backup = ReadFromStream(storage.Name(), [&] { return storage.OpenBackupRead(); });
    // A whole backup wins over what is in memory. A damaged one may not overwrite chunks that were
    // read soundly from the save.
    Apply(backup, !backup.m_damage);
    if (backup.m_damage)
    {
        Log::Error(LogID::KVS, "Failed to restore backup file!");
        storage.SetDamagedAside();
    }
    else
        Log::Info(LogID::KVS, "Backup restored, saving back to disk.");
    SaveRecovered();
    return backup.m_damage;
}

void KeyValueSave::EraseChunk(ChunkId chunkId, bool autoSave)
{
    // An erased chunk takes its mark with it, so the store's flag has to remember the change.
    // Erasing an unknown id changes nothing.
    m_isModified |= m_chunks.erase(chunkId) > 0;
    if (autoSave)
        Save();
}

void KeyValueSave::EraseAll(bool autoSave)
{
    m_isModified |= !m_chunks.empty();
    m_chunks.clear();
    EraseAllCustomChunks();
    if (autoSave)
        Save();
}

void KeyValueSave::EraseAllCustomChunks()
{
    m_isModified |= !m_customChunks.empty();
    m_customChunks.clear();
}

KVSDictionary KeyValueSave::PeekChunkFromFile(const IKeyValueSaveFileStream& fileStream, ChunkId chunk)
{
    return KVSSerializer::Deserialize(Peek(fileStream, chunk));
}

KVSCustomChunk& KeyValueSave::CustomChunk(ChunkId customChunkId)
{
    // Shifted, 0 would still be 0 in the file, which is the default chunk's id.
    if (customChunkId == 0)
        throw std::invalid_argument("Custom chunk ids start at 1");
    return m_customChunks[customChunkId];
}

// Goes through ordinary chunks first, each map in ascending order, so the default chunk with its
// list of ids is written ahead of the rest. Custom chunk 3 gets the file id 3 << 16 = 196608,
// while ordinary chunk 3 keeps 3.
void KeyValueSave::ForEachChunk(const std::function<void(std::uint32_t, IKVSChunk&)>& function)
{
    for (auto& [id, chunk] : m_chunks)
        function(id, chunk);
    for (auto& [id, chunk] : m_customChunks)
        function(std::uint32_t(id) << CUSTOM_BITSHIFT, chunk);
}

// Takes a function instead of a reader so that a failure to open is caught here as well and
// becomes damage.
KeyValueSave::Content
KeyValueSave::ReadFromStream(std::string streamName, const std::function<KeyValueSaveReader()>& open)
{
    Content content;
    content.m_streamName = std::move(streamName);
    try
    {
        ReadRecords(content, open());
        content.CheckIds();
    }
    catch (const std::system_error&) // Nothing of it can be read.
    {
        content.m_damage.emplace(content.m_streamName, DEFAULT_CHUNK, std::current_exception());
    }
    return content;
}

// Goes on after damage to save what is sound behind it. A record is bad if its own check fails,
// which leaves the inner exception null, or if AddRecord throws. Only the first damage is kept.
void KeyValueSave::ReadRecords(Content& content, KeyValueSaveReader reader)
{
    while (const std::optional<SaveRecord> record = reader.ReadChunk())
    {
        std::exception_ptr inner;
        try
        {
            if (record->IsSound())
            {
                AddRecord(content, *record);
                continue;
            }
        }
        catch (const std::exception&)
        {
            inner = std::current_exception();
        }
        if (!content.m_damage)
            content.m_damage.emplace(content.m_streamName, record->m_chunkId, inner);
        reader.SkipDamage();
    }
}

bool KeyValueSave::Content::Contains(std::uint32_t id) const
{
    // File id 5 is looked up as ordinary chunk 5, and 131072 as custom chunk 131072 >> 16 = 2.
    return id < CUSTOM_CHUNKS_START ? m_chunks.contains(ChunkId(id))
                                    : m_customChunks.contains(ChunkId(id >> CUSTOM_BITSHIFT));
}

bool KeyValueSave::Content::TakeExpectedIds(KVSDictionary& data)
{
    const std::shared_ptr<KVSList> ids = data.GetList(CHUNK_IDS_KEY, false);
    if (!ids)
        return false;
    m_expectedIds.emplace();
    // The list holds signed numbers, and the cast restores large ids: custom chunk 40000 has the
    // file id 2621440000, is listed as -1673527296 and comes back unchanged.
    for (std::size_t i = 0; i < ids->Count(); ++i)
        m_expectedIds->push_back(std::uint32_t(ids->GetInt(i)));
    return true;
}

// Compares what was read with the list, if there was one. If chunk 5 was read under the id 7, then
// 5 is missing and 7 is unlisted, so 7 is dropped. While nothing is missing, unlisted chunks stay.
void KeyValueSave::Content::CheckIds()
{
    if (!m_expectedIds)
        return;
    const auto missing = std::ranges::find_if_not(*m_expectedIds, [this](std::uint32_t id) { return Contains(id); });
    if (missing == m_expectedIds->end())
        return;
    if (!m_damage)
        m_damage.emplace(m_streamName, *missing);

    // It may be there under another id, which is nobody's then.
    const auto isExpected = [this](std::uint32_t id) { return std::ranges::count(*m_expectedIds, id) > 0; };
    std::erase_if(m_chunks, [&](const auto& entry) { return !isExpected(entry.first); });
    std::erase_if(
        m_customChunks, [&](const auto& entry) { return !isExpected(std::uint32_t(entry.first) << CUSTOM_BITSHIFT); });
}

// Damage may have given it the id of a custom one.
bool KeyValueSave::IsDefaultChunk(Content& content, std::span<const std::uint8_t> data)
{
    if (content.m_expectedIds)
        return false;
    try
    {
        KVSDictionary dictionary = KVSSerializer::Deserialize(data);
        // Keeps the list although AddRecord then refuses the record, so that CheckIds can still
        // use it.
        return content.TakeExpectedIds(dictionary);
    }
    catch (const std::runtime_error&) // Bytes in a format of their own.
    {
        return false;
    }
}

// Accepts a record only under an id that fits it and that is still free; ReadRecords turns the
// exception into damage. A chunk with the list of ids has to be number 0. Of two records with the
// same id the first stays.
void KeyValueSave::AddRecord(Content& content, const SaveRecord& record)
{
    const ChunkId customId = ChunkId(record.m_chunkId >> CUSTOM_BITSHIFT);
    bool isNew = false;
    if (record.m_chunkId < CUSTOM_CHUNKS_START)
    {
        KVSChunk chunk;
        chunk.Load(record.m_data);
        const bool isDefault = content.TakeExpectedIds(chunk.Data());
        isNew = (!isDefault || record.m_chunkId == DEFAULT_CHUNK) &&
                content.m_chunks.try_emplace(ChunkId(record.m_chunkId), std::move(chunk)).second;
    }
    else if (record.m_chunkId == std::uint32_t(customId) << CUSTOM_BITSHIFT)
        isNew = !IsDefaultChunk(content, record.m_data) &&
                content.m_customChunks.try_emplace(customId, record.m_data.begin(), record.m_data.end()).second;
    if (!isNew)
        throw std::runtime_error("A record has another one's id, or one that no chunk has");
}

std::vector<std::uint8_t> KeyValueSave::Peek(const IKeyValueSaveFileStream& fileStream, std::uint32_t chunkId)
{
    KeyValueSaveReader reader = fileStream.OpenRead();
    const std::optional<SaveRecord> record = reader.PeekChunk(chunkId);
    if (!record)
        throw KVSChunkNotFoundException(fileStream.Name(), chunkId);
    if (!record->IsSound())
        throw KVSChunkCorruptedException(fileStream.Name(), chunkId);
    return {record->m_data.begin(), record->m_data.end()};
}

KeyValueSaveWriter KeyValueSave::WriteToStream()
{
    // Has to come first, since the list is encoded as part of the default chunk.
    ListChunkIds();
    KeyValueSaveWriter writer;
    ForEachChunk([&](std::uint32_t id, IKVSChunk& chunk) { writer.WriteChunk(id, chunk.ToBytes(false)); });
    return writer;
}

void KeyValueSave::ListChunkIds()
{
    // Creates the default chunk if it is missing, before the ids are gathered, so the list
    // includes 0 and even an emptied store writes one chunk.
    KVSDictionary& data = Chunk(DEFAULT_CHUNK);
    const auto ids = std::make_shared<KVSList>();
    ForEachChunk([&](std::uint32_t id, IKVSChunk&) { ids->AddInt(std::int32_t(id)); });
    const std::shared_ptr<KVSList> known = data.GetList(CHUNK_IDS_KEY, false);
    if (!known || known->Values() != ids->Values())
        data.SetList(CHUNK_IDS_KEY, ids);
}

// Moves the ordinary chunks out, so the content's are not to be used afterwards. Chunks that the
// content lacks stay in the store. A refused custom chunk is noted as damage and the loop goes on
// with the next.
void KeyValueSave::Apply(Content& content, bool replace)
{
    for (auto& [id, chunk] : content.m_chunks)
        if (replace || !m_chunks.contains(id))
            m_chunks.insert_or_assign(id, std::move(chunk));
    for (const auto& [id, data] : content.m_customChunks)
    {
        if (!replace && m_customChunks.contains(id))
            continue;
        try
        {
            CustomChunk(id).Load(data);
        }
        catch (const std::exception&) // A parser that is in use refuses the data.
        {
            content.m_damage.emplace(
                content.m_streamName, std::uint32_t(id) << CUSTOM_BITSHIFT, std::current_exception());
        }
    }
}

void KeyValueSave::SaveRecovered()
{
    for (int copy = 0; copy < 2; ++copy)
    {
        // Save clears the flag, and without setting it again the second round would be ignored.
        // Waiting lets the first file land before the second write turns it into the backup.
        m_isModified = true;
        Save();
        WaitUntilSaved();
    }
}

void KeyValueSave::DispatchWriteException(const std::system_error& error)
{
    // The report only refers to the error, so listeners must not keep it beyond the call. Sizes
    // are measured now and include changes made since the failed write.
    KeyValueIOException report{error, {}};
    ForEachChunk([&](std::uint32_t id, IKVSChunk& chunk)
                 { report.m_chunkSizes.emplace_back(id, chunk.ToBytes(false).size()); });
    WriteException.Raise(report);
}

} // namespace Core
