#include "services/connect.h"

namespace ostravel {

FIELDS(ConnectURL, Root, s3, api, kingdoms, chats, fields, minigames, versionFile, tablePrefix,
       identityPage, cards, pages)

Ref<ConnectURL> Consts::Connect::URL = Make<ConnectURL>();

}  // namespace ostravel
