/*
 * Reads and saves booking pages over Connect and maps the messages to the view used by screens. A
 * fleet's own page goes through the order transport, the public one through a transport without
 * authentication. A missing page is null in both cases, while other failures are thrown.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { createServiceTransport, orderTransport, refusedFor } from "#app/runtime";
import { FleetBookingPageService, OrderEmailIntakeSenderPolicy } from "#sdk/gen/orders/v1/order_pb";
import {
  type FleetBookingPageSettings,
  type FleetBookingPageView,
  mapFleetBookingPage,
} from "../rules/booking-page-settings";

const pages = createClient(FleetBookingPageService, orderTransport);
/** Customers need no account. */
const publicPages = createClient(FleetBookingPageService, createServiceTransport("order", { withAuth: false }));

/**
 * Without a signal the key is left out, not set to undefined.
 */
const callOptions = (signal?: AbortSignal) => (signal ? { signal } : {});

/** The page of the fleet that is open; null as long as it has none. */
export async function fetchFleetBookingPage(signal?: AbortSignal): Promise<FleetBookingPageView | null> {
  const { bookingPage } = await pages.getFleetBookingPage({}, callOptions(signal));
  return bookingPage ? mapFleetBookingPage(bookingPage) : null;
}

/**
 * The settings hold the sender policy and the approved senders side by side, but the request wants
 * them nested in one message, so they are taken out first.
 */
export async function saveFleetBookingPage({
  orderEmailIntakeSenderPolicy,
  orderEmailIntakeApprovedSenders: approvedSenders,
  ...settings
}: FleetBookingPageSettings): Promise<FleetBookingPageView> {
  const { ANY_AUTHENTICATED_SENDER, APPROVED_SENDERS } = OrderEmailIntakeSenderPolicy;
  // Anything but the open policy is sent as the stricter one.
  const policy =
    orderEmailIntakeSenderPolicy === "any_authenticated_sender" ? ANY_AUTHENTICATED_SENDER : APPROVED_SENDERS;
  const { bookingPage } = await pages.upsertFleetBookingPage({
    ...settings,
    orderEmailIntakeSenderAccess: { policy, approvedSenders },
  });
  // Callers put the returned page into the cache, so an empty answer must not pass for a saved
  // one.
  if (!bookingPage) throw new Error("Booking page settings response was empty.");
  return mapFleetBookingPage(bookingPage);
}

/** What anybody may see under a slug; null where no fleet has its page. */
export async function fetchPublicFleetBookingPage(
  slug: string,
  signal?: AbortSignal,
): Promise<FleetBookingPageView | null> {
  try {
    const answer = await publicPages.getPublicFleetBookingPage({ slug }, callOptions(signal));
    const { bookingPage, vehicleTypes, itemCatalog } = answer;
    return bookingPage ? mapFleetBookingPage(bookingPage, vehicleTypes, itemCatalog) : null;
  } catch (error) {
    // Not found is recognised by the Connect code or by the refusal's own reason.
    if (ConnectError.from(error).code === Code.NotFound || refusedFor(error, "NOT_FOUND")) return null;
    throw error;
  }
}

/**
 * The id only separates the cache entries and is not sent. Undefined, null and an empty id share
 * one entry.
 */
export const fleetBookingPageQueryOptions = (organizationId?: string | null) =>
  queryOptions({
    queryKey: ["fleet-booking-page", organizationId || null],
    queryFn: ({ signal }) => fetchFleetBookingPage(signal),
    meta: { silent: true },
  });
