#pragma once

// ZirnUtil, topic by topic. Headers of the product include only the topic that they need.

#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/util/frames.h"
#include "platform/libraries/util/keyed_text.h"
#include "platform/libraries/util/labels.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/util/record_array.h"
#include "platform/libraries/util/room_db.h"
#include "platform/libraries/util/strings.h"
#include "platform/libraries/util/texts.h"
#include "platform/libraries/util/user_settings.h"
