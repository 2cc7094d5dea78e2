import type { Bounds, SavedWindowState } from "#shell/preferences";

export const MINIMUM_WINDOW_SIZE = { width: 1024, height: 640 };
const DEFAULT_WINDOW_SIZE = { width: 1440, height: 900 };
const MINIMUM_VISIBLE = { width: 120, height: 48 };

export type WindowPlacement = { bounds: Bounds; maximized: boolean; fullScreen: boolean };

/** Where the main window opens: as it was left, unless its display has gone. */
export function computeWindowPlacement(
  saved: SavedWindowState | null,
  workAreas: readonly Bounds[],
  primaryWorkArea: Bounds,
): WindowPlacement {
  if (!saved) {
    const bounds = fitInto(primaryWorkArea, centredIn(primaryWorkArea, DEFAULT_WINDOW_SIZE));
    return { bounds, maximized: false, fullScreen: false };
  }
  const workArea = workAreas.find((area) => canBeMoved(saved.bounds, area));
  if (!workArea) {
    return { bounds: fitInto(primaryWorkArea, saved.bounds), maximized: saved.maximized, fullScreen: false };
  }
  const { x, y } = saved.bounds;
  const fitted = fitInto(workArea, saved.bounds);
  const inPlace = { ...fitted, x, y };
  // One that was stretched over two displays becomes narrower, and may then end before the display that is left.
  return { ...saved, bounds: workAreas.some((area) => canBeMoved(inPlace, area)) ? inPlace : fitted };
}

/** Whether enough of a window's title strip lies on a display to take hold of it. */
function canBeMoved(bounds: Bounds, area: Bounds): boolean {
  const { width, height } = intersection(area, { ...bounds, height: MINIMUM_VISIBLE.height });
  return width >= MINIMUM_VISIBLE.width && height >= MINIMUM_VISIBLE.height;
}

function centredIn(area: Bounds, { width, height }: Pick<Bounds, "width" | "height">): Bounds {
  return {
    x: area.x + Math.round((area.width - width) / 2),
    y: area.y + Math.round((area.height - height) / 2),
    width,
    height,
  };
}

function fitInto(area: Bounds, bounds: Bounds): Bounds {
  const width = Math.min(Math.max(bounds.width, MINIMUM_WINDOW_SIZE.width), area.width);
  const height = Math.min(Math.max(bounds.height, MINIMUM_WINDOW_SIZE.height), area.height);
  return {
    x: Math.min(Math.max(bounds.x, area.x), area.x + area.width - width),
    y: Math.min(Math.max(bounds.y, area.y), area.y + area.height - height),
    width,
    height,
  };
}

function intersection(a: Bounds, b: Bounds): Pick<Bounds, "width" | "height"> {
  return {
    width: Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x),
    height: Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y),
  };
}
