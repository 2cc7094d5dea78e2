import { createContext, useContext } from "react";

/** How much room a toolbar has; `sheet` is what opens on phones for all that finds none. */
export type ToolbarRoom = "wide" | "narrow" | "tight" | "phone" | "sheet";

export type ToolbarPlace = {
  room: ToolbarRoom;
  /** Where the buttons of a phone's sheet go while it is open. */
  sheet: HTMLElement | null;
  closeSheet: () => void;
};

export const ToolbarContext = createContext<ToolbarPlace | null>(null);

/** Where a tool stands; nothing outside of toolbars, in panes, drawers and dialogs. */
export const useToolbarPlace = () => useContext(ToolbarContext);

/** The look of fields and filters. Toolbars lie on the page's own ground, everything else on white, where a line frames them. */
export function toolClass(place: ToolbarPlace | null): string[] {
  return [
    "flex h-(--control-tool) min-w-0 items-center gap-2 rounded-lg border-2 bg-white px-2.5 text-sm outline-none",
    "transition-colors focus-within:border-trovela-navy focus-visible:border-trovela-navy",
    place && place.room !== "sheet" ? "border-white shadow-xs" : "border-trovela-creme",
  ];
}
