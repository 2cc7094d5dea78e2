/*
 * Draws a list of markers on a map, with one clickable marker in place of each group that lies
 * close together at the current zoom. A new list is stored and drawn at once; when the map comes
 * to rest at another zoom, the stored list is drawn again. Markers of the list are only put on the
 * map and taken off, while cluster markers are built anew for each drawing.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { groupMarkers } from "./group-markers";
import type { MarkerLibrary } from "./marker-library";

type Marker = google.maps.marker.AdvancedMarkerElement;
type ClusteredMarker = { marker: Marker; position: DesktopMapPosition };

export type MarkerClusterOptions = {
  /** Markers as close as this on the screen, in pixels, become one. */
  radius: number;
  maxZoom: number;
  /** The marker for so many. */
  renderContent: (count: number) => HTMLElement;
};

const CLUSTER_Z_INDEX = 2;
const ZOOM_STEP = 2;

export type MarkerClusterer = {
  show(markers: readonly ClusteredMarker[], options: MarkerClusterOptions): void;
  dispose(): void;
};

/** Shows one marker for several that would overlap, and groups them anew when the map comes nearer or goes away. */
export function createMarkerClusterer(map: google.maps.Map, library: MarkerLibrary): MarkerClusterer {
  let markers: readonly ClusteredMarker[] = [];
  let options: MarkerClusterOptions | undefined;
  let clusters: Marker[] = [];
  // The zoom of the last drawing, so that a mere pan, which ends in idle too, rebuilds nothing.
  let drawnZoom: number | undefined;

  function clear(): void {
    for (const marker of [...clusters, ...markers.map((entry) => entry.marker)]) marker.map = null;
    clusters = [];
  }

  function draw(): void {
    // Takes the whole list off first, so a marker that stood alone disappears when it now falls
    // into a cluster.
    clear();
    if (!options) return;
    const { radius, maxZoom, renderContent } = options;
    const zoom = map.getZoom() ?? 0;
    drawnZoom = zoom;
    for (const { center, items } of groupMarkers(markers, { zoom, radius, maxZoom })) {
      const [single] = items;
      if (single && items.length === 1) {
        single.marker.map = map;
        continue;
      }
      const cluster = new library.AdvancedMarkerElement({
        map,
        position: center,
        content: renderContent(items.length),
        zIndex: CLUSTER_Z_INDEX,
        gmpClickable: true,
      });
      cluster.addListener("click", () => {
        map.setCenter(center);
        map.setZoom(zoom + ZOOM_STEP);
      });
      clusters.push(cluster);
    }
  }

  const listening = map.addListener("idle", () => {
    if (map.getZoom() !== drawnZoom) draw();
  });

  return {
    show(next, nextOptions) {
      // Must come before the list is replaced: clear reaches only stored markers, and one missing
      // from the next list would stay on the map.
      clear();
      markers = next;
      options = nextOptions;
      draw();
    },
    dispose() {
      listening.remove();
      clear();
    },
  };
}
