#pragma once

#include "pdf/document/doc_info.h"
#include "pdf/document/viewer_preferences.h"
#include "pdf/import/importer.h"

#include <cstdint>
#include <list>
#include <optional>

// What a file says about itself, and how it wants to be shown.
namespace Corvane {

// The texts of its information.
std::list<CPDFDocInfo::TEntry> ReadInfoEntries(const DOCDRV::CPDFFile& file);
std::optional<bool> ReadTrapped(const DOCDRV::CPDFFile& file);
TViewerPreferences ReadViewerPreferences(const DOCDRV::CPDFFile& file);
// One of PDF_VERSION_...
int32_t ReadVersion(const DOCDRV::CPDFFile& file);

// What the document has already stays.
void ImportDocInfo(CImporter& importer);
void ImportViewerSettings(CImporter& importer); // language, page mode, page layout and viewer preferences
// For a document that is this file and nothing else.
void ImportMetadata(CImporter& importer);

} // namespace Corvane
