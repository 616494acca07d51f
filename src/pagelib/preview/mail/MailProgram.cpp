#include "pagelib/preview/mail/MailProgram.h"
#include <fcntl.h>
#include <poll.h>
#include <QDeadlineTimer>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace tyx {

namespace {

/// In a session of its own, and with none of the host's files.
bool RunShell(std::vector<std::string> words, int output)
{
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t shell = 0;
    const bool started = posix_spawn(&shell, "/bin/sh", &files, &attributes, arguments.data(), environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    while (started && waitpid(shell, nullptr, 0) < 0 && errno == EINTR) {}
    return started;
}

enum class Outcome { Succeeded, Failed, StillRunning };

/// The command gets the arguments as "$@", so that the shell reads none of them. It runs in the background of a shell
/// that ends at once: so it may outlive the host, which has no child to wait for.
Outcome Run(const std::string& command, std::vector<std::string> arguments, int milliseconds)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return Outcome::Failed;
    arguments.insert(
        arguments.begin(), {"sh", "-c", "({ " + command + "; } > /dev/null; echo $?) 2> /dev/null &", "sh"});
    const bool started = RunShell(std::move(arguments), ends[1]);
    close(ends[1]);

    const QDeadlineTimer deadline(milliseconds);
    pollfd answer{ends[0], POLLIN, 0};
    while (poll(&answer, 1, int(deadline.remainingTime())) < 0 && errno == EINTR) {}
    char status = 0;
    const bool succeeded = answer.revents && read(ends[0], &status, 1) == 1 && status == '0';
    close(ends[0]);
    if (started && !answer.revents) return Outcome::StillRunning;
    return succeeded ? Outcome::Succeeded : Outcome::Failed;
}

}

bool FindMailProgram()
{
    const char* test = "command -v xdg-email && xdg-mime query default x-scheme-handler/mailto | grep .";
    return Run(test, {}, 10000) == Outcome::Succeeded;
}

// The tool's own options for subject and text would read backslashes as escapes.
bool OpenDraft(const std::string& mailtoAddress, const std::vector<std::string>& files)
{
    std::vector<std::string> arguments{"--utf8"};
    for (const std::string& file : files) arguments.insert(arguments.end(), {"--attach", file});
    arguments.push_back(mailtoAddress);
    return Run("xdg-email \"$@\"", arguments, 2000) != Outcome::Failed;
}

}
