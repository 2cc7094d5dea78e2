/*
 * The entry point of order editing, in two halves. The dialogs and the window editor are wrapped
 * around a dynamic import, so their code can be split off and fetched apart from this module. The
 * hooks, rules and two components below are exported directly and load together with whatever
 * imports this module.
 */
import { createLazyClientComponent } from "#app/runtime";

// The drawer shows first; its forms come after it.
export const AssignVehicleDialog = createLazyClientComponent(async () => {
  // The loader hands over the component itself, not the module, so the name after the import has
  // to match a named export there. Exporting the same file statically as well would pull the
  // dialog back into the first load.
  return (await import("./components/assign-vehicle-dialog")).AssignVehicleDialog;
});
export const BuyPriceDialog = createLazyClientComponent(async () => {
  return (await import("./components/buy-price-dialog")).BuyPriceDialog;
});
export const InternalPriceDialog = createLazyClientComponent(async () => {
  return (await import("./components/internal-price-dialog")).InternalPriceDialog;
});
export const OrderEditDialog = createLazyClientComponent(async () => {
  return (await import("./components/order-edit-dialog")).OrderEditDialog;
});
export const ReleaseOrderDialog = createLazyClientComponent(async () => {
  return (await import("./components/release-order-dialog")).ReleaseOrderDialog;
});
export const RouteRevisionDialog = createLazyClientComponent(async () => {
  return (await import("./components/route-revision-dialog")).RouteRevisionDialog;
});
export const SendOrderLinkDialog = createLazyClientComponent(async () => {
  return (await import("./components/send-order-link-dialog")).SendOrderLinkDialog;
});
/**
 * Its component is deferred like the dialogs, while the hooks that store windows are exported
 * directly below, so using those does not need the editor.
 */
export const WaypointTimeWindowEditor = createLazyClientComponent(async () => {
  return (await import("./components/waypoint-time-window-editor")).WaypointTimeWindowEditor;
});

export * from "./components/freight-estimate-section";
export * from "./components/goods-allocations-editor";
export * from "./data/use-order-change";
export * from "./data/use-release-order";
export * from "./data/use-route-revision";
export * from "./data/use-send-order-link";
export * from "./data/use-stop-settings";
export * from "./data/use-waypoint-time-windows";
export * from "./rules/order-details-update";
export * from "./rules/order-edit-values";
export * from "./rules/order-route-stops";
export * from "./rules/proof-invite";
export * from "./rules/release-fee";
export * from "./rules/stop-windows";
