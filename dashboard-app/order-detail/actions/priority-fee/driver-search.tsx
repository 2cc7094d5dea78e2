import { timestampMs } from "@bufbuild/protobuf/wkt";
import { useState } from "react";
import { matchingSearchPresentation } from "#app/orders/carriers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { MatchingPhaseNotice, useClock, useDispatchHoldLabel } from "../drawer-parts";
import type { PriorityFee } from "./use-priority-fee";

type DriverSearchProps = { order: Order; fee: PriorityFee; canCancel: boolean; onCancel: () => void };

/** How the search for a driver stands. Once it takes long, its customer can decide how it goes on. */
export function DriverSearch({ order, fee, canCancel, onCancel }: DriverSearchProps) {
  const holdLabel = useDispatchHoldLabel(order.directedRequest, order.organizationId);
  const presentation = matchingSearchPresentation({
    ...order.driverSearch,
    status: order.status,
    trackingStage: order.trackingStage,
    createdAt: order.createdAt,
    nowMs: useClock(order.updatedAt?.seconds),
  });
  const { phase, shouldOfferBoost } = presentation;
  // Whoever keeps searching is asked again when the search comes to its next phase.
  const [keptPhase, setKeptPhase] = useState("");
  // Nobody is asked for what he has just paid.
  const [seenRaises, setSeenRaises] = useState(fee.raises);
  if (fee.raises !== seenRaises) {
    setSeenRaises(fee.raises);
    setKeptPhase(phase);
  }
  // The drawer's headline says so already.
  if (phase === "searching" && !holdLabel) return null;
  const expiresAt = order.driverSearch?.dispatchExpiresAt;
  const canDecide = fee.canRaise || fee.isAtMaximum;
  return (
    <MatchingPhaseNotice
      presentation={presentation}
      dispatchExpiresAtMs={expiresAt && timestampMs(expiresAt)}
      showDecisionCard={shouldOfferBoost && canDecide && !holdLabel && keptPhase !== phase}
      holdLabel={holdLabel}
      priorityFeeAtMaximum={fee.isAtMaximum}
      canBoost={fee.canRaise}
      canCancel={canCancel}
      onBoost={fee.raise}
      onKeepSearching={() => setKeptPhase(phase)}
      onCancel={onCancel}
    />
  );
}
