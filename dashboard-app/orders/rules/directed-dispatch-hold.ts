/*
 * Turns a directed request into a countdown for the moment `nowMs`, or undefined when no hold is
 * running. It keeps no timer, so a caller has to pass a fresh time to see it move.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { type DirectedRequest, DirectedRequestPhase } from "#sdk/gen/orders/v1/order_pb";

export type DirectedDispatchHold = { remainingSeconds: number; singleFavoriteId?: string };

/** How long a customer's favourites are still asked before everyone else; nothing once that is over. */
export function directedDispatchHold(
  request: DirectedRequest | undefined,
  nowMs: number,
): DirectedDispatchHold | undefined {
  if (!request?.requested || request.phase !== DirectedRequestPhase.HOLDING || !request.holdExpiresAt) return undefined;
  // Rounded up, so 1900 ms left show as 2 and the last started second still counts as 1.
  const remainingSeconds = Math.ceil((timestampMs(request.holdExpiresAt) - nowMs) / 1000);
  if (remainingSeconds <= 0) return undefined;
  const [first] = request.preferredTransportOrganizationIds;
  // A falsy condition spreads to nothing, so the key is absent rather than undefined.
  return { remainingSeconds, ...(request.singleFavorite && first && { singleFavoriteId: first }) };
}
