/*
 * Keeps the markers of a map in step with a list of specs, matched by key. Each showing first
 * removes entries whose key is gone, then updates or adds the others, then hands the clustered
 * ones to a clusterer and puts the rest on the map itself. Listeners look up the spec through its
 * entry when they fire, so replacing the spec is enough to change a callback. Hiding keeps the
 * entries for a later map, disposing removes them.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { createAvatarMarkerElement, updateAvatarMarkerElement } from "./avatar-marker";
import { createCircleMarkerElement } from "./circle-marker";
import { createMarkerClusterer, type MarkerClusterer, type MarkerClusterOptions } from "./marker-clusterer";
import { type MarkerContent, markerContentKey } from "./marker-content";
import type { MarkerLibrary } from "./marker-library";
import { tweenPosition } from "./tween-position";

export type AdvancedMarkerSpec = {
  /** By it the marker is known again in the next list. */
  key: string;
  position: DesktopMapPosition;
  content: MarkerContent;
  title?: string;
  zIndex?: number;
  onClick?: () => void;
  onHoverChange?: (isHovered: boolean, element: HTMLElement) => void;
  /** Gathered with others while they would overlap. */
  clustered?: boolean;
  /** Glides to a new position. */
  animatePosition?: boolean;
};

type Entry = {
  marker: google.maps.marker.AdvancedMarkerElement;
  element: HTMLElement;
  spec: AdvancedMarkerSpec;
  /**
   * The key of the content now drawn; while it stays the same, the element is left alone.
   */
  contentKey: string;
  /** Where it stands at the moment, also halfway. */
  position: DesktopMapPosition;
  tween?: { cancel: () => void };
  clickListener: google.maps.MapsEventListener;
};

const createElement = (content: MarkerContent) =>
  content.type === "avatar" ? createAvatarMarkerElement(content) : createCircleMarkerElement(content);

const isSamePlace = (one: DesktopMapPosition, other: DesktopMapPosition) =>
  one.lat === other.lat && one.lng === other.lng;

/** Keeps the markers of one map in step with a list: what stays is changed in place. */
export function createMarkerLayer() {
  const entries = new Map<string, Entry>();
  let clusterer: MarkerClusterer | undefined;
  let clusteredMap: google.maps.Map | undefined;
  let clusterOptions: MarkerClusterOptions | undefined;
  // The entries last handed to the clusterer, in their order, to tell whether it has to draw
  // again.
  let clustered: Entry[] = [];

  function addEntry({ AdvancedMarkerElement }: MarkerLibrary, spec: AdvancedMarkerSpec): Entry {
    const { key, position, content, title = "", zIndex, onClick } = spec;
    const element = createElement(content);
    const marker = new AdvancedMarkerElement({
      position,
      content: element,
      title,
      zIndex,
      gmpClickable: Boolean(onClick),
    });
    // The callback may name entry before its declaration, because it runs only on a click, when
    // entry has long been set.
    const clickListener = marker.addListener("click", () => entry.spec.onClick?.());
    const entry: Entry = { marker, element, spec, position, contentKey: markerContentKey(content), clickListener };
    listenToPointer(entry);
    entries.set(key, entry);
    return entry;
  }

  function updateEntry(entry: Entry, spec: AdvancedMarkerSpec): void {
    const { marker, spec: before } = entry;
    // Set before the move, since moveEntry reads animatePosition from the entry's spec.
    entry.spec = spec;
    // Compares with the previous target, not with where the marker stands, so showing the same
    // list again doesn't restart a glide that is under way.
    if (!isSamePlace(before.position, spec.position)) moveEntry(entry, spec.position);
    marker.title = spec.title ?? "";
    marker.zIndex = spec.zIndex;
    marker.gmpClickable = Boolean(spec.onClick);

    const contentKey = markerContentKey(spec.content);
    if (contentKey === entry.contentKey) return;
    entry.contentKey = contentKey;
    // Avatar to avatar changes the existing element, which keeps its pointer listeners. Any other
    // change builds a new element, which needs listeners of its own.
    if (spec.content.type === "avatar" && before.content.type === "avatar") {
      updateAvatarMarkerElement(entry.element, spec.content);
      return;
    }
    entry.element = createElement(spec.content);
    marker.content = entry.element;
    listenToPointer(entry);
  }

  function moveEntry(entry: Entry, to: DesktopMapPosition): void {
    const place = (position: DesktopMapPosition) => {
      entry.position = position;
      entry.marker.position = position;
    };
    // Without this the old glide would go on placing the marker against the new one. The new glide
    // starts from entry.position, so a marker stopped halfway continues from there without a jump.
    entry.tween?.cancel();
    entry.tween = undefined;
    if (!entry.spec.animatePosition) {
      place(to);
      return;
    }
    entry.tween = tweenPosition({
      from: entry.position,
      to,
      onFrame: place,
      onDone: () => {
        entry.tween = undefined;
      },
    });
  }

  function removeEntry(key: string, { marker, clickListener, tween }: Entry): void {
    // A frame still pending would otherwise go on moving a marker that is no longer kept.
    tween?.cancel();
    clickListener.remove();
    marker.map = null;
    entries.delete(key);
  }

  function removeClusterer(): void {
    clusterer?.dispose();
    clusterer = undefined;
    clustered = [];
  }

  function showClustered(
    map: google.maps.Map,
    library: MarkerLibrary,
    next: Entry[],
    options: MarkerClusterOptions | undefined,
  ): void {
    // A clusterer is bound to the map it was made with, so another map needs a new one. Removing
    // it also empties clustered, so the comparison below finds a difference and the list is drawn.
    if (next.length === 0 || map !== clusteredMap) removeClusterer();
    if (next.length === 0) return;
    if (!options) throw new Error("useAdvancedMarkers: clustered markers need clusterOptions");
    const isSame = next.length === clustered.length && next.every((entry, index) => entry === clustered[index]);
    // Options are compared by identity: an equal object built anew for each call makes the
    // clusterer draw each time.
    if (isSame && options === clusterOptions) return;
    clusterer ??= createMarkerClusterer(map, library);
    clusterer.show(next, options);
    [clustered, clusterOptions, clusteredMap] = [next, options, map];
  }

  return {
    show(
      map: google.maps.Map,
      library: MarkerLibrary,
      specs: readonly AdvancedMarkerSpec[],
      options?: MarkerClusterOptions,
    ): void {
      const wanted = new Set(specs.map(({ key }) => key));
      for (const [key, entry] of entries) if (!wanted.has(key)) removeEntry(key, entry);
      const shown = specs.map((spec) => {
        const known = entries.get(spec.key);
        if (known) updateEntry(known, spec);
        return known ?? addEntry(library, spec);
      });
      const gathered = shown.filter(({ spec }) => spec.clustered);
      showClustered(map, library, gathered, options);
      // Has to follow showClustered, which takes off the markers it held before; one that has just
      // stopped being clustered is put back here. Those still clustered are left to the clusterer,
      // which may have hidden them in a group.
      for (const { marker, spec } of shown) if (!spec.clustered && marker.map !== map) marker.map = map;
    },
    /** The map has gone; the markers wait for the next one. */
    hide(): void {
      removeClusterer();
      for (const { marker } of entries.values()) marker.map = null;
    },
    dispose(): void {
      removeClusterer();
      for (const [key, entry] of entries) removeEntry(key, entry);
    },
  };
}

/** Its element lives as long as the listeners, so they need no end of their own. */
function listenToPointer(entry: Entry): void {
  const { element } = entry;
  element.addEventListener("pointerenter", () => entry.spec.onHoverChange?.(true, element));
  element.addEventListener("pointerleave", () => entry.spec.onHoverChange?.(false, element));
}
