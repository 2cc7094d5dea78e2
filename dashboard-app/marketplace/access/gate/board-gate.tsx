import { useEffect } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useFleetMarketplaceReadiness } from "#app/verification/readiness";
import { type MarketplaceBoardGateState, marketplaceBoardGateState } from "../rules/access-summary";
import { FleetMarketplaceReadinessGate } from "./readiness-gate";

type MarketplaceBoardGateProps = {
  /** Told whether the board may be shown. */
  onStateChange: (state: MarketplaceBoardGateState) => void;
  className?: string;
};

/** Stands in place of the marketplace's board while a fleet may not use it, and above it when that may end. */
export function MarketplaceBoardGate({ onStateChange, className }: MarketplaceBoardGateProps) {
  const readiness = useFleetMarketplaceReadiness();
  const hasFailed = hasFailedToLoad(readiness);
  // Without an answer the board stays open: the platform refuses what is not allowed.
  const state = marketplaceBoardGateState(readiness.data, hasFailed);
  useEffect(() => onStateChange(state), [state, onStateChange]);
  if (state === "blocked") {
    return (
      <div className="flex h-full items-center justify-center overflow-y-auto bg-trovela-creme p-6">
        <FleetMarketplaceReadinessGate />
      </div>
    );
  }
  // What could not be read is said above the board, with the way to try again.
  return state === "limited" || hasFailed ? (
    <FleetMarketplaceReadinessGate variant="banner" {...(className && { className })} />
  ) : null;
}
