import { useEffect, useEffectEvent, useRef, useState } from "react";
import { toDesktopMapPosition } from "../frame/render-payload";
import type { LookupAddress, OrderMapStop, PinCandidate } from "./order-map-stop";

/** Smaller moves, about a metre, are no choice of another spot. */
const MOVE_THRESHOLD_DEGREES = 0.00001;

type PinState = { candidate?: PinCandidate; state: "idle" | "resolving" | "failed" };

export type StopPinOptions = {
  /** Whether the map can place pins by now. */
  ready: boolean;
  target: (OrderMapStop & { id: string }) | undefined;
  lookupAddress: LookupAddress;
  onConfirm: (stopId: string, candidate: PinCandidate) => void;
  onLookupError?: (error: unknown) => void;
};

const isPlace = ({ latitude, longitude }: Pick<OrderMapStop, "latitude" | "longitude">) =>
  toDesktopMapPosition(latitude, longitude) !== undefined;

/** What the pin begins with: the stop's own address, unless it only names an area. */
function firstState(target: OrderMapStop | undefined): PinState {
  const { address = "", latitude = 0, longitude = 0, locationPrecision } = target ?? {};
  const isExact = address.trim() !== "" && locationPrecision !== "area" && isPlace({ latitude, longitude });
  return { state: "idle", ...(isExact && { candidate: { address, latitude, longitude } }) };
}

/** Follows the pin that the user moves over the map, and finds the address below it. */
export function useStopPinCandidate({ ready, target, lookupAddress, onConfirm, onLookupError }: StopPinOptions) {
  const { id, address, latitude, longitude, locationPrecision } = target ?? {};
  const targetKey = JSON.stringify([id, address?.trim(), latitude, longitude, locationPrecision === "area"]);
  const [kept, setKept] = useState({ targetKey, ...firstState(target) });
  // Every target begins anew, also one that was left before and is taken up again.
  if (kept.targetKey !== targetKey) setKept({ targetKey, ...firstState(target) });
  const { candidate, state }: PinState = kept;
  const lookup = useRef<AbortController>(undefined);

  async function moveCandidate(latitude: number, longitude: number): Promise<void> {
    const isNear = (one: number, other: number) => Math.abs(one - other) < MOVE_THRESHOLD_DEGREES;
    if (candidate && isNear(candidate.latitude, latitude) && isNear(candidate.longitude, longitude)) return;
    lookup.current?.abort();
    if (!isPlace({ latitude, longitude })) return setKept({ targetKey, state: "idle" });

    const running = new AbortController();
    lookup.current = running;
    const { signal } = running;
    setKept({ targetKey, state: "resolving" });
    try {
      const found = await lookupAddress(latitude, longitude, signal);
      if (!found?.trim()) throw new Error("No address for selected point");
      if (!signal.aborted) setKept({ targetKey, state: "idle", candidate: { address: found, latitude, longitude } });
    } catch (error) {
      if (signal.aborted) return;
      onLookupError?.(error);
      setKept({ targetKey, state: "failed" });
    }
  }

  const lookUpArea = useEffectEvent(() => {
    if (target?.locationPrecision === "area") moveCandidate(target.latitude ?? 0, target.longitude ?? 0);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another target ends the lookup for the one before.
  useEffect(() => {
    if (ready) lookUpArea();
    return () => lookup.current?.abort();
  }, [ready, targetKey]);

  return {
    candidate,
    state,
    moveCandidate,
    confirm: () => {
      if (id && candidate) onConfirm(id, candidate);
    },
  };
}
