import { TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useState } from "react";
import type { DesktopMapRenderPayload } from "#sdk/map-frame";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { createSelectionIdAllocator, DesktopMapFrame } from "#web-maps/frame";
import { buildDispatchDesktopMapPayload, type DispatchMapContent, type MapSelection } from "../rules/dispatch-map";
import { useNow } from "./use-now";

export type MapFocus = { count: number; lat: number; lng: number; zoom?: number };

type DispatchDesktopMapProps = DispatchMapContent & {
  onMapClick?: () => void;
  onMarkerClick: (type: MapSelection["type"], id: string) => void;
  /** The map shows everything anew when this changes; otherwise it stays where the user has moved it. */
  frameKey: string;
  /** Brought into the middle each time that it counts on. */
  focus?: MapFocus | undefined;
  legend?: ReactNode;
  tourDataState?: "loading" | "error" | "ready";
  onRetryTourData?: () => void;
  liveDriverLocationsDisabled?: boolean;
  children?: ReactNode;
};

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
  tourDataState = "ready",
  onRetryTourData,
  liveDriverLocationsDisabled = false,
  children,
}: DispatchDesktopMapProps) {
  const t = useTranslations("dispatchBoard.map");
  const tTours = useTranslations("fleetDispatch.tourData");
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
      {legend && selections.size > 0 && tourDataState === "ready" && (
        <div className="pointer-events-none absolute end-4 top-16 bottom-4">{legend}</div>
      )}
      {liveDriverLocationsDisabled && (
        <p className="absolute inset-x-0 top-16 mx-auto w-fit rounded-lg bg-white px-3 py-2 text-sm shadow-float">
          {t("trackingOff")}
        </p>
      )}
      {tourDataState !== "ready" && (
        <div className="absolute inset-0 flex items-center justify-center bg-trovela-surface/80">
          {tourDataState === "loading" ? (
            <div role="status" className="flex items-center gap-3 rounded-xl bg-white p-5 shadow-float">
              <Spinner className="size-5" />
              <div className="text-sm">
                <p className="font-semibold">{t("loadingTitle")}</p>
                <p className="text-trovela-grey">{t("loadingText")}</p>
              </div>
            </div>
          ) : (
            <div role="alert" className="flex max-w-sm flex-col items-start gap-3 rounded-xl bg-white p-5 shadow-float">
              <p className="flex items-center gap-2 font-semibold">
                <TriangleAlert aria-hidden="true" className="size-4 text-amber-text" />
                {tTours("errorTitle")}
              </p>
              <p className="text-sm text-trovela-grey">{tTours("errorDescription")}</p>
              <Button variant="outline" size="chat" onClick={onRetryTourData}>
                {tTours("retry")}
              </Button>
            </div>
          )}
        </div>
      )}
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
  focus: DispatchDesktopMapProps["focus"],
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
