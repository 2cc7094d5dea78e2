import {
  DESKTOP_MAP_MAX_MARKERS,
  type DesktopMapMarker,
  type DesktopMapMarkerCircle,
  type DesktopMapMarkerKind,
  type DesktopMapPosition,
  isDesktopMapId,
} from "#sdk/map-frame";

const MAX_REMEMBERED_IDS = 10_000;

/** Gives a thing on the map the same marker id each time, and never one that another thing had. */
export function createSelectionIdAllocator(): (selectionKey: unknown) => string {
  const ids = new Map<unknown, string>();
  let count = 0;
  return (selectionKey) => {
    const known = ids.get(selectionKey);
    if (known) return known;
    if (ids.size >= MAX_REMEMBERED_IDS) ids.clear();
    count += 1;
    const id = `selection.${count}`;
    ids.set(selectionKey, id);
    return id;
  };
}

type CollectedMarker<Selection> = {
  position: DesktopMapPosition;
  kind?: DesktopMapMarkerKind;
  circle?: DesktopMapMarkerCircle;
  /** What the marker stands for, and by what it is known again. */
  selection?: Selection;
  selectionKey?: unknown;
};

/** Gathers the markers of one map and remembers what each of them stands for. */
export function createDesktopMarkerCollector<Selection = never>(idFor?: (selectionKey: unknown) => string) {
  const markers: DesktopMapMarker[] = [];
  const selections = new Map<string, Selection>();
  const taken = new Set<string>();

  return {
    /** Gives the new marker's id; nothing when there is no room for it, or it is there already. */
    add({ position, kind, circle, selection, selectionKey }: CollectedMarker<Selection>): string | undefined {
      if (markers.length >= DESKTOP_MAP_MAX_MARKERS) return undefined;
      const id = idFor && selectionKey !== undefined ? idFor(selectionKey) : `marker.${markers.length + 1}`;
      if (!isDesktopMapId(id) || taken.has(id)) return undefined;
      taken.add(id);
      markers.push({ id, position, ...(kind && { kind }), ...(circle && { circle }) });
      if (selection !== undefined) selections.set(id, selection);
      return id;
    },
    finish: () => ({ markers, selections }),
  };
}
