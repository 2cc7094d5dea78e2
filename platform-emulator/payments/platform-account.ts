import type { ServiceImpl } from "@connectrpc/connect";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";

/** Set to the fleet's totals to have its customers pay the platform, which accounts for them internally. */
export const platformAccountKey = (organizationId: string): string => `platform-account/${organizationId}`;

type Totals = { currency: string; orderCount: number; collectedCents: number; refundedCents: number; tipCents: number };

/** What the platform collected for a fleet that has no account of its own. */
export function platformAccountMethods({
  store,
}: Pick<Backend, "store">): Pick<ServiceImpl<typeof OnboardingService>, "getFleetPlatformAccount"> {
  return {
    getFleetPlatformAccount: (request, context) => {
      const { organizationId } = callerWith(context, "fleetBilling", request.organizationId);
      const totals = store.values.get(platformAccountKey(organizationId)) as Totals[] | undefined;
      return {
        usesPlatformAccount: totals !== undefined,
        totals: totals?.map(({ currency, orderCount, collectedCents, refundedCents, tipCents }) => ({
          currency,
          orderCount: BigInt(orderCount),
          collectedCents: BigInt(collectedCents),
          refundedCents: BigInt(refundedCents),
          tipCents: BigInt(tipCents),
        })),
      };
    },
  };
}
