import { choice, flag, recordId, searchScheme, text } from "#app/runtime/search";
import { cardReturn } from "#app/session";
import { findTmsModuleForEntitlement, type TmsContractTerm, type TmsPriceList } from "./tms-price-list";

export const TMS_BILLING_PLANS_PATH = "/fleet/billing/plans";
export const TMS_BILLING_USAGE_PATH = "/fleet/billing/usage";
export const TMS_BILLING_INVOICES_PATH = "/fleet/billing/invoices";
/** For menus that lead to all pages of the contract. @public */
export const TMS_BILLING_PATHS = [TMS_BILLING_PLANS_PATH, TMS_BILLING_USAGE_PATH, TMS_BILLING_INVOICES_PATH] as const;
export const TMS_PLAN_CHECKOUT_PATH = "/fleet/billing/plans/checkout";

/** How plans and modules are named. */
export const TMS_PLAN_CODE_PATTERN = /^[a-z][a-z0-9_]{0,63}$/;

/** What a link to the invoices may ask to edit at once. */
export const TMS_INVOICE_SETTINGS_INTENTS = ["invoice-recipients", "invoice-format"] as const;
export type TmsInvoiceSettingsIntent = (typeof TMS_INVOICE_SETTINGS_INTENTS)[number];

const withQuery = (path: string, query: URLSearchParams) => (query.size > 0 ? `${path}?${query}` : path);

/** The page of the plans, with one module brought forward or the payment open. */
export function tmsPlansPath({ module, payment }: { module?: string | undefined; payment?: boolean } = {}): string {
  const query = new URLSearchParams();
  if (module) query.set("module", module);
  if (payment) query.set("payment", "change");
  return withQuery(TMS_BILLING_PLANS_PATH, query);
}

/** Where a fleet with a contract adds what its plan lacks. */
export const tmsPlansPathForEntitlement = (priceList: TmsPriceList | null | undefined, entitlement: string): string =>
  tmsPlansPath({ module: priceList ? findTmsModuleForEntitlement(priceList, entitlement)?.id : undefined });

type Search = Readonly<Record<string, unknown>>;
const isPlanCode = (value: unknown): value is string => typeof value === "string" && TMS_PLAN_CODE_PATTERN.test(value);

/** The plans that a fleet can change to. */
export const planChangeSearch = searchScheme({
  module: recordId,
  commit: flag,
  payment: choice("change"),
  upgradePlan: text(64),
  billing: choice("monthly", "annual"),
  subscription: choice("success", "cancel"),
  checkout_session_id: text(256),
  ...cardReturn,
});

export function parseTmsPlansSearch({ module, commit, payment }: Search) {
  return {
    ...(isPlanCode(module) && { module }),
    ...((commit === 1 || commit === "1") && { commit: true as const }),
    ...(payment === "change" && { payment: true as const }),
  };
}

export type TmsCheckoutSearch = { volume?: number; term?: TmsContractTerm; modules?: string[]; stop?: boolean };

/** The checkout with a selection made before. */
export function tmsCheckoutPath({ volume, term, modules, stop }: TmsCheckoutSearch = {}): string {
  const query = new URLSearchParams();
  if (volume !== undefined) query.set("volume", String(volume));
  if (term) query.set("term", term);
  if (modules) query.set("modules", modules.join(","));
  if (stop) query.set("stop", "1");
  return withQuery(TMS_PLAN_CHECKOUT_PATH, query);
}

/** The contract of a fleet by volume. */
export const volumePlanSearch = searchScheme({
  volume: text(16),
  term: choice("annual", "monthly"),
  // An empty list asks for no modules; without a list, the fleet's own ones are proposed.
  modules: (list) => list,
  stop: flag,
  ...cardReturn,
});

export function parseTmsCheckoutSearch({ volume, term, modules, stop }: Search): TmsCheckoutSearch {
  const units = typeof volume === "string" || typeof volume === "number" ? Number(volume) : Number.NaN;
  return {
    ...(Number.isSafeInteger(units) && units > 0 && { volume: units }),
    ...((term === "annual" || term === "monthly") && { term }),
    ...(typeof modules === "string" && { modules: modules.split(",").filter(isPlanCode) }),
    ...((stop === "1" || stop === 1 || stop === true) && { stop: true }),
  };
}

type InvoicesSearch = { payment?: boolean; intent?: TmsInvoiceSettingsIntent | undefined };

export function tmsBillingInvoicesPath({ payment, intent }: InvoicesSearch = {}): string {
  const query = new URLSearchParams();
  if (payment) query.set("payment", "change");
  if (intent) query.set("intent", intent);
  return withQuery(TMS_BILLING_INVOICES_PATH, query);
}

/** How a fleet pays for its plan. */
export const paymentMethodSearch = searchScheme({
  payment: choice("change"),
  intent: choice(...TMS_INVOICE_SETTINGS_INTENTS),
  ...cardReturn,
});

export function parseTmsInvoicesSearch({ payment, intent }: Search): InvoicesSearch {
  const known = TMS_INVOICE_SETTINGS_INTENTS.find((one) => one === intent);
  return { ...(payment === "change" && { payment: true }), ...(known && { intent: known }) };
}

export const tmsInvoicePayPath = (invoiceId: string): string =>
  `${TMS_BILLING_INVOICES_PATH}/${encodeURIComponent(invoiceId)}/pay`;

/** Whether a fleet plans its own transports here and takes nothing from the marketplace. */
export const isTmsOnly = (usageMode: string | null | undefined): boolean => usageMode === "trovela_os";
