/*
 * Shows an order's route in the desktop map frame and lets the user place one stop with a pin. The
 * requested stop counts only after the frame has reported the "pin" capability; from then on the
 * payload carries a pin for it. Pin moves that the frame reports go to the candidate hook, and the
 * overlay shows the resulting address and state for the user to confirm.
 */
import { useMemo, useState } from "react";
import { DesktopMapFrame } from "../frame/desktop-map-frame";
import { toDesktopMapPosition } from "../frame/render-payload";
import { buildDesktopOrderMapPayload } from "./desktop-order-map-payload";
import { findPinnedStop, type OrderMapProps } from "./order-map-stop";
import { StopPinOverlay } from "./stop-pin-overlay";
import { useStopPinCandidate } from "./use-stop-pin-candidate";

/** The route of an order on the desktop. The user can move the map under a pin to place one of its stops. */
export function DesktopOrderMap({ stops, stopPin, lookupAddress, displayAddress }: OrderMapProps) {
  const [canPlacePins, setCanPlacePins] = useState(false);
  const stopId = canPlacePins ? stopPin?.stopId : undefined;
  // `findPinnedStop` builds a new object on each call, so without this memo the payload below
  // would be rebuilt on every render.
  const pinned = useMemo(() => findPinnedStop(stops, stopId), [stops, stopId]);
  const pinId = pinned && `pin-${pinned.number}`;

  const payload = useMemo(() => {
    // A stop without a usable position puts no pin into the payload, though the overlay still
    // appears for it.
    const position = pinned && toDesktopMapPosition(pinned.stop.latitude, pinned.stop.longitude);
    return buildDesktopOrderMapPayload(stops, pinId && position ? { id: pinId, position } : undefined);
  }, [stops, pinned, pinId]);

  const pin = useStopPinCandidate({
    ready: canPlacePins,
    target: pinned?.stop,
    lookupAddress,
    onConfirm: (id, candidate) => stopPin?.onPlace(id, candidate),
  });

  return (
    <DesktopMapFrame
      payload={payload}
      title="Order route map"
      onReady={(capabilities) => {
        const isSupported = capabilities.includes("pin");
        setCanPlacePins(isSupported);
        stopPin?.onSupportChange?.(isSupported);
      }}
      onPinMoved={(movedId, { lat, lng }) => {
        // A move reported for another pin id, such as that of the stop placed before, must not
        // change the present candidate.
        if (movedId === pinId) pin.moveCandidate(lat, lng);
      }}
    >
      {pinned && (
        <StopPinOverlay
          number={pinned.number}
          type={pinned.stop.type}
          address={pin.candidate && displayAddress(pin.candidate.address)}
          state={pin.state}
          onConfirm={pin.confirm}
          onCancel={stopPin?.onCancel}
        />
      )}
    </DesktopMapFrame>
  );
}
