import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { buildCarrierOfferPayload } from "#app/orders/carriers";
import {
  type ClaimMarketplaceOrderRequestSchema,
  type ListCapturedMarketplaceOrdersRequestSchema,
  MarketplaceClaimStatus,
  type Order,
} from "#sdk/gen/orders/v1/order_pb";

const DAY_MS = 86_400_000;
const FINISHED_DAYS = 30;
const MAX_ORDERS = 100;

/** Takes an order at the pay that the fleet has seen. */
export const buildClaimMarketplaceOrderRequest = (
  id: string,
  order?: Order,
): MessageInitShape<typeof ClaimMarketplaceOrderRequestSchema> => ({
  id,
  ...(order && buildCarrierOfferPayload(order)),
});

export type CapturedOrdersFilter = {
  /** Also those that have their driver. */
  includeAssigned?: boolean;
  /** With those, also what was finished in the last 30 days. */
  includeFinished?: boolean;
};

export function capturedOrdersRequest(
  { includeAssigned = false, includeFinished = false }: CapturedOrdersFilter,
  nowMs: number,
): MessageInitShape<typeof ListCapturedMarketplaceOrdersRequestSchema> {
  const since = (Math.floor(nowMs / DAY_MS) - FINISHED_DAYS) * DAY_MS;
  return {
    offset: 0,
    limit: MAX_ORDERS,
    claimStatusFilter: includeAssigned ? [] : [MarketplaceClaimStatus.CLAIMED],
    ...(includeAssigned && includeFinished && { finishedSince: timestampFromMs(since) }),
  };
}
