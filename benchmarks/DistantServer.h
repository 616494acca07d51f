#pragma once
#include "Bench.h"
#include "Fixture.h"
#include <atomic>
#include <poll.h>
#include <QProcess>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

/// A private MariaDB server that databases are made on as long as it lives, and whose answers can take as long as over a
/// network.
class DistantServer {
public:
    DistantServer()
    {
        Script("start");
        const QByteArray path = folder.toUtf8() + "/distant";
        const sockaddr_un address = AddressOf(path);
        Require(bind(door, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 && listen(door, 8) == 0,
            "listening");
        qputenv("MYSQL_UNIX_PORT", path);
        std::thread([door = door, own = folder.toUtf8() + "/socket", &delay = delay] {
            for (int client; (client = accept(door, nullptr, nullptr)) >= 0;)
                std::thread(Relay, client, own, std::ref(delay)).detach();
        }).detach();
    }
    ~DistantServer()
    {
        shutdown(door, SHUT_RDWR);
        Script("stop");
    }
    DistantServer(const DistantServer&) = delete;

    static inline std::atomic<int> delay = 0; // in milliseconds, of each answer

private:
    static sockaddr_un AddressOf(const QByteArray& path)
    {
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        qstrncpy(address.sun_path, path, sizeof address.sun_path);
        return address;
    }

    static void Relay(int client, const QByteArray& path, const std::atomic<int>& delay)
    {
        const int server = socket(AF_UNIX, SOCK_STREAM, 0);
        const sockaddr_un address = AddressOf(path);
        pollfd ends[] = {{client, POLLIN, 0}, {server, POLLIN, 0}};
        bool isOpen = connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        std::array<char, 65536> bytes;
        while (isOpen && poll(ends, 2, -1) > 0)
            for (int from : {0, 1}) {
                if (!ends[from].revents) continue;
                const ssize_t count = read(ends[from].fd, bytes.data(), bytes.size());
                if (from == 1) std::this_thread::sleep_for(std::chrono::milliseconds(delay));
                isOpen &= count > 0 && send(ends[1 - from].fd, bytes.data(), size_t(count), MSG_NOSIGNAL) == count;
            }
        close(client);
        close(server);
    }

    void Script(const char* command) const
    {
        Require(QProcess::execute(TestFile("mariadb"), {command, folder}) == 0, "MariaDB");
    }

    const QString folder = QString("/tmp/ondalis-bench-%1").arg(getpid());
    const int door = socket(AF_UNIX, SOCK_STREAM, 0);
};
