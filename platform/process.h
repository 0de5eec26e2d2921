// The running program, as the system knows it.
#pragma once

#include <unistd.h>

#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

inline int ProcessId() { return getpid(); }

// Keeps all its threads, also those that start later, on the lowest processor that it may use.
Result BindToOneProcessor();

// Lets the program have as many files and sockets open at once as the system allows it at all. How many.
int RaiseOpenFileLimit();

// Keeps the program's own file in memory, as far as the system allows it. What is first needed while the
// file's server hangs would stop it.
void KeepProgramInMemory();

// Gives the memory that the program has freed back to the system. Other threads may have to wait meanwhile.
void ReturnFreedMemory();

// Where root runs the program, it goes on as the owner of that file or folder.
Result BecomeOwnerOf(const Path& path);

// Has the command interpreter run this one file, whatever characters its name holds, and waits for its end.
// Gives its exit code (128 and the number of a signal that ended it), or the failure to start it.
Result RunProgram(const Path& program);

// Takes one key when the standard input is a terminal; else returns at once.
void WaitForConsoleKey();

}  // namespace platform
