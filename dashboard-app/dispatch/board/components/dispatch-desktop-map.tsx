import { useEffect, useMemo, useState } from "react";
import { useNow } from "#app/runtime";
import type { DesktopMapRenderPayload } from "#sdk/map-frame";
import { useTranslations } from "#ui/environment";
import { createSelectionIdAllocator, DesktopMapFrame } from "#web-maps/frame";
import { buildDispatchDesktopMapPayload } from "../rules/dispatch-map";
import { DispatchMapOverlays, type DispatchMapProps, type MapFocus } from "./dispatch-map-overlays";

/** The fleet on the map: drivers where they are, tours, and the orders that wait. */
export function DispatchDesktopMap({
  drivers,
  mapCenter,
  orders,
  pins,
  routePreviewStops,
  selectedOrderId,
  showOrderDropoffs,
  tours,
  onMapClick,
  onMarkerClick,
  frameKey,
  focus,
  legend,
  tourDataState,
  onRetryTourData,
  liveDriverLocationsDisabled,
  children,
}: DispatchMapProps) {
  const t = useTranslations("dispatchBoard.map");
  const nowMs = useNow();
  const [idFor] = useState(createSelectionIdAllocator);
  const { payload, selections } = useMemo(
    () =>
      buildDispatchDesktopMapPayload(
        { drivers, mapCenter, orders, pins, routePreviewStops, selectedOrderId, showOrderDropoffs, tours },
        nowMs,
        idFor,
      ),
    [drivers, mapCenter, orders, pins, routePreviewStops, selectedOrderId, showOrderDropoffs, tours, nowMs, idFor],
  );
  const { shown, frameReady } = useSteadyView(payload, frameKey, focus);

  return (
    <DesktopMapFrame
      payload={shown}
      title={t("title")}
      onReady={frameReady}
      onBackgroundSelected={onMapClick}
      onMarkerSelected={(markerId) => {
        const selection = selections.get(markerId);
        if (selection) onMarkerClick(selection.type, selection.id);
      }}
    >
      <DispatchMapOverlays
        legend={selections.size > 0 && legend}
        tourDataState={tourDataState}
        onRetryTourData={onRetryTourData}
        liveDriverLocationsDisabled={liveDriverLocationsDisabled}
      />
      {children}
    </DesktopMapFrame>
  );
}

/** So long the frame may take to find its size. */
const SETTLE_MS = 400;

/**
 * Every state that the frame is told could move the map. Drivers report every few seconds, so only the first state of a
 * framing says what is to be in sight; all others leave the map alone.
 */
function useSteadyView(
  payload: DesktopMapRenderPayload,
  frameKey: string,
  focus: MapFocus | undefined,
): { shown: DesktopMapRenderPayload; frameReady: () => void } {
  const [loads, setLoads] = useState(0);
  const frameView = `${loads} ${frameKey}`;
  const [framed, setFramed] = useState({ view: "", focus: 0 });
  const needsFrame = framed.view !== frameView;
  const needsFocus = !needsFrame && focus !== undefined && framed.focus !== focus.count;
  const focusCount = focus?.count ?? 0;
  useEffect(() => {
    const isSettled = framed.view === frameView && framed.focus === focusCount;
    // Before it is ready, the frame has seen nothing.
    if (loads === 0 || isSettled) return;
    // One after the other: first everything, then what the user has picked meanwhile.
    const next = framed.view === frameView ? { ...framed, focus: focusCount } : { ...framed, view: frameView };
    const timer = setTimeout(() => setFramed(next), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [loads, frameView, focusCount, framed]);

  const shown = useMemo(() => {
    if (needsFrame) return payload;
    const { center: _center, zoom: _zoom, ...content } = payload;
    const still = { ...content, fitToContent: false };
    if (!needsFocus || !focus) return still;
    const { lat, lng, zoom } = focus;
    return { ...still, center: { lat, lng }, ...(zoom && { zoom }) };
  }, [payload, needsFrame, needsFocus, focus]);
  return { shown, frameReady: () => setLoads((count) => count + 1) };
}
