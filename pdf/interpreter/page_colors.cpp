/*
 * Prepares colour management for a page, with the profile of the document's first output intent,
 * or null without one, and the page's own replacements for the three device colour spaces.
 */
#include "pdf/interpreter/page_colors.h"

#include "pdf/color/colors.h"
#include "pdf/document/output_intents.h"
#include "pdf/pages/template.h"

namespace Corvane {

using namespace DOCDRV;

void BeginPageColors(CPDFCore& core, const CPDFTemplate& page)
{
    const auto defaultFor = [&](ColorModel model, std::string_view name) {
        auto* const space = dynamic_cast<IPDFColorSpace*>(page.Resources.Find(TResourceKind::ColorSpace, name));
        // A replacement must have as many components as the device space: a /DefaultCMYK with
        // three instead of four is passed over like a missing one.
        return space && space->Components() == ComponentsOf(model) ? space : nullptr;
    };
    const auto& intents = core.In<CPDFOutputIntents>();
    core.In<CPDFColors>().BeginPage(intents.Count() > 0 ? intents.Intent(0).Profile : nullptr,
                                    {defaultFor(ColorModel::RGB, "/DefaultRGB"),
                                     defaultFor(ColorModel::CMYK, "/DefaultCMYK"),
                                     defaultFor(ColorModel::Gray, "/DefaultGray")});
}

} // namespace Corvane
