#pragma once

#include "core/syntax/name_value.h"
#include "pdf/color/colors.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// What the host does with spot colours: Separation and DeviceN colour spaces.
namespace Corvane {

// These answer the handle of the new colour space. The colour is the full tint, packed as the alternate has it; the
// program is one in the PostScript calculator language.
int32_t CreateSeparation(CPDFColors& colors, DOCDRV::TNameValue colorant, CPDFColors::TSpaceName alternate,
                         uint32_t color);
int32_t CreateDeviceN(CPDFColors& colors, std::vector<DOCDRV::TNameValue> colorants, std::string_view program,
                      CPDFColors::TSpaceName alternate);

void ChangeSeparationColor(CPDFColors& colors, int32_t separation, uint32_t color, CPDFColors::TSpaceName alternate);

// Tell of the colorants of a DeviceN colour space which of them are process colours, and which spot colours the others
// are. No names take it back.
void SetProcessColorants(CPDFColors& colors, int32_t deviceN, std::vector<DOCDRV::TNameValue> components,
                         CPDFColors::TSpaceName processSpace);
void SetSeparations(CPDFColors& colors, int32_t deviceN, const std::vector<DOCDRV::TNameValue>& colorants,
                    std::span<const int32_t> separations);

// Gives an ink another name wherever it's used, or takes it out of the print without one. Answers in how many colour
// spaces. "All" prints on every plate, which only a colour space of a single ink can do.
int32_t RenameSpotColor(CPDFColors& colors, const DOCDRV::TNameValue& colorant, const DOCDRV::TNameValue& newName);

} // namespace Corvane
