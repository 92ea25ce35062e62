#pragma once

#include "engine/json/JsonValue.h"
#include "tools/balancing/editor/Csv.h"

#include <filesystem>
#include <functional>

namespace Tools
{

// Changes the files in Resources/Balancing for the designers, who work on their tables in a spreadsheet. Whatever can't
// be done is a std::runtime_error, and changes nothing.
//
// A table leaves and comes back as comma-separated text:
//
//     Rewards,default,1.0.0                        the table, the test group and the application's oldest version
//     ID,Type,PrizeData,SecondaryData,Min,Max,Weight
//     string,string,int,int,int,int,float
//     gift,SoftCurrency,-1,-1,100,100,1
//     ,Boost,-1,-1,3,3,1                           one more prize of the gift
//
// Only empty lines may follow. The settings have the group and version in the first line, titles in the second, and
// then a line for each setting with its value.
class BalancingEditor
{
public:
    explicit BalancingEditor(std::filesystem::path content);

    // Of the last version that the table has, and the group "default", unless they are named.
    std::string Export(std::string_view table, std::string version = {}, std::string group = {});
    // Replaces the rows of the same version and group, or all of the table's. An error names each cell at fault.
    void Import(std::string_view file, std::string_view text, bool replacesAll = false);

    // What may be as it should, a line for each: phones that are out already lack a new level or item; a version's
    // sheet lacks rows that it would have without; rows are for a test group, which no player is in; or, once it is
    // saved, buyers of an offer lose an item.
    const std::vector<std::string>& Warnings() const { return m_warnings; }

    void RemoveVersion(const std::string& version);
    // Removes what an application of that version no longer uses.
    void RemoveOlder(const std::string& version);
    void RemoveGroup(const std::string& group);

    // The oldest version of each table, the oldest that all tables know, and the later versions and the test groups
    // with their tables.
    std::string Report() const;
    // The versions of tables that lack the group "default", a line for each.
    std::vector<std::string> FindMissingDefaults() const;

    // Writes what has changed and has all content checked. Gives the faults, and puts the old files back if there are
    // any.
    std::vector<std::string> Save(const std::filesystem::path& pictures);

private:
    struct Table
    {
        std::string m_name;
        Engine::JsonDictionary m_fields; // With the values of a new row.
        std::string m_list;              // The field that holds a list, if there is one,
        Engine::JsonDictionary m_items;  // and the fields of its items.
        // What the game makes of a row.
        std::function<Engine::JsonValue(const Engine::JsonValue& row)> m_read;
        Engine::JsonList m_rows;
        std::string m_text; // As it lies on the disk.

        bool AreSettings() const { return m_name == "Settings"; }
        bool CanUse(const std::string& column, const Engine::JsonValue& value) const;
        std::string NameOf(const Engine::JsonValue& row) const; // What stands in the first column.
        const Engine::JsonValue& NewValue(const std::string& column) const;
        std::vector<CsvLine> WriteLines(const Engine::JsonDictionary& row) const;
        std::vector<std::string> Columns() const;
    };

    void AddTable(std::string_view name, const Engine::JsonValue& newRow, decltype(Table::m_read) read);
    std::filesystem::path PathOf(const Table& table) const;
    Table& Find(std::string_view name);
    void ImportTable(Table& table, std::string_view file, const std::vector<CsvLine>& lines, bool replacesAll);
    void WarnOfOlderPhones(std::string_view file, const std::string& version);
    void WarnOfNewContent(
        const Table& table, std::string_view file, const std::string& version, const Engine::JsonList& rows);
    void WarnOfMissingRows(
        const Table& table, std::string_view file, const std::string& version, const Engine::JsonList& rows);
    void WarnOfLostItems();
    void ImportSettings(std::string_view file, const std::vector<CsvLine>& lines, bool replacesAll);
    static void Replace(
        Table& table, const std::string& version, const std::string& group, Engine::JsonList rows, bool replacesAll);
    void Remove(const std::function<bool(const Table& table, const Engine::JsonValue& row)>& goes);

    const std::filesystem::path m_content;
    std::vector<Table> m_tables;
    std::vector<std::string> m_warnings;
};

} // namespace Tools
