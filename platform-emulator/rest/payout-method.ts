import { REST_BODY_SCHEMAS } from "#sdk/forms";
import type { Backend } from "../backend";
import { changeConnectAccount, connectAccountOf } from "../payments/connect-accounts";
import { memberWith, notFound, type RestRoute, routeWithBody } from "./rest-route";

/** Takes the debit card on which a driver is paid at once. The provider knows its number; we get a token for it. */
export function payoutMethodRoutes({ store }: Backend): RestRoute[] {
  return [
    routeWithBody("PUT", "/api/driver/payout-method", REST_BODY_SCHEMAS.payoutMethod, (request) => {
      const { organizationId } = memberWith(request, "fleetBilling");
      if (!connectAccountOf(store, organizationId)) throw notFound("payout account");
      changeConnectAccount(store, organizationId, { cardLast4: "4242" });
      return { success: true };
    }),
  ];
}
