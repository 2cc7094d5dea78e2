/*
 * Lets a fleet set up its public booking page, and lets customers open it by its slug and ask
 * which vehicle fits their goods. Pages are stored by organization, so a fleet has one at most,
 * while customers reach it through openBookingPage, which finds it by slug. Which vehicles are on
 * offer depends on both the fleet's settings and the page, and offeredVehicleTypeIds settles that
 * for all customer calls.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { isFleetPortalSlug } from "#auth-config";
import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";
import {
  type FleetBookingPage,
  FleetBookingPageSchema,
  type FleetBookingPageService,
  type OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { callerWith, languageOf } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { CARGO_HOLDS } from "../seed/vehicle-types";
import { fieldsOf } from "../store/fields-of";
import type { Store } from "../store/store";
import { recommendVehicle } from "../vehicles/vehicle-fit";
import { localizedVehicleTypes } from "../vehicles/vehicle-service";

/** The page under a slug, if it takes bookings. */
export function openBookingPage({ bookingPages }: Store, slug: string): FleetBookingPage {
  const page = bookingPages.list().find((candidate) => candidate.slug === slug);
  // A page that is switched off gets the same refusal as one that does not exist.
  if (!page?.enabled) throw notFound("booking page");
  return page;
}

/** The vehicle types among which customers of the page choose. */
function offeredVehicleTypeIds(store: Store, page: FleetBookingPage): string[] {
  const settings = store.fleetSettings.get(page.organizationId);
  // A fleet that has not chosen its services yet offers every vehicle.
  const offered = settings?.serviceCatalogConfigured
    ? settings.enabledVehicleTypeIds
    : store.vehicleTypes.list().map(({ id }) => id);
  const { allowedVehicleTypeIds: allowed } = page;
  // An empty list on the page means no restriction. The fleet's order is kept, not the page's: if
  // the fleet offers a, b, c and the page allows c, b, the result is b, c, and vehicleFor takes b.
  return offered.filter((id) => allowed.length === 0 || allowed.includes(id));
}

/** The vehicle for a customer who has only said what he sends. */
export function vehicleFor(store: Store, page: FleetBookingPage): string {
  // Empty when the fleet and the page have no vehicle type in common.
  return offeredVehicleTypeIds(store, page)[0] ?? "";
}

/** Pages of fleets on which anybody books, as the fleet sets them up and its customers find them. */
export function bookingPageMethods({ store, clock }: Backend): Partial<ServiceImpl<typeof FleetBookingPageService>> {
  /** What belongs to the fleet, not to the page. */
  const withFleet = (page: FleetBookingPage): FleetBookingPage => {
    const { enabledVehicleTypeIds = [], serviceCatalogConfigured = false } =
      store.fleetSettings.get(page.organizationId) ?? {};
    // Writes into the page it is given and returns that same object. The settings are read anew
    // for each answer, so a change to them shows without the page being saved again.
    return Object.assign(page, { enabledVehicleTypeIds, serviceCatalogConfigured });
  };

  return {
    getFleetBookingPage: (_, context) => {
      const page = store.bookingPages.get(callerWith(context, "fleetControl").organizationId);
      // A fleet without a page gets an empty answer, not a refusal, unlike a customer with an
      // unknown slug.
      return page ? { bookingPage: withFleet(page) } : {};
    },

    // The transport input mode is taken out of the request here, so this call does not store it.
    upsertFleetBookingPage: ({ transportInputMode: _, ...request }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration");
      if (!isFleetPortalSlug(request.slug)) throw invalid("the slug is not valid");
      // The fleet's own page does not count, or it could not be saved twice under the same slug.
      const isTaken = store.bookingPages
        .list()
        .some((page) => page.slug === request.slug && page.organizationId !== organizationId);
      if (isTaken) throw refusal(Code.AlreadyExists, "BOOKING_PAGE_SLUG_TAKEN", "another fleet has this slug");
      const now = timestampFromDate(clock.now());
      const held = store.bookingPages.get(organizationId);
      // Later entries win: what is held comes first, the request goes over it, and the fields set
      // here go over both, so a request cannot change them. A first save starts with the
      // organization and the creation time instead. The intake address is formed from the slug
      // once and then kept, so it stays the same when the slug changes later.
      const page = create(FleetBookingPageSchema, {
        ...(held ? fieldsOf(held) : { organizationId, createdAt: now }),
        ...fieldsOf(request as typeof request & { $typeName: string }),
        orderEmailIntakeAvailable: true,
        orderEmailIntakeAddress: held?.orderEmailIntakeAddress || `${request.slug}@orders.${PUBLIC_BASE_DOMAIN}`,
        updatedAt: now,
      });
      return { bookingPage: withFleet(store.bookingPages.put(organizationId, page, organizationId)) };
    },

    // Needs no rights of the caller; the slug of an enabled page is enough.
    getPublicFleetBookingPage: ({ slug }, context) => {
      const page = withFleet(openBookingPage(store, slug));
      const offered = offeredVehicleTypeIds(store, page);
      const vehicleTypes: VehicleType[] = localizedVehicleTypes(store, languageOf(context));
      return {
        bookingPage: page,
        vehicleTypes: vehicleTypes.filter(({ id }) => offered.includes(id)),
        itemCatalog: store.fleetItemCatalogs.get(page.organizationId),
      };
    },
  };
}

/** Which of a page's vehicles the goods need. */
export function bookingPageFitMethods({ store }: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    recommendBookingPageVehicleType: ({ slug, cargoProfile }) => {
      if (!cargoProfile) throw invalid("say what is transported");
      const offered = offeredVehicleTypeIds(store, openBookingPage(store, slug));
      // Only vehicles on offer enter the comparison, so the page is not recommended one that its
      // customers cannot choose.
      const holds = CARGO_HOLDS.filter(({ vehicleTypeId }) => offered.includes(vehicleTypeId));
      return { recommendation: recommendVehicle(holds, cargoProfile) };
    },
  };
}
