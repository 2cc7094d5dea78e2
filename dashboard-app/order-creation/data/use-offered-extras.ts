/*
 * Loads the extras that can be booked with a vehicle type, either from the platform's catalog or
 * from the fleet's own price list. The two services answer in different shapes, and a reader for
 * each maps its answer to OfferedExtra, so the form can treat both alike. Fleet extras carry their
 * unit price as the base price and an override of 0.
 */
import { useQuery } from "@connectrpc/connect-query";
import { paymentsTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES, vehiclesTransport } from "#app/runtime";
import {
  ExtraPricingModel,
  FleetPricingService,
  type ListMyFleetBookingExtrasResponse,
} from "#sdk/gen/pricing/v1/pricing_pb";
import { type ListExtrasForVehicleResponse, VehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale } from "#ui/environment";
import { type OfferedExtra, toExtraType } from "../rules/extras-selection";

/**
 * Spread into both queries, so the two catalogs stay fresh and cached for equally long.
 */
const catalogTimes = { staleTime: QUERY_STALE_TIMES.STATIC, gcTime: QUERY_GC_TIMES.STATIC };

/**
 * The fields that options of both services have in common, which lets one mapper serve both
 * readers.
 */
type StoredOption = { id: string; name: string; priceDeltaCents: bigint; sortOrder: number };

/**
 * Prices arrive as bigint, which cannot be mixed with numbers in arithmetic. Number is exact up to
 * 2^53 - 1 cents.
 */
const toOptions = (options: readonly StoredOption[]) =>
  options.map(({ id, name, priceDeltaCents, sortOrder }) => ({
    id,
    name,
    priceDeltaCents: Number(priceDeltaCents),
    sortOrder,
  }));

/**
 * Keeps the platform's base price and its override as separate fields; which of them applies is
 * not decided here.
 */
const readVehicleExtras = ({ extras }: ListExtrasForVehicleResponse): OfferedExtra[] =>
  extras.map((extra) => ({
    id: extra.id,
    slug: extra.slug,
    name: extra.name,
    description: extra.description,
    type: extra.type,
    basePriceCents: Number(extra.basePriceCents),
    priceOverrideCents: Number(extra.priceOverrideCents),
    required: extra.required,
    defaultSelected: extra.defaultSelected,
    maxQuantity: extra.maxQuantity,
    sortOrder: extra.sortOrder,
    options: toOptions(extra.options),
  }));

/** Extras whose price hangs on time or distance cannot be ordered with a form. */
const readFleetExtras = ({ extras }: ListMyFleetBookingExtrasResponse): OfferedExtra[] =>
  extras
    .filter(({ pricingModel }) => pricingModel === ExtraPricingModel.FLAT)
    .map((extra) => ({
      id: extra.id,
      slug: extra.slug,
      name: extra.name,
      description: extra.description,
      type: toExtraType(extra.type),
      basePriceCents: Number(extra.unitPriceCents),
      priceOverrideCents: 0,
      required: extra.required,
      defaultSelected: extra.defaultSelected,
      maxQuantity: extra.maxQuantity,
      sortOrder: extra.sortOrder,
      options: toOptions(extra.options),
    }));

/** What customers can book with a vehicle type, at the platform's prices. */
export function useVehicleExtras(vehicleTypeId: string | null | undefined) {
  // The language is part of the input and so of the query key: a change of language loads the
  // names anew.
  const input = { vehicleTypeId: vehicleTypeId ?? "", language: useLocale() };
  return useQuery(VehicleService.method.listExtrasForVehicle, input, {
    ...catalogTimes,
    transport: vehiclesTransport,
    enabled: Boolean(vehicleTypeId),
    select: readVehicleExtras,
    meta: { silent: true },
  });
}

/** What a fleet books with its own orders, at its own prices. */
export function useFleetCatalogExtras(vehicleTypeId: string | null | undefined) {
  // The fallback id only completes the input's type. Without a vehicle type the query is disabled
  // and does not ask by itself.
  const input = { vehicleTypeId: vehicleTypeId ?? "", language: useLocale() };
  return useQuery(FleetPricingService.method.listMyFleetBookingExtras, input, {
    ...catalogTimes,
    transport: paymentsTransport,
    enabled: Boolean(vehicleTypeId),
    select: readFleetExtras,
    meta: { silent: true },
  });
}
