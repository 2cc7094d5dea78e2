const pathOf = (href: string) => href.split("?")[0] ?? "";

const FULL_BLEED_SECTIONS = ["jobs", "inbox", "settings", "promotions", "wallet"];

/** Whether a page of an independent driver takes the whole area below the header and scrolls by itself. */
export function isDriverFullBleedPath(href: string): boolean {
  const segments = pathOf(href).split("/").filter(Boolean);
  const driver = segments.indexOf("driver");
  if (driver < 0 || segments[driver - 1] === "fleet") return false;
  return FULL_BLEED_SECTIONS.includes(segments[driver + 1] ?? "");
}

/** The same for the pages of a fleet's driver. */
export const isFleetDriverFullBleedPath = (href: string): boolean =>
  /\/fleet\/driver\/(settings|promotions|inbox|(jobs|assignments)(\/|$))/.test(pathOf(href));
