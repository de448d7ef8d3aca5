#include "pdf/scripts/scripts.h"

#include "pdf/actions/viewer_actions.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;
using DOCDRV::CString;

namespace {

template <class Char>
int32_t AddJavaScript(IPDF* pdf, const char* name, const Char* script)
{
    return Value(pdf, "AddJavaScript",
                 [&](CPDFScripts& scripts) { return scripts.Add(RequiredText(pdf, name), RequiredText(pdf, script)); });
}

template <class Char>
int32_t ChangeJavaScript(IPDF* pdf, int32_t index, const Char* script)
{
    return Succeeded(pdf, "ChangeJavaScript", [&](CPDFScripts& scripts) {
        CPDFJavaScriptAction& action = scripts.Script(index);
        if (std::same_as<Char, char16_t> || !View(script).empty()) action.SetScript(Text(pdf, script));
    });
}

template <class Char>
int32_t ChangeJavaScriptName(IPDF* pdf, int32_t index, const Char* name)
{
    return Succeeded(pdf, "ChangeJavaScriptName",
                     [&](CPDFScripts& scripts) { scripts.Rename(index, RequiredText(pdf, name)); });
}

const void* HandOut(const CString& text, uint32_t* length, int32_t* isUnicode)
{
    Required(length) = static_cast<uint32_t>(text.Length());
    Required(isUnicode) = text.IsUTF16();
    return text.Data();
}

} // namespace

int32_t pdfAddJavaScriptA(IPDF* pdf, const char* name, const char* script)
{
    return AddJavaScript(pdf, name, script);
}

int32_t pdfAddJavaScriptW(IPDF* pdf, const char* name, const char16_t* script)
{
    return AddJavaScript(pdf, name, script);
}

int32_t pdfChangeJavaScriptA(IPDF* pdf, int32_t index, const char* newScript)
{
    return ChangeJavaScript(pdf, index, newScript);
}

int32_t pdfChangeJavaScriptW(IPDF* pdf, int32_t index, const char16_t* newScript)
{
    return ChangeJavaScript(pdf, index, newScript);
}

int32_t pdfChangeJavaScriptNameA(IPDF* pdf, int32_t index, const char* newName)
{
    return ChangeJavaScriptName(pdf, index, newName);
}

int32_t pdfChangeJavaScriptNameW(IPDF* pdf, int32_t index, const char16_t* newName)
{
    return ChangeJavaScriptName(pdf, index, newName);
}

int32_t pdfGetJavaScriptCount(IPDF* pdf)
{
    return Value(pdf, "GetJavaScriptCount", [](const CPDFScripts& scripts) { return scripts.Count(); });
}

const void* pdfGetJavaScript(IPDF* pdf, int32_t index, uint32_t* length, int32_t* isUnicode)
{
    return Value(pdf, "GetJavaScript", [&](const CPDFScripts& scripts) {
        return HandOut(scripts.Script(index).Script(), length, isUnicode);
    });
}

const void* pdfGetJavaScriptEx(IPDF* pdf, const char* name, uint32_t* scriptLength, int32_t* isUnicode)
{
    return Value(pdf, "GetJavaScriptEx", [&](const CPDFScripts& scripts) {
        const int32_t index = scripts.Find(RequiredText(pdf, name));
        return index < 0 ? HandOut({}, scriptLength, isUnicode)
                         : HandOut(scripts.Script(index).Script(), scriptLength, isUnicode);
    });
}

const void* pdfGetJavaScriptName(IPDF* pdf, int32_t index, uint32_t* length, int32_t* isUnicode)
{
    return Value(pdf, "GetJavaScriptName",
                 [&](const CPDFScripts& scripts) { return HandOut(scripts.Name(index), length, isUnicode); });
}

int32_t pdfDeleteJavaScripts(IPDF* pdf, int32_t deleteActions)
{
    return Succeeded(pdf, "DeleteJavaScripts", [&](CPDFScripts& scripts) {
        scripts.Delete();
        if (deleteActions) scripts.DeleteActions();
    });
}
