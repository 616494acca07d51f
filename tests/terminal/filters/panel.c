/* Has a window, writes down its calls beside the settings file, and refuses to load while $REFUSE is set. */
#include <kestrin_filter.h>
#include <stdio.h>
#include <stdlib.h>

static const kestrin_window* host;
static const char* settings;

static void Note(const char* call)
{
    char path[1000];
    snprintf(path, sizeof path, "%s.calls", settings);
    FILE* calls = fopen(path, "a");
    fprintf(calls, "%s ", call);
    fclose(calls);
}

int32_t flt_Load(const kestrin_window* window, const char* settings_file, int32_t version)
{
    host = window;
    settings = settings_file;
    Note("load");
    return version == 4218 && window->widget && window->send(0x8001, 24) && !getenv("REFUSE");
}

void flt_Unload(void) { Note("unload"); }

int32_t flt_Config(void)
{
    Note(host->send(0x8002, 0) >= 0 ? "config-open" : "config-closed");
    return host->send(0x8001, 24) == 0;
}

const char* flt_Receive(char* text, int32_t* length)
{
    if (*length > 0) text[0] = '#';
    return NULL;
}
