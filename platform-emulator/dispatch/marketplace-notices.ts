/*
 * Reads and changes one member's choice about marketplace notices, kept in the value store by
 * organization and user. The caller sends back the revision he last read, and an update with
 * another one is refused, so two open devices cannot silently overwrite each other.
 */
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import type { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn, hasPermission } from "../rpc/caller-context";

type Methods = Pick<
  ServiceImpl<typeof DispatchService>,
  "getMarketplaceNotificationPreferences" | "updateMarketplaceNotificationPreferences"
>;

/** Whether a member hears of new orders on the marketplace. */
export function marketplaceNoticeMethods({ store }: Backend): Methods {
  const keyOf = ({ organizationId, userId }: Caller) => `marketplace-notices/${organizationId}/${userId}`;

  function settingsOf(caller: Caller) {
    const held = store.values.get(keyOf(caller)) as { enabled: boolean; revision: number } | undefined;
    // Without a stored choice, enabled stays undefined and the revision is 0, which is what a
    // first update has to match.
    return {
      preferences: { enabled: held?.enabled, revision: BigInt(held?.revision ?? 0) },
      isFleetOperator: caller.organizationType === "fleet" && hasPermission(caller, "fleetControl"),
    };
  }

  return {
    getMarketplaceNotificationPreferences: ({ organizationId }, context) =>
      settingsOf(callerIn(context, organizationId)),

    updateMarketplaceNotificationPreferences: ({ organizationId, preferences }, context) => {
      const caller = callerIn(context, organizationId);
      const { revision } = settingsOf(caller).preferences;
      if ((preferences?.revision ?? 0n) !== revision) throw new ConnectError("the choice has changed", Code.Aborted);
      // After a first update with revision 0 the next one must bring 1. A request without
      // preferences switches the notices on.
      store.values.set(keyOf(caller), { enabled: preferences?.enabled ?? true, revision: Number(revision) + 1 });
      return { settings: settingsOf(caller) };
    },
  };
}
