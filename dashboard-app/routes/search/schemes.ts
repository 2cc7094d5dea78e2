/*
 * Declares, page by page, which search parameters an address may carry and how each is read. A
 * scheme is called with URLSearchParams and returns typed values; a value its reader cannot use is
 * left out instead of raising an error. Pages and loaders share these schemes, so both understand
 * an address in the same way.
 */
import { BOOKING_CONTENTS, BOOKING_LAYOUTS } from "#app/customers/booking-pages/presentation";
import { ORDER_ORIGIN_FILTERS, ORDER_PAGE_SIZES, ORDER_STATUS_FILTERS } from "#app/orders";
import {
  calendarDate,
  choice,
  flag,
  numberChoice,
  organizationId,
  positiveNumber,
  recordId,
  returnPath,
  searchScheme,
  text,
} from "#app/runtime/search";
import { SUPPORTED_LOCALES } from "#sdk/locale";

export const workspaceHomeSearch = searchScheme({
  confirm: flag,
  vehicleTypeId: recordId,
  facilityId: recordId,
  capacityPoolId: recordId,
  facilityDirection: choice("pickup", "dropoff"),
  carrier: recordId,
});

/**
 * Shared by the booking page and its card, so that both accept the same contents and layouts.
 */
const presentation = { content: choice(...BOOKING_CONTENTS), layout: choice(...BOOKING_LAYOUTS) };

export const bookingPageSearch = searchScheme({
  ...presentation,
  invite: text(1024),
  // Differs from `flag`, which yields 1 and does not take "true": here "1" and "true" both become
  // true, and everything else is left out.
  connect: (value) => value === "1" || value === "true" || undefined,
});

export const bookingCardSearch = searchScheme({ ...presentation, locale: choice(...SUPPORTED_LOCALES) });

export const inboxSearch = searchScheme({ conversationId: recordId });

/**
 * Each value stands alone: "from=2024-02-29&to=2024-02-30" keeps `from` and loses `to`, as that
 * day does not exist. A `rows` of 51 is dropped because it is not among the page sizes offered.
 */
export const ordersSearch = searchScheme({
  orderId: recordId,
  status: choice(...ORDER_STATUS_FILTERS),
  origin: choice(...ORDER_ORIGIN_FILTERS),
  q: text(128),
  from: calendarDate,
  to: calendarDate,
  scans: choice("exceptions"),
  planned: choice("yes", "no"),
  page: positiveNumber,
  rows: numberChoice(...ORDER_PAGE_SIZES),
  tour: recordId,
  view: choice("series"),
  series: recordId,
  support: choice("report"),
});

/**
 * A section missing from this list is dropped from the address, so a new one has to be added here
 * before a link can open it.
 */
export const settingsSearch = searchScheme({
  section: choice(
    "profile",
    "account-type",
    "location",
    "organization",
    "organization-overview",
    "organization-members",
    "organization-billing",
    "organization-compliance",
    "platform",
    "invoices",
    "referrals",
    "orders",
    "notifications",
    "commerce-operations",
    "shopify",
    "shopware",
    "woocommerce",
    "connectors",
    "api-keys",
    "terms",
  ),
  open: choice("payment-terms"),
});

/**
 * Drops a target that begins with a slash and a backslash, since browsers read that as the start
 * of another host.
 */
export const returnSearch = searchScheme({ returnTo: returnPath });

export const accountCreationSearch = searchScheme({ create: choice("personal", "business", "driver", "fleet") });
export const verifiedSearch = searchScheme({ next: returnPath, error: text(64) });
export const tokenSearch = searchScheme({ token: text(512) });
export const referralSearch = searchScheme({ program: text(128) });
/** A whole booking travels in the address. */
export const bookingSearch = searchScheme({ booking: text(24_000) });
export const orderLinkSearch = searchScheme({ orderId: recordId, organizationId });
/** Favorites: opens the form for a new one. */
export const addSearch = searchScheme({ add: flag });
