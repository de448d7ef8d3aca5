/*
 * Puts the core and its areas together into one document object. The areas are members that get a
 * reference to the core, and they reach one another through it. Their order here is the order of
 * construction, and destruction runs the other way.
 */
#pragma once

#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/content/ext_gstates.h"
#include "pdf/content/pages.h"
#include "pdf/content/patterns.h"
#include "pdf/content/shadings.h"
#include "pdf/content/templates.h"
#include "pdf/document/catalog.h"
#include "pdf/document/core.h"
#include "pdf/document/destinations.h"
#include "pdf/document/doc_info.h"
#include "pdf/document/name_trees.h"
#include "pdf/document/output.h"
#include "pdf/document/output_intents.h"
#include "pdf/document/returned_texts.h"
#include "pdf/document/separations.h"
#include "pdf/document/swap_file.h"
#include "pdf/fonts/fonts.h"
#include "pdf/structure/page_labels.h"
#include "pdf/structure/threads.h"
#include "pdf/text/text.h"

namespace Corvane {

// A document instance, as pdfNewPDF makes it: the core with every area.
class CPDF final : public CPDFCore
{
public:
    CPDF() = default;
    // The document is freed here and not in the base class, because the areas are members of this
    // class: they still exist while this body runs, but are gone by the time the destructor of
    // CPDFCore starts.
    ~CPDF() { FreePDF(); }

private:
    // In the order of areas.h.
    CPDFReturnedTexts m_returnedTexts{*this};
    CPDFOutput m_output{*this};
    CPDFSwapFile m_swapFile{*this};
    CPDFColors m_colors{*this};
    CPDFFonts m_fonts{*this};
    CPDFPages m_pages{*this};
    CPDFTemplates m_templates{*this};
    CPDFExtGStates m_extGStates{*this};
    CPDFShadings m_shadings{*this};
    CPDFPatterns m_patterns{*this};
    CPDFDrawing m_drawing{*this};
    CPDFText m_text{*this};
    CPDFNameTrees m_nameTrees{*this};
    CPDFDestinations m_destinations{*this};
    CPDFPageLabels m_pageLabels{*this};
    CPDFThreads m_threads{*this};
    CPDFSeparations m_separations{*this};
    CPDFOutputIntents m_outputIntents{*this};
    CPDFDocInfo m_docInfo{*this};
    CPDFCatalog m_catalog{*this};
};

} // namespace Corvane
