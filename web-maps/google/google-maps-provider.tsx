import { APILoadingStatus, APIProvider, useApiLoadingStatus } from "@vis.gl/react-google-maps";
import { type ReactNode, useMemo } from "react";
import { useSurface } from "#ui/environment";
import { googleMapsLanguage } from "./google-maps-language";

export type MapsLoadState = { isLoaded: boolean; loadError?: Error };

const LOADED: MapsLoadState = Object.freeze({ isLoaded: true });
const LOADING: MapsLoadState = Object.freeze({ isLoaded: false });
const LOAD_STATES: Record<APILoadingStatus, MapsLoadState> = {
  [APILoadingStatus.NOT_LOADED]: LOADING,
  [APILoadingStatus.LOADING]: LOADING,
  [APILoadingStatus.LOADED]: LOADED,
  [APILoadingStatus.FAILED]: { isLoaded: false, loadError: new Error("Google Maps could not be loaded") },
  [APILoadingStatus.AUTH_FAILURE]: { isLoaded: false, loadError: new Error("Google Maps refused the browser key") },
};

const DEFAULT_LIBRARIES = ["marker", "routes"];

type MapsApiProviderProps = {
  apiKey: string;
  language: string;
  region: string;
  libraries?: readonly string[];
  children: ReactNode;
};

/** Loads the maps service for the maps inside. */
export function MapsApiProvider({ libraries = DEFAULT_LIBRARIES, children, ...settings }: MapsApiProviderProps) {
  // A new list with the same names must not load anything again.
  const names = libraries.join(",");
  const loaded = useMemo(() => names.split(",").filter(Boolean), [names]);
  return (
    <APIProvider
      {...settings}
      libraries={loaded}
      authReferrerPolicy="origin"
      solutionChannel=""
      disableUsageAttribution
      onError={(error) => console.error("Google Maps could not be loaded:", error)}
    >
      {children}
    </APIProvider>
  );
}

export const useMapsApiLoadState = (): MapsLoadState => LOAD_STATES[useApiLoadingStatus()];

let language: string | undefined;

/** Goes around every screen with a map. The desktop loads no maps service, its maps are drawn in a frame. */
export function GoogleMapsProvider({ apiKey = "", children }: { apiKey?: string; children: ReactNode }) {
  if (useSurface() === "desktop") return children;
  // The service speaks one language for the life of the page.
  language ??= googleMapsLanguage(document.documentElement.lang);
  return (
    <MapsApiProvider apiKey={apiKey} language={language} region="DE">
      {children}
    </MapsApiProvider>
  );
}

/** Whether maps can be shown. */
export function useGoogleMapsLoader(): MapsLoadState {
  const surface = useSurface();
  const state = useMapsApiLoadState();
  return surface === "desktop" ? LOADED : state;
}
