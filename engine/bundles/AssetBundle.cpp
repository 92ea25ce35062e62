/*
 * Reads, checks and writes bundles that hold many files behind one header. Opening checks the
 * header, then the checksum over the bytes behind it, then the list of files, and throws at the
 * first step that fails. After that nothing changes: Read looks a path up among the entries, and
 * ReadBytes fetches its bytes from the open file or from memory, whichever the bundle holds. Write
 * builds the layout that the other side reads.
 */
#include "engine/bundles/AssetBundle.h"

#include "engine/async/Workers.h"
#include "engine/scenes/ObjectFile.h"

#include <bit>
#include <cstring>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

namespace Engine
{

namespace
{

// Numbers go between memory and the bundle as raw bytes, so the machine's order has to be that of
// the format.
static_assert(std::endian::native == std::endian::little);

std::uint32_t Crc32(std::uint32_t crc, std::span<const char> bytes)
{
    return std::uint32_t(crc32_z(crc, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

template<class T>
void Append(std::string& bytes, const T& value)
{
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

} // namespace

// Copied to and from the bundle as it lies in memory: 8 + 8 + 4 + 4 = 24 bytes without gaps.
// Another order or size of these fields would be another format.
struct AssetBundle::Header
{
    std::array<char, 8> m_magic = {'R', 'I', 'R', 'O', 'B', 'N', 'D', '1'};
    std::uint64_t m_length = 0;
    std::uint32_t m_crc = 0;
    std::uint32_t m_listSize = 0;

    static constexpr std::size_t CheckedFrom = 20; // Behind the checksum.

    // Looks only at what the header claims, so a wrong file is turned down before its content is
    // gone through. Whether the content fits the claimed checksum is found out in the constructor.
    void Check(std::uint64_t size, const ExpectedBundle& expected) const
    {
        if (m_magic != Header().m_magic)
            throw AssetBundleError("The file is no asset bundle");
        if (m_length != size)
            throw AssetBundleError("The asset bundle is cut off");
        if (size > expected.m_largestSize)
            throw AssetBundleError("The asset bundle is larger than expected");
        if (expected.m_crc != 0 && m_crc != expected.m_crc)
            throw AssetBundleError("The asset bundle is another one than expected");
    }
};

class AssetBundle::File
{
public:
    explicit File(const std::filesystem::path& path) : m_descriptor(open(path.c_str(), O_RDONLY | O_CLOEXEC))
    {
        struct stat status = {};
        if (m_descriptor < 0 || fstat(m_descriptor, &status) != 0)
            throw AssetBundleError("The file can't be opened");
        m_size = std::uint64_t(status.st_size);
    }
    ~File() { close(m_descriptor); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    std::uint64_t Size() const { return m_size; }

    // pread takes the offset with each call and moves no shared position, so several threads can
    // read from one descriptor at once. It may give fewer bytes than asked for, hence the loop; 0
    // means that the file ended early.
    void Read(std::uint64_t offset, std::span<char> bytes) const
    {
        while (!bytes.empty())
        {
            const ssize_t count = pread(m_descriptor, bytes.data(), bytes.size(), off_t(offset));
            if (count <= 0)
                throw AssetBundleError("The file can't be read to its end");
            offset += std::uint64_t(count);
            bytes = bytes.subspan(std::size_t(count));
        }
    }

private:
    int m_descriptor;
    std::uint64_t m_size = 0;
};

AssetBundle::~AssetBundle() = default;

// ---- Opening -------------------------------------------------------------------------------------------------------

AssetBundle::Pointer
AssetBundle::Open(const std::filesystem::path& file, const ExpectedBundle& expected, std::atomic<float>* progress)
{
    return Read(file, false, expected, progress);
}

AssetBundle::Pointer
AssetBundle::Load(const std::filesystem::path& file, const ExpectedBundle& expected, std::atomic<float>* progress)
{
    return Read(file, true, expected, progress);
}

AssetBundle::Pointer AssetBundle::Read(
    const std::filesystem::path& path, bool keep, const ExpectedBundle& expected, std::atomic<float>* progress)
{
    auto file = std::make_unique<const File>(path);
    const std::uint64_t size = file->Size();
    Header header;
    file->Read(0, std::span(reinterpret_cast<char*>(&header), sizeof header));
    header.Check(size, expected);

    // Comes after the check, so the largest expected size also limits this memory. Without keep,
    // one buffer of at most a chunk serves for all chunks in turn.
    std::string bytes(std::size_t(keep ? size : std::min<std::uint64_t>(size, ChunkSize)), '\0');
    std::uint32_t crc = 0;
    for (std::uint64_t position = 0; position < size;)
    {
        Workers::Current().ThrowIfStopping();
        const std::size_t count = std::size_t(std::min<std::uint64_t>(size - position, ChunkSize));
        const std::span<char> chunk(bytes.data() + (keep ? position : 0), count);
        file->Read(position, chunk);
        // The first chunk leaves out the 20 bytes of magic, length and checksum. It can't be
        // shorter than that, as the 24 bytes of the header were read before.
        crc = Crc32(crc, chunk.subspan(position == 0 ? Header::CheckedFrom : 0));
        position += count;
        // At 1 all is read, but the checksum is compared only afterwards, so opening may still
        // fail.
        if (progress)
            *progress = float(double(position) / double(size));
    }
    return Pointer(
        keep ? new AssetBundle(header, crc, nullptr, std::move(bytes))
             : new AssetBundle(header, crc, std::move(file), {}));
}

AssetBundle::Pointer AssetBundle::FromMemory(std::string bytes, const ExpectedBundle& expected)
{
    Header header;
    if (bytes.size() < sizeof header)
        throw AssetBundleError("The file is no asset bundle");
    std::memcpy(&header, bytes.data(), sizeof header);
    header.Check(bytes.size(), expected);
    const std::uint32_t crc = Crc32(0, std::span<const char>(bytes).subspan(Header::CheckedFrom));
    return Pointer(new AssetBundle(header, crc, nullptr, std::move(bytes)));
}

AssetBundle::AssetBundle(const Header& header, std::uint32_t crc, std::unique_ptr<const File> file, std::string bytes)
    : m_file(std::move(file)),
      m_bytes(std::move(bytes)),
      m_crc(crc)
{
    if (header.m_crc != crc)
        throw AssetBundleError("The asset bundle is damaged");
    // Reads through m_file or m_bytes, so one of them must be in place by now.
    ReadList(header);
}

// The checksum guards against accidents only: the list may still say anything.
void AssetBundle::ReadList(const Header& header)
{
    // What no list or file has claimed yet is counted in left. Each length is compared with it, or
    // with the rest of the list, before use, so the subtractions can't wrap and no entry reaches
    // beyond the bundle.
    const AssetBundleError bad("The asset bundle's list of files is wrong");
    std::uint64_t left = header.m_length - sizeof header;
    if (header.m_listSize > left)
        throw bad;
    std::string list(header.m_listSize, '\0');
    ReadBytes(sizeof header, list);
    left -= header.m_listSize;

    std::string_view rest = list;
    const auto take = [&]<class T>(T& value)
    {
        if (rest.size() < sizeof value)
            throw bad;
        std::memcpy(&value, rest.data(), sizeof value);
        rest.remove_prefix(sizeof value);
    };
    while (!rest.empty())
    {
        std::uint64_t size = 0;
        std::uint32_t pathSize = 0;
        take(size);
        take(pathSize);
        if (size > left || pathSize > rest.size())
            throw bad;
        // The content still left begins where this file does. With a length of 100, a header of 24
        // and a list of 16, left starts at 60 and the first offset is 40. A path that comes twice
        // keeps its last entry.
        m_entries.insert_or_assign(std::string(rest.substr(0, pathSize)), Entry{header.m_length - left, size});
        rest.remove_prefix(pathSize);
        left -= size;
    }
    if (left != 0)
        throw bad;
}

// ---- Using ---------------------------------------------------------------------------------------------------------

void AssetBundle::ReadBytes(std::uint64_t offset, std::span<char> bytes) const
{
    if (m_file)
        m_file->Read(offset, bytes);
    else
        std::copy_n(m_bytes.data() + offset, bytes.size(), bytes.data());
}

std::optional<std::string> AssetBundle::Read(std::string_view path) const
{
    const auto found = m_entries.find(path);
    if (found == m_entries.end())
        return std::nullopt;
    std::string bytes(std::size_t(found->second.m_size), '\0');
    ReadBytes(found->second.m_offset, bytes);
    return bytes;
}

Asset* AssetBundle::LoadAsset(std::string_view name) const
{
    const std::optional<std::string> text = Read(std::string(name) + ".json");
    if (!text)
        return nullptr;
    ObjectFile::Contents contents;
    ObjectFile(std::string(name), *text).Load(contents);
    return contents.m_asset;
}

// ---- Writing -------------------------------------------------------------------------------------------------------

std::string AssetBundle::Write(const std::map<std::string, std::string>& files)
{
    // List and contents both follow the map's order, so no offsets are stored: ReadList gets them
    // by adding up the sizes.
    std::string list;
    std::string contents;
    for (const auto& [path, bytes] : files)
    {
        Append(list, std::uint64_t(bytes.size()));
        Append(list, std::uint32_t(path.size()));
        list += path;
        contents += bytes;
    }

    Header header;
    header.m_length = sizeof header + list.size() + contents.size();
    header.m_listSize = std::uint32_t(list.size());
    std::string bundle;
    Append(bundle, header);
    bundle += list;
    bundle += contents;
    // The checksum covers m_listSize and all behind it, so it needs the finished bundle. The
    // header goes in without it first and is then written over.
    header.m_crc = Crc32(0, std::span<const char>(bundle).subspan(Header::CheckedFrom));
    std::memcpy(bundle.data(), &header, sizeof header);
    return bundle;
}

} // namespace Engine
