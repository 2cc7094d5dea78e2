import type { ServiceImpl } from "@connectrpc/connect";
import type { FleetCustomerService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";
import { slicePage } from "../rpc/pages";

/** Which businesses book which fleets directly. */
export function fleetCustomerMethods({ store }: Backend): Partial<ServiceImpl<typeof FleetCustomerService>> {
  return {
    listFleetCustomers: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      const links = store.fleetCustomerLinks.list(organizationId);
      return { links: slicePage(links, request), total: links.length };
    },

    listMyLinkedFleets: (_, context) => {
      const { organizationId } = callerOf(context);
      return {
        links: store.fleetCustomerLinks.list().filter((link) => link.customerOrganizationId === organizationId),
      };
    },
  };
}
