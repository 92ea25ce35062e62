#pragma once

#include "engine/objects/Asset.h"
#include "engine/scenes/AssetSource.h"

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine
{

// A bundle that can't be used: it is missing, cut off, damaged, or another one than expected.
class AssetBundleError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// What is known of a bundle before it is opened.
struct ExpectedBundle
{
    std::uint32_t m_crc = 0; // 0: any.
    std::uint64_t m_largestSize = ~std::uint64_t(0);
};

// Many files in one, which never changes. Any thread may make one and read from it; one that exists is whole.
//
// It starts with the eight bytes "RIROBND1", its own length (64 bits), the CRC-32 of all that follows, and the length
// of the file list (32 bits each). The list gives each file's size (64 bits), its path's length (32 bits) and its path;
// the files' bytes follow in the same order. Numbers are little-endian.
class AssetBundle : public AssetSource
{
public:
    using Pointer = std::shared_ptr<const AssetBundle>;

    // Files are read in pieces of this size.
    static constexpr std::size_t ChunkSize = 0x100000;

    // Checks the whole file, then leaves it on the disk and reads from it what is asked for. The progress goes to 1.
    static Pointer Open(
        const std::filesystem::path& file, const ExpectedBundle& expected = {}, std::atomic<float>* progress = nullptr);
    // Keeps all of it in memory.
    static Pointer Load(
        const std::filesystem::path& file, const ExpectedBundle& expected = {}, std::atomic<float>* progress = nullptr);
    static Pointer FromMemory(std::string bytes, const ExpectedBundle& expected = {});

    // The bytes of a bundle with these files, by their paths.
    static std::string Write(const std::map<std::string, std::string>& files);

    ~AssetBundle() override;

    std::uint32_t Crc() const { return m_crc; }
    std::optional<std::string> Read(std::string_view path) const override;

    // Makes the asset of the file `<name>.json`, anew at each call; it stays when the bundle goes. None without such an
    // asset.
    template<class T>
    T* LoadAsset(std::string_view name) const
    {
        return dynamic_cast<T*>(LoadAsset(name));
    }
    Asset* LoadAsset(std::string_view name) const;

private:
    struct Header;
    class File;
    struct Entry
    {
        std::uint64_t m_offset;
        std::uint64_t m_size;
    };

    AssetBundle(const Header& header, std::uint32_t crc, std::unique_ptr<const File> file, std::string bytes);
    static Pointer
    Read(const std::filesystem::path& path, bool keep, const ExpectedBundle& expected, std::atomic<float>* progress);
    void ReadBytes(std::uint64_t offset, std::span<char> bytes) const;
    void ReadList(const Header& header);

    std::unique_ptr<const File> m_file; // Or the bytes.
    std::string m_bytes;
    std::uint32_t m_crc = 0;
    std::map<std::string, Entry, std::less<>> m_entries;
};

} // namespace Engine
