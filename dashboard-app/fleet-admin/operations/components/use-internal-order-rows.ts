/*
 * Describes the settings for a fleet's own orders as a list of rows for the settings table. Each
 * row joins a fixed id and translated texts to a control, and the control tells the table what to
 * render and, for a switch, which field of the draft it turns. No setting's value is read or kept
 * here. Whether chat in tracking links is available affects the last row alone.
 */
import { useTranslations } from "#ui/environment";
import type { FleetOperationsSettingRow } from "./fleet-operations-settings-table";

/** What a fleet decides about its own orders, in the order in which an order meets it. */
export function useInternalOrderRows(trackingLinkChatAvailable: boolean): FleetOperationsSettingRow[] {
  const t = useTranslations("fleetManagement.operations");
  // A second namespace, because some of the labels are kept with the texts for internal orders,
  // where the table looks up its option names too.
  const tOrders = useTranslations("promotionsDashboard.fleetOperations.internalOrders");
  // The order matters beyond looks. A group's name stands at its first row and the rows after it
  // leave it empty, so whoever moves "self-accept", "time-mode", "sell-price" or "dispatch-joins"
  // has to hand the category on to the row that then comes first. The ids must stay unique, since
  // the table builds its row keys and label ids from them. Without tracking link chat, the last
  // row stays in the list with another description and the module's badge, while the table locks
  // its control.
  return [
    {
      id: "self-accept",
      category: t("category.drivers"),
      label: tOrders("selfAcceptLabel"),
      description: t("row.selfAcceptHint"),
      control: { kind: "switch", key: "allowDriverSelf" },
    },
    {
      id: "customer-fare",
      category: "",
      label: t("row.customerFare"),
      description: t("row.customerFareHint"),
      control: { kind: "switch", key: "driverCustomerFareVisible" },
    },
    {
      id: "live-map",
      category: "",
      label: t("row.liveMap"),
      description: t("row.liveMapHint"),
      control: { kind: "switch", key: "internalOrderLiveMapTrackingEnabled" },
    },
    {
      id: "stop-position",
      category: "",
      label: t("row.stopPosition"),
      description: t("row.stopPositionHint"),
      control: { kind: "switch", key: "captureWaypointLocation" },
    },
    {
      id: "time-mode",
      category: t("category.form"),
      label: t("row.timeMode"),
      control: { kind: "timeMode" },
    },
    { id: "time-slot", category: "", label: t("row.timeSlot"), control: { kind: "timeSlot" } },
    {
      id: "tolerance",
      category: "",
      label: t("row.tolerance"),
      description: t("row.toleranceHint"),
      control: { kind: "timeWindowTolerance" },
    },
    { id: "vehicle-layout", category: "", label: t("row.vehicleLayout"), control: { kind: "vehicleLayout" } },
    {
      id: "shipment-details",
      category: "",
      label: t("row.shipmentDetails"),
      description: t("row.shipmentDetailsHint"),
      control: { kind: "switch", key: "internalOrderShipmentDetailsVisible" },
    },
    {
      id: "ordering-party",
      category: "",
      label: t("row.orderingParty"),
      description: t("row.orderingPartyHint"),
      control: { kind: "switch", key: "internalOrderOrderingPartyVisible" },
    },
    {
      id: "stop-customers",
      category: "",
      label: tOrders("stopCustomersEnabledLabel"),
      control: { kind: "switch", key: "internalOrderStopCustomersEnabled" },
    },
    {
      id: "stop-activities",
      category: "",
      label: tOrders("stopActivitiesEnabledLabel"),
      control: { kind: "switch", key: "internalOrderStopActivitiesEnabled" },
    },
    {
      id: "sell-price",
      category: t("category.prices"),
      label: tOrders("createPricingVisibleLabel"),
      control: { kind: "switch", key: "internalOrderCreatePricingVisible" },
    },
    {
      id: "buy-price",
      category: "",
      label: tOrders("createBuyPriceVisibleLabel"),
      control: { kind: "switch", key: "internalOrderCreateBuyPriceVisible" },
    },
    {
      id: "dispatch-joins",
      category: t("category.chat"),
      label: t("row.dispatchJoins"),
      control: { kind: "switch", key: "dispatcherJoinsOrderChat" },
    },
    {
      id: "tracking-chat",
      category: "",
      label: t("row.trackingChat"),
      description: t(trackingLinkChatAvailable ? "row.trackingChatHint" : "row.trackingChatMissing"),
      module: trackingLinkChatAvailable ? undefined : t("row.portalModule"),
      control: { kind: "trackingLinkChatMode" },
    },
  ];
}
