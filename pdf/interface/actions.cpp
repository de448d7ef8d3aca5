#include "pdf/actions/actions.h"

#include "pdf/actions/form_actions.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/annotations/annotation.h"
#include "pdf/files/files.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/objects.h"
#include "pdf/layers/layers.h"
#include "pdf/navigation/destinations.h"

using namespace Corvane;

namespace {

// Answers the handle of the action that the work creates.
template <class Work>
int32_t CreateAction(IPDF* pdf, const char* method, const Work& work)
{
    return Value(pdf, method, [&](CPDFCore& core) {
        auto& actions = core.In<CPDFActions>();
        work(core, actions);
        return actions.Count() - 1;
    });
}

// A name in Windows-1252 needs no more than a plain specification.
template <class Char>
CPDFFileSpec& RemoteFile(CPDFCore& core, const Char* path)
{
    const DOCDRV::CString name = RequiredText(&core, path);
    auto& files = core.In<CPDFFiles>();
    return name.IsUTF16() || core.Settings.IsUTF8() ? files.CreateSpec(name) : files.CreatePlainSpec(name);
}

// The 8-bit form is UTF-8, whatever the settings say.
template <class Char>
CPDFFileSpec& FileAt(CPDFCore& core, const Char* path)
{
    if (View(path).empty()) throw CDrvException(Error::StringIsNull);
    return core.In<CPDFFiles>().CreateSpec(TextOfPath(Path(path)));
}

template <class Char>
int32_t CreateGoToRAction(IPDF* pdf, const Char* path, int32_t page)
{
    return CreateAction(pdf, "CreateGoToRAction", [&](CPDFCore& core, CPDFActions& actions) {
        actions.Create<CPDFGoToRAction>(&RemoteFile(core, path), &core.In<CPDFDestinations>().CreateRemote(page), true);
    });
}

template <class PathChar, class Char>
int32_t CreateGoToRActionEx(IPDF* pdf, const char* method, const PathChar* path, const Char* destName,
                            int32_t newWindow)
{
    return CreateAction(pdf, method, [&](CPDFCore& core, CPDFActions& actions) {
        IDestination& destination = core.In<CPDFDestinations>().CreateRemote(RequiredText(pdf, destName));
        actions.Create<CPDFGoToRAction>(&RemoteFile(core, path), &destination, newWindow != 0);
    });
}

template <class Char>
int32_t CreateGoToEAction(IPDF* pdf, int32_t location, const Char* fileName, int32_t page, const Char* targetName,
                          const Char* destName, int32_t destPage, int32_t newWindow)
{
    return CreateAction(pdf, "CreateGoToRAction", [&](CPDFCore&, CPDFActions& actions) {
        actions.CreateGoToEmbedded(
            {location, Text(pdf, fileName), page, Text(pdf, targetName), Text(pdf, destName), destPage},
            newWindow != 0);
    });
}

template <class Char>
int32_t CreateLaunchActionEx(IPDF* pdf, const Char* path, int32_t newWindow)
{
    return CreateAction(pdf, "CreateLaunchActionEx", [&](CPDFCore& core, CPDFActions& actions) {
        actions.Create<CPDFLaunchAction>(&FileAt(core, path), newWindow != 0);
    });
}

template <class Char>
int32_t CreateJSAction(IPDF* pdf, const Char* script)
{
    return CreateAction(pdf, "CreateJavaScriptAction", [&](CPDFCore&, CPDFActions& actions) {
        actions.Create<CPDFJavaScriptAction>(RequiredText(pdf, script));
    });
}

template <class Char>
int32_t ChangeJavaScriptAction(IPDF* pdf, int32_t handle, const Char* script, bool mayBeEmpty)
{
    return Succeeded(pdf, "ChangeJavaScriptAction", [&](CPDFActions& actions) {
        actions.Get(handle);
        auto& action = actions.Edit<CPDFJavaScriptAction>(handle, Error::NotAJavaScriptAction);
        if (mayBeEmpty || !View(script).empty()) action.SetScript(Text(pdf, script));
    });
}

std::vector<DOCDRV::CBaseObject*> Layers(CPDFCore& core, const int32_t* handles, int32_t count)
{
    std::vector<DOCDRV::CBaseObject*> layers;
    for (int32_t i = 0; i < count; ++i) layers.push_back(&core.In<CPDFLayers>().Group((&Required(handles))[i]));
    return layers;
}

} // namespace

int32_t pdfCreateGoToAction(IPDF* pdf, int32_t destType, int32_t page, double a, double b, double c, double d)
{
    return CreateAction(pdf, "CreateGoToAction", [&](CPDFCore& core, CPDFActions& actions) {
        if (page < 1) throw CDrvException(Error::PageDoesNotExist);
        actions.Create<CPDFGoToAction>(&core.In<CPDFDestinations>().Create(page, destType, {a, b, c, d}));
    });
}

int32_t pdfCreateGoToActionEx(IPDF* pdf, int32_t namedDest)
{
    return CreateAction(pdf, "CreateGoToAction", [&](CPDFCore& core, CPDFActions& actions) {
        auto& destinations = core.In<CPDFDestinations>();
        actions.Create<CPDFGoToAction>(&destinations.CreateReference(destinations.TreeEntry(namedDest).Name));
    });
}

int32_t pdfCreateGoToRAction(IPDF* pdf, const char* path, int32_t page)
{
    return CreateGoToRAction(pdf, path, page);
}

int32_t pdfCreateGoToRActionA(IPDF* pdf, const char* path, int32_t page)
{
    return CreateGoToRAction(pdf, path, page);
}

int32_t pdfCreateGoToRActionW(IPDF* pdf, const char16_t* path, int32_t page)
{
    return CreateGoToRAction(pdf, path, page);
}

int32_t pdfCreateGoToRActionExA(IPDF* pdf, const char* path, const char* destName, int32_t newWindow)
{
    return CreateGoToRActionEx(pdf, "CreateGoToRAction", path, destName, newWindow);
}

int32_t pdfCreateGoToRActionExW(IPDF* pdf, const char* path, const char16_t* destName, int32_t newWindow)
{
    return CreateGoToRActionEx(pdf, "CreateGoToRAction", path, destName, newWindow);
}

int32_t pdfCreateGoToRActionExUA(IPDF* pdf, const char16_t* path, const char* destName, int32_t newWindow)
{
    return CreateGoToRActionEx(pdf, "CreateGoToRActionU", path, destName, newWindow);
}

int32_t pdfCreateGoToRActionExUW(IPDF* pdf, const char16_t* path, const char16_t* destName, int32_t newWindow)
{
    return CreateGoToRActionEx(pdf, "CreateGoToRActionU", path, destName, newWindow);
}

int32_t pdfCreateGoToEActionA(IPDF* pdf, int32_t location, const char* fileName, int32_t page, const char* targetName,
                              const char* destName, int32_t destPage, int32_t newWindow)
{
    return CreateGoToEAction(pdf, location, fileName, page, targetName, destName, destPage, newWindow);
}

int32_t pdfCreateGoToEActionW(IPDF* pdf, int32_t location, const char16_t* fileName, int32_t page,
                              const char16_t* targetName, const char16_t* destName, int32_t destPage, int32_t newWindow)
{
    return CreateGoToEAction(pdf, location, fileName, page, targetName, destName, destPage, newWindow);
}

int32_t pdfCreateLaunchAction(IPDF* pdf, int32_t print, const char* path, const char* defaultDir,
                              const char* parameters, int32_t newWindow)
{
    return CreateAction(pdf, "CreateLaunchAction", [&](CPDFCore& core, CPDFActions& actions) {
        actions.Create<CPDFLaunchAction>(&FileAt(core, path), newWindow != 0).Windows = {
            print != 0, Text(pdf, defaultDir), Text(pdf, parameters)};
    });
}

int32_t pdfCreateLaunchActionExA(IPDF* pdf, const char* path, int32_t newWindow)
{
    return CreateLaunchActionEx(pdf, path, newWindow);
}

int32_t pdfCreateLaunchActionExW(IPDF* pdf, const char16_t* path, int32_t newWindow)
{
    return CreateLaunchActionEx(pdf, path, newWindow);
}

int32_t pdfCreateURIAction(IPDF* pdf, const char* uri)
{
    return CreateAction(pdf, "CreateURIAction", [&](CPDFCore&, CPDFActions& actions) {
        if (View(uri).empty()) throw CDrvException(Error::StringIsNull);
        actions.Create<CPDFURIAction>(uri);
    });
}

int32_t pdfCreateNamedAction(IPDF* pdf, int32_t action)
{
    return CreateAction(pdf, "CreateNamedAction",
                        [&](CPDFCore&, CPDFActions& actions) { actions.Create<CPDFNamedAction>(action); });
}

int32_t pdfCreateJSActionA(IPDF* pdf, const char* script)
{
    return CreateJSAction(pdf, script);
}

int32_t pdfCreateJSActionW(IPDF* pdf, const char16_t* script)
{
    return CreateJSAction(pdf, script);
}

int32_t pdfChangeJavaScriptActionA(IPDF* pdf, int32_t action, const char* script)
{
    return ChangeJavaScriptAction(pdf, action, script, false);
}

int32_t pdfChangeJavaScriptActionW(IPDF* pdf, int32_t action, const char16_t* script)
{
    return ChangeJavaScriptAction(pdf, action, script, true);
}

int32_t pdfCreateHideAction(IPDF* pdf, int32_t field, int32_t hide)
{
    return CreateAction(pdf, "CreateHideAction", [&](CPDFCore& core, CPDFActions& actions) {
        CPDFBaseAnnot& target = FieldOf(core, field, Error::InvalidHandle);
        actions.Create<CPDFHideAction>(hide != 0).AddField(target);
    });
}

int32_t pdfAddFieldToHideAction(IPDF* pdf, int32_t action, int32_t field)
{
    return Succeeded(pdf, "AddFieldToHideAction", [&](CPDFCore& core) {
        CPDFBaseAnnot& target = FieldOf(core, field, Error::InvalidFieldHandle);
        core.In<CPDFActions>().Edit<CPDFHideAction>(action, Error::InvalidActionHandle).AddField(target);
    });
}

int32_t pdfCreateResetAction(IPDF* pdf)
{
    return CreateAction(pdf, "CreateResetAction", [&](CPDFCore&, CPDFActions& actions) {
        actions.Create<CPDFFormAction>(PDF_ACTION_RESET_FORM, nullptr, 0);
    });
}

int32_t pdfCreateSubmitAction(IPDF* pdf, int32_t flags, const char* url)
{
    return CreateAction(pdf, "CreateSubmitAction", [&](CPDFCore& core, CPDFActions& actions) {
        if (View(url).empty()) throw CDrvException(Error::StringIsNull);
        actions.Create<CPDFFormAction>(PDF_ACTION_SUBMIT_FORM, &core.In<CPDFFiles>().CreateURLSpec(url), flags);
    });
}

int32_t pdfAddFieldToFormAction(IPDF* pdf, int32_t action, int32_t field, int32_t include)
{
    return Succeeded(pdf, "AddFieldToFormAction", [&](CPDFCore& core) {
        CPDFBaseAnnot& target = FieldOf(core, field, Error::InvalidFieldHandle);
        auto& actions = core.In<CPDFActions>();
        actions.Get(action, Error::InvalidActionHandle);
        actions.Edit<CPDFFormAction>(action, Error::NotASubmitOrResetAction).AddField(target, include != 0);
    });
}

int32_t pdfCreateImpDataActionA(IPDF* pdf, const char* path)
{
    return CreateAction(pdf, "CreateImpDataAction", [&](CPDFCore& core, CPDFActions& actions) {
        actions.Create<CPDFFileAction>(PDF_ACTION_IMPORT_DATA, &FileAt(core, path));
    });
}

int32_t pdfCreateImpDataActionW(IPDF* pdf, const char16_t* path)
{
    return CreateAction(pdf, "CreateImpDataAction", [&](CPDFCore& core, CPDFActions& actions) {
        actions.Create<CPDFFileAction>(PDF_ACTION_IMPORT_DATA,
                                       &core.In<CPDFFiles>().CreatePlainSpec(RequiredText(pdf, path)));
    });
}

int32_t pdfCreateSetOCGStateAction(IPDF* pdf, const int32_t* on, int32_t onCount, const int32_t* off, int32_t offCount,
                                   const int32_t* toggle, int32_t toggleCount, int32_t preserveRadioButtons)
{
    return CreateAction(pdf, "CreateSetOCGStateAction", [&](CPDFCore& core, CPDFActions& actions) {
        if (onCount < 1 && offCount < 1 && toggleCount < 1) throw CDrvException(Error::InvalidValue);
        actions.Create<CPDFSetOCGStateAction>(CPDFSetOCGStateAction::TLayers{Layers(core, on, onCount),
                                                                             Layers(core, off, offCount),
                                                                             Layers(core, toggle, toggleCount)},
                                              preserveRadioButtons != 0);
    });
}

int32_t pdfGetActionCount(IPDF* pdf)
{
    return Value(pdf, "GetActionCount", [&](const CPDFActions& actions) { return actions.Count(); });
}

int32_t pdfGetActionType(IPDF* pdf, int32_t action)
{
    return Value(pdf, "GetActionType", [&](const CPDFActions& actions) { return actions.Get(action).Type(); });
}
