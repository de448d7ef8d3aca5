#pragma once

#include "cmake/precompiled/standard.h"

#include <gmock/gmock.h>
