import type { ReactNode } from "react";
import { useSurface, useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { DispatchMapContent, MapSelection } from "../rules/dispatch-map";

export type MapFocus = { count: number; lat: number; lng: number; zoom?: number };

type OverlayProps = {
  legend?: ReactNode;
  tourDataState?: "loading" | "error" | "ready" | undefined;
  onRetryTourData?: (() => void) | undefined;
  liveDriverLocationsDisabled?: boolean | undefined;
};

/** What every dispatch map is given, whoever draws it. */
export type DispatchMapProps = DispatchMapContent &
  OverlayProps & {
    onMapClick?: (() => void) | undefined;
    onMarkerClick: (type: MapSelection["type"], id: string) => void;
    selectedDriverId?: string | null | undefined;
    /** The map shows everything anew when this changes; otherwise it stays where the user has moved it. */
    frameKey: string;
    /** Brought into the middle each time that it counts on. */
    focus?: MapFocus | undefined;
    children?: ReactNode;
  };

/** What lies over a dispatch map besides its controls: the key to its signs, and what keeps it from being whole. */
export function DispatchMapOverlays({
  legend,
  tourDataState = "ready",
  onRetryTourData,
  liveDriverLocationsDisabled = false,
}: OverlayProps) {
  const t = useTranslations("dispatchBoard.map");
  // The desktop has no other views of the board, and so no switch between them.
  const hasViewsAbove = useSurface() === "web";
  return (
    <>
      {legend && tourDataState === "ready" && (
        // Over a narrow map the controls take one row more.
        <div
          className={cn(
            "pointer-events-none absolute end-4 bottom-4 max-md:hidden",
            hasViewsAbove ? "top-16 @max-[43rem]:top-28" : "top-4 @max-[48rem]:top-16",
          )}
        >
          {legend}
        </div>
      )}
      {liveDriverLocationsDisabled && (
        <p className="absolute inset-x-0 top-16 mx-auto w-fit rounded-lg bg-white px-3 py-2 text-sm shadow-float">
          {t("trackingOff")}
        </p>
      )}
      {tourDataState !== "ready" && (
        <div className="absolute inset-0 flex items-center justify-center bg-trovela-surface/80">
          {tourDataState === "loading" ? <ToursLoading /> : <ToursFailed onRetry={onRetryTourData} />}
        </div>
      )}
    </>
  );
}

function ToursLoading() {
  const t = useTranslations("dispatchBoard.map");
  return (
    <div role="status" className="flex items-center gap-3 rounded-xl bg-white p-5 shadow-float">
      <Spinner className="size-5" />
      <div className="text-sm">
        <p className="font-semibold">{t("loadingTitle")}</p>
        <p className="text-trovela-grey">{t("loadingText")}</p>
      </div>
    </div>
  );
}

function ToursFailed({ onRetry = () => {} }: { onRetry: (() => void) | undefined }) {
  const t = useTranslations("fleetDispatch.tourData");
  return (
    <LoadFailure
      message={t("errorTitle")}
      hint={t("errorDescription")}
      onRetry={onRetry}
      className="max-w-sm shadow-float"
    />
  );
}
