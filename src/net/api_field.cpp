#include "net/api_field.h"

namespace ostravel::APIService {

Query FieldObjectInfo(const std::string& id) {
  return PostQuery("/field/fieldobject/info", {{"foId", id}});
}

Query FieldBuildingInfo(const std::string& foId) {
  return PostQuery("/field/building/info", {{"foId", foId}});
}

Query FieldBuildingSupports(const std::string& foId) {
  return PostQuery("/field/building/supports", {{"foId", foId}});
}

}  // namespace ostravel::APIService
