#pragma once

#include "cmake/precompiled/engines.h"
#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/writer.h"
