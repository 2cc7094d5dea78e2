import { isRecord } from "#sdk/bridge";
import { isAppRoute } from "./app-route";

export type Bounds = { x: number; y: number; width: number; height: number };

export type SavedWindowState = { bounds: Bounds; maximized: boolean; fullScreen: boolean };

export type DesktopPreferences = {
  /** The hint that the application goes on without its window has been shown once. */
  backgroundHintShown: boolean;
  /** Closing the window hides it. */
  keepRunningInBackground: boolean;
  /** Where the user was last. */
  lastRoute: string | null;
  /** Never offer the move to the Applications folder again. */
  moveToApplicationsDeclined: boolean;
  window: SavedWindowState | null;
};

const defaults: DesktopPreferences = {
  backgroundHintShown: false,
  keepRunningInBackground: false,
  lastRoute: null,
  moveToApplicationsDeclined: false,
  window: null,
};

/** Makes valid preferences of whatever the file held; each unusable field falls back alone. */
export function normalizeDesktopPreferences(value: unknown): DesktopPreferences {
  if (!isRecord(value)) return { ...defaults };
  const flag = (name: "backgroundHintShown" | "keepRunningInBackground" | "moveToApplicationsDeclined") => {
    const held = value[name];
    return typeof held === "boolean" ? held : defaults[name];
  };
  return {
    backgroundHintShown: flag("backgroundHintShown"),
    keepRunningInBackground: flag("keepRunningInBackground"),
    lastRoute: isAppRoute(value.lastRoute) ? value.lastRoute : null,
    moveToApplicationsDeclined: flag("moveToApplicationsDeclined"),
    window: readWindowState(value.window),
  };
}

function readWindowState(value: unknown): SavedWindowState | null {
  if (!isRecord(value) || !isRecord(value.bounds)) return null;
  const { maximized, fullScreen } = value;
  const { x, y, width, height } = value.bounds;
  const isPlace = [x, y, width, height].every((number) => Number.isSafeInteger(number));
  if (!isPlace || Number(width) <= 0 || Number(height) <= 0) return null;
  if (typeof maximized !== "boolean" || typeof fullScreen !== "boolean") return null;
  return {
    bounds: { x: Number(x), y: Number(y), width: Number(width), height: Number(height) },
    maximized,
    fullScreen,
  };
}
