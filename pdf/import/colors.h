#pragma once

#include "pdf/ground/interval.h"
#include "pdf/import/importer.h"

#include <vector>

// Each answers null for a value that its class can't take.
namespace Corvane {

class CICCProfStream;
class IPDFColorSpace;
class IPDFFunction;

IPDFColorSpace* ImportColorSpace(CImporter& importer, const CFileValue& value);
CICCProfStream* ImportProfile(CImporter& importer, const CFileValue& value);
IPDFFunction* ImportFunction(CImporter& importer, const CFileValue& value);

// Whether a spot colour stands in another value. It becomes an object of its own there, or what the host changes in it
// wouldn't reach the file.
bool IsSpeltOutSpotColor(const CFileValue& value);

// One function or an array of them. Throws when one is of no use.
std::vector<IPDFFunction*> ImportFunctions(CImporter& importer, const CFileValue& value);
// The pairs of an array such as /Domain.
std::vector<TInterval> ReadIntervals(const CFileValue& array);

} // namespace Corvane
