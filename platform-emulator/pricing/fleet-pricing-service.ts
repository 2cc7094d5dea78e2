/*
 * Lets a fleet read, save and delete its tariffs per vehicle type, and quotes orders and lists
 * extras for it. Most handlers take the organisation from a caller check, then work on the shared
 * store under keys made of organisation and vehicle type; the booking page listing gets the fleet
 * from a slug or from the request instead. A tariff marked as "platform" records a choice, and its
 * figures are looked up again at each read. Saving and deleting demand the version that the client
 * last saw, so that one dispatcher cannot silently overwrite another's change.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { QuoteInternalOrderRequestSchema } from "#sdk/gen/orders/v1/order_pb";
import { ExtraPricingModel, type FleetPricingService, FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import type { VehicleExtra } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { withTax } from "../orders/order-money";
import { openBookingPage } from "../partners/booking-page-service";
import { callerIn, callerWith, languageOf } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { EXTRA_TYPE_NAMES, fleetExtraMethods, offeredFleetExtras } from "./fleet-extras";
import { quoteInternalOrder } from "./fleet-quote";
import { PLATFORM_TARIFF_OWNER } from "./tariff-owner";

/** Customers read prices with the tax, dispatchers without it. */
const bookingExtra = (extra: VehicleExtra, priceOf = (netCents: bigint) => netCents) => ({
  id: extra.id,
  slug: extra.slug,
  name: extra.name,
  description: extra.description,
  type: EXTRA_TYPE_NAMES[extra.type],
  unitPriceCents: priceOf(extra.priceOverrideCents || extra.basePriceCents),
  required: extra.required,
  defaultSelected: extra.defaultSelected,
  maxQuantity: extra.maxQuantity,
  sortOrder: extra.sortOrder,
  options: extra.options.map((option) => {
    // The spread has to come first, because the price after it replaces the stored net delta.
    // Options go through the same priceOf as the unit price, so one extra never mixes net and
    // taxed figures.
    return { ...fieldsOf(option), key: option.id, priceDeltaCents: priceOf(option.priceDeltaCents) };
  }),
  pricingModel: ExtraPricingModel.FLAT,
});

const german = (context: HandlerContext) => languageOf(context) === "de";

/** Screens show this refusal as it is. */
function assertTariffCurrent(context: HandlerContext, expected: bigint, version: bigint): void {
  // Versions must match exactly. A client that creates a tariff has to expect 0, the version that
  // upsertFleetTariff assumes when none is stored.
  if (expected === version) return;
  throw new ConnectError(
    german(context)
      ? "Jemand anderes hat diesen Tarif inzwischen geändert. Prüfen Sie Ihre Preise und speichern Sie erneut."
      : "Somebody else has changed this rate card meanwhile. Check your prices and save again.",
    Code.Aborted,
  );
}

/** A fleet's tariffs, and the quotes and extras for the orders that its dispatchers enter. */
export function fleetPricingMethods(backend: Backend): Partial<ServiceImpl<typeof FleetPricingService>> {
  const { store, clock } = backend;
  return {
    getMyFleetTariffs: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      // Read once for the whole answer: the rows below look up their standard price in it, and it
      // also tells the client which vehicle types have one.
      const platformTariffs = store.fleetTariffs.list(PLATFORM_TARIFF_OWNER);
      return {
        tariffs: store.fleetTariffs.list(organizationId).map((tariff) => {
          if (tariff.pricingSource !== "platform") return tariff;
          // Whoever takes the standard price sees today's.
          const standard = platformTariffs.find(({ vehicleTypeId }) => vehicleTypeId === tariff.vehicleTypeId);
          // When the platform no longer has a tariff for this type, the row goes out with zero
          // fares and no tiers. The standardPriceUnavailable flag tells that state apart from a
          // price that really is zero.
          const { baseFareCents = 0n, minFareCents = 0n, tiers = [] } = standard ?? {};
          return { ...fieldsOf(tariff), baseFareCents, minFareCents, tiers, standardPriceUnavailable: !standard };
        }),
        standardPricedVehicleTypeIds: platformTariffs.map(({ vehicleTypeId }) => vehicleTypeId),
      };
    },

    upsertFleetTariff: ({ expectedActiveVersion, ...request }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration");
      const key = `${organizationId}/${request.vehicleTypeId}`;
      // No stored tariff counts as version 0, so a first save expects 0 and writes 1, and a save
      // over version 3 writes 4. After a deletion the count starts again.
      const version = store.fleetTariffs.get(key)?.version ?? 0n;
      assertTariffCurrent(context, expectedActiveVersion, version);
      const standard = store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${request.vehicleTypeId}`);
      // Choosing the standard price needs a platform tariff to point at; otherwise activeTariff
      // would find nothing and every quote for this type would fail. Custom prices do not need
      // one.
      if (request.pricingSource === "platform" && !standard) {
        const message = german(context)
          ? "Für diesen Fahrzeugtyp gibt es keinen Standardtarif."
          : "There is no standard rate card for this vehicle type.";
        throw refusal(Code.FailedPrecondition, "STANDARD_PRICE_UNAVAILABLE", message);
      }
      const { vehicleTypeId, baseFareCents, minFareCents, tiers, pricingSource } = request;
      // Only these fields come from the client. Currency, version and time of change are set on
      // the next lines, and a request without a pricing source is saved as "custom".
      const fares = { vehicleTypeId, baseFareCents, minFareCents, tiers, pricingSource: pricingSource || "custom" };
      const updatedAt = timestampFromDate(clock.now());
      const tariff = create(FleetTariffSchema, { ...fares, currencyCode: "EUR", version: version + 1n, updatedAt });
      // The third argument files the tariff under its owner, which is how getMyFleetTariffs lists
      // it again.
      return { tariff: store.fleetTariffs.put(key, tariff, organizationId) };
    },

    deleteFleetTariff: ({ vehicleTypeId, expectedActiveVersion }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration");
      const held = store.fleetTariffs.get(`${organizationId}/${vehicleTypeId}`);
      // This has to come before the version check, which reads the version of the stored tariff.
      if (!held) throw notFound("tariff");
      assertTariffCurrent(context, expectedActiveVersion, held.version);
      store.fleetTariffs.delete(`${organizationId}/${vehicleTypeId}`);
      return {};
    },

    quoteFleetBooking: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      const { vehicleTypeId, pickup, stops, dropoff } = request;
      const extras = request.extras.map(fieldsOf);
      // The booking is recast as an internal order request, so that both kinds share one
      // calculation. The quote is stored on the way, and spendFleetQuote can later find it by its
      // id.
      const input = create(QuoteInternalOrderRequestSchema, { vehicleTypeId, pickup, stops, dropoff, extras });
      return { quote: fieldsOf(quoteInternalOrder(backend, organizationId, input)) };
    },

    ...fleetExtraMethods(backend),

    listMyFleetBookingExtras: ({ vehicleTypeId, language }, context) => {
      const { organizationId } = callerIn(context);
      const extras = offeredFleetExtras(store, organizationId, vehicleTypeId, "internalOrdersEnabled", language);
      // The arrow matters: passed directly to map, bookingExtra would receive the index as its
      // priceOf argument. Without a second argument the prices stay net.
      return { extras: extras.map((extra) => bookingExtra(extra)) };
    },

    listFleetBookingExtras: ({ organizationId, slug, vehicleTypeId, language }) => {
      // A slug wins over an organisation id when the request carries both.
      const fleetId = slug ? openBookingPage(store, slug).organizationId : organizationId;
      const extras = offeredFleetExtras(store, fleetId, vehicleTypeId, "bookingPagesEnabled", language);
      return { extras: extras.map((extra) => bookingExtra(extra, withTax)) };
    },
  };
}
