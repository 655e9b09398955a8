#include "app/error_log_manager.h"

#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "net/api_account.h"

namespace ostravel {

FIELDS(ErrorLogManager, Root)

void ErrorLogManager::Wake() { node()->KeepRootAcrossScenes(); }
void ErrorLogManager::Enabled() { hook = log::AddHook(&ErrorLogManager::HandleLog); }
void ErrorLogManager::Disabled() { log::RemoveHook(hook); }

std::string ErrorLogManager::FormatCrashLogIfError(LogLevel level, const std::string& text,
                                                   const std::string& where) {
  if (level != LogLevel::kError) return "";
  const Device& device = Device::This();
  return std::string("ErrorType:") + (where.empty() ? "Error" : "Exception") +
         ", ErrorName:" + text + ", ErrorTrace:" + where + ", UTC:" + Format("{0}", clock::Wall()) +
         ", OS:" + device.system + ", DeviceModel:" + device.model +
         ", ProcessorType:" + device.processor;
}

void ErrorLogManager::HandleLog(LogLevel level, const std::string& text, const std::string& where) {
  std::string line = FormatCrashLogIfError(level, text, where);
  if (!line.empty()) APIService::LogCrash(line);
}

}  // namespace ostravel
