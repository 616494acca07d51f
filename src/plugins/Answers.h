#pragma once
#include "plugins/Driver.h"

/// Writes a text into one of the program's buffers, and answers 1 as the functions of a driver do then.
inline int Answer(char* buffer, std::string_view text)
{
    buffer[text.copy(buffer, driverBufferSize - 1)] = '\0';
    return 1;
}

/// The line settings of a device that needs no parity, one stop bit and no handshake.
inline int AnswerPlainLine(char* parities, char* stopBits, char* flows)
{
    Answer(parities, "N");
    Answer(stopBits, "1");
    return Answer(flows, "NONE");
}
