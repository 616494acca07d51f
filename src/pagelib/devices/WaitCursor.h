#pragma once

namespace tyx {

/// Shows the wait cursor while it lives, if the host has windows and this is their thread.
class WaitCursor {
public:
    WaitCursor();
    WaitCursor(const WaitCursor&) = delete;
    ~WaitCursor();

private:
    const bool shown;
};

}
