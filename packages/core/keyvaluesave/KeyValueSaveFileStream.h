#pragma once

#include "packages/core/keyvaluesave/SaveRecords.h"

#include <filesystem>

namespace Core
{

// Where a save is kept.
class IKeyValueSaveFileStream
{
public:
    virtual ~IKeyValueSaveFileStream() = default;

    // How messages call it.
    virtual std::string Name() const = 0;

    virtual bool Exists() const = 0;
    virtual KeyValueSaveReader OpenRead() const = 0;

    // What was there before the last write.
    virtual bool BackupExists() const = 0;
    virtual KeyValueSaveReader OpenBackupRead() const = 0;

    // Replaces the whole content, or raises a std::system_error and leaves it. Called on a worker, never beside others
    // of these.
    virtual void Write(const KeyValueSaveWriter& writer) = 0;

    // Keeps copies of what is there now, damaged as it is, before writes replace it.
    virtual void SetDamagedAside() {}

    virtual void DeleteFile() = 0;
};

// A save in files: "Name.sav" with its backup "Name.sav.bak". Damaged ones are kept with
// ".damaged" at the end of their names.
class KeyValueSaveFileStream : public IKeyValueSaveFileStream
{
public:
    // In the application's persistent folder.
    explicit KeyValueSaveFileStream(std::string_view fileName);
    KeyValueSaveFileStream(std::string_view fileName, const std::filesystem::path& basePath);

    std::string Name() const override { return m_filePath.string(); }
    bool Exists() const override { return IsThere(m_filePath); }
    KeyValueSaveReader OpenRead() const override;
    bool BackupExists() const override;
    KeyValueSaveReader OpenBackupRead() const override;
    void Write(const KeyValueSaveWriter& writer) override;
    void SetDamagedAside() override;
    void DeleteFile() override;

    static constexpr std::string_view EXTENSION = ".sav";

private:
    // Whether or not it can be read.
    static bool IsThere(const std::filesystem::path& file);
    std::filesystem::path Companion(std::string_view ending) const;

    std::filesystem::path m_filePath;
};

// A save in memory, without a backup.
class KeyValueSaveMemoryStream : public IKeyValueSaveFileStream
{
public:
    explicit KeyValueSaveMemoryStream(std::string name) : m_name(std::move(name)) {}
    KeyValueSaveMemoryStream(std::string name, std::vector<std::uint8_t> data)
        : m_name(std::move(name)),
          m_data(std::move(data))
    {
    }

    // None before the first write.
    const std::optional<std::vector<std::uint8_t>>& Data() const { return m_data; }

    std::string Name() const override { return m_name; }
    bool Exists() const override { return m_data.has_value(); }
    KeyValueSaveReader OpenRead() const override { return KeyValueSaveReader(m_data.value()); }
    bool BackupExists() const override { return false; }
    KeyValueSaveReader OpenBackupRead() const override;
    void Write(const KeyValueSaveWriter& writer) override { m_data = writer.Stream(); }
    void DeleteFile() override { m_data.reset(); }

private:
    std::string m_name;
    std::optional<std::vector<std::uint8_t>> m_data;
};

} // namespace Core
