#pragma once

#include "core/objects/base_resource.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/resource_list.h"

#include <optional>
#include <string_view>

namespace Corvane {

struct TResourceName {
    DOCDRV::TResourceKind Kind;
    std::string_view Name;
};

// The resource that an operator refers to. Nothing for the names that need none, such as /DeviceRGB.
std::optional<TResourceName> ResourceNameOf(const TOperation& operation, const CResourceList& resources);

// The colour spaces that take the place of the device ones without being named by content, by ColorModel.
inline constexpr std::string_view kDefaultSpaceNames[] = {"/DefaultRGB", "/DefaultCMYK", "/DefaultGray"};

} // namespace Corvane
