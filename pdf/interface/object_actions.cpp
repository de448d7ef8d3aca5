/*
 * Attaches actions to objects, removes them and reads them back, where the object is an action, a
 * bookmark, the document, a field, a page or a link annotation. The object type decides how the
 * accompanying handle is understood and which errors apply. Reading goes through ActionsOf, which
 * returns a copy, and ActionAt, which picks one entry of its list. Changes go through EditActions,
 * which returns a reference to the stored set, or through methods of the object or action itself.
 * Counting and access by index use the same list, so their indexes agree.
 */
#include "pdf/actions/actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/annotations/annotations.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/bookmarks/outlines.h"
#include "pdf/ground/handles.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/objects.h"
#include "pdf/pages/pages.h"

using namespace Corvane;

namespace {

// Relies on the numeric order of the constants. A new type numbered between bookmark and
// annotation would pass here and then end in the default case of EditActions, which throws.
bool RunsActions(int32_t type)
{
    return type == PDF_OBJECT_ACTION || (type >= PDF_OBJECT_BOOKMARK && type <= PDF_OBJECT_ANNOT);
}

CPDFBaseAnnot& AnnotOf(const CPDFCore& core, int32_t handle)
{
    const auto& annots = core.In<CPDFAnnotations>();
    // Handles start at 0: with three annotations, 0 to 2 pass, while -1 and 3 throw.
    if (handle < 0 || handle >= annots.Count()) throw CDrvException(Error::InvalidObjectHandle);
    return annots.Get(handle);
}

CPDFLinkAnnot& LinkOf(const CPDFCore& core, int32_t handle)
{
    // AnnotOf checks the range first; the typed Get then asks for a link under the same error
    // code.
    return core.In<CPDFAnnotations>().Get<CPDFLinkAnnot>(AnnotOf(core, handle).Handle, Error::InvalidObjectHandle);
}

// The actions of an object as they are now. Those of an action are its chain, from itself on.
TObjectActions ActionsOf(const CPDFCore& core, int32_t type, int32_t object)
{
    const auto& actions = core.In<CPDFActions>();
    // Must precede the lookups below. EditActions has no such call, but DeleteActionAt gets it by
    // way of ActionAt.
    actions.CatchUp();
    switch (type) {
    case PDF_OBJECT_ACTION: return {&actions.Get(object, Error::InvalidObjectHandle)};
    case PDF_OBJECT_BOOKMARK: return ActionsOfBookmark(core, object);
    case PDF_OBJECT_DOCUMENT: return actions.OfDocument;
    case PDF_OBJECT_FIELD: return FieldOf(core, object, Error::InvalidFieldHandle).Actions;
    case PDF_OBJECT_PAGE: {
        // A page may have no entry at all, which reads as an empty set and not as an error.
        const TObjectActions* const found = actions.FindOfPage(PageOf(core, object, Error::InvalidObjectHandle));
        return found ? *found : TObjectActions();
    }
    case PDF_OBJECT_ANNOT: return LinkOf(core, object).Actions;
    // An unknown type reads as having no actions, whereas EditActions throws for it.
    default: return {};
    }
}

// Those of any other object than an action, for changing them.
TObjectActions& EditActions(CPDFCore& core, int32_t type, int32_t object)
{
    // Actions have no case here, so callers must deal with PDF_OBJECT_ACTION themselves before
    // they get this far.
    auto& actions = core.In<CPDFActions>();
    switch (type) {
    case PDF_OBJECT_BOOKMARK: return ActionsOfBookmark(core, object);
    case PDF_OBJECT_DOCUMENT: return actions.OfDocument;
    case PDF_OBJECT_FIELD: return FieldOf(core, object, Error::InvalidFieldHandle).Actions;
    case PDF_OBJECT_PAGE: return actions.OfPage(PageOf(core, object, Error::InvalidObjectHandle));
    case PDF_OBJECT_ANNOT: return core.In<CPDFAnnotations>().Edit(LinkOf(core, object).Handle).Actions;
    default: throw CDrvException(Error::InvalidActionIndex);
    }
}

TTrigger ActionAt(const CPDFCore& core, int32_t type, int32_t object, int32_t index)
{
    const TObjectActions actions = ActionsOf(core, type, object);
    // A page without triggers is reported as an invalid object, whatever the index. Once it has
    // triggers, an index outside the list gives InvalidActionIndex instead.
    if (type == PDF_OBJECT_PAGE && actions.Triggers.empty()) throw CDrvException(Error::InvalidObjectHandle);
    const auto list = actions.List();
    return ItemAt(list, index, Error::InvalidActionIndex);
}

void AddAction(CPDFCore& core, int32_t type, int32_t event, IAction& action, int32_t object)
{
    // Both ends are included, so passing the same event twice, as for bookmarks and annotations,
    // allows just that one.
    const auto requireEvent = [&](int32_t first, int32_t last, int32_t error = Error::EventNotDefined) {
        if (event < first || event > last) throw CDrvException(error);
    };
    switch (type) {
    // The direction is reversed here: the object becomes a follower of the action passed in.
    // DeleteAction undoes the link in the same direction.
    case PDF_OBJECT_ACTION: return action.AddNext(core.In<CPDFActions>().Get(object, Error::InvalidObjectHandle));
    case PDF_OBJECT_BOOKMARK: {
        CPDFBookmark& bookmark = core.In<CPDFOutlines>().Get(object, Error::InvalidObjectHandle);
        requireEvent(PDF_EVENT_MOUSE_UP, PDF_EVENT_MOUSE_UP);
        return bookmark.AddAction(action);
    }
    case PDF_OBJECT_DOCUMENT: return core.In<CPDFActions>().AddToDocument(event, action);
    case PDF_OBJECT_FIELD: {
        CPDFBaseAnnot& field = FieldOf(core, object, Error::InvalidFieldHandle);
        requireEvent(PDF_EVENT_MOUSE_UP, PDF_EVENT_VALIDATE);
        return field.AddAction(event, action);
    }
    case PDF_OBJECT_PAGE:
        requireEvent(PDF_EVENT_OPEN, PDF_EVENT_CLOSE, Error::InvalidObjectHandle);
        return EditActions(core, type, object).SetTriggerAction(event, action);
    case PDF_OBJECT_ANNOT: {
        CPDFBaseAnnot& annot = AnnotOf(core, object);
        requireEvent(PDF_EVENT_MOUSE_UP, PDF_EVENT_MOUSE_UP);
        // Has to run before AddAction, so that an annotation it refuses stays unchanged.
        CPDFAnnotations::RequireUnwritten(annot);
        return annot.AddAction(event, action);
    }
    default: throw CDrvException(Error::InvalidObjectType);
    }
}

// False where there's nothing to delete it from, which is no error.
bool DeleteAction(CPDFCore& core, int32_t type, IAction& action, int32_t object)
{
    // The cast is tried for annotations only. One that isn't a link gives false, but a handle out
    // of range still throws from AnnotOf.
    if (!RunsActions(type) || (type == PDF_OBJECT_ANNOT && !dynamic_cast<CPDFLinkAnnot*>(&AnnotOf(core, object))))
        return false;
    if (type != PDF_OBJECT_ACTION) {
        EditActions(core, type, object).Remove(action);
        return true;
    }
    const IAction& follower = core.In<CPDFActions>().Get(object, Error::InvalidObjectHandle);
    action.RemoveNext(follower);
    // False when both handles name the same action, for instance 3 and 3, as an action isn't its
    // own follower.
    return &follower != &action;
}

void DeleteActionAt(CPDFCore& core, int32_t type, int32_t object, int32_t index)
{
    // A link without an activation action is left alone whatever the index, where ActionAt would
    // throw.
    if (type == PDF_OBJECT_ANNOT && !LinkOf(core, object).Actions.Activation) return;
    // Resolving the entry first means that a bad index throws before anything is changed. It also
    // lets Get below do without an error code, since the object has been found by then.
    const IAction& action = *ActionAt(core, type, object, index).Action;
    if (type == PDF_OBJECT_ACTION)
        core.In<CPDFActions>().Get(object).RemoveNext(action);
    else
        EditActions(core, type, object).RemoveAt(index);
}

const void* ScriptOf(const IAction& action, uint32_t& length, int32_t& isUnicode)
{
    const auto* const script = dynamic_cast<const CPDFJavaScriptAction*>(&action);
    // Thrown before either output is written, so the callers' preset values remain.
    if (!script) throw CDrvException(Error::NotAJavaScriptAction);
    length = static_cast<uint32_t>(script->Script().Length());
    isUnicode = script->Script().IsUTF16();
    return script->Script().Data();
}

} // namespace

int32_t pdfAddActionToObj(IPDF* pdf, int32_t objectType, int32_t event, int32_t action, int32_t object)
{
    return Succeeded(pdf, "AddActionToObj", [&](CPDFCore& core) {
        // Applies to every object type, even to actions, for which AddAction makes no use of the
        // event.
        if (event == 0) throw CDrvException(Error::EventNotDefined);
        AddAction(core, objectType, event, core.In<CPDFActions>().Edit(action, Error::InvalidActionHandle), object);
    });
}

int32_t pdfDeleteActionFromObj(IPDF* pdf, int32_t objectType, int32_t action, int32_t object)
{
    // Set only when the callable runs to its end, so a failure and having nothing to delete both
    // return 0.
    bool isDone = false;
    Succeeded(pdf, "DeleteActionFromObj", [&](CPDFCore& core) {
        isDone =
            DeleteAction(core, objectType, core.In<CPDFActions>().Edit(action, Error::InvalidActionHandle), object);
    });
    return isDone;
}

int32_t pdfDeleteActionFromObjEx(IPDF* pdf, int32_t objectType, int32_t object, int32_t index)
{
    return Succeeded(pdf, "DeleteActionFromObjEx", [&](CPDFCore& core) {
        core.In<CPDFActions>().RequireChangeable();
        DeleteActionAt(core, objectType, object, index);
    });
}

int32_t pdfGetObjActionCount(IPDF* pdf, int32_t objectType, int32_t object)
{
    return Value(pdf, "GetObjActionCount",
                 [&](const CPDFCore& core) { return std::ssize(ActionsOf(core, objectType, object).List()); });
}

int32_t pdfGetActionTypeEx(IPDF* pdf, int32_t objectType, int32_t object, int32_t index)
{
    return Value(pdf, "GetActionTypeEx",
                 [&](const CPDFCore& core) { return ActionAt(core, objectType, object, index).Action->Type(); });
}

const void* pdfGetJavaScriptAction(IPDF* pdf, int32_t action, uint32_t* length, int32_t* isUnicode)
{
    return Value(pdf, "GetJavaScriptAction", [&](const CPDFActions& actions) {
        const IAction& found = actions.Get(action);
        // The right-hand assignment is carried out first. ScriptOf is then given the dereferenced
        // pointers, which depends on Required having refused null ones.
        Required(length) = Required(isUnicode) = 0;
        return ScriptOf(found, *length, *isUnicode);
    });
}

const void* pdfGetJavaScriptAction2(IPDF* pdf, int32_t objectType, int32_t object, int32_t index, uint32_t* length,
                                    int32_t* isUnicode, int32_t* event)
{
    return Value(pdf, "GetJavaScriptAction2", [&](const CPDFCore& core) {
        Required(length) = Required(isUnicode) = 0;
        // A preset for the case that the lookup or ScriptOf throws. The real event replaces it
        // only once the action has proved to be a script.
        Required(event) = PDF_EVENT_MOUSE_UP;
        const TTrigger found = ActionAt(core, objectType, object, index);
        const void* const script = ScriptOf(*found.Action, *length, *isUnicode);
        *event = found.Event;
        return script;
    });
}
