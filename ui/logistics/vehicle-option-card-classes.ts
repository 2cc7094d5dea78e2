/*
 * Holds the class strings of a vehicle card in one object, so that cards drawn in different places
 * look alike. A card combines the base entry, one size and either the idle or the selected look.
 * The size, imageSize and name groups share the same three keys, so one size value picks from all
 * of them. The picture grows on hover through the group named in the base entry, so it needs an
 * ancestor that carries those classes.
 */
import { PalletIcon } from "./pallet-icon";

/** The look of a vehicle card, for screens that draw cards of their own beside ours. */
export const VehicleOptionCardClasses = {
  card: [
    "group/vehicle flex h-full flex-col overflow-hidden rounded-2xl border-2 bg-white text-start",
    "outline-none transition-colors duration-(--motion-drawer)",
    "focus-visible:ring-2 focus-visible:ring-trovela-navy focus-visible:ring-offset-2",
  ].join(" "),
  idle: "border-trovela-creme hover:bg-trovela-creme",
  selected: "border-trovela-navy",
  dashed: "border-dashed border-trovela-navy/20 hover:bg-trovela-creme",
  size: {
    compact: "w-full min-w-[126px] max-w-60 gap-1.5 p-2 sm:min-w-42 sm:max-w-70 sm:gap-2 sm:p-3",
    comfortable: "w-full gap-2 p-2.5 sm:p-3",
    tile: "min-h-18 w-full flex-row items-center gap-3 rounded-xl p-2 pe-10",
  },
  image: [
    "relative block aspect-3/2 w-full shrink-0 overflow-hidden rounded-xl transition-opacity duration-(--motion-drawer)",
    "bg-[radial-gradient(var(--color-trovela-creme),transparent_70%)]",
  ].join(" "),
  imageSize: {
    compact: "aspect-auto h-15 sm:h-19",
    comfortable: "",
    tile: "w-16 rounded-lg",
  },
  picture: [
    "size-full scale-135 object-contain transition-[scale] duration-(--motion-panel) ease-out",
    "group-hover/vehicle:scale-142",
  ].join(" "),
  name: {
    compact: "block truncate font-semibold text-sm text-trovela-navy sm:text-[15px]",
    comfortable: "line-clamp-2 font-semibold text-sm text-trovela-navy sm:text-[15px]",
    tile: "line-clamp-2 hyphens-auto break-words font-semibold text-sm text-trovela-navy",
  },
  /** Joins facts that stand in one line. */
  separator: " · ",
  chip: "inline-flex items-center gap-1 rounded-md bg-trovela-creme/70 px-1.5 py-0.5 font-semibold text-[11px] text-trovela-navy",
  badge:
    "pointer-events-none absolute start-1.5 top-1.5 z-1 flex size-6 items-center justify-center rounded-full bg-trovela-navy text-white",
  PalletIcon,
};

/**
 * Follows the keys of size. A key added there needs an entry in imageSize and name too, since
 * VehicleOptionCard looks up all three with the same value.
 */
export type VehicleOptionCardSize = keyof typeof VehicleOptionCardClasses.size;
