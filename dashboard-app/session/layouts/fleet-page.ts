/** `driver`: the member only drives. `control`: the member also runs the fleet, and sees the fleet's header. */
export type FleetDriverShellMarker = "driver" | "control";

export const FLEET_FULL_BLEED_SECTIONS = [
  "ai",
  "platform",
  "fleet",
  "billing",
  "drivers",
  "dispatch",
  "calendar",
  "scheduler",
  "orders",
  "invoices",
  "inbox",
];

/** What the fleet's layout has to know of the open page. */
export function describeFleetPage(pathname: string, shell?: FleetDriverShellMarker) {
  const segments = pathname.split("/").filter(Boolean);
  const inFleet = segments.slice(segments.indexOf("fleet") + 1);
  const section = inFleet[0] ?? "";
  const isDriver = section === "driver";
  return {
    section,
    isSettings: inFleet.includes("settings"),
    /** The driver's frame draws the header. */
    isDriverOnly: isDriver && shell !== "control",
    isAgentPage: section === "ai",
    /** The page takes the whole area below the header and scrolls by itself. */
    isFullBleed: FLEET_FULL_BLEED_SECTIONS.includes(section) || (isDriver && shell === "control"),
    /** The page stands alone, without header and panels. */
    isBare: section === "platform-access" || inFleet.join("/") === "billing/plans/checkout",
  };
}
