/*
 * Keeps which points of a chart are focused, moves that focus by pointer, keys, outside control or
 * a shared store, and passes it on to the surface, the tooltip and the callbacks. In a chart of
 * its own, `moveTo` goes through `set`, which stores the group, paints and reports at once. With a
 * store, `moveTo` only publishes or clears, and `followShared` reads the store's state back into
 * the same variables. `restore` has to run before a point can be found, since it fills the points
 * and the index and connects the store.
 */
import { findMatchingPoint, nextFocusPoint, readingOrder } from "../focus/focus-steps";
import { focusStrategy, type SpatialIndex } from "../focus/focus-strategy";
import { createSpatialIndex, nearestFocusPoint } from "../focus/nearest-point";
import {
  type FocusStore,
  type SharedState,
  type StateFocusConfig,
  stateOfFocus,
  stateOfPosition,
} from "../focus/shared-focus";
import type { ChartFocus, ChartScene, FocusPoint, ScenePointer } from "../scene/scene";
import type { ChartSurface } from "../svg/surface";
import type { ChartInteraction, ChartOptions } from "./chart-options";
import { createTooltipHolder } from "./tooltip-holder";

/** How far from a shape the pointer still means it. Along an axis there is always a nearest point. */
const MAX_DISTANCE = 40;

type Drawn = { scene: ChartScene; surface: ChartSurface };
/**
 * Who moved the focus last. The input listeners ask for it, so that a pointer leaving the chart
 * does not end a focus that the keys have set.
 */
type Driver = "pointer" | "keyboard" | "controlled" | undefined;

/** What is focused in a chart, how it came there, and who hears of it. */
export function createChartFocus(container: HTMLElement, options: () => ChartOptions, drawn: () => Drawn | undefined) {
  let points: readonly FocusPoint[] = [];
  let index: SpatialIndex | undefined;
  // The first point is the primary one. An empty group means that nothing is focused.
  let group: readonly FocusPoint[] = [];
  let driver: Driver;
  let source = "programmatic";
  let pinned = false;
  // Kept as a place in the scene, so that `restore` can look there again after a new layout. The
  // keys set it to null.
  let pointer: ScenePointer | null = null;
  let presentation: ScenePointer | null = null;
  /** What a control, such as a legend, has the marks' states answer to in place of the focus. */
  let stateFocus: ChartFocus | null = null;
  let shared: { config: StateFocusConfig; store: FocusStore } | undefined;
  let reported: readonly FocusPoint[] = [];

  // `focus` is declared further down. The arrow function reads it only when the tooltip dismisses,
  // so the order does no harm.
  const tooltip = createTooltipHolder(container, () => focus.dismiss(), options);
  const definition = () => options().definition;
  const strategy = () => focusStrategy(definition().focus);
  const mayPin = () => Boolean(definition().tooltip?.pin || shared?.config.pin);
  const isFree = () => shared?.config.mode === "free";

  const groupOf = (point: FocusPoint) => strategy()?.group(points, point) ?? [point];
  const groupAt = ({ x, y }: ScenePointer): readonly FocusPoint[] => {
    const byAxis = strategy();
    if (byAxis) return byAxis.resolve(points, { x, y, maxDistance: Number.POSITIVE_INFINITY });
    const point = index && nearestFocusPoint(index, x, y, MAX_DISTANCE, points);
    return point ? [point] : [];
  };

  const current = (): ChartFocus | null => {
    const [primary] = group;
    return primary ? { primary, group, source, pinned } : null;
  };

  const paint = () => {
    const now = drawn();
    if (!now) return;
    const chartFocus = current();
    now.surface.paintFocus(chartFocus, pointer, presentation, { stateFocus: stateFocus ?? chartFocus });
    tooltip.paint(chartFocus, now, pointer);
  };

  // Points are compared by identity and in order. A group that keeps its primary point but changes
  // behind it calls only `onFocusGroupChange`.
  const report = (force = false) => {
    const { onFocusChange, onFocusGroupChange } = options();
    const samePrimary = reported[0] === group[0];
    const sameGroup = reported.length === group.length && reported.every((point, place) => point === group[place]);
    // Stored before the callbacks run, so that a callback which moves the focus again is compared
    // with this group and not with the older one.
    reported = group;
    if (force || !samePrimary) onFocusChange?.(group[0] ?? null, { source });
    if (force || !sameGroup) onFocusGroupChange?.(group, { source });
  };

  const set = (next: readonly FocusPoint[]) => {
    group = next;
    // A pin holds only as long as something is focused.
    if (next.length === 0) pinned = false;
    paint();
    report();
  };

  /** Follows what the charts share. */
  const followShared = (force = false) => {
    if (!shared) return;
    const { store, config } = shared;
    const state = store.getState();
    const now = drawn();
    if (!now) return;
    // The local pointer stops counting when the state has no position or the store does not own
    // that state.
    if (!state?.position || !store.owns(state)) pointer = null;
    presentation = store.resolvePresentation(now.scene, config, state);
    const had = group.length > 0;
    group = isFree() ? [] : store.resolveFocus(points, config, state, strategy());
    // A cleared store leaves the last source in place, so the report of the empty group still
    // names one.
    if (state) source = state.source;
    pinned = !isFree() && group.length > 0 && Boolean(state?.pinned);
    paint();
    // Forced only if there was or is a focus: a chart that was empty and stays empty calls nobody.
    report(force && (had || group.length > 0));
  };

  /** Moves the focus here, or everywhere when it is shared. */
  const moveTo = (next: readonly FocusPoint[]) => {
    const [primary] = next;
    if (!shared) set(next);
    else if (primary)
      shared.store.publish(stateOfFocus({ primary, group: next, source, pinned }, pointer ?? undefined));
    else shared.store.clear();
  };

  // Driver and pointer are reset first, because without a store `moveTo` paints and reports before
  // it returns.
  const leave = () => {
    driver = undefined;
    pointer = null;
    moveTo([]);
  };

  const select = (point: FocusPoint | null, by: "pointer" | "keyboard") => {
    definition().selection?.change(point, by);
    options().onSelect?.(point);
  };

  // Compares the shared object, not the whole config. A definition made anew around the same
  // object keeps its connection and only brings its new config; another object, or none, ends the
  // old connection first.
  const connectShared = () => {
    const config = definition().stateFocus;
    if (config?.shared === shared?.config.shared) {
      if (config && shared) shared = { ...shared, config };
      return;
    }
    shared?.store.destroy();
    shared = config && { config, store: config.shared.connect(() => followShared()) };
  };

  const focus = {
    tooltip,
    /** Whether Escape has something to end: what is held, or what several charts show. */
    canDismiss: () => pinned || Boolean(shared?.store.getState()),
    // `followShared` keeps the local `pinned` false in free mode, so a pin there is known only
    // from the store's state.
    isPinned: () => pinned || shared?.store.getState()?.pinned === true,
    isDrivenBy: (by: Driver) => driver === by,

    /** Finds the focus again in a new scene. */
    restore({ scene }: Drawn) {
      // Read before `connectShared`, which may drop the connection.
      const wasShared = shared !== undefined;
      connectShared();
      const { focus: mode, spatialIndex } = definition();
      points = mode === false ? [] : scene.points;
      const built = createSpatialIndex(scene, points);
      // The definition may put its own index in place of the built one; if it returns nothing, the
      // built one stays.
      index = spatialIndex?.(built, { scene }) ?? built;
      if (!mayPin()) pinned = false;
      if (shared) return followShared(true);

      const [primary] = group;
      const hadAnything = primary !== undefined || presentation !== null;
      presentation = null;
      // A focus that came from the store does not outlive the connection to it.
      if (wasShared) {
        driver = undefined;
        pointer = null;
        return set([]);
      }
      // A resting pointer means its place, so after a new layout it may find another point. A
      // pinned focus, or one set by the keys, follows its point instead and gets the source
      // `restored`.
      const followsPointer = driver === "pointer" || (driver === "controlled" && source === "pointer");
      if (followsPointer && !pinned && pointer) {
        group = groupAt(pointer);
      } else {
        const match = primary && findMatchingPoint(points, primary);
        group = match ? groupOf(match) : [];
        if (group.length > 0) source = "restored";
      }
      if (group.length === 0) pinned = false;
      // Nothing was focused and nothing is, so the callbacks stay quiet. What a control set must
      // still be painted on the new drawing.
      if (!hadAnything && group.length === 0) {
        if (stateFocus) paint();
        return;
      }
      paint();
      report(true);
    },

    /** Paints again what is focused, after options changed that need no new layout. */
    refresh() {
      if (!mayPin()) pinned = false;
      if (shared) followShared();
      else if (group.length > 0) paint();
    },

    setStateFocus(next: ChartFocus | null) {
      stateFocus = next;
      paint();
    },

    pointAt(position: ScenePointer) {
      if (focus.isPinned()) return;
      driver = "pointer";
      source = "pointer";
      // Set before the focus moves, since `moveTo` and `paint` read driver, source and pointer
      // from the shared variables.
      pointer = position;
      const now = drawn();
      if (isFree() && now) shared?.store.publish(stateOfPosition(now.scene, position, false));
      else moveTo(groupAt(position));
    },

    leave,

    click(position: ScenePointer) {
      driver = "pointer";
      const now = drawn();
      if (isFree() && shared && now) {
        const { store, config } = shared;
        // Without a state the click starts from its own place. With one, it pins what is shown, or
        // clears the store if that was pinned already.
        const state: SharedState = store.getState() ?? stateOfPosition(now.scene, position, false);
        if (config.pin && state.pinned) store.clear();
        else store.publish({ ...state, pinned: config.pin === true });
        return options().onSelect?.(null);
      }
      const next = groupAt(position);
      const candidate = next[0] ?? null;
      source = "pointer";
      pointer = position;
      // Only a click that finds a point can pin, but a click on nothing can end a pin.
      const changesPin = mayPin() && (pinned || candidate !== null);
      if (changesPin) pinned = !pinned;
      // Lifting a shared pin ends the focus for the whole store. Without a store, the point under
      // the pointer stays focused, now unpinned.
      moveTo(shared && changesPin && !pinned ? [] : next);
      select(candidate, "pointer");
    },

    /** Answers Enter and the space bar. False when nothing is focused. */
    activate(): boolean {
      const [primary] = group;
      if (!primary) return false;
      if (mayPin()) {
        pinned = !pinned;
        // Without a store the same group is set again: this paints the changed pin, and `report`
        // finds no change to tell.
        moveTo(pinned || !shared ? group : []);
      }
      select(primary, "keyboard");
      return true;
    },

    /** Answers the arrow keys, Home and End. False for other keys. */
    step(key: string): boolean {
      if (isFree() || points.length === 0) return false;
      const order = strategy()?.navigation(points) ?? readingOrder(points);
      const [primary] = group;
      // Of points that are focused together the keys know one.
      const start = primary && (order.find((point) => group.includes(point)) ?? primary);
      const next = nextFocusPoint(order, start ?? null, key);
      // The key is none that moves the focus, so driver, source and pointer must stay as they
      // were.
      if (next === undefined) return false;
      // Surface and tooltip would otherwise get a pointer position that has nothing to do with the
      // point the keys chose.
      pointer = null;
      driver = "keyboard";
      source = "keyboard";
      moveTo(next ? groupOf(next) : []);
      return true;
    },

    dismiss() {
      pinned = false;
      leave();
    },

    destroy() {
      shared?.store.destroy();
      shared = undefined;
      tooltip.destroy();
    },
  };

  // The wanted point is looked up among the present ones, so a host may hand in one from an
  // earlier scene. If it is not found, the focus ends, and position and pin are dropped with it.
  const setControlledFocus: ChartInteraction["setControlledFocus"] = (target, settings = {}) => {
    const positioned = target && "position" in target ? target : undefined;
    const wanted = positioned?.point ?? (target as FocusPoint | null);
    const match = wanted && findMatchingPoint(points, wanted);
    driver = match ? "controlled" : undefined;
    // A target with a position counts as a pointer unless the host names another source. `restore`
    // then follows the position instead of the point.
    source = settings.source ?? (positioned ? "pointer" : "programmatic");
    pointer = positioned && match ? positioned.position : null;
    pinned = Boolean(match && settings.pinned && mayPin());
    moveTo(match ? groupOf(match) : []);
  };

  // The copied functions still work on the same variables, because they reach them by closure and
  // not through `this`.
  return { ...focus, setControlledFocus };
}

export type ChartFocusKeeper = ReturnType<typeof createChartFocus>;
