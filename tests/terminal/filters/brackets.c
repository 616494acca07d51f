/* Puts what is received into round brackets, and turns what is sent into capitals where it stands. */
#include <ctype.h>
#include <kestrin_filter.h>
#include <stdio.h>

const char* flt_Receive(char* text, int32_t* length)
{
    static char answer[1000];
    if (*length == 0) return NULL;
    *length = snprintf(answer, sizeof answer, "(%s)", text);
    return answer;
}

const char* flt_Transmit(char* text, int32_t* length)
{
    for (int32_t i = 0; i < *length; ++i) text[i] = (char)toupper((unsigned char)text[i]);
    return NULL;
}
