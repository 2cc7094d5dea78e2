import { createLazyClientComponent } from "#app/runtime";

/** The vehicle editor for any page; its code comes after the page. */
export const VehicleEditorDialog = createLazyClientComponent(
  async () => (await import("../components/vehicle-editor-dialog")).VehicleEditorDialog,
);

/** The details of a vehicle beside any page. */
export const VehicleDetailDrawer = createLazyClientComponent(
  async () => (await import("../components/vehicle-detail-drawer")).VehicleDetailDrawer,
);
