#pragma once

#include "pdf/import/importer.h"

#include <cstddef>
#include <string_view>

namespace Corvane {

// What belongs to the whole file, but for its pages, its bookmarks and its information. What the document has already
// stays, and nothing comes twice.
void ImportCatalog(CImporter& importer);
// Gives a page that comes after the catalog its label and its areas of articles.
void ArriveInCatalog(CImporter& importer, size_t index, CPDFPage& page);

// Makes an entry of the file's catalog a kept entry of the document's, unless that has one.
void KeepInCatalog(CImporter& importer, std::string_view key);
// Adds a tree of /Names to the document's. An object whose name is taken gets a number in front of it. The function
// makes the objects, and answers null for one to leave out; without it they are imported as what they say they are.
void ImportNameTree(CImporter& importer, std::string_view key,
                    const std::function<DOCDRV::CBaseObject*(const CFileValue&)>& import = {});

} // namespace Corvane
