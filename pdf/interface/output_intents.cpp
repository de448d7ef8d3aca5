#include "pdf/document/output_intents.h"

#include "core/bytes/read_file.h"
#include "pdf/color/icc_profile_stream.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t AddOutputIntent(IPDF* pdf, const Char* path)
{
    return Value(pdf, "AddRenderingIntent", [&](CPDFOutputIntents& intents) {
        intents.Use(DOCDRV::ReadFile(Path(path)));
        return intents.Count() - 1;
    });
}

} // namespace

int32_t pdfAddOutputIntentA(IPDF* pdf, const char* path)
{
    return AddOutputIntent(pdf, path);
}

int32_t pdfAddOutputIntentW(IPDF* pdf, const char16_t* path)
{
    return AddOutputIntent(pdf, path);
}

int32_t pdfAddOutputIntentEx(IPDF* pdf, const void* buffer, uint32_t bufferSize)
{
    return Value(pdf, "AddRenderingIntentEx", [&](CPDFOutputIntents& intents) {
        if (!buffer) throw CDrvException(Error::BufferIsNull);
        intents.Use({static_cast<const uint8_t*>(buffer), bufferSize});
        return intents.Count() - 1;
    });
}

int32_t pdfAddRenderingIntentA(IPDF* pdf, const char* path)
{
    return pdfAddOutputIntentA(pdf, path);
}

int32_t pdfAddRenderingIntentW(IPDF* pdf, const char16_t* path)
{
    return pdfAddOutputIntentW(pdf, path);
}

int32_t pdfAddRenderingIntentEx(IPDF* pdf, const void* buffer, uint32_t bufferSize)
{
    return pdfAddOutputIntentEx(pdf, buffer, bufferSize);
}

int32_t pdfGetOutputIntentCount(IPDF* pdf)
{
    return Value(pdf, "GetOutputIntentCount", [](const CPDFOutputIntents& intents) { return intents.Count(); });
}

int32_t pdfGetOutputIntent(IPDF* pdf, int32_t index, TOutputIntentRecord* record)
{
    return Succeeded(pdf, "GetOutputIntent", [&](const CPDFOutputIntents& intents) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        if (record->StructSize != sizeof(TOutputIntentRecord)) throw CDrvException(Error::StructSizeNotSet);
        const CPDFOutputIntent& intent = intents.Intent(index);
        *record = {.StructSize = sizeof(TOutputIntentRecord)};
        if (!intent.Profile) return;
        const auto profile = intent.Profile->Stream.Decode();
        record->Profile = profile.data();
        record->ProfileSize = static_cast<uint32_t>(profile.size());
        record->NumComponents = static_cast<int32_t>(intent.Profile->Components);
        intent.Info.GetText(record->InfoA, record->InfoW);
        intent.OutputCondition.GetText(record->OutputConditionA, record->OutputConditionW);
        intent.OutputConditionID.GetText(record->OutputConditionIDA, record->OutputConditionIDW);
        intent.RegistryName.GetText(record->RegistryNameA, record->RegistryNameW);
        record->SubType = intent.SubType.Name();
    });
}

int32_t pdfDeleteOutputIntent(IPDF* pdf, int32_t index)
{
    return Value(pdf, "DeleteOutputIntent", [&](CPDFOutputIntents& intents) {
        intents.Delete(index);
        return intents.Count();
    });
}
