// Writes how languages name months and write numbers, out of ICU, which isn't needed at run time then.

#include <fstream>
#include <iomanip>
#include <iostream>
#include <memory>

#include <unicode/decimfmt.h>
#include <unicode/dtfmtsym.h>

namespace
{

// The cultures of the game's languages.
constexpr const char* Codes[] = {"en-US", "fr-FR", "it-IT", "de-AT", "es-ES", "es-MX", "pt-PT", "pt-BR", "ru-RU",
                                 "zh",    "ja-JP", "ko-KR", "da-DK", "nl-NL", "fi-FI", "id-ID", "ms-MY", "nb-NO",
                                 "tr-TR", "vi-VN", "sv-SE", "ar-EG", "th-TH", "el-GR", "pl-PL", "uk-UA", "hr-HR",
                                 "cs-CZ", "he-IL", "hi-IN", "hu-HU", "ro-RO", "mi-NZ"};

// Writes the text as a quoted C++ string in UTF-8 with a comma after it. Quotation marks and
// backslashes inside it get a backslash, so they can't end the string early.
void Write(std::ostream& out, const icu::UnicodeString& text)
{
    std::string utf8;
    out << std::quoted(text.toUTF8String(utf8)) << ',';
}

// The FORMAT names are those that stand inside a date, which some languages inflect: Russian has
// "января" there, but "январь" for the month by itself.
void WriteMonths(std::ostream& out, const icu::DateFormatSymbols& symbols, icu::DateFormatSymbols::DtWidthType width)
{
    int count = 0;
    const icu::UnicodeString* months = symbols.getMonths(count, icu::DateFormatSymbols::FORMAT, width);
    out << "{{";
    for (int i = 0; i < 12; ++i)
        Write(out, months[i]);
    out << "}},";
}

// Nothing is written before ICU's answers are checked, so a culture that fails adds no half row.
bool WriteCulture(std::ostream& out, const std::string& code)
{
    UErrorCode error = U_ZERO_ERROR;
    const icu::Locale locale((code + "@numbers=latn").c_str()); // The game's digits are the same everywhere.
    const icu::DateFormatSymbols symbols(locale, error);
    const std::unique_ptr<icu::NumberFormat> numbers(icu::NumberFormat::createInstance(locale, error));
    // Grouping sizes and signs belong to DecimalFormat, not to its base. If creation failed, the
    // pointer is null and so is the result of the cast.
    const auto* format = dynamic_cast<const icu::DecimalFormat*>(numbers.get());
    // ICU's calls do nothing once the error handed to them is a failure, so one check after both
    // is enough.
    if (U_FAILURE(error) || !format)
        return false;
    out << "{\"" << code << "\",";
    WriteMonths(out, symbols, icu::DateFormatSymbols::WIDE);
    WriteMonths(out, symbols, icu::DateFormatSymbols::ABBREVIATED);
    const icu::DecimalFormatSymbols& signs = *format->getDecimalFormatSymbols();
    Write(out, signs.getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
    Write(out, signs.getConstSymbol(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol));
    // Hindi writes 12,34,56,789: 3 digits next to the decimal sign, but 2 in the groups above, so
    // 2 is written. Where ICU has no second size, the ordinary one, as the 3 of 1,234,567, holds
    // for all groups.
    const int higherGroupSize = format->getSecondaryGroupingSize();
    out << (higherGroupSize > 0 ? higherGroupSize : format->getGroupingSize()) << "},\n";
    return true;
}

} // namespace

int main(int count, char** arguments)
{
    if (count != 2)
    {
        std::cerr << "Usage: make_cultures SOURCE_FILE\n";
        return 1;
    }
    std::ofstream out(arguments[1]);
    out << "#include \"packages/localisation/Culture.h\"\n\nnamespace Localisation\n{\n"
           "constexpr Culture AllCultures[] = {\n";
    for (const char* code : Codes)
        if (!WriteCulture(out, code))
        {
            std::cerr << "ICU doesn't know " << code << '\n';
            return 1;
        }
    out << "};\nconst std::span<const Culture> Cultures = AllCultures;\n} // namespace Localisation\n";
    // A stream that failed to open or write stays failed, so this one check covers all that came
    // before.
    return out.flush() ? 0 : 1;
}
