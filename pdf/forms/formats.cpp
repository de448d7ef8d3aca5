#include "pdf/forms/formats.h"

#include "core/syntax/format.h"
#include "core/text/utf.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/forms/fields/base_field.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_DATE_FORMAT_... Times have numbers.
constexpr std::string_view kDateFormats[] = {"m/d",         "m/d/yy",       "mm/dd/yy",       "mm/yy",       "d-mmm",
                                             "d-mmm-yy",    "dd-mmm-yy",    "yy-mm-dd",       "mmm-yy",      "mmmm-yy",
                                             "mmm d, yyyy", "mmmm d, yyyy", "m/d/yy h:MM tt", "m/d/yy HH:MM"};
static_assert(std::size(kDateFormats) == PDF_TIME_FORMAT_24H);

// A string of JavaScript, of a text in UTF-8.
std::string Quoted(std::string_view text)
{
    std::string quoted = "\"";
    for (const char character : text) {
        if (character == '"' || character == '\\') quoted += '\\';
        const auto code = static_cast<uint8_t>(character);
        quoted += code < ' ' || code == 0x7F ? Format("\\x%X", code) : std::string(1, character);
    }
    return quoted + '"';
}

// Whether a script is one call of a function such as AFDate_FormatEx and nothing else.
bool IsFormatCall(std::string_view script)
{
    constexpr std::string_view kBlanks = " \t\r\n;";
    script.remove_prefix(std::min(script.find_first_not_of(kBlanks), script.size()));
    const size_t nameEnd = script.find_first_of("( \t\r\n");
    std::string_view name = script.substr(0, nameEnd);
    if (name.ends_with("Ex")) name.remove_suffix(2);
    if (!name.starts_with("AF") || !(name.ends_with("_Format") || name.ends_with("_Keystroke"))) return false;

    char quote = 0;
    for (size_t i = name.size(); i < script.size(); ++i) {
        const char character = script[i];
        if (quote && character == '\\')
            ++i;
        else if (quote)
            quote = character == quote ? 0 : quote;
        else if (character == '"' || character == '\'')
            quote = character;
        else if (character == ')')
            return script.find_first_not_of(kBlanks, i + 1) == script.npos;
    }
    return false;
}

// Viewers run all scripts of a field, and of several formats the first one counts.
void DropFormats(CPDFBaseField& field)
{
    for (const auto [event, action] : field.Actions.List()) {
        const auto* const script = dynamic_cast<const CPDFJavaScriptAction*>(action);
        const bool isForValue = event == PDF_EVENT_KEYSTROKE || event == PDF_EVENT_FORMAT;
        if (isForValue && script && IsFormatCall(script->Script().Ansi())) field.Actions.Remove(*script);
    }
}

// Both call a function of one family, such as AFDate_KeystrokeEx and AFDate_FormatEx. The call is in UTF-8.
void AddScripts(CPDFCore& core, CPDFBaseField& field, std::string_view family, std::string_view call)
{
    const auto add = [&](int32_t event, std::string_view name) {
        const CString script(ConvUTF8ToUTF16(Format("%s_%s%s;", family, name, call)));
        field.AddAction(event, core.In<CPDFActions>().Create<CPDFJavaScriptAction>(
                                   script.IsAnsiCompatible() ? CString(script.Ansi()) : script));
    };
    DropFormats(field.Holder());
    for (CPDFBaseField* const widget : field.Holder().Widgets()) DropFormats(*widget);
    add(PDF_EVENT_KEYSTROKE, "Keystroke");
    add(PDF_EVENT_FORMAT, "Format");
}

} // namespace

void SetNumberFormat(CPDFCore& core, CPDFBaseField& field, const TNumberFormat& format)
{
    AddScripts(core, field, "AFNumber",
               Format("(%d, %d, %d, 0, %s, %s)", format.DecimalPlaces, format.Separator, format.NegativeStyle,
                      Quoted(ConvUTF16ToUTF8(format.Currency.UTF16())), format.IsCurrencyInFront ? "true" : "false"));
}

void SetDateTimeFormat(CPDFCore& core, CPDFBaseField& field, int32_t format)
{
    if (format < 0 || format > PDF_TIME_FORMAT_12H_SECONDS) throw CDrvException(Error::EnumConstantNotDefined);
    if (format < PDF_TIME_FORMAT_24H)
        AddScripts(core, field, "AFDate", Format("Ex(%s)", Quoted(kDateFormats[format])));
    else
        AddScripts(core, field, "AFTime", Format("(\"%d\")", format - PDF_TIME_FORMAT_24H));
}

} // namespace Corvane
