import { createLazyClientComponent } from "#app/runtime";

export * from "./site-order";

// Most orders are placed for no site.
export const FacilitySlotSection = createLazyClientComponent(
  async () => (await import("./facility-slot-section")).FacilitySlotSection,
);
export const SiteAddress = createLazyClientComponent(async () => (await import("./site-address")).SiteAddress);
