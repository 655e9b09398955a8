#include "state/land_records.h"

namespace ostravel {

FIELDS(LandStats, Root, token, osva, resources, resource)
FIELDS(LandProfile, Root, comment, image, color)
FIELDS(LandAttributeData, Root, devRank, devPoint, stats, storage, profile)
FIELDS(LandSaleData, Root, status, price)
FIELDS(LandOwnerData, Root, name, address)
FIELDS(LandInfoData, Root, landId, landName, attributes, sale, owner, contributed)

}  // namespace ostravel
