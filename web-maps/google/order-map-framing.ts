/*
 * Moves a map so that an order's route is in view. The first and last stop decide how: with both
 * known the map fits the box around the known places, with one it centers there, and with neither
 * it goes to the default center, as it also does after an error.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { DEFAULT_MAP_CENTER } from "../map-center";
import type { OrderMapStop } from "../order-map/order-map-stop";

const MARGIN = 100;
const START_ZOOM = 12;
const SINGLE_STOP_ZOOM = 14;

const placeOf = ({ latitude: lat, longitude: lng }: OrderMapStop): DesktopMapPosition | undefined =>
  lat === undefined || lng === undefined ? undefined : { lat, lng };

/** Shows the whole route, or the one end of it that is known. */
export function frameStops(map: google.maps.Map, stops: readonly OrderMapStop[]): void {
  const center = (place: Readonly<DesktopMapPosition>, zoom: number) => {
    map.setCenter(place);
    map.setZoom(zoom);
  };
  try {
    // For a single stop both ends are the same one, so the length check below sends it to the
    // fixed zoom instead of a box without size.
    const [pickup, dropoff] = [stops[0], stops.at(-1)].map((stop) => stop && placeOf(stop));
    const end = pickup ?? dropoff;
    if (pickup && dropoff && stops.length > 1) {
      const places = stops.flatMap((stop) => placeOf(stop) ?? []);
      const [lats, lngs] = [places.map(({ lat }) => lat), places.map(({ lng }) => lng)];
      // Stops between the ends widen the box too: latitudes 50, 52 and 51 give south 50 and north
      // 52.
      const [south, north, west, east] = [Math.min(...lats), Math.max(...lats), Math.min(...lngs), Math.max(...lngs)];
      map.fitBounds({ south, north, west, east }, MARGIN);
    } else if (end) center(end, SINGLE_STOP_ZOOM);
    else center(DEFAULT_MAP_CENTER, START_ZOOM);
  } catch (error) {
    console.error("Error manipulating map bounds:", error);
    center(DEFAULT_MAP_CENTER, START_ZOOM);
  }
}
