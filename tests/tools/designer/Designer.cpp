/*
 * Makes random slips in a copy of the game's content and publishes them as the tools would. Draw
 * asks DrawAny for a table change, a file change or a new level, and gets a Change with the whole
 * new text; Publish imports or writes that text and gives back the faults. The choices come from
 * m_chance, so a seed repeats them while the content stays the same. Table and file changes leave
 * the copy alone until Publish, but AddLevel puts files into it while drawing.
 */
#include "tests/tools/designer/Designer.h"

#include "engine/json/JSON.h"
#include "engine/scenes/AssetSource.h"
#include "engine/text/Format.h"
#include "game/bots/BotRecording.h"
#include "game/world/Level.h"
#include "tools/balancing/editor/BalancingEditor.h"
#include "tools/balancing/editor/BalancingFile.h"
#include "tools/check_content/checker/ContentChecker.h"

#include <fstream>
#include <regex>
#include <set>

namespace Tools
{

namespace
{

constexpr const char* Tables[] = {"BotNames", "Chests",    "EarnedChests", "Environment", "FreeChests",
                                  "Level",    "NUFChests", "PlacementXP",  "PlayerLevel", "Rewards"};
constexpr const char* Files[] = {
    "Backend/RemoteConfig/Season.json", "Backend/Inbox.json", "Resources/Store/ProductCatalogue.json",
    "Phone/Shop.json"};

void Write(const std::filesystem::path& file, const std::string& text)
{
    std::ofstream(file, std::ios::binary) << text;
}

// As spreadsheets do, from A to Z. What is empty comes last.
void Sort(std::vector<CsvLine>::iterator begin, std::vector<CsvLine>::iterator end, std::size_t column)
{
    // The pair puts false before true, so filled cells come first. Cells are compared as text, so
    // '10' stands before '9', and rows with equal cells keep their order.
    std::stable_sort(
        begin, end,
        [column](const CsvLine& a, const CsvLine& b)
        { return std::pair(a[column].empty(), a[column]) < std::pair(b[column].empty(), b[column]); });
}

} // namespace

Designer::Designer(std::filesystem::path folder, std::uint64_t seed) : m_folder(std::move(folder)), m_chance(seed)
{
    std::filesystem::remove_all(m_folder);
    std::filesystem::copy("content", m_folder, std::filesystem::copy_options::recursive);
}

Designer::Change Designer::Draw()
{
    // A slip can leave things as they were, such as a cell that gets its own value, so it draws
    // until something differs.
    for (;;)
        if (Change change = DrawAny(); change.m_isOther)
            return change;
}

Designer::Change Designer::DrawAny()
{
    const auto pick = [this](const auto& list) { return list[m_chance.Range(0, int(std::size(list)))]; };
    // The upper end of Range is left out: of ten draws, one is a file, one a new level, two are
    // Settings and six another table.
    switch (m_chance.Range(0, 10))
    {
    case 0:
        return ChangeFile(pick(Files));
    case 1:
        return AddLevel();
    case 2:
    case 3:
        return ChangeTable("Settings"); // There are many.
    default:
        return ChangeTable(pick(Tables));
    }
}

Designer::Change Designer::ChangeTable(std::string_view table)
{
    const bool areSettings = table == "Settings";
    const std::string old = BalancingEditor(m_folder).Export(table);
    std::vector<CsvLine> lines = ReadCsv(old);
    const auto first = lines.begin() + (areSettings ? 2 : 3);
    const auto line = first + m_chance.Range(0, int(lines.end() - first));
    // Counts from 1 and includes the head, as a spreadsheet does. It is made now because erase and
    // insert below make line invalid.
    const std::string place = Engine::Format("line {0}, ", line - lines.begin() + 1);
    Change change{.m_file = std::string(table) + ".csv", .m_clues = {line->front(), std::string(table)}};

    if (m_chance.Range(0, 3) == 0) // In the title.
    {
        constexpr const char* Versions[] = {"1.1.0", "1.1.0", "1.1.0", "1.0.1", "2.0.0", "1.1", "v1.1.0"};
        change.m_version = Versions[m_chance.Range(0, int(std::size(Versions)))];
        lines[0][areSettings ? 1 : 2] = change.m_version;
        change.m_clues.push_back(change.m_version); // Other tables may have nothing for it.
    }
    switch (m_chance.Range(0, 8))
    {
    case 0:
        change.m_story = place + "is gone";
        lines.erase(line);
        break;
    case 1:
        change.m_story = place + "is there twice";
        lines.insert(line, CsvLine(*line));
        break;
    case 2:
        change.m_story = "sorted";
        // None of the Versions is the default, so an equal one means that the title is untouched
        // and the order is all that changed.
        change.m_isSorted = change.m_version == Change().m_version;
        Sort(first, lines.end(), std::size_t(m_chance.Range(0, int(line->size()))));
        break;
    default:
        // The first column of Settings stays as it is. In other tables it can change, and the clue
        // then keeps the old text.
        const auto column = std::size_t(m_chance.Range(areSettings ? 1 : 0, int(line->size())));
        std::string& cell = (*line)[column];
        const std::string other = (*(first + m_chance.Range(0, int(lines.end() - first))))[column];
        const std::string before = cell;
        cell = Slip(before, other);
        change.m_story = place + Engine::Format("{0}: '{1}' becomes '{2}'", lines[1][column], before, cell);
    }
    change.m_text = WriteCsv(lines);
    change.m_isOther = change.m_text != old;
    return change;
}

// Its files come with the next release. Its row should, too.
Designer::Change Designer::AddLevel()
{
    const std::string id = "LEVELS_NEW_01";
    std::vector<CsvLine> lines = ReadCsv(BalancingEditor(m_folder).Export("Level"));
    const CsvLine& model = lines[std::size_t(m_chance.Range(3, int(lines.size())))];
    // copy_file throws if the target exists, so a folder can take only one new level.
    const auto copy = [this](const std::string& from, const std::string& to)
    { std::filesystem::copy_file(m_folder / (from + ".json"), m_folder / (to + ".json")); };
    copy("Scenes/" + model[0], "Scenes/" + id);
    for (const CsvLine& node : lines) // The scene has them all.
        if (node[0] == model[0])
            copy("Resources/Levels/" + model[0] + "." + node[1], "Resources/Levels/" + id + "." + node[1]);
    for (int slot = 0; slot < Game::Level::StartCount; ++slot)
    {
        const auto recording = [&](const std::string& level)
        { return m_folder / "Bundles/bots" / Game::BotRecording::GetFilePath(level, std::stoi(model[1]), slot, 0); };
        std::filesystem::copy_file(recording(model[0]), recording(id));
    }
    const std::string version = m_chance.Range(0, 2) == 0 ? "1.0.0" : "1.1.0";
    lines[0][2] = version;
    lines.push_back({id, model[1], "true"});
    // It has no clues, so the test takes any fault that Publish finds here as a failure.
    return {
        .m_file = "Level.csv",
        .m_text = WriteCsv(lines),
        .m_story = "a level more, like " + model[0],
        .m_version = version,
        .m_isOther = true};
}

Designer::Change Designer::ChangeFile(const std::string& file)
{
    Change change{.m_file = file, .m_text = ReadText(m_folder / file)};
    // Group 1 is a text in quotes, group 2 a number. Only values after a colon and a space match,
    // so true, false and bare items of lists are not drawn.
    static const std::regex values(": (?:\"([^\"]*)\"|(-?[0-9.]+))");
    std::vector<std::smatch> cells(
        std::sregex_iterator(change.m_text.begin(), change.m_text.end(), values), std::sregex_iterator());
    // Drops a value if '//' stands before it on its line. On the first line rfind gives npos, the
    // search finds nothing and the value stays.
    std::erase_if(
        cells,
        [&text = change.m_text](const std::smatch& cell) // In a remark.
        { return text.find("//", text.rfind('\n', std::size_t(cell.position()))) < std::size_t(cell.position()); });
    const auto draw = [&] { return cells[std::size_t(m_chance.Range(0, int(cells.size())))]; };
    const std::smatch cell = draw();
    // The matches point into m_text, so what is needed from them goes into strings before replace
    // changes it.
    const std::string old = cell[1].matched ? cell[1] : cell[2];
    const auto start = std::size_t(cell.position(cell[1].matched ? 1 : 2));
    const std::smatch other = draw();
    const std::string slip = Slip(old, other[1].matched ? other[1] : other[2]);
    change.m_story = Engine::Format("'{0}' becomes '{1}'", old, slip);
    change.m_clues = {std::filesystem::path(file).filename(), "ProductCatalogue.json"}; // The shop's products are its.
    change.m_text.replace(start, old.size(), slip);
    change.m_isOther = slip != old;
    return change;
}

std::string Designer::Slip(const std::string& cell, const std::string& other)
{
    const auto replace = [&cell](const char* from, const char* to)
    { return std::regex_replace(cell, std::regex(from), to, std::regex_constants::format_first_only); };
    switch (m_chance.Range(0, 8))
    {
    case 0:
        return "";
    case 1:
        return "0";
    case 2:
        return "-" + cell;
    case 3:
        // '1.5' becomes '1,5', and '20' becomes '20,5'.
        return cell.find('.') == cell.npos ? cell + ",5" : replace("[.]", ",");
    case 4:
        // '05/06' becomes '5/06', and '0.5' becomes '.5'.
        return replace("(^|/)0", "$1"); // As spreadsheets write dates.
    case 5:
        // Loses the character in the middle: '1250' becomes '120'. For an empty cell, min keeps
        // the second substr within the text.
        return cell.substr(0, cell.size() / 2) + cell.substr(std::min(cell.size() / 2 + 1, cell.size()));
    case 6:
        return cell + "0";
    default:
        return other;
    }
}

std::vector<std::string> Designer::Publish(const Change& change)
{
    const std::filesystem::path pictures = Engine::BuiltFolder() / "pictures";
    if (change.m_file.ends_with(".csv"))
        try
        {
            BalancingEditor editor(m_folder);
            editor.Import(change.m_file, change.m_text);
            return editor.Save(pictures);
        }
        catch (const std::runtime_error& error)
        {
            return {error.what()};
        }
    const std::string old = ReadText(m_folder / change.m_file);
    // CheckContent reads the folder, so the text has to be in place before the check. The old text
    // is put back if there are faults.
    Write(m_folder / change.m_file, change.m_text);
    std::vector<std::string> faults = CheckContent(m_folder, pictures);
    if (!faults.empty())
        Write(m_folder / change.m_file, old);
    return faults;
}

// Compares the rows of the JSON table in both folders as serialised text. A multiset ignores their
// order but counts them, so a row that is there twice is noticed.
bool Designer::HasSameRows(const std::string& file) const
{
    const auto read = [&file](const std::filesystem::path& content)
    {
        std::multiset<std::string> rows;
        const std::filesystem::path table = std::filesystem::path(file).replace_extension(".json");
        for (const Engine::JsonValue& row : ReadRows(content / "Resources/Balancing" / table))
            rows.insert(Engine::JSON::Serialise(row));
        return rows;
    };
    return read(m_folder) == read("content");
}

std::vector<std::string> Designer::PhonesFor(const std::string& version)
{
    if (version == "1.0.0")
        return {version};
    // '1.1.0' gives '1.0.0', '1.1.0' and '1.2.0'. The next version is built from the first three
    // characters, so the major and minor numbers need one digit each.
    return {"1.0.0", version, version.substr(0, 2) + std::to_string(version[2] - '0' + 1) + ".0"};
}

} // namespace Tools
