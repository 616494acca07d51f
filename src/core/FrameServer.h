#pragma once

/// The server that the other computers of an event connect to, as those see it who only own it.
class FrameServer {
public:
    virtual ~FrameServer() = default;
    virtual int GetNbClients() const = 0;
};
