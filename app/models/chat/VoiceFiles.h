#pragma once

namespace tutorial {
class ChatDataPB;
}

void forgetVoice(const tutorial::ChatDataPB& line);  // what was spoken leaves the device with its line
