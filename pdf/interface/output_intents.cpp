#include "pdf/document/output_intents.h"

#include "pdf/colour/icc_profile_stream.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

int32_t pdfGetOutputIntentCount(IPDF* pdf)
{
    return Value(pdf, "GetOutputIntentCount", [](CPDFOutputIntents& intents) { return intents.Count(); });
}

int32_t pdfGetOutputIntent(IPDF* pdf, int32_t index, TOutputIntentRecord* record)
{
    return Succeeded(pdf, "GetOutputIntent", [&](CPDFOutputIntents& intents) {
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
