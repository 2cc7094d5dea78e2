/*
 * Gathers what the order form can offer and returns it in one shape for both order types. For an
 * internal order the fleet's settings come first: they feed the fleet's vehicle types, the vehicle
 * layout and the entry rules. A platform order takes vehicle types and layout from the platform
 * instead. Goods categories come from the platform's catalog in both cases, with the fleet's own
 * catalog beside them for internal orders.
 */
import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import { internalOrderPartyLabels, normalizeProofOfDeliveryPolicy } from "#app/fleet/settings";
import {
  toVehicleTypeCards,
  useFleetVehicleTypes,
  useVehicleTypes,
  type VehicleTypeCard,
} from "#app/fleet/vehicle-types";
import {
  DISPLAY_TIME_ZONE,
  normalizeTimeWindowStep,
  QUERY_STALE_TIMES,
  useSession,
  vehiclesTransport,
} from "#app/runtime";
import type { PodPolicy } from "#app/transport-documents/proof-policy";
import {
  type FleetSettings,
  FleetVehicleService,
  type GetFleetItemCatalogResponse,
  type GetFleetSettingsResponse,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale } from "#ui/environment";
import {
  type FleetItemCatalog,
  type GoodsCategory,
  mapFleetItemCatalog,
  toVehicleLayout,
  type VehicleLayout,
} from "../rules/item-catalog";
import { useItemCatalog } from "./use-item-catalog";

/** A fleet's own order stays in the fleet; all others are offered on the platform. */
export type OrderType = "platform" | "internal";

/** How a fleet enters its own orders. */
export type InternalOrderForm = {
  timeZone: string;
  timeWindows: boolean;
  /**
   * Only true together with timeWindows.
   */
  timeWindowsOnly: boolean;
  /**
   * Already normalized by normalizeTimeWindowStep, so it can differ from the stored setting.
   */
  slotMinutes: number;
  stopActivities: boolean;
  shipmentShown: boolean;
  pricingVisible: boolean;
  buyPriceVisible: boolean;
  driversSeePrice: boolean;
  /** Orders name the customer for whom they are driven. */
  orderingPartyVisible: boolean;
  /** What this customer is called. */
  orderingPartyTerm: "customer" | "orderingParty";
  /** Each stop may have a customer of its own. */
  stopCustomers: boolean;
  /** The proof that the fleet asks of its drivers. */
  podPolicy: PodPolicy;
};

/**
 * The vehicle fields follow the source that the order type selects, while internalState reports on
 * the fleet's settings alone. An internal form has to watch both.
 */
export type OrderFormOptions = {
  vehicles: readonly VehicleTypeCard[];
  isLoadingVehicles: boolean;
  vehicleError: unknown;
  vehicleLayout: VehicleLayout;
  categories: readonly GoodsCategory[];
  /**
   * Undefined for platform orders, and for internal ones until the catalog has arrived.
   */
  fleetCatalog?: FleetItemCatalog | undefined;
  /** Missing until the fleet's settings are there, and for orders on the platform. */
  internal?: InternalOrderForm | undefined;
  internalState: { isLoading: boolean; error: unknown; retry: () => void };
};

/**
 * Constants rather than new arrays, so that consumers see the same reference on each render while
 * nothing is loaded.
 */
const NO_CATEGORIES: readonly GoodsCategory[] = [];
const NO_VEHICLES: readonly VehicleTypeCard[] = [];
const readSettings = ({ settings }: GetFleetSettingsResponse) => settings;
const readCatalog = ({ catalog }: GetFleetItemCatalogResponse) => (catalog ? mapFleetItemCatalog(catalog) : undefined);

/**
 * Turns stored settings into form rules and fills in those that are absent: stop activities and
 * pricing default to off, shipment details and the buy price to on. A fleet that has "only time
 * windows" set but time windows disabled gets false for both.
 */
function toInternalOrderForm(settings: FleetSettings): InternalOrderForm {
  const parties = internalOrderPartyLabels(settings);
  return {
    timeZone: DISPLAY_TIME_ZONE,
    timeWindows: settings.internalOrderTimeWindowsEnabled,
    timeWindowsOnly: settings.internalOrderTimeWindowsEnabled && settings.internalOrderTimeWindowsOnly,
    slotMinutes: normalizeTimeWindowStep(settings.timeSlotMinutes),
    stopActivities: settings.internalOrderStopActivitiesEnabled ?? false,
    shipmentShown: settings.internalOrderShipmentDetailsVisible ?? true,
    pricingVisible: settings.internalOrderCreatePricingVisible ?? false,
    buyPriceVisible: settings.internalOrderCreateBuyPriceVisible ?? true,
    driversSeePrice: settings.driverCustomerFareVisible,
    orderingPartyVisible: parties.orderingParty,
    orderingPartyTerm: parties.orderingPartyTerm,
    stopCustomers: parties.stopCustomer,
    podPolicy: normalizeProofOfDeliveryPolicy(settings.proofOfDeliveryPolicy),
  };
}

/** What the order form has to offer: vehicle types, kinds of goods, and for a fleet's own order its ways of entering it. */
export function useOrderFormOptions(orderType: OrderType): OrderFormOptions {
  const locale = useLocale();
  // Falls back to an empty id while the session loads or no organization is active, which keeps
  // the fleet queries below disabled.
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const isInternal = orderType === "internal";
  // Shared by the settings and the item catalog, so both start under the same condition.
  const fleetQuery = {
    transport: vehiclesTransport,
    enabled: isInternal && organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  };
  const settings = useQuery(
    FleetVehicleService.method.getFleetSettings,
    { organizationId },
    { ...fleetQuery, select: readSettings },
  );
  const fleetCatalog = useQuery(
    FleetVehicleService.method.getFleetItemCatalog,
    { organizationId },
    { ...fleetQuery, select: readCatalog },
  );
  const catalog = useItemCatalog();
  // Not asked for with internal orders, whose vehicle types come from the fleet.
  const platformTypes = useVehicleTypes({ enabled: !isInternal });
  // Receives undefined until the settings are there, so the fleet's types depend on that query's
  // answer.
  const fleetTypes = useFleetVehicleTypes(settings.data);
  const platformCards = useMemo(
    () => (platformTypes.data ? toVehicleTypeCards(platformTypes.data, locale) : NO_VEHICLES),
    [platformTypes.data, locale],
  );
  // Rebuilt only when the settings change, which keeps the object stable for effects and memos
  // that depend on it.
  const internal = useMemo(() => settings.data && toInternalOrderForm(settings.data), [settings.data]);

  const source = isInternal ? fleetTypes : platformTypes;
  // A disabled query still returns what the cache holds, so settings loaded for an earlier
  // internal order can be present during a platform order. The isInternal checks keep them out of
  // the vehicles, the layout and the internal rules.
  return {
    vehicles: isInternal ? fleetTypes.cards : platformCards,
    isLoadingVehicles: source.isLoading,
    vehicleError: source.error,
    vehicleLayout: isInternal
      ? toVehicleLayout(settings.data?.internalOrderVehicleLayout ?? 0)
      : (catalog.data?.vehicleLayout ?? "carousel"),
    categories: catalog.data?.goodsCategories ?? NO_CATEGORIES,
    ...(isInternal && { fleetCatalog: fleetCatalog.data, internal }),
    internalState: { isLoading: settings.isLoading, error: settings.error, retry: () => settings.refetch() },
  };
}
