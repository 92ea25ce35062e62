#include "packages/core/keyvaluesave/KeyValueSave.h"

#include "packages/core/keyvaluesave/KVSSerializer.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

#include <algorithm>
#include <stdexcept>

namespace Core
{

KeyValueSave::KeyValueSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream) : m_fileStream(std::move(fileStream))
{
    Load(false);
}

bool KeyValueSave::HasUnsavedModifications() const
{
    const auto isModified = [](const auto& entry) { return entry.second.IsModified(); };
    return m_isModified || std::ranges::any_of(m_chunks, isModified) || std::ranges::any_of(m_customChunks, isModified);
}

void KeyValueSave::Load(bool forceLoad)
{
    if (!forceLoad && HasUnsavedModifications())
    {
        Log::Warning(LogID::KVS, "Attempted to load with local modifications! Did not load data!");
        return;
    }
    if (!m_fileStream->Exists())
    {
        if (m_fileStream->BackupExists())
            RestoreBackup();
        return;
    }

    Content content = ReadFromStream(m_fileStream->Name(), m_fileStream->OpenRead());
    Apply(content, true);
    m_isModified = false;
    if (!content.m_damage)
        return;

    std::optional<KVSChunkCorruptedException> damage = content.m_damage;
    if (m_fileStream->BackupExists())
        damage = RestoreBackup();
    else
    {
        Log::Error(LogID::KVS, "No backup exists! Failed to restore backup,");
        m_fileStream->SetDamagedAside();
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
    m_isModified = true; // Encoding clears the chunks' own marks, whether or not the write succeeds.
    try
    {
        m_fileStream->Write(WriteToStream());
        m_isModified = false;
    }
    catch (const std::system_error& error)
    {
        Log::Error(LogID::KVS, "Exception when writing to disk! {0}", error.what());
        DispatchWriteException(error);
    }
}

void KeyValueSave::SaveTo(IKeyValueSaveFileStream& fileStream)
{
    m_isModified = HasUnsavedModifications(); // Encoding clears the chunks' own marks.
    fileStream.Write(WriteToStream());
}

void KeyValueSave::LoadFrom(const IKeyValueSaveFileStream& fileStream)
{
    Content content = ReadFromStream(fileStream.Name(), fileStream.OpenRead());
    if (!content.m_damage)
    {
        m_isModified = true;
        Apply(content, true);
    }
    if (content.m_damage)
        throw KVSChunkCorruptedException(*content.m_damage);
}

std::optional<KVSChunkCorruptedException> KeyValueSave::RestoreBackup()
{
    Log::Warning(LogID::KVS, "Restoring backup!");
    Content backup = ReadFromStream(m_fileStream->Name(), m_fileStream->OpenBackupRead());
    Apply(backup, !backup.m_damage);
    if (backup.m_damage)
    {
        Log::Error(LogID::KVS, "Failed to restore backup file!");
        m_fileStream->SetDamagedAside();
    }
    else
        Log::Info(LogID::KVS, "Backup restored, saving back to disk.");
    SaveRecovered();
    return backup.m_damage;
}

void KeyValueSave::EraseChunk(ChunkId chunkId, bool autoSave)
{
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
    if (customChunkId == 0)
        throw std::invalid_argument("Custom chunk ids start at 1");
    return m_customChunks[customChunkId];
}

void KeyValueSave::ForEachChunk(const std::function<void(std::uint32_t, IKVSChunk&)>& function)
{
    for (auto& [id, chunk] : m_chunks)
        function(id, chunk);
    for (auto& [id, chunk] : m_customChunks)
        function(std::uint32_t(id) << CUSTOM_BITSHIFT, chunk);
}

KeyValueSave::Content KeyValueSave::ReadFromStream(std::string streamName, KeyValueSaveReader reader)
{
    Content content;
    content.m_streamName = std::move(streamName);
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
    return content;
}

void KeyValueSave::AddRecord(Content& content, const SaveRecord& record)
{
    const ChunkId customId = ChunkId(record.m_chunkId >> CUSTOM_BITSHIFT);
    bool isNew = false;
    if (record.m_chunkId < CUSTOM_CHUNKS_START)
    {
        KVSChunk chunk;
        chunk.Load(record.m_data);
        isNew = content.m_chunks.try_emplace(ChunkId(record.m_chunkId), std::move(chunk)).second;
    }
    else if (record.m_chunkId == std::uint32_t(customId) << CUSTOM_BITSHIFT)
        isNew = content.m_customChunks.try_emplace(customId, record.m_data.begin(), record.m_data.end()).second;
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
    KeyValueSaveWriter writer;
    ForEachChunk([&](std::uint32_t id, IKVSChunk& chunk) { writer.WriteChunk(id, chunk.ToBytes(false)); });
    return writer;
}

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
        m_isModified = true;
        Save();
    }
}

void KeyValueSave::DispatchWriteException(const std::system_error& error)
{
    KeyValueIOException report{error, {}};
    ForEachChunk([&](std::uint32_t id, IKVSChunk& chunk)
                 { report.m_chunkSizes.emplace_back(id, chunk.ToBytes(false).size()); });
    WriteException.Raise(report);
}

} // namespace Core
