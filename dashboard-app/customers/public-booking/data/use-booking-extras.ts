import { useQuery } from "@connectrpc/connect-query";
import { useEffect, useEffectEvent } from "react";
import { fitExtrasToCatalog, type OfferedExtra, type PlaceOrderExtras, toExtraType } from "#app/order-creation";
import { type FleetBookingExtra, mapFleetBookingExtras } from "#app/order-creation/booking";
import { createServiceTransport, QUERY_STALE_TIMES } from "#app/runtime";
import {
  ExtraPricingModel,
  FleetPricingService,
  type ListFleetBookingExtrasResponse,
} from "#sdk/gen/pricing/v1/pricing_pb";
import { useLocale } from "#ui/environment";

/** A fleet's extras in the form in which they are offered for choice. */
export const toBookingExtraDefinitions = (extras: readonly FleetBookingExtra[]): OfferedExtra[] =>
  extras.map(({ type, unitPriceCents, options, ...extra }) => ({
    ...extra,
    type: toExtraType(type),
    basePriceCents: unitPriceCents,
    priceOverrideCents: 0,
    options: options.map(({ id, name, priceDeltaCents, sortOrder }) => ({ id, name, priceDeltaCents, sortOrder })),
  }));

/** Extras whose price hangs on time or distance cannot be ordered with a form. */
const readExtras = ({ extras }: ListFleetBookingExtrasResponse): OfferedExtra[] =>
  toBookingExtraDefinitions(
    mapFleetBookingExtras({ extras: extras.filter(({ pricingModel }) => pricingModel === ExtraPricingModel.FLAT) }),
  );

type BookingExtrasInput = {
  slug: string;
  vehicleTypeId: string;
  state: PlaceOrderExtras;
  onChange: (extras: PlaceOrderExtras) => void;
  enabled: boolean;
  /** Nothing is offered for choice; what has to be taken is still part of the booking. */
  onlyRequired: boolean;
};

/** What a fleet offers with the chosen vehicle. Whatever is chosen of it always fits the offer. */
export function useBookingExtras(input: BookingExtrasInput) {
  const { slug, vehicleTypeId, state, onChange, enabled, onlyRequired } = input;
  const query = useQuery(
    FleetPricingService.method.listFleetBookingExtras,
    { slug, vehicleTypeId, language: useLocale() },
    {
      transport: createServiceTransport("payments"),
      enabled: enabled && vehicleTypeId !== "",
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      select: readExtras,
      meta: { silent: true },
    },
  );
  const { data: extras } = query;
  const keepToOffer = useEffectEvent((offered: readonly OfferedExtra[]) => {
    const isUntouched = Object.keys(state.selected).length === 0;
    const taken = onlyRequired ? offered.filter(({ required }) => required) : offered;
    const { extras: fitted } = fitExtrasToCatalog(state, taken, { withDefaults: isUntouched });
    if (JSON.stringify(fitted.selected) !== JSON.stringify(state.selected)) onChange(fitted);
  });
  useEffect(() => {
    if (extras) keepToOffer(extras);
  }, [extras]);
  return query;
}
