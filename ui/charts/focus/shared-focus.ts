import type { ChartFocus, ChartScene, FocusPoint, ScenePointer } from "../scene/scene";
import { sameValue } from "../scene/value-text";
import type { FocusStrategy } from "./focus-strategy";

/** What charts that are read together tell each other: a place on their axes. */
export type SharedState = {
  source: string;
  pinned: boolean;
  xValue: unknown;
  yValue: unknown;
  group?: unknown;
  /** Where the pointer is, in the chart that it is over. */
  position?: ScenePointer;
};

/** `free` follows the pointer anywhere, `focus` goes from point to point. */
export type StateFocusConfig = { shared: SharedFocus; mode: "free" | "focus"; pin?: boolean };

/** One chart's part in a shared focus. */
export type FocusStore = {
  getState: () => SharedState | null;
  /** Whether this chart published the state. */
  owns: (state: SharedState) => boolean;
  /** Where the state lies in this chart; null when it is out of sight. */
  resolvePresentation: (scene: ChartScene, config: StateFocusConfig, state: SharedState | null) => ScenePointer | null;
  resolveFocus: (
    points: readonly FocusPoint[],
    config: StateFocusConfig,
    state: SharedState | null,
    strategy: FocusStrategy | undefined,
  ) => readonly FocusPoint[];
  publish: (state: SharedState) => void;
  clear: () => void;
  destroy: () => void;
};

export type SharedFocus = { connect: (onChange: () => void) => FocusStore };

/** Joins charts: what is focused in one is focused in all. */
export function createSharedFocus(): SharedFocus {
  let state: SharedState | null = null;
  let owner: FocusStore | undefined;
  const listeners = new Map<FocusStore, () => void>();
  const set = (next: SharedState | null, from?: FocusStore) => {
    if (next === state) return;
    state = next;
    owner = from;
    for (const listener of [...listeners.values()]) listener();
  };
  return {
    connect(onChange) {
      const store: FocusStore = {
        getState: () => state,
        owns: (asked) => asked === state && owner === store,
        resolvePresentation: (scene, _config, current) => current && placeInScene(scene, current),
        resolveFocus(points, _config, current, strategy) {
          if (!current) return [];
          const atPlace = points.filter(({ xValue }) => sameValue(xValue, current.xValue));
          const point = atPlace.find(({ group }) => sameValue(group, current.group)) ?? atPlace[0];
          if (!point) return [];
          return strategy?.group(points, point) ?? [point];
        },
        publish: (next) => set(next, store),
        clear: () => set(null),
        destroy() {
          listeners.delete(store);
          // A chart that leaves takes along what only it could end.
          if (owner === store) set(null);
        },
      };
      listeners.set(store, onChange);
      return store;
    },
  };
}

function placeInScene({ scales, chart }: ChartScene, { xValue, yValue }: SharedState): ScenePointer | null {
  const place = (id: "x" | "y", value: unknown) => {
    const scale = scales[id];
    return scale && scale.type !== "none" ? (scale.viewport ?? scale).map(value) : Number.NaN;
  };
  const x = place("x", xValue);
  if (!Number.isFinite(x) || x < chart.x || x > chart.x + chart.width) return null;
  const y = place("y", yValue);
  return { x, y: Number.isFinite(y) ? y : chart.y };
}

/** The state that tells other charts of a focus. */
export function stateOfFocus({ primary, source, pinned }: ChartFocus, position?: ScenePointer): SharedState {
  const { xValue, yValue, group } = primary;
  return { source, pinned, xValue, yValue, group, position };
}

/** The state that tells other charts of a free place. */
export function stateOfPosition({ scales }: ChartScene, position: ScenePointer, pinned: boolean): SharedState {
  const value = (id: "x" | "y") => {
    const scale = scales[id];
    if (scale?.invert) return scale.invert(position[id] - (scale.viewport?.translate ?? 0));
    // On an axis of categories the nearest one counts.
    const distance = (tick: { position: number }) => Math.abs(tick.position - position[id]);
    return [...(scale?.ticks ?? [])].sort((one, other) => distance(one) - distance(other))[0]?.value;
  };
  return { source: "pointer", pinned, xValue: value("x"), yValue: value("y"), position };
}
