/*
 * Checks KeyValueSave from the outside: the bytes it writes, the backup beside the main file,
 * recovery from damage, background saves, custom chunks and the default save. The fixture gives
 * each test its own context, console capture and temporary folder, and Storage opens the same file
 * there as often as a test asks. Values are often written through one KeyValueSave and read
 * through another, so that they come from storage and not from memory. The damage tests change
 * bytes of a sound save and compare what survives.
 */
#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/keyvaluesave/KVSSerializer.h"
#include "tests/support/FileExchange.h"

#include <cstdlib>
#include <fstream>
#include <set>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Core;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

namespace fs = std::filesystem;
using Bytes = std::vector<std::uint8_t>;

class KeyValueSaveTest : public testing::Test
{
protected:
    // The members are made before this body runs, so the setting goes to this test's context.
    // Tests look at the files right after Save, so the work must be done by then.
    KeyValueSaveTest()
    {
        std::string pattern = fs::temp_directory_path() / "riro-save-XXXXXX";
        m_folder = mkdtemp(pattern.data());
        Engine::Workers::Current().SetInline(true);
    }
    ~KeyValueSaveTest() override { fs::remove_all(m_folder); }

    std::unique_ptr<IKeyValueSaveFileStream> Storage() const
    {
        return std::make_unique<KeyValueSaveFileStream>("Test", m_folder);
    }

    fs::path File(std::string_view ending = "") const { return m_folder / ("Test.sav" + std::string(ending)); }

    static std::string Read(const fs::path& path)
    {
        std::ostringstream text;
        text << std::ifstream(path, std::ios::binary).rdbuf();
        return text.str();
    }
    static void Write(const fs::path& path, std::string_view content)
    {
        std::ofstream(path, std::ios::binary) << content;
    }

    std::set<std::string> Files() const
    {
        std::set<std::string> names;
        for (const auto& entry : fs::directory_iterator(m_folder))
            names.insert(entry.path().filename());
        return names;
    }

    // Two chunks, written twice: the backup has the older values.
    void SaveTwice() const
    {
        KeyValueSave save(Storage());
        for (const char* value : {"old", "new"})
        {
            save.SetString("a", value, 0);
            save.SetString("b", value, 1);
            save.Save();
        }
    }

    // Finds the second record from the lowest byte of the first one's length. A first payload of
    // 49 bytes gives 37 + 4 + 49 = 90. Payloads must stay below 256 bytes, and without the cast a
    // length from 128 would be negative where char is signed.
    static std::size_t SecondRecord(std::string_view content)
    {
        constexpr std::size_t LengthOffset = 37;
        return LengthOffset + 4 + std::uint8_t(content[LengthOffset]);
    }

    // Each reaches up to the end.
    static std::string FalseRecords()
    {
        // 50,000 beginnings of 41 bytes make 2,050,000 bytes. A reader that hashed the rest of the
        // file for each would go through about 50 GB. The s suffix keeps the zero bytes, at which
        // appending a plain literal would stop.
        std::string records;
        for (int i = 0; i < 50'000; ++i)
            records += "\1\0\0\0 0123456789abcdef0123456789abcdef\0\0\x7f\0"s;
        return records;
    }

    void ExpectRecovery();

    // The last byte of the first or second record.
    static void DamageChunk(const fs::path& path, std::size_t index)
    {
        // A second call with the same index flips the bit back, which
        // TakesAnotherSaveWholeOrNotAtAll uses to repair the file. The file must hold two records,
        // as SaveTwice writes them.
        std::string content = Read(path);
        content[(index == 0 ? SecondRecord(content) : content.size()) - 1] ^= 1;
        Write(path, content);
    }

    Engine::Context m_application;
    Engine::Context::Scope m_current{m_application};
    Engine::ConsoleCapture m_console;
    fs::path m_folder;
};

// Values a and b of what SaveTwice wrote.
std::string Values(KeyValueSave& save)
{
    return save.GetString("a", "none", 0) + " " + save.GetString("b", "none", 1);
}

} // namespace

TEST_F(KeyValueSaveTest, WritesEveryChunkWithItsHash)
{
    KeyValueSave save(std::make_unique<KeyValueSaveMemoryStream>("memory"));
    save.GetCustomChunk<KVSChunk>(2);
    save.SetInt("a", 5, 1);
    EXPECT_FALSE(save.ContainsKey("a"));
    EXPECT_THROW(save.GetCustomChunk<KVSChunk>(0), std::invalid_argument);

    KeyValueSaveMemoryStream target("target");
    save.SaveTo(target);
    // SaveTo writes to another stream. The save's own stream doesn't have the value yet, so it
    // still counts as unsaved.
    EXPECT_TRUE(save.HasUnsavedModifications());
    EXPECT_EQ(
        std::string(target.Data()->begin(), target.Data()->end()),
        "\0\0\0\0 90da358e52ec8b0dd9b049966aa3ff96\61\0\0\0\x91\x81\xaa"
        "kvs.chunks\x92\xd2\0\0\0\xe\x91\x93\x92\xd2\0\0\0\4\x91\0\x92\xd2\0\0\0\4\x91\1"
        "\x92\xd2\0\0\0\4\x91\xce\0\2\0\0"
        "\1\0\0\0 aae4c26cb9a83c7049901778804f60d4\14\0\0\0\x91\x81\xa1\x61\x92\xd2\0\0\0\4\x91\5"
        "\0\0\2\0 1d61e3cabfa7a959ddb35eceda29865f\2\0\0\0\x91\x80"s);
}

TEST_F(KeyValueSaveTest, KeepsTheLastSaveAsBackup)
{
    KeyValueSave save(Storage());
    // Reading an absent key gives the default without marking a modification, so Save has nothing
    // to write and not even a file appears.
    save.GetInt("a", 0);
    save.Save();
    EXPECT_TRUE(m_console.Contains("Attempted to save with no local modifications, ignoring."));
    EXPECT_THAT(Files(), IsEmpty());

    save.SetInt("a", 1);
    save.Save();
    EXPECT_THAT(Files(), ElementsAre("Test.sav"));
    const std::string first = Read(File());

    save.SetInt("a", 2);
    // Load(false) refuses while 2 is unsaved. Had it loaded, the value would be 1 again and the
    // check behind the second save would fail.
    save.Load(false);
    EXPECT_TRUE(m_console.Contains("Attempted to load with local modifications! Did not load data!"));
    save.Save();
    EXPECT_THAT(Files(), ElementsAre("Test.sav", "Test.sav.bak"));
    EXPECT_EQ(Read(File(".bak")), first);
    EXPECT_EQ(KeyValueSave(Storage()).GetInt("a", 0), 2);

    save.DeleteFile();
    EXPECT_THAT(Files(), IsEmpty());
    EXPECT_EQ(save.GetInt("a", 0), 2);
}

TEST_F(KeyValueSaveTest, ChangesStayUnsavedWhenAWriteFails)
{
    KeyValueSave save(Storage());
    std::vector<std::pair<std::uint32_t, std::size_t>> sizes;
    save.WriteException.Add([&](const auto& report) { sizes = report.m_chunkSizes; });
    save.SetInt("a", 1);
    save.Save();

    // A directory under the name of the temporary file makes the write fail, while the main file
    // keeps the value 1.
    fs::create_directory(File(".tmp"));
    save.SetInt("a", 2);
    save.Save();
    EXPECT_TRUE(m_console.Contains("Exception when writing to disk! "));
    // 39 is the payload alone, since a record's header already has 41 bytes.
    EXPECT_THAT(sizes, ElementsAre(std::pair(0, 39)));
    EXPECT_TRUE(save.HasUnsavedModifications());
    EXPECT_EQ(KeyValueSave(Storage()).GetInt("a", 0), 1);

    fs::remove(File(".tmp"));
    save.Save();
    EXPECT_FALSE(save.HasUnsavedModifications());
    EXPECT_EQ(KeyValueSave(Storage()).GetInt("a", 0), 2);
}

TEST_F(KeyValueSaveTest, RecoversWhatItCanFromDamage)
{
    // The recovery runs once as the system is and once without file exchange. There the callback
    // makes the context current itself rather than rely on the fixture's scope.
    const auto recover = [this] { ExpectRecovery(); };
    recover();
    Tests::WithoutFileExchange(
        [&]
        {
            const Engine::Context::Scope current(m_application);
            recover();
        });
}

void KeyValueSaveTest::ExpectRecovery()
{
    struct Case
    {
        const char* m_name;
        std::function<void()> m_damage;
        std::string_view m_values;
        bool m_reports; // Instead of a silent restore.
        bool m_setsAside;
    };
    // If one of the files is whole, it is taken whole and in silence. If neither is, each chunk
    // comes from the main file, else from the backup, else it is lost, and that is reported. A
    // file cut behind its first record still has a sound chunk 0, yet it counts as broken, so the
    // result is "old old" and not "new old".
    const Case cases[] = {
        {"main", [&] { DamageChunk(File(), 1); }, "old old", false, false},
        {"no main", [&] { fs::remove(File()); }, "old old", false, false},
        {"cut to nothing", [&] { Write(File(), ""); }, "old old", false, false},
        {"cut behind a record", [&] { Write(File(), Read(File()).substr(0, SecondRecord(Read(File())))); }, "old old",
         false, false},
        {"too large", [&] { fs::resize_file(File(), 40'000'000'000); }, "old old", false, false},
        {"beginnings of records without end", [&] { Write(File(), FalseRecords()); }, "old old", false, false},
        {"unreadable",
         [&]
         {
             // A link to itself exists as a name but can't be opened.
             fs::remove(File());
             fs::create_symlink(File(), File());
         },
         "old old", false, false},
        {"no backup",
         [&]
         {
             DamageChunk(File(), 0);
             fs::remove(File(".bak"));
         },
         "none new", true, true},
        {"different chunks of both",
         [&]
         {
             // Value a is sound only in the backup and b only in the main file, so the result has
             // to mix old and new.
             DamageChunk(File(), 0);
             DamageChunk(File(".bak"), 1);
         },
         "old new", true, true},
        {"the same chunk of both",
         [&]
         {
             DamageChunk(File(), 1);
             DamageChunk(File(".bak"), 1);
         },
         "new none", true, true},
        {"everything",
         [&]
         {
             Write(File(), "no save");
             Write(File(".bak"), "no");
         },
         "none none", true, true},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.m_name);
        KeyValueSave(Storage()).DeleteFile();
        // Made while there is no file, so that the damage is first met in Load, when ReadException
        // has its handler.
        KeyValueSave save(Storage());
        SaveTwice();
        test.m_damage();
        m_console.Clear();

        bool reported = false;
        save.ReadException.Add([&](const auto&) { reported = true; });
        save.Load(true);
        EXPECT_EQ(Values(save), test.m_values);
        EXPECT_EQ(reported, test.m_reports);
        EXPECT_EQ(m_console.Contains(" corrupted in "), test.m_reports);
        EXPECT_EQ(fs::exists(File(".damaged")), test.m_setsAside);

        // Both files hold it now.
        EXPECT_FALSE(save.HasUnsavedModifications());
        EXPECT_EQ(Read(File()), Read(File(".bak")));
        m_console.Clear();
        KeyValueSave again(Storage());
        EXPECT_EQ(Values(again), test.m_values);
        EXPECT_THAT(m_console.Lines(), IsEmpty());
    }
}

// Without a backup, flipping any bit or cutting the file anywhere costs at most the chunk that it hits.
TEST_F(KeyValueSaveTest, DamageNeverSpreads)
{
    const std::string values[] = {"short", std::string(100, 'x') + "compressed"};
    KeyValueSaveMemoryStream target("target");
    {
        KeyValueSave save(std::make_unique<KeyValueSaveMemoryStream>("memory"));
        save.SetString("a", values[0], 0);
        save.SetString("a", values[1], 1);
        save.SaveTo(target);
    }
    const Bytes& sound = *target.Data();
    constexpr std::size_t HeaderSize = 41;
    constexpr std::size_t IdSize = 4;
    // 41 - 4 = 37 is the length byte that SecondRecord reads too, so the first payload must stay
    // below 256 bytes here as well.
    const std::size_t secondRecord = HeaderSize + sound[HeaderSize - IdSize];

    // The bytes from hit up to, but without, hitEnd are damaged. With the second record at 90, a
    // flip at 89 touches chunk 0 only, a flip at 90 touches chunk 1 only, and a cut at 60 touches
    // both.
    const auto load = [&](Bytes bytes, std::size_t hit, std::size_t hitEnd)
    {
        m_console.Clear();
        KeyValueSave save(std::make_unique<KeyValueSaveMemoryStream>("memory", std::move(bytes)));
        for (std::uint16_t chunk = 0; chunk < 2; ++chunk)
        {
            const bool isHit = chunk == 0 ? hit < secondRecord : hitEnd > secondRecord;
            const std::string found = save.GetString("a", "none", chunk);
            // A hit chunk may still load, but then with its right value. If it is lost, the
            // console must say so; a wrong value fails the test.
            if (isHit && found == "none")
                EXPECT_TRUE(m_console.Contains("Failed to restore backup"));
            else
                EXPECT_EQ(found, values[chunk]);
        }
    };

    for (std::size_t i = 0; i < sound.size(); ++i)
    {
        SCOPED_TRACE(i);
        if (i != 0)
            load({sound.begin(), sound.begin() + std::ptrdiff_t(i)}, i, sound.size());

        for (int bit = 0; bit < 8; ++bit)
        {
            Bytes bytes = sound;
            bytes[i] ^= std::uint8_t(1 << bit);
            load(std::move(bytes), i, i + 1);
        }
    }
}

// With one, it is the last save or the one before, whole.
TEST_F(KeyValueSaveTest, DamageBesideABackupLosesOneSaveAtTheMost)
{
    // A memory stream with a sound backup in a second one. Recovery finds it through BackupExists
    // and OpenBackupRead, without files being written for each of the many trials.
    class BackedUp : public KeyValueSaveMemoryStream
    {
    public:
        BackedUp(Bytes data, const Bytes& backup)
            : KeyValueSaveMemoryStream("main", std::move(data)),
              m_backup("backup", backup)
        {
        }
        bool BackupExists() const override { return true; }
        KeyValueSaveReader OpenBackupRead() const override { return m_backup.OpenRead(); }

    private:
        KeyValueSaveMemoryStream m_backup;
    };
    SaveTwice();
    const auto bytes = [](const std::string& text) { return Bytes(text.begin(), text.end()); };
    const Bytes sound = bytes(Read(File()));
    const Bytes backup = bytes(Read(File(".bak")));
    const auto expectWhole = [&](Bytes damaged)
    {
        KeyValueSave save(std::make_unique<BackedUp>(std::move(damaged), backup));
        EXPECT_THAT(Values(save), testing::AnyOf("new new", "old old"));
    };
    for (std::size_t i = 0; i < sound.size(); ++i)
    {
        SCOPED_TRACE(i);
        expectWhole({sound.begin(), sound.begin() + std::ptrdiff_t(i)});
        for (int bit = 0; bit < 8; ++bit)
        {
            Bytes damaged = sound;
            damaged[i] ^= std::uint8_t(1 << bit);
            expectWhole(std::move(damaged));
        }
    }
}

// Saves on real workers, of which each may be the last.
TEST_F(KeyValueSaveTest, SavesInTheBackgroundStayInOrder)
{
    Engine::Workers::Current().SetInline(false);
    for (int last = 1; last < 30; ++last)
    {
        // Round 3 saves 0, 1, 2 and 3, and round 4 must then read 3. After an odd round nothing
        // waits, so the next opening has to see saves that may still have been under way. An even
        // round waits, then reads through a second object while the first still lives.
        KeyValueSave save(Storage());
        EXPECT_EQ(save.GetInt("a", 0), last - 1);
        for (int value = 0; value <= last; ++value)
        {
            save.SetInt("a", value);
            save.Save();
        }
        if (last % 2 == 0)
        {
            save.WaitUntilSaved();
            EXPECT_EQ(KeyValueSave(Storage()).GetInt("a", 0), last);
        }
    }
}

TEST_F(KeyValueSaveTest, TakesAnotherSaveWholeOrNotAtAll)
{
    SaveTwice();
    KeyValueSave save(std::make_unique<KeyValueSaveMemoryStream>("memory"));
    save.SetString("a", "mine");
    save.SetString("c", "mine", 2);
    save.Save();

    // Only chunk 1 is damaged, yet a must stay "mine" too: LoadFrom has to find the damage before
    // it takes over a chunk.
    DamageChunk(File(), 1);
    EXPECT_THROW(save.LoadFrom(*Storage()), KVSChunkCorruptedException);
    EXPECT_EQ(Values(save), "mine none");
    EXPECT_FALSE(save.HasUnsavedModifications());

    DamageChunk(File(), 1); // The same bit again.
    // Chunk 2 isn't in the source and stays. The loaded values aren't in this save's own stream
    // yet, so they count as unsaved.
    save.LoadFrom(*Storage());
    EXPECT_EQ(Values(save), "new new");
    EXPECT_EQ(save.GetString("c", "", 2), "mine");
    EXPECT_TRUE(save.HasUnsavedModifications());
}

TEST_F(KeyValueSaveTest, CarriesCustomChunksUnread)
{
    {
        KeyValueSave save(Storage());
        save.GetCustomChunk<KVSChunk>(3).Data().SetInt("a", 1);
        save.Save();
    }
    KeyValueSave save(Storage());
    // Plain chunk 3 and custom chunk 3 are different chunks. This object hasn't asked for the
    // custom one, yet Save must write it again, or its value 1 would be lost.
    save.SetInt("a", 2, 3);
    save.Save();
    EXPECT_EQ(KeyValueSave::PeekCustomChunkFromFile<KVSChunk>(*Storage(), 3).Data().GetInt("a", 0), 1);
    EXPECT_EQ(KeyValueSave::PeekChunkFromFile(*Storage(), 3).GetInt("a", 0), 2);
    EXPECT_THROW(KeyValueSave::PeekChunkFromFile(*Storage(), 4), KVSChunkNotFoundException);

    // No Save follows, so EraseAll(true) itself has to reach the file, and the custom chunk goes
    // with the rest.
    save.EraseAll(true);
    EXPECT_THROW(KeyValueSave::PeekChunkFromFile(*Storage(), 3), KVSChunkNotFoundException);
    EXPECT_EQ(KeyValueSave(Storage()).GetCustomChunk<KVSChunk>(3).Data().GetInt("a", 0), 0);
}

TEST_F(KeyValueSaveTest, EachApplicationHasItsOwnDefaultSave)
{
    const fs::path folder = m_folder / "made" / "at the first write";
    Engine::Device::Current().m_persistentFolder = folder;
    DefaultSave::Instance().SetInt("a", 1);
    DefaultSave::Instance().Save();
    EXPECT_TRUE(fs::exists(folder / "CoreSave.sav"));

    // Replaces the default save of this context only. The second context below reads 1 from the
    // file again, once its own device has the folder.
    DefaultSave::SetCustomDefaultSave(std::make_unique<KeyValueSaveMemoryStream>("memory"));
    EXPECT_EQ(DefaultSave::Instance().GetInt("a", 0), 0);

    Engine::Context other;
    Engine::Context::Scope scope(other);
    Engine::Device::Current().m_persistentFolder = folder;
    EXPECT_EQ(DefaultSave::Instance().GetInt("a", 0), 1);
}

// A program that knows the format only reads a save with every kind of value, and writes the same in other valid forms.
TEST_F(KeyValueSaveTest, OtherProgramsReadAndWriteTheFormat)
{
    KeyValueSave save(Storage());
    // Several values lie at a limit or beyond a narrower type: 4,000,000,000 doesn't fit a signed
    // and -5,000,000,000 no 32-bit integer. The decimal must keep its last zero.
    save.SetBool("bool", true);
    save.SetByte("byte", 255);
    save.SetShort("short", -32768);
    save.SetUShort("ushort", 65535);
    save.SetInt("int", -70000);
    save.SetUInt("uint", 4'000'000'000);
    save.SetLong("long", -5'000'000'000);
    save.SetULong("ulong", ~std::uint64_t(0));
    save.SetFloat("float", 2);
    save.SetDouble("double", 0.1);
    save.SetDecimal("decimal", Decimal("-1.50"));
    save.SetString("string", "Grüße");
    save.SetString("null", std::nullopt);
    // A tick is 100 ns. 17,000,000,000,000,001 ticks after the epoch are 1,700,000,000,000,000,100
    // ns, and the last tick shows that no digit is lost on the way.
    const std::int64_t ticks = Engine::DateTime::UnixEpochTicks + 17'000'000'000'000'001;
    save.SetDateTime("time", Engine::DateTime(ticks, Engine::DateTime::Kind::Utc));
    save.GetDictionary("outer", true)->GetDictionary("inner", true)->SetInt("a", 1);
    save.GetList("list", true)->AddInt(300);
    save.GetList("list", true)->AddString(std::string(300, 'x'));
    save.SetInt("a", 1, 1);
    save.Save();

    // The script's path is relative, so the tests must run from the folder that holds it. Its
    // error output goes into the same file, which the assertion prints on failure.
    const std::string command = Engine::Format(
        "/usr/bin/python3 tests/packages/core/keyvaluesave/savefile.py '{0}' '{1}' >'{2}' 2>&1", File().string(),
        (m_folder / "Other.sav").string(), (m_folder / "output").string());
    ASSERT_EQ(std::system(command.c_str()), 0) << Read(m_folder / "output");
    // The test doesn't set the kvs.chunks entries: chunk 0 also holds the list of the chunks in
    // the file.
    EXPECT_EQ(
        Read(m_folder / "output"), "0/bool bool True\n"
                                   "0/byte byte 255\n"
                                   "0/short short -32768\n"
                                   "0/ushort ushort 65535\n"
                                   "0/int int -70000\n"
                                   "0/uint uint 4000000000\n"
                                   "0/long long -5000000000\n"
                                   "0/ulong ulong 18446744073709551615\n"
                                   "0/float float 2.0\n"
                                   "0/double double 0.1\n"
                                   "0/decimal decimal -1.50\n"
                                   "0/string string Grüße\n"
                                   "0/null string None\n"
                                   "0/time time 1700000000000000100\n"
                                   "0/outer/inner/a int 1\n"
                                   "0/list/0 int 300\n"
                                   "0/list/1 string " +
                                       std::string(300, 'x') +
                                       "\n"
                                       "0/kvs.chunks/0 int 0\n"
                                       "0/kvs.chunks/1 int 1\n"
                                       "1/a int 1\n");

    // The other program writes the same values in other bytes, so both chunks are read and
    // serialized anew before they are compared.
    const KeyValueSaveFileStream other("Other", m_folder);
    for (const std::uint16_t chunk : {0, 1})
        EXPECT_EQ(
            KVSSerializer::Serialize(KeyValueSave::PeekChunkFromFile(other, chunk)),
            KVSSerializer::Serialize(KeyValueSave::PeekChunkFromFile(*Storage(), chunk)));
}
