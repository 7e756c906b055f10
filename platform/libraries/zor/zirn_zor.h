#pragma once

// ZirnZor, the project library, topic by topic.

#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/libraries/zor/settings.h"
