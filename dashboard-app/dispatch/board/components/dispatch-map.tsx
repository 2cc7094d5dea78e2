import { createLazyClientComponent, getDashboardRuntimeConfig } from "#app/runtime";
import { useSurface } from "#ui/environment";
import { DispatchDesktopMap } from "./dispatch-desktop-map";
import type { DispatchWebMapProps } from "./dispatch-web-map";

const LazyWebMap = createLazyClientComponent<DispatchWebMapProps>(() =>
  import("./dispatch-web-map").then((map) => map.DispatchWebMap),
);

/** The dispatch map of the surface. Browsers without a key for the maps service take the desktop's. */
export function DispatchMap({ organizationId, ...map }: Omit<DispatchWebMapProps, "apiKey" | "mapId">) {
  const surface = useSurface();
  const { googleMapsBrowserKey: apiKey, googleMapsMapId: mapId } = getDashboardRuntimeConfig();
  if (surface !== "web" || !apiKey) return <DispatchDesktopMap {...map} />;
  return <LazyWebMap {...map} organizationId={organizationId} apiKey={apiKey} mapId={mapId} />;
}
