/*
 * Draws the active zones on a Google map. The outer component hands the key to the provider, and
 * the inner one waits for the loader beneath it. Once the view reports its map, an effect lays the
 * shapes over it and takes them off again when the map or the configuration changes.
 */
import { useEffect, useState } from "react";
import type { ServiceAreaConfig } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { DEFAULT_MAP_CENTER } from "#web-maps";
import { GoogleMapsProvider, GoogleMapView, useGoogleMapsLoader } from "#web-maps/google";

const EXCLUDED = { color: "#dc2626", fillOpacity: 0.22 };
const INCLUDED = { color: "#1d4ed8", fillOpacity: 0.14 };
const ZOOM = 6;

type ServiceAreaWebMapProps = { config: ServiceAreaConfig; apiKey: string; mapId?: string | undefined };

/** The service areas in browsers, with their extent. */
export function ServiceAreaWebMap({ apiKey, ...map }: ServiceAreaWebMapProps) {
  return (
    <GoogleMapsProvider apiKey={apiKey}>
      <LoadedMap {...map} />
    </GoogleMapsProvider>
  );
}

function LoadedMap({ config, mapId }: Omit<ServiceAreaWebMapProps, "apiKey">) {
  const t = useTranslations("location");
  const { isLoaded, loadError } = useGoogleMapsLoader();
  // Held as state and not in a ref, because the render that setMap causes is what lets the effect
  // run with the map.
  const [map, setMap] = useState<google.maps.Map>();
  // The function drawZones returns serves as the effect's cleanup. Without it, a new config would
  // be painted over the old shapes.
  useEffect(() => (map ? drawZones(map, config.zones) : undefined), [map, config]);

  if (loadError) return <p className="text-trovela-grey">{t("mapUnavailable")}</p>;
  if (!isLoaded) {
    return (
      <p role="status" className="rounded-xl border border-trovela-creme p-4 text-trovela-grey">
        {t("mapLoading")}
      </p>
    );
  }
  // Center and zoom come from the configured fallback or the defaults; the view is not fitted to
  // the zones.
  return (
    <section aria-label={t("mapTitle")} className="h-55 overflow-hidden rounded-xl">
      <GoogleMapView
        center={config.viewportFallback?.center ?? DEFAULT_MAP_CENTER}
        zoom={config.viewportFallback?.zoom ?? ZOOM}
        options={{
          disableDefaultUI: true,
          zoomControl: true,
          gestureHandling: "cooperative",
          clickableIcons: false,
          ...(mapId && { mapId }),
        }}
        onLoad={setMap}
      />
    </section>
  );
}

/** Returns the function that takes them off the map. */
function drawZones(map: google.maps.Map, zones: ServiceAreaConfig["zones"]): () => void {
  const shapes = zones
    .filter(({ isActive }) => isActive)
    .map(({ mode, geometry }) => {
      const { color, fillOpacity } = mode === "exclude" ? EXCLUDED : INCLUDED;
      const look = {
        map,
        clickable: true,
        fillColor: color,
        fillOpacity,
        strokeColor: color,
        strokeOpacity: 0.95,
        strokeWeight: 2,
      };
      // All rings go in as paths of one polygon, where an inner ring wound the other way cuts a
      // hole. The circle's radius is in metres.
      return "rings" in geometry
        ? new google.maps.Polygon({ ...look, paths: geometry.rings })
        : new google.maps.Circle({ ...look, center: geometry.center, radius: geometry.radiusM });
    });
  return () => {
    for (const shape of shapes) shape.setMap(null);
  };
}
