/*
 * Assigns CSS classes to the states in which an order or offer can be shown. Seven shared palettes
 * hold the classes of one colour each, and two tables pick from them, one by lifecycle tone and
 * one by the finer lifecycle phase. Marketplace pickups build their own solid strips instead. The
 * tables are typed as full records, so a state added to one of the unions does not compile until
 * it has classes here.
 */
import type { OrderLifecyclePhase } from "./order-phase";
import type { LifecycleTone } from "./order-progress";
import type { PickupTiming } from "./pickup-timing";

/** Classes of one tone: a badge, the fill of the progress bar, and a strip with text on it. */
export type ToneClasses = { badgeClass: string; progressClass: string; toneClass: string };

/**
 * Badge and strip share border and text colours and differ in their background. The exception
 * phase builds on this palette too, so a change here reaches it as well.
 */
const amber: ToneClasses = {
  badgeClass: "border-amber-border bg-amber-bg text-amber-text",
  progressClass: "bg-amber-progress",
  toneClass: "border-amber-border bg-amber-surface text-amber-text",
};
const blue: ToneClasses = {
  badgeClass: "border-blue-border bg-blue-bg text-blue-text",
  progressClass: "bg-blue-progress",
  toneClass: "border-blue-border bg-blue-surface text-blue-text",
};
const sky: ToneClasses = {
  badgeClass: "border-sky-border bg-sky-bg text-sky-text",
  progressClass: "bg-sky-progress",
  toneClass: "border-sky-border bg-sky-surface text-sky-text",
};
/**
 * Serves both partner phases, offered and accepted, which therefore look alike.
 */
const indigo: ToneClasses = {
  badgeClass: "border-indigo-border bg-indigo-bg text-indigo-text",
  progressClass: "bg-indigo-progress",
  toneClass: "border-indigo-border bg-indigo-surface text-indigo-text",
};
const cyan: ToneClasses = {
  badgeClass: "border-cyan-border bg-cyan-bg text-cyan-text",
  progressClass: "bg-cyan-progress",
  toneClass: "border-cyan-border bg-cyan-surface text-cyan-text",
};
const violet: ToneClasses = {
  badgeClass: "border-violet-border bg-violet-bg text-violet-text",
  progressClass: "bg-violet-progress",
  toneClass: "border-violet-border bg-violet-surface text-violet-text",
};
const green: ToneClasses = {
  badgeClass: "border-green-border bg-green-bg text-green-text",
  progressClass: "bg-green-progress",
  toneClass: "border-green-border bg-green-surface text-green-text",
};
const red: ToneClasses = {
  badgeClass: "border-red-border bg-red-bg text-red-text",
  progressClass: "bg-red-progress",
  toneClass: "border-red-border bg-red-surface text-red-text",
};

/**
 * The coarser of the two tables: it has no tone for partners or for the way to the pickup, so
 * indigo and sky do not occur.
 */
export const lifecycleToneClasses: Record<LifecycleTone, ToneClasses> = {
  finding_driver: amber,
  driver_assigned: blue,
  at_pickup: cyan,
  en_route: violet,
  delivered: green,
  cancelled: red,
};

/**
 * Phases may share a palette, as the two assigned ones do. The exception phase spreads amber first
 * and then overrides badge and strip with stronger text; the spread has to stay first, since later
 * properties win. Its progress bar remains plain amber.
 */
export const phaseToneClasses: Record<OrderLifecyclePhase, ToneClasses> = {
  needsAssignment: amber,
  partnerOffered: indigo,
  partnerAccepted: indigo,
  assignedUnacknowledged: blue,
  assigned: blue,
  headingToPickup: sky,
  atPickup: cyan,
  inTransit: violet,
  exception: {
    ...amber,
    badgeClass: "border-amber-border bg-amber-bg text-amber-strong",
    toneClass: "border-amber-border bg-amber-surface text-amber-strong",
  },
  completed: green,
  cancelled: red,
};

/** While nobody tracks the transport. */
export const untrackedProgressClass = "bg-muted";

/**
 * Takes the complete class name, "bg-" included, because Tailwind finds classes by reading the
 * source text and would miss one joined from pieces. The badge is transparent with white text, so
 * the strip's fill shows through.
 */
const onPickupStrip = (fill: string): ToneClasses => ({
  badgeClass: "border-white/40 bg-transparent text-white",
  progressClass: fill,
  toneClass: `border-transparent ${fill} text-white`,
});

/** Marketplace offers speak of their pickup in solid colours. */
export const pickupToneClasses: Record<PickupTiming["state"], ToneClasses> = {
  pickup_now: onPickupStrip("bg-pickup-now"),
  pickup_today: onPickupStrip("bg-pickup-today"),
  pickup_later: onPickupStrip("bg-pickup-later"),
  pickup_unknown: { badgeClass: "", progressClass: "", toneClass: "" },
};
