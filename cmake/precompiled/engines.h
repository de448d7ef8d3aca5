#pragma once

#include "cmake/precompiled/standard.h"
#include "core/base/bytes.h"
#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/syntax/stream.h"
