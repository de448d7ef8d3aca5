#include "pdf/text/format_command.h"

#include "core/base/saturate.h"
#include "core/syntax/scanner.h"

#include <cmath>
#include <corvane.h>
#include <string>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

using TCommandKind = TFormatCommand::TKind;

constexpr size_t kLetters = 3; // a backslash and the two of the command

struct TSwitch {
    std::string_view Letters;
    TCommandKind Kind;
    double Number = 0;
};
constexpr TSwitch kSwitches[] = {
    {"ul", TCommandKind::Underline},
    {"st", TCommandKind::StrikeOut},
    {"us", TCommandKind::UnderlineStrikeOut},
    {"np", TCommandKind::PageBreak},
    {"EL", TCommandKind::EndList},
    {"le", TCommandKind::Alignment, PDF_FTEXT_LEFT},
    {"ce", TCommandKind::Alignment, PDF_FTEXT_CENTER},
    {"re", TCommandKind::Alignment, PDF_FTEXT_RIGHT},
    {"ju", TCommandKind::Alignment, PDF_FTEXT_JUSTIFY},
};

bool IsPositive(double number)
{
    return number > 0;
}
bool IsShift(double number)
{
    return std::abs(number) < 100;
}
bool IsColor(double number)
{
    return number == std::trunc(number) && std::abs(number) <= 0xFFFFFFFF;
}

struct TSetting {
    std::string_view Letters;
    TCommandKind Kind;
    size_t MostCharacters;
    bool (*IsValid)(double number); // null for texts
};
constexpr TSetting kSettings[] = {
    {"TL", TCommandKind::TabLength, 4, [](double n) { return n == std::trunc(n) && n >= 1 && n <= 255; }},
    {"LD", TCommandKind::Leading, 10, [](double n) { return n >= 0; }},
    {"CS", TCommandKind::CharacterSpacing, 10, IsShift},
    {"TR", TCommandKind::TextRise, 10, IsShift},
    {"TS", TCommandKind::TextScaling, 10, IsPositive},
    {"FS", TCommandKind::FontSize, 10, IsPositive},
    {"FC", TCommandKind::FillColor, 10, IsColor},
    {"LI", TCommandKind::ListItem, 25, [](double) { return true; }},
    {"FT", TCommandKind::Font, 64, nullptr},
    {"BM", TCommandKind::Bookmark, 64, nullptr},
};

template <class Entry, size_t Count>
const Entry* Find(const Entry (&entries)[Count], TextView text)
{
    for (const Entry& entry : entries)
        if (text[1] == entry.Letters[0] && text[2] == entry.Letters[1]) return &entry;
    return nullptr;
}

// Numbers between commas, of which the first one must be there.
bool ReadNumbers(const std::string& argument, TFormatCommand& command)
{
    Scanner in(argument);
    const auto read = [&](double& number) {
        in.SkipSpaces();
        const auto value = in.ParseReal();
        in.SkipSpaces();
        number = value.value_or(number);
        return value.has_value();
    };
    if (!read(command.Number)) return false;
    if (command.Kind == TCommandKind::ListItem) {
        double bullet = command.Bullet;
        if (in.Accept(',') && !read(bullet)) return false;
        if (in.Accept(',') && !read(command.BulletDistance)) return false;
        const bool isCharacter = bullet >= ' ' && bullet < 256;
        if (isCharacter || (bullet >= 1000 && bullet <= 1'000'000'000)) command.Bullet = Saturate<int32_t>(bullet);
        if (command.BulletDistance < 0) command.BulletDistance = 10;
    }
    return in.AtEnd();
}

std::optional<size_t> FindBracket(TextView text)
{
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] == ']') return i;
    return std::nullopt;
}

std::string Narrowed(TextView text)
{
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) bytes.push_back(text[i] < 0x80 ? static_cast<char>(text[i]) : '?');
    return bytes;
}

} // namespace

std::optional<TFormatCommand> ParseFormatCommand(TextView text)
{
    if (text.size() <= kLetters || text[0] != '\\') return std::nullopt;
    if (text[kLetters] == '#') {
        const TSwitch* const found = Find(kSwitches, text);
        if (!found) return std::nullopt;
        return TFormatCommand{.Kind = found->Kind, .Length = kLetters + 1, .Number = found->Number};
    }
    if (text[kLetters] != '[') return std::nullopt;
    const TSetting* const found = Find(kSettings, text);
    if (!found) return std::nullopt;

    const TextView argument = text.substr(kLetters + 1, found->MostCharacters + 1);
    const auto length = FindBracket(argument);
    if (!length || *length == 0) return std::nullopt;
    TFormatCommand command{
        .Kind = found->Kind, .Length = kLetters + *length + 2, .Argument = argument.substr(0, *length)};
    const std::string narrowed = Narrowed(command.Argument);
    if (!found->IsValid) {
        const auto handle = Scanner(narrowed).ParseUInt();
        command.Number = handle ? *handle : -1.0;
        return command;
    }
    if (!ReadNumbers(narrowed, command) || !found->IsValid(command.Number)) return std::nullopt;
    return command;
}

} // namespace Corvane
