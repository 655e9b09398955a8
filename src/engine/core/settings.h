// Stored settings: written at once and safely. Secrets go to the protected store.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

namespace settings {
void Open(const std::string& folder);  // tests give a fresh one; empty: kept in memory only
std::string GetText(std::string_view key, std::string_view otherwise = "");
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
bool Has(std::string_view key);
void SetText(std::string_view key, std::string_view value);
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void Delete(std::string_view key);
void DeleteAll();
}  // namespace settings

// Tokens and keys: the system's key ring, or an owner-only file where there is none.
namespace secrets {
std::string Get(std::string_view key);
void Set(std::string_view key, std::string_view value);
void Delete(std::string_view key);
}  // namespace secrets

}  // namespace engine
