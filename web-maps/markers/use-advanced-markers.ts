import { useEffect, useState } from "react";
import type { MarkerClusterOptions } from "./marker-clusterer";
import { type AdvancedMarkerSpec, createMarkerLayer } from "./marker-layer";
import { loadMarkerLibrary } from "./marker-library";

/** Shows markers on a map of the maps service. Keep the list and the options as long as nothing in them changes. */
export function useAdvancedMarkers(
  map: google.maps.Map | null | undefined,
  markers: readonly AdvancedMarkerSpec[],
  clusterOptions?: MarkerClusterOptions,
): void {
  const [layer] = useState(createMarkerLayer);

  useEffect(() => {
    if (!map) {
      layer.hide();
      return;
    }
    let isCurrent = true;
    loadMarkerLibrary()
      .then((library) => {
        if (isCurrent) layer.show(map, library, markers, clusterOptions);
      })
      .catch((error) => console.error("Markers can't be shown:", error));
    return () => {
      isCurrent = false;
    };
  }, [layer, map, markers, clusterOptions]);

  useEffect(() => () => layer.dispose(), [layer]);
}
