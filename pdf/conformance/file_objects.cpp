#include "pdf/conformance/file_objects.h"

#include "core/objects/walk.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/pages/template.h"
#include "pdf/trees/name_tree.h"
#include "pdf/writer/output.h"

#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

std::vector<CBaseObject*> ObjectsOfFile(CPDFCore& core)
{
    std::vector<CBaseObject*> objects;
    std::unordered_set<const CBaseObject*> seen;
    const auto walk = [&](CBaseObject& root) {
        Walk(root, [&](CBaseObject& object) {
            if (!object.IsUsed() || !seen.insert(&object).second) return false;
            objects.push_back(&object);
            return true;
        });
    };
    // Name trees and the form only lead to their objects when the file is being written.
    core.In<CPDFOutput>().ForEachRootOfAll([&](TFileSection, CBaseObject& root) {
        const auto* const tree = dynamic_cast<const CPDFNameTree*>(&root);
        for (size_t i = 0; tree && i < tree->Count(); ++i) walk(*tree->At(i).Object);
        if (!tree) walk(root);
    });
    const auto& fields = core.In<CPDFFields>();
    for (const auto& field : fields.All()) {
        walk(*field);
        // What the host drew for a signature belongs to it once the file is signed.
        const auto* const signature = dynamic_cast<const CPDFSigField*>(field.get());
        if (!signature || !signature->IsUsed() || !signature->TextLayer()) continue;
        signature->TextLayer()->SetUsed();
        walk(*signature->TextLayer());
    }
    if (fields.Count() > 0) fields.Form().ForEachChild(walk);
    return objects;
}

} // namespace Corvane
