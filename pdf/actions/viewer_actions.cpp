#include "pdf/actions/viewer_actions.h"

#include "core/errors/error.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kLongestScriptString = 256;

// By the numbers of PDF_NAMED_... The next one stands for a command that only an imported file can name.
constexpr std::string_view kCommands[] = {"/FirstPage",    "/LastPage", "/NextPage",    "/PrevPage",    "/GoBack",
                                          "/Open",         "/Print",    "/GeneralInfo", "/FontsInfo",   "/SaveAs",
                                          "/SecurityInfo", "/FitPage",  "/FullScreen",  "/DeletePages", "/Quit"};

} // namespace

CPDFJavaScriptAction::CPDFJavaScriptAction(CString script) : IAction(PDF_ACTION_JAVASCRIPT)
{
    m_script.Text = std::move(script);
}

const CString& CPDFJavaScriptAction::Script() const
{
    if (m_source) m_script.Text = CString::FromPdf(m_source->Stream.Decoded());
    m_source = nullptr;
    return m_script.Text;
}

void CPDFJavaScriptAction::SetScript(CString script)
{
    RemoveEntry("/JS");
    m_source = nullptr;
    m_script.Text = std::move(script);
}

bool CPDFJavaScriptAction::HasStream() const
{
    return m_script.Text.Length() > kLongestScriptString && !FindEntry("/JS");
}

void CPDFJavaScriptAction::ForEachOwnChild(const Visitor& visit) const
{
    if (HasStream()) visit(m_script);
}

void CPDFJavaScriptAction::WriteEntries(CEntryWriter& entries) const
{
    if (HasStream())
        entries.Reference("/JS", &m_script);
    else
        entries.String("/JS", m_script.Text.PdfBytes());
}

void CPDFJavaScriptAction::TScript::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.EndStream(*this, CComprStream(Text.PdfBytes()));
}

CPDFNamedAction::CPDFNamedAction(int32_t command) : IAction(PDF_ACTION_NAMED), m_command(command)
{
    if (command == std::ssize(kCommands)) throw CDrvException(Error::EnumConstantNotDefined);
}

void CPDFNamedAction::WriteEntries(CEntryWriter& entries) const
{
    entries.Choice("/N", kCommands, m_command);
}

CPDFSetOCGStateAction::CPDFSetOCGStateAction(const TLayers& layers, bool preservesRadioButtons)
    : IAction(PDF_ACTION_SET_LAYERS), m_preservesRadioButtons(preservesRadioButtons)
{
    for (const auto& [name, list] :
         {std::pair{"/ON", &layers.On}, {"/OFF", &layers.Off}, {"/Toggle", &layers.Toggle}}) {
        if (!list->empty()) m_state.Items.emplace_back(TKeptName{name});
        for (CBaseObject* const layer : *list) {
            layer->SetUsed();
            m_state.Items.emplace_back(layer);
        }
    }
}

void CPDFSetOCGStateAction::ForEachOwnChild(const Visitor& visit) const
{
    VisitObjects(m_state, visit);
}

void CPDFSetOCGStateAction::WriteEntries(CEntryWriter& entries) const
{
    if (!m_preservesRadioButtons) entries.Boolean("/PreserveRB", false);
    entries.Value("/State", m_state);
}

} // namespace Corvane
