/*
 * Lets the user place a stop by moving the map under a fixed pin. A target with a known position
 * centers the map there first. After that, each idle event, which follows a pan or zoom, hands the
 * map's center to the candidate, and a click moves both the map and the candidate to the clicked
 * place.
 */
import { useEffect, useEffectEvent } from "react";
import { normalizeDesktopMapPosition } from "#sdk/map-frame";
import { toDesktopMapPosition } from "../frame/render-payload";
import { type StopPinOptions, useStopPinCandidate } from "../order-map/use-stop-pin-candidate";

const PIN_ZOOM = 17;

type WebStopPinOptions = Omit<StopPinOptions, "ready"> & { map: google.maps.Map | undefined; isLoaded: boolean };

/** The pin over a map of the maps service: it stands still while the map moves below it. */
export function useWebStopPin({ map, isLoaded, ...options }: WebStopPinOptions) {
  const { candidate, state, confirm, moveCandidate } = useStopPinCandidate({ ready: isLoaded, ...options });
  const { id, latitude, longitude } = options.target ?? {};

  // Depends on the values and not on the target object, so a new object for the same place doesn't
  // pull the map back while the user is moving it.
  useEffect(() => {
    const position = toDesktopMapPosition(latitude, longitude);
    if (!map || !isLoaded || !id || !position) return;
    map.setCenter(position);
    map.setZoom(PIN_ZOOM);
  }, [map, isLoaded, id, latitude, longitude]);

  const followCenter = useEffectEvent((center: google.maps.LatLng | undefined) => {
    const position = center && normalizeDesktopMapPosition(center.lat(), center.lng());
    if (position) moveCandidate(position.lat, position.lng);
  });
  useEffect(() => {
    // Without a target id there is nothing to place, so the map's movements are not followed.
    if (!map || !id) return;
    const listening = map.addListener("idle", () => followCenter(map.getCenter()));
    return () => listening.remove();
  }, [map, id]);

  return {
    candidate,
    state,
    confirm,
    handleMapClick({ latLng }: google.maps.MapMouseEvent): void {
      if (!map || !latLng) return;
      // The pin marks the center, so the map has to go to the clicked place along with the
      // candidate.
      map.setCenter(latLng);
      moveCandidate(latLng.lat(), latLng.lng());
    },
  };
}
