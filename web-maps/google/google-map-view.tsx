/*
 * Shows a Google map that its parent steers through props. GoogleMapView passes the first center
 * and zoom as defaults, and MapEffects, rendered as a child so that useMap finds the map around
 * it, applies later changes and attaches the listeners. Each prop has its own effect, so a new
 * zoom doesn't set the center again.
 */
import { Map as GoogleMap, useMap } from "@vis.gl/react-google-maps";
import { type ReactNode, useEffect, useEffectEvent } from "react";
import type { DesktopMapPosition } from "#sdk/map-frame";

type MapEffectsProps = {
  center?: Readonly<DesktopMapPosition>;
  zoom?: number;
  onLoad?: (map: google.maps.Map) => void;
  onUnmount?: (map: google.maps.Map) => void;
  onClick?: (event: google.maps.MapMouseEvent) => void;
  onIdle?: () => void;
};

/** Moves the map around it and listens to it. */
export function MapEffects({ center, zoom, onLoad, onUnmount, onClick, onIdle }: MapEffectsProps) {
  const map = useMap();

  // The center is compared by identity: a new object with the same numbers moves the map back,
  // even after the user has dragged it.
  useEffect(() => {
    if (map && center) map.setCenter(center);
  }, [map, center]);
  useEffect(() => {
    if (map && zoom !== undefined) map.setZoom(zoom);
  }, [map, zoom]);

  useEffect(() => listen(map, "click", onClick), [map, onClick]);
  useEffect(() => listen(map, "idle", onIdle), [map, onIdle]);

  // Effect events read the newest callbacks, so a parent may pass new inline functions on every
  // render without load and unmount running again.
  const load = useEffectEvent((loaded: google.maps.Map) => onLoad?.(loaded));
  const unmount = useEffectEvent((gone: google.maps.Map) => onUnmount?.(gone));
  useEffect(() => {
    if (!map) return;
    load(map);
    return () => unmount(map);
  }, [map]);
  return null;
}

/**
 * Returns the cleanup for the calling effect, so a changed callback takes the old listener off
 * before the new one goes on.
 */
function listen(map: google.maps.Map | null, event: string, listener: ((...args: never[]) => void) | undefined) {
  if (!map || !listener) return;
  const listening = map.addListener(event, listener);
  return () => listening.remove();
}

type GoogleMapViewProps = MapEffectsProps & {
  center: Readonly<DesktopMapPosition>;
  zoom: number;
  options?: google.maps.MapOptions;
  /** Takes a map that another screen has left instead of a new one. */
  reuse?: boolean;
  /** Drawn on the map. */
  children?: ReactNode;
};

/** A map of the maps service. */
export function GoogleMapView({ center, zoom, options, reuse, children, ...listeners }: GoogleMapViewProps) {
  // renderingType and colorScheme are taken out here, so setting them in the options has no effect
  // on the map.
  const { renderingType: _renderingType, colorScheme: _colorScheme, ...mapOptions } = options ?? {};
  return (
    <GoogleMap {...mapOptions} defaultCenter={center} defaultZoom={zoom} reuseMaps={reuse} className="size-full">
      <MapEffects center={center} zoom={zoom} {...listeners} />
      {children}
    </GoogleMap>
  );
}
