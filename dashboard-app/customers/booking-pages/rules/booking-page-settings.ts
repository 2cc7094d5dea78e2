/*
 * Defines what a fleet can set on its booking page and what is read back, and converts between the
 * two. mapFleetBookingPage turns the stored message into a view with plain values, and
 * bookingPageSettingsFromView reduces that view to the part that can be saved.
 * sameBookingPageSettings compares two such records by meaning, so that edits without effect
 * aren't taken for changes.
 */
import { type FleetItemCatalog, mapFleetItemCatalog } from "#app/order-creation";
import {
  type BookingQuoteMode,
  type CustomerPaymentPolicy,
  normalizeBookingQuoteMode,
  normalizeCustomerPaymentPolicy,
  timestampToIsoOrEpoch,
} from "#app/order-creation/booking";
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import { type FleetBookingPage, OrderEmailIntakeSenderPolicy } from "#sdk/gen/orders/v1/order_pb";
import type { FleetItemCatalog as StoredFleetItemCatalog, VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { normalizeBookingPageSlug } from "./booking-page-config";

/** `vehicle`: customers choose a vehicle type. `items`: they describe their goods. */
export type BookingInputMode = "vehicle" | "items";
/** Whose e-mails become orders. */
export type IntakeSenderPolicy = "any_authenticated_sender" | "approved_senders";

/** What a fleet decides about its booking page. */
export type FleetBookingPageSettings = {
  /**
   * Compared in its normalized form, so "Nord-Kurier" and "nord-kurier" are the same here.
   */
  slug: string;
  enabled: boolean;
  title: string;
  intro: string;
  requireCustomerEmail: boolean;
  allowScheduledOrders: boolean;
  collectReference: boolean;
  allowVehicleSelection: boolean;
  /**
   * Follows from allowVehicleSelection when settings are made from a view, which is why the view
   * leaves it out.
   */
  transportInputMode: BookingInputMode;
  allowedVehicleTypeIds: string[];
  quoteMode: BookingQuoteMode;
  /**
   * A view may hold "inherit" here; bookingPageSettingsFromView replaces it before anything is
   * saved.
   */
  customerPaymentPolicy: CustomerPaymentPolicy;
  contactEmail: string;
  contactPhone: string;
  orderEmailIntakeEnabled: boolean;
  orderEmailIntakeSenderPolicy: IntakeSenderPolicy;
  /** Addresses, or domains with a leading "@". */
  orderEmailIntakeApprovedSenders: string[];
};

/** A fleet's booking page, as the fleet and its customers read it. */
export type FleetBookingPageView = Omit<FleetBookingPageSettings, "transportInputMode"> & {
  organizationId: string;
  /** Everything that the fleet offers at all. */
  enabledVehicleTypeIds: string[];
  serviceCatalogConfigured: boolean;
  /** Only customers get these two along with the page. */
  vehicleTypes: VehicleType[];
  /**
   * Null when the mapping was given no catalog.
   */
  itemCatalog: FleetItemCatalog | null;
  /**
   * Has been through sanitizeBookingLogoUrl: empty when there is no logo or its address was
   * refused.
   */
  logoUrl: string;
  accentColor: string;
  orderEmailIntakeAddress: string;
  orderEmailIntakeAvailable: boolean;
  /**
   * Text made from the stored timestamp, as is updatedAt.
   */
  createdAt: string;
  updatedAt: string;
};

export const transportInputModeFor = (allowVehicleSelection: boolean): BookingInputMode =>
  allowVehicleSelection ? "vehicle" : "items";

/**
 * Worked out once on loading. Only the host name is kept, as the path of a logo differs from
 * picture to picture.
 */
const IMAGE_HOST = new URL(PUBLIC_ORIGINS.images).hostname;

/** A logo from where the platform keeps pictures; nothing for any other address. */
export function sanitizeBookingLogoUrl(address: string): string {
  // canParse comes first because new URL throws on text that is no address, an empty one included;
  // such text gives "" in the end.
  const text = address.trim();
  const url = URL.canParse(text) ? new URL(text) : undefined;
  // The host has to match exactly, so a subdomain of it is refused, and so is an address with a
  // user name or password in it.
  const isOurs = url?.protocol === "https:" && !url.username && !url.password && url.hostname === IMAGE_HOST;
  return isOurs ? url.href : "";
}

/**
 * The lists of ids and senders are copied, so changing the view's lists leaves the message as it
 * was; vehicleTypes is passed on as it is. Without the last two arguments the view has no vehicle
 * types and a null catalog.
 */
export function mapFleetBookingPage(
  page: FleetBookingPage,
  vehicleTypes: VehicleType[] = [],
  itemCatalog?: StoredFleetItemCatalog,
): FleetBookingPageView {
  const { orderEmailIntakeSenderAccess: access } = page;
  // Anything but APPROVED_SENDERS, a message without sender access included, is read as
  // "any_authenticated_sender"; the list of senders is then whatever is stored, or empty.
  const isApprovedOnly = access?.policy === OrderEmailIntakeSenderPolicy.APPROVED_SENDERS;
  return {
    organizationId: page.organizationId,
    slug: page.slug,
    enabled: page.enabled,
    title: page.title,
    intro: page.intro,
    requireCustomerEmail: page.requireCustomerEmail,
    allowScheduledOrders: page.allowScheduledOrders,
    collectReference: page.collectReference,
    allowVehicleSelection: page.allowVehicleSelection,
    allowedVehicleTypeIds: [...page.allowedVehicleTypeIds],
    enabledVehicleTypeIds: [...page.enabledVehicleTypeIds],
    serviceCatalogConfigured: page.serviceCatalogConfigured,
    vehicleTypes,
    itemCatalog: itemCatalog ? mapFleetItemCatalog(itemCatalog) : null,
    quoteMode: normalizeBookingQuoteMode(page.quoteMode),
    customerPaymentPolicy: normalizeCustomerPaymentPolicy(page.customerPaymentPolicy),
    logoUrl: sanitizeBookingLogoUrl(page.logoUrl),
    accentColor: page.accentColor,
    contactEmail: page.contactEmail,
    contactPhone: page.contactPhone,
    orderEmailIntakeEnabled: page.orderEmailIntakeEnabled,
    orderEmailIntakeAddress: page.orderEmailIntakeAddress,
    orderEmailIntakeAvailable: page.orderEmailIntakeAvailable,
    orderEmailIntakeSenderPolicy: isApprovedOnly ? "approved_senders" : "any_authenticated_sender",
    orderEmailIntakeApprovedSenders: [...(access?.approvedSenders ?? [])],
    createdAt: timestampToIsoOrEpoch(page.createdAt),
    updatedAt: timestampToIsoOrEpoch(page.updatedAt),
  };
}

/** What saving the page unchanged would send. A page that leaves payment to the platform's default has none of its own. */
export const bookingPageSettingsFromView = (page: FleetBookingPageView): FleetBookingPageSettings => ({
  slug: page.slug,
  enabled: page.enabled,
  title: page.title,
  intro: page.intro,
  requireCustomerEmail: page.requireCustomerEmail,
  allowScheduledOrders: page.allowScheduledOrders,
  collectReference: page.collectReference,
  allowVehicleSelection: page.allowVehicleSelection,
  transportInputMode: transportInputModeFor(page.allowVehicleSelection),
  allowedVehicleTypeIds: page.allowedVehicleTypeIds,
  quoteMode: page.quoteMode,
  customerPaymentPolicy:
    page.customerPaymentPolicy === "inherit" ? "fleet_handles_payment" : page.customerPaymentPolicy,
  contactEmail: page.contactEmail,
  contactPhone: page.contactPhone,
  orderEmailIntakeEnabled: page.orderEmailIntakeEnabled,
  orderEmailIntakeSenderPolicy: page.orderEmailIntakeSenderPolicy,
  orderEmailIntakeApprovedSenders: page.orderEmailIntakeApprovedSenders,
});

/**
 * Fields that === can compare. satisfies checks that the names exist but not that the list is
 * complete, so a new setting has to be added by hand or its edits go unnoticed. The slug is
 * compared in normalized form instead, and transportInputMode is left out, as it follows from
 * allowVehicleSelection.
 */
const COMPARED = [
  "enabled",
  "title",
  "intro",
  "requireCustomerEmail",
  "allowScheduledOrders",
  "collectReference",
  "allowVehicleSelection",
  "quoteMode",
  "customerPaymentPolicy",
  "contactEmail",
  "contactPhone",
  "orderEmailIntakeEnabled",
  "orderEmailIntakeSenderPolicy",
] as const satisfies (keyof FleetBookingPageSettings)[];

/**
 * Compared by content, since === on two arrays asks whether they are the same object. ["a", "b"]
 * becomes "a,b" and equals another list with those entries, while ["b", "a"] doesn't.
 */
const LISTS = ["allowedVehicleTypeIds", "orderEmailIntakeApprovedSenders"] as const;

/** Whether two records say the same; the order of lists counts. */
export const sameBookingPageSettings = (one: FleetBookingPageSettings, other: FleetBookingPageSettings): boolean =>
  normalizeBookingPageSlug(one.slug) === normalizeBookingPageSlug(other.slug) &&
  COMPARED.every((field) => one[field] === other[field]) &&
  LISTS.every((field) => one[field].join(",") === other[field].join(","));
