import { BOOKING_CONTENTS, BOOKING_LAYOUTS } from "#app/customers/booking-pages/presentation";
import { ORDER_ORIGIN_FILTERS, ORDER_PAGE_SIZES, ORDER_STATUS_FILTERS } from "#app/orders";
import { parseOrganizationIdParam } from "#app/runtime";
import { SUPPORTED_LOCALES } from "#sdk/locale";
import {
  calendarDate,
  choice,
  flag,
  numberChoice,
  positiveNumber,
  returnPath,
  searchScheme,
  text,
} from "./search-scheme";

const organizationId = (value: string) => parseOrganizationIdParam(value) ?? undefined;
const accountType = choice("personal", "business", "driver", "fleet");
const id = text(128);

/** What the card provider adds to the address when it leads back. */
const cardReturn = {
  setup_intent: text(256),
  setup_intent_client_secret: text(512),
  redirect_status: text(64),
};
const paymentReturn = {
  payment_intent: text(256),
  payment_intent_client_secret: text(512),
  redirect_status: text(64),
};

export const workspaceHomeSearch = searchScheme({
  confirm: flag,
  vehicleTypeId: id,
  facilityId: id,
  capacityPoolId: id,
  facilityDirection: choice("pickup", "dropoff"),
  carrier: id,
});

const presentation = { content: choice(...BOOKING_CONTENTS), layout: choice(...BOOKING_LAYOUTS) };

export const bookingPageSearch = searchScheme({
  ...presentation,
  invite: text(1024),
  connect: (value) => value === "1" || value === "true" || undefined,
});

export const bookingCardSearch = searchScheme({ ...presentation, locale: choice(...SUPPORTED_LOCALES) });

export const inboxSearch = searchScheme({ conversationId: id });

export const favoritesSearch = searchScheme({ add: flag });

export const ordersSearch = searchScheme({
  orderId: id,
  status: choice(...ORDER_STATUS_FILTERS),
  origin: choice(...ORDER_ORIGIN_FILTERS),
  q: text(128),
  from: calendarDate,
  to: calendarDate,
  scans: choice("exceptions"),
  planned: choice("yes", "no"),
  page: positiveNumber,
  rows: numberChoice(...ORDER_PAGE_SIZES),
  tour: id,
  view: choice("series"),
  series: id,
  support: choice("report"),
});

export const billingSearch = searchScheme({
  tab: choice("settings", "wallet", "invoices", "statements", "einvoice"),
  section: choice("organization-billing"),
  intent: choice("invoice-recipients", "invoice-format"),
  organizationId: id,
  paymentOrderId: id,
  ...cardReturn,
  ...paymentReturn,
});

const paymentChange = choice("change");

export const planChangeSearch = searchScheme({
  module: id,
  commit: flag,
  payment: paymentChange,
  upgradePlan: text(64),
  billing: choice("monthly", "annual"),
  subscription: choice("success", "cancel"),
  checkout_session_id: text(256),
  ...cardReturn,
});

export const paymentMethodSearch = searchScheme({
  payment: paymentChange,
  intent: choice("invoice-recipients", "invoice-format"),
  ...cardReturn,
});

export const volumePlanSearch = searchScheme({
  volume: text(16),
  term: choice("annual", "monthly"),
  modules: text(),
  stop: flag,
  ...cardReturn,
});

export const paymentReturnSearch = searchScheme(paymentReturn);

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

export const promotionsSearch = searchScheme({
  section: choice("banner", "referrals", "missions"),
  mission: id,
  participation: id,
});

export const siteAndDateSearch = searchScheme({ site: id, date: calendarDate, orderId: id });

const analytics = {
  period: numberChoice(7, 14, 30, 90, 365),
  analyticsStatus: choice("PENDING", "ACCEPTED", "IN_TRANSIT", "COMPLETED", "CANCELLED"),
  analyticsView: choice("orders", "punctuality", "reliability"),
};
export const analyticsSearch = searchScheme(analytics);
export const analyticsDetailSearch = searchScheme({
  ...analytics,
  accountId: text(36),
  tab: text(64),
  mission: id,
  participation: id,
});

export const driverWalletSearch = searchScheme({
  intent: choice("onboarding"),
  tab: choice("overview", "account", "bank", "payouts", "statements"),
});

export const returnSearch = searchScheme({ returnTo: returnPath });

export const fleetOnboardingSearch = searchScheme({
  fleet: organizationId,
  step: text(32),
  resume: flag,
  returnTo: returnPath,
});

export const accountSelectionSearch = searchScheme({
  mode: choice("select"),
  organizationId,
  returnTo: returnPath,
  type: accountType,
});

export const accountCreationSearch = searchScheme({ create: accountType });
export const nextSearch = searchScheme({ next: returnPath });
export const tokenSearch = searchScheme({ token: text(512) });
export const referralSearch = searchScheme({ program: text(128) });
export const tenderSearch = searchScheme({ tender: id });
/** A whole booking travels in the address. */
export const bookingSearch = searchScheme({ booking: text(24_000) });
export const orderLinkSearch = searchScheme({ orderId: id, organizationId });
export const addSearch = searchScheme({ add: flag });

/** How a fleet's public booking page presents itself. */
const bookingPresentation = {
  content: choice("complete", "vehicle", "route-contact"),
  layout: choice("funnel", "inline"),
};
export const localeRootSearch = searchScheme({ ...bookingPresentation, connect: flag, invite: text(1024) });
export const embedSearch = searchScheme({ ...bookingPresentation, locale: text(16) });
