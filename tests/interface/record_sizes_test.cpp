#include <corvane.h>
#include <cstddef>

template <class Record>
constexpr bool HasSize(size_t with64Bits, size_t with32Bits)
{
    return sizeof(Record) == (sizeof(void*) == 8 ? with64Bits : with32Bits);
}

// Programs compiled against one version of the library run with the next one, so records keep their layout.
static_assert(HasSize<TFieldExRecord>(440, 296));
static_assert(HasSize<TSigningParams>(144, 80));
static_assert(HasSize<TSigDictRecord>(184, 92));
static_assert(HasSize<TBarcodeRecord>(72, 52));
static_assert(HasSize<TExtGStateRecord>(96, 84));
static_assert(HasSize<TPrintSettingsRecord>(72, 64));
static_assert(HasSize<TErrLogRecord>(40, 24));
static_assert(HasSize<TOutputIntentRecord>(104, 52));
static_assert(HasSize<TNamedDestRecord>(96, 72));
static_assert(HasSize<TChoiceValueRecord>(56, 32));
static_assert(HasSize<TColorSpaceRecord>(432, 240));
static_assert(HasSize<TDeviceNAttributes>(360, 192));
static_assert(HasSize<TPageLabelRecord>(32, 24));
