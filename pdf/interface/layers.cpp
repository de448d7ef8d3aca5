/*
 * Creates layers and memberships, opens and closes layers around content, builds the display tree
 * and puts existing objects on a layer. Layers are named by number, and most functions convert
 * their arguments and forward them to CPDFLayers. Putting an object on a layer goes further: the
 * type selects the part of the document that knows the handle, and the object found there gets an
 * /OC entry.
 */
#include "pdf/layers/layers.h"

#include "pdf/annotations/annotations.h"
#include "pdf/forms/fields.h"
#include "pdf/images/images.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/templates.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t CreateOCG(IPDF* pdf, const Char* name, int32_t displayInUI, int32_t visible, uint32_t intent)
{
    return Value(pdf, "CreateOCG", [&](CPDFLayers& layers) {
        return layers.CreateGroup(Text(pdf, name), displayInUI != 0, visible != 0, intent);
    });
}

template <class Char>
ILayerNode* AddLayerToDisplTree(IPDF* pdf, ILayerNode* parent, int32_t layer, const Char* title)
{
    // Gives out the address of the node that the tree holds, which the host can pass as parent in
    // a later call.
    return Value(pdf, "AddLayerToDisplTree",
                 [&](CPDFLayers& layers) { return &layers.AddToDisplayTree(parent, layer, Text(pdf, title)); });
}

// An entry added after the object has been written wouldn't reach the file, so the call is
// refused.
void RequireUnwritten(const DOCDRV::CBaseObject& object)
{
    if (object.IsWritten()) throw CDrvException(Error::NotSupported);
}

// Serves the kinds of object that have an OptionalContent member: annotations, fields and images.
template <class Object>
void PutOnLayer(Object& object, CPDFOptionalContent& layer)
{
    RequireUnwritten(object);
    object.Change(object.OptionalContent, &layer, "/OC");
}

void PutOnLayer(CPDFCore& core, int32_t type, int32_t handle, CPDFOptionalContent& layer)
{
    switch (type) {
    case PDF_LAYER_OBJECT_ANNOT: {
        CPDFBaseAnnot& annot = core.In<CPDFAnnotations>().Get(handle);
        // Popups are refused by type, whether written or not.
        if (annot.Type() == PDF_ANNOT_POPUP) throw CDrvException(Error::NotSupported);
        return PutOnLayer(annot, layer);
    }
    case PDF_LAYER_OBJECT_FIELD:
        // The layer is set on each field that Subtree yields, with the written check made for
        // each.
        for (CPDFBaseField* const field : core.In<CPDFFields>().Get(handle).Subtree()) PutOnLayer(*field, layer);
        return;
    case PDF_LAYER_OBJECT_IMAGE: return PutOnLayer(core.In<CPDFImages>().Image(handle), layer);
    case PDF_LAYER_OBJECT_TEMPLATE: {
        CPDFTemplate& templ = core.In<CPDFTemplates>().Template(handle);
        // The entry is set directly here, so the check that the template overload makes has to be
        // repeated, and before anything changes.
        RequireUnwritten(templ);
        templ.DropAsRead();
        return templ.SetEntry("/OC", &layer);
    }
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

} // namespace

int32_t pdfCreateOCGA(IPDF* pdf, const char* name, int32_t displayInUI, int32_t visible, uint32_t intent)
{
    return CreateOCG(pdf, name, displayInUI, visible, intent);
}

int32_t pdfCreateOCGW(IPDF* pdf, const char16_t* name, int32_t displayInUI, int32_t visible, uint32_t intent)
{
    return CreateOCG(pdf, name, displayInUI, visible, intent);
}

int32_t pdfCreateOCMD(IPDF* pdf, int32_t rule, const int32_t* handles, int32_t count)
{
    return Value(pdf, "CreateOCMD", [&](CPDFLayers& layers) {
        // Null handles or a count of 0 or less give an empty span; the test also keeps a negative
        // count from the cast to size_t.
        return layers.CreateMembership(rule, {handles, handles && count > 0 ? static_cast<size_t>(count) : 0});
    });
}

int32_t pdfBeginLayer(IPDF* pdf, int32_t layer)
{
    return Succeeded(pdf, "BeginLayer", [&](CPDFLayers& layers) { layers.Begin(layer); });
}

int32_t pdfEndLayer(IPDF* pdf)
{
    return Succeeded(pdf, "EndLayer", [](CPDFLayers& layers) { layers.End(); });
}

ILayerNode* pdfAddLayerToDisplTreeA(IPDF* pdf, ILayerNode* parent, int32_t layer, const char* title)
{
    return AddLayerToDisplTree(pdf, parent, layer, title);
}

ILayerNode* pdfAddLayerToDisplTreeW(IPDF* pdf, ILayerNode* parent, int32_t layer, const char16_t* title)
{
    return AddLayerToDisplTree(pdf, parent, layer, title);
}

int32_t pdfLockLayer(IPDF* pdf, int32_t layer)
{
    return Succeeded(pdf, "LockLayer", [&](CPDFLayers& layers) { layers.Lock(layer); });
}

int32_t pdfUnLockLayer(IPDF* pdf, int32_t layer)
{
    return Succeeded(pdf, "UnLockLayer", [&](CPDFLayers& layers) { layers.Unlock(layer); });
}

int32_t pdfAddObjectToLayer(IPDF* pdf, int32_t layer, int32_t objectType, int32_t object)
{
    return Succeeded(pdf, "AddObjectToLayer", [&](CPDFCore& core) {
        // The layer is looked up first, so an error there leaves the object unchanged.
        CPDFOptionalContent& content = core.In<CPDFLayers>().Content(layer);
        PutOnLayer(core, objectType, object, content);
        // Comes last, so an object that is refused doesn't count as a use of the layer.
        content.Use();
    });
}
