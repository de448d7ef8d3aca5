#include <corvane.h>

// Programs compiled against one version of the library run with the next one, so records keep their layout.
static_assert(sizeof(TFieldExRecord) == 440);
static_assert(sizeof(TSigningParams) == 144);
static_assert(sizeof(TSigDictRecord) == 184);
static_assert(sizeof(TBarcodeRecord) == 72);
static_assert(sizeof(TExtGStateRecord) == 96);
static_assert(sizeof(TPrintSettingsRecord) == 72);
static_assert(sizeof(TErrLogRecord) == 40);
static_assert(sizeof(TOutputIntentRecord) == 104);
static_assert(sizeof(TNamedDestRecord) == 96);
static_assert(sizeof(TChoiceValueRecord) == 56);
static_assert(sizeof(TColorSpaceRecord) == 432);
static_assert(sizeof(TDeviceNAttributes) == 360);
static_assert(sizeof(TPageLabelRecord) == 32);
