#include "net/api_field.h"

namespace ostravel::APIService {

Sent FieldObjectInfo(const std::string& id) {
  return Post("/field/fieldobject/info", {{"foId", id}});
}

Sent FieldBuildingInfo(const std::string& foId) {
  return Post("/field/building/info", {{"foId", foId}});
}

Sent FieldBuildingSupports(const std::string& foId) {
  return Post("/field/building/supports", {{"foId", foId}});
}

}  // namespace ostravel::APIService
