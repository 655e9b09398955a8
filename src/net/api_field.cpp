/*
 * Builds read-only requests about single map objects. Each sends one id under "foId", so nothing
 * here changes the map.
 */
#include "net/api_field.h"

namespace ostravel::APIService {

Query FieldObjectInfo(const std::string& id) {
  return SendQuery("/field/fieldobject/info", {{"foId", id}});
}

Query FieldBuildingInfo(const std::string& foId) {
  return SendQuery("/field/building/info", {{"foId", foId}});
}

Query FieldBuildingSupports(const std::string& foId) {
  return SendQuery("/field/building/supports", {{"foId", foId}});
}

}  // namespace ostravel::APIService
