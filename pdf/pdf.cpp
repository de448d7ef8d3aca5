/*
 * Assembles a document from the areas listed in areas.inc and finds them again by their type. The
 * list is expanded three times, each time with another meaning of AREA: to compute an area's
 * index, to create the areas, and to instantiate In for them. The index and the order of creation
 * thus come from the same list, and the cast in In relies on that.
 */
#include "pdf/pdf.h"

#include "pdf/actions/actions.h"
#include "pdf/annotations/3d/models.h"
#include "pdf/annotations/annotations.h"
#include "pdf/bookmarks/outlines.h"
#include "pdf/color/colors.h"
#include "pdf/conformance/font_substitutes.h"
#include "pdf/content/drawing.h"
#include "pdf/document/catalog.h"
#include "pdf/document/doc_info.h"
#include "pdf/document/output_intents.h"
#include "pdf/files/files.h"
#include "pdf/files/portfolio.h"
#include "pdf/fonts/fonts.h"
#include "pdf/fonts/host_fonts.h"
#include "pdf/forms/appearance/letter_fonts.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/signing.h"
#include "pdf/ground/returned_texts.h"
#include "pdf/ground/swap_file.h"
#include "pdf/images/image_output.h"
#include "pdf/images/images.h"
#include "pdf/import/import.h"
#include "pdf/layers/layers.h"
#include "pdf/navigation/destinations.h"
#include "pdf/navigation/page_labels.h"
#include "pdf/navigation/threads.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/separations.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/ext_gstates.h"
#include "pdf/paint/patterns.h"
#include "pdf/paint/shadings.h"
#include "pdf/reading/page_text.h"
#include "pdf/scripts/scripts.h"
#include "pdf/structure/structure.h"
#include "pdf/text/text.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <type_traits>

namespace Corvane {

namespace {

template <class Area>
consteval size_t IndexOf()
{
    // The macro's parameter is called Other to leave Area to the template. If both had the same
    // name, each type would be compared with itself.
    constexpr bool isArea[] = {
#define AREA(Other) std::is_same_v<Area, Other>,
#include "pdf/areas.inc"
#undef AREA
    };
    return static_cast<size_t>(std::ranges::find(isArea, true) - isArea);
}

} // namespace

CPDF::CPDF()
{
// Areas are made one after the other, so the constructor of one can't use another that stands
// further down the list.
#define AREA(Area) AddArea(std::make_unique<Area>(*this));
#include "pdf/areas.inc"
#undef AREA
}

template <class Area>
Area& CPDFCore::In()
{
    return static_cast<Area&>(*m_areas[IndexOf<Area>()]);
}

// The body of In is here, so other sources link to these instantiations. The cast in it needs the
// complete type of each area, hence the many includes.
#define AREA(Area) template Area& CPDFCore::In<Area>();
#include "pdf/areas.inc"
#undef AREA

} // namespace Corvane
