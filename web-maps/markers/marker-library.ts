/**
 * Loads the marker library on the first call and shares that one promise afterwards; it rejects
 * when the library lacks AdvancedMarkerElement.
 */
export type MarkerLibrary = Pick<google.maps.MarkerLibrary, "AdvancedMarkerElement">;

let library: Promise<MarkerLibrary> | undefined;

/** The maps service's markers, loaded once for each page. */
export function loadMarkerLibrary(): Promise<MarkerLibrary> {
  library ??= google.maps.importLibrary("marker").then((loaded) => {
    if ("AdvancedMarkerElement" in loaded) return loaded as MarkerLibrary;
    throw new Error("Google Maps marker library did not expose AdvancedMarkerElement");
  });
  return library;
}
