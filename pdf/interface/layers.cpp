#include "pdf/layers/layers.h"

#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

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
    return Value(pdf, "AddLayerToDisplTree",
                 [&](CPDFLayers& layers) { return &layers.AddToDisplayTree(parent, layer, Text(pdf, title)); });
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
