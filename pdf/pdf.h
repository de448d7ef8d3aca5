#pragma once

#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/document/catalog.h"
#include "pdf/document/doc_info.h"
#include "pdf/document/output_intents.h"
#include "pdf/fonts/fonts.h"
#include "pdf/ground/core.h"
#include "pdf/ground/returned_texts.h"
#include "pdf/ground/swap_file.h"
#include "pdf/navigation/destinations.h"
#include "pdf/navigation/page_labels.h"
#include "pdf/navigation/threads.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/separations.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/ext_gstates.h"
#include "pdf/paint/patterns.h"
#include "pdf/paint/shadings.h"
#include "pdf/text/text.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/output.h"

namespace Corvane {

// A document instance, as pdfNewPDF makes it: the core with every area.
class CPDF final : public CPDFCore
{
public:
    CPDF() = default;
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
