// The actions that installers call by name. Those that end in MSI take plain texts; the others find what they
// need in the record. Each line tells the variables that an action reads and, behind ->, those it sets.
// "Parameter" is the record's own text. Unless told otherwise, 0 is success.
#pragma once

#include "setupaid/setup_record.h"

#define SETUPAID_EXPORT extern "C" __attribute__((visibility("default")))

SETUPAID_EXPORT int32_t Vosk32MessageMSI(const char* text);  // shows it

// ---- registry. A value is named by "2,Software\Vosk\Quorin\InstallDir": 0 HKEY_CLASSES_ROOT, 1
// HKEY_CURRENT_USER, 2 HKEY_LOCAL_MACHINE (also without a number), 3 HKEY_USERS; key, value name.

SETUPAID_EXPORT int32_t RegKeyExists(SetupRecord* record);  // parameter; 1: there is such a value
SETUPAID_EXPORT int32_t RegKeyExistsMSI(const char* value);
SETUPAID_EXPORT int32_t
RegKeyGetString(SetupRecord* record);  // parameter -> REGSTRINGVAL or "NOT_SET"; 1: read
SETUPAID_EXPORT int32_t RegKeyGetStringMSI(uint32_t session);  // properties REGSTRINGVALQUERY -> REGSTRINGVAL
// Makes room for `megabytes` (1 to 50) more in the limit of the registry's size.
SETUPAID_EXPORT int32_t BumpMaxRegSize(SetupRecord* record);  // SYS32, parameter: megabytes
SETUPAID_EXPORT int32_t BumpMaxRegSizeMSI(const char* systemFolder, int32_t megabytes);
SETUPAID_EXPORT void RegisterEventLog(SetupRecord* record);  // INSTANCE, TAVRIXLOC -> ERRORCODE, ERRORMESSAGE
SETUPAID_EXPORT void DependsOn(SetupRecord* record);         // INSTANCE, DEPENDS_ON, DEPENDS_ON2 -> as above
SETUPAID_EXPORT void String2Hex(SetupRecord* record);        // DEPENDS_ON -> HEX_STRING
SETUPAID_EXPORT int32_t RegisterDll(SetupRecord* record);    // parameter: a component server -> ERRORMESSAGE

// ---- text files: one can be open to write and one to read

SETUPAID_EXPORT void* OpenTextFileForWriting(SetupRecord* record);  // parameter; null: failed
SETUPAID_EXPORT void InsertLineIntoTextFile(SetupRecord* record);   // parameter: the line
SETUPAID_EXPORT int32_t CloseTextFile(SetupRecord* record);
SETUPAID_EXPORT void* OpenTextFileForReading(SetupRecord* record);  // parameter; null: failed
// Parameter: the variable to set, with the line end; "EOF" behind the last line. Lines that are too wide come
// in pieces.
SETUPAID_EXPORT void ReadLineFromTextFile(SetupRecord* record);
SETUPAID_EXPORT int32_t CloseReadTextFile(SetupRecord* record);
SETUPAID_EXPORT int32_t WriteVariableToFile(SetupRecord* record);  // parameter: the file; WRITE_VARIABLE
SETUPAID_EXPORT void AppendFile1ToFile2(SetupRecord* record);      // APPEND_FILE1, APPEND_FILE2

// ---- files and folders

SETUPAID_EXPORT int32_t FileCopy(SetupRecord* record);  // FROM_FILE, TO_FILE
SETUPAID_EXPORT int32_t FileCopyMSI(const char* from, const char* to);
SETUPAID_EXPORT int32_t AsciiFileCopy(SetupRecord* record);  // the same; lines end with CR LF in the copy
SETUPAID_EXPORT int32_t FileDelete(SetupRecord* record);     // parameter
SETUPAID_EXPORT int32_t FileDeleteMSI(const char* path);
// Parameter: a file that may be in use. Its name is free at once, users of the file keep it; 1: done.
SETUPAID_EXPORT int32_t RenameInuseFile(SetupRecord* record);
SETUPAID_EXPORT int32_t DoesDirectoryExist(SetupRecord* record);  // parameter; 1: yes
SETUPAID_EXPORT int32_t DoesDirectoryExistMSI(const char* path);
SETUPAID_EXPORT int32_t DoesFileReallyExist(SetupRecord* record);  // parameter; 1: yes, folders too
SETUPAID_EXPORT int32_t DoesFileReallyExistMSI(const char* path);
SETUPAID_EXPORT int32_t CreateDirectoryPath(SetupRecord* record);  // parameter: one new folder
SETUPAID_EXPORT int32_t CreateDirectoryPathMSI(const char* path);
SETUPAID_EXPORT int32_t ChangeWorkingDirectory(SetupRecord* record);  // parameter; -1: failed
// Parameter: "bytes,path" -> SPACE_REMAIN, kilobytes that would be left; 1: not enough.
SETUPAID_EXPORT int32_t IsEnufSpace(SetupRecord* record);

// ---- the machine, texts and search paths

SETUPAID_EXPORT void GetResolution(SetupRecord* record);         // -> RESOLUTION "1920 x 1080"
SETUPAID_EXPORT void GetArchitecture(SetupRecord* record);       // -> ARCHITECTURE
SETUPAID_EXPORT void PhysicalMemory(SetupRecord* record);        // -> PHYSMEM, megabytes
SETUPAID_EXPORT void RandomNumberInRange(SetupRecord* record);   // parameter: N -> RANDOM, 1 to N
SETUPAID_EXPORT void ChangeANDtoPercent26(SetupRecord* record);  // parameter -> PERCENT26, encoded for a URL
// A path without its last folder, if that is STRIPSTRING, and with a separator at the end.
SETUPAID_EXPORT void DupStripStringPath(SetupRecord* record);  // parameter, STRIPSTRING -> STRIPPATH
// Changes `path`, which has room for one character more; returns its length with the final zero.
SETUPAID_EXPORT int32_t DupStripStringPathMSI(char* path, const char* strip);
SETUPAID_EXPORT int32_t WMSettingChange(SetupRecord* record);  // tells windows that the environment changed
SETUPAID_EXPORT int32_t WMSettingChangeMSI();
SETUPAID_EXPORT int32_t CleanMyPaths(SetupRecord* record);  // takes old versions out of the search paths
SETUPAID_EXPORT void CheckEnv(SetupRecord* record);  // parameter: report file; QUORIN_TYPE -> ERRORCODE, ...

// ---- programs and libraries. Arguments are divided at blanks, except inside double quotes.

SETUPAID_EXPORT int32_t ExecuteProgram(SetupRecord* record);  // DLL_EXEPATH, DLL_ARGS
SETUPAID_EXPORT int32_t ExecuteProgramMSI(const char* program, const char* arguments);
SETUPAID_EXPORT int32_t ExecuteProgramMinimized(SetupRecord* record);
SETUPAID_EXPORT int32_t ExecuteProgramMinimizedMSI(const char* program, const char* arguments);
SETUPAID_EXPORT int32_t ExecuteProgramMinimizedWait(SetupRecord* record);  // until it ends
SETUPAID_EXPORT int32_t ExecuteProgramMinimizedWaitMSI(const char* program, const char* arguments);
SETUPAID_EXPORT void ExecuteProgramStatus(SetupRecord* record);  // -> DLL_EXESTATUS "WORKING", "DONE 0"
SETUPAID_EXPORT void* InitLoadLibrary(SetupRecord* record);      // DLL_DLLPATH; keeps it loaded
SETUPAID_EXPORT void* LoadUpdatedDLL(SetupRecord* record);       // parameter; the same
SETUPAID_EXPORT int32_t EndLoadLibrary(SetupRecord* record);     // 1: there was one

// ---- Internet. Nothing is dialled here: a machine is online or isn't.

SETUPAID_EXPORT int32_t DoIHaveWinInetAccess(SetupRecord* record);  // 1: the following can be called
SETUPAID_EXPORT int32_t AttemptConnect(SetupRecord* record);        // -> ERRORMESSAGE
SETUPAID_EXPORT int32_t AutoDisconnect(SetupRecord* record);
// HTTP, HTTPSERVER, HTTPBIN, HTTPMETHOD, DEBUGINFO, parameter: query -> URL
SETUPAID_EXPORT void CanonicalizeUrl(SetupRecord* record);

// ---- spatial database server

SETUPAID_EXPORT void Create_Xdb(SetupRecord* record);  // IUSDATABASE, DBSPACE, INFORMIXDIR -> XDBDBSTATUS
// DBAPASS -> EDBAPASS. The form that other tools expect, not a protection: anybody can turn it back. Treat
// the result like the password itself.
SETUPAID_EXPORT void SESStringMem2net(SetupRecord* record);
