#include <openssl/sha.h>
#include <unistd.h>

#include <fstream>

#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"

namespace engine {
namespace {

// Two-letter codes, each followed by the three letters for statistics.
constexpr std::string_view kCountries =
    "ADAND AEARE AFAFG AGATG ALALB AMARM ARARG ATAUT AUAUS AWABW AZAZE BABIH BDBGD BEBEL BGBGR "
    "BHBHR BOBOL BRBRA BTBTN BWBWA BYBLR CACAN CDCOD CHCHE CLCHL CNCHN COCOL CRCRI CUCUB CWCUW "
    "CYCYP CZCZE DEDEU DJDJI DKDNK DODOM DZDZA ECECU EEEST EGEGY ERERI ESESP ETETH FIFIN FJFJI "
    "FOFRO FRFRA GBGBR GEGEO GHGHA GLGRL GRGRC GTGTM HKHKG HNHND HRHRV HTHTI HUHUN IDIDN IEIRL "
    "ILISR ININD IQIRQ IRIRN ISISL ITITA JOJOR JPJPN KEKEN KGKGZ KHKHM KRKOR KWKWT KZKAZ LALAO "
    "LBLBN LILIE LKLKA LTLTU LULUX LVLVA LYLBY MAMAR MEMNE MGMDG MKMKD MMMMR MNMNG MTMLT MUMUS "
    "MVMDV MXMEX MYMYS NGNGA NINIC NLNLD NONOR NPNPL NUNIU NZNZL OMOMN PAPAN PEPER PGPNG PHPHL "
    "PKPAK PLPOL PRPRI PTPRT PYPRY QAQAT ROROU RSSRB RURUS RWRWA SASAU SCSYC SDSDN SESWE SGSGP "
    "SISVN SKSVK SNSEN SOSOM SSSSD SVSLV SYSYR THTHA TJTJK TMTKM TNTUN TOTON TRTUR TWTWN TZTZA "
    "UAUKR UGUGA USUSA UYURY UZUZB VEVEN VNVNM VUVUT WSWSM YEYEM ZAZAF ZMZMB ZWZWE";

constexpr std::pair<std::string_view, std::string_view> kLanguages[] = {
    {"ar", "Arabic"},  {"de", "German"},    {"en", "English"},    {"es", "Spanish"},
    {"fa", "Persian"}, {"fr", "French"},    {"it", "Italian"},    {"ja", "Japanese"},
    {"ko", "Korean"},  {"pl", "Polish"},    {"pt", "Portuguese"}, {"ru", "Russian"},
    {"tr", "Turkish"}, {"uk", "Ukrainian"}, {"vi", "Vietnamese"}, {"zh", "Chinese"}};

std::string FirstLine(const char* path) {
  std::ifstream file(path);
  std::string line;
  std::getline(file, line);
  return line;
}

std::string SystemName() {
  std::ifstream file("/etc/os-release");
  for (std::string line; std::getline(file, line);)
    if (line.starts_with("PRETTY_NAME=")) {
      std::erase(line, '"');
      return line.substr(12);
    }
  return "Linux";
}

std::string ProcessorName() {
  std::ifstream file("/proc/cpuinfo");
  for (std::string line; std::getline(file, line);)
    if (line.starts_with("model name"))
      return line.substr(std::min(line.size(), line.find(':') + 2));
  return "";
}

// Returns a hash, so that the machine's own id stays private.
std::string DeviceId() {
  std::string seed = FirstLine("/etc/machine-id");
  if (seed.empty()) {
    seed = settings::GetText("device_id");
    if (seed.empty()) seed = random::Secret(32);
    settings::SetText("device_id", seed);
  }
  seed += " ostravel " + std::to_string(getuid());
  unsigned char hash[SHA256_DIGEST_LENGTH];
  SHA256(reinterpret_cast<const unsigned char*>(seed.data()), seed.size(), hash);
  std::string id;
  for (int i = 0; i < 16; i++)
    for (int half : {hash[i] >> 4, hash[i] & 15}) id += "0123456789abcdef"[half];
  return id;
}

Device DetectDevice() {
  Device device;
  device.id = DeviceId();
  device.model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
  if (device.model.empty()) device.model = "Desktop";
  device.system = SystemName();
  device.processor = ProcessorName();
  std::string locale;
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* value = std::getenv(name); value && *value && locale.empty()) locale = value;
  device.SetLanguageAndCountry(locale);
  return device;
}

}  // namespace

void Device::SetLanguageAndCountry(const std::string& locale) {
  bool named = locale.size() >= 2 && std::islower(locale[0]) && std::islower(locale[1]);
  language = named ? locale.substr(0, 2) : "en";
  country = named && locale.size() >= 5 && locale[2] == '_' ? locale.substr(3, 2) : "US";
  language_name = language;
  for (auto [code, name] : kLanguages)
    if (code == language) language_name = name;
  country_name = country;
  for (size_t i = 0; i < kCountries.size(); i += 6)
    if (kCountries.substr(i, 2) == country) country_name = kCountries.substr(i + 2, 3);
}

const Device& Device::This() {
  static const Device device = DetectDevice();
  return device;
}

}  // namespace engine
