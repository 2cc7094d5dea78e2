import { type BillingMode, isBillingMode } from "#app/billing";
import type { VehicleTypeCard } from "#app/fleet/vehicle-types";
import type { ExternalTmsDraft } from "#app/orders";
import type { DispatchChoice } from "#app/orders/favorites";
import type { SeriesDraft } from "#app/tours/series/rules";
import type { PodPolicy } from "#app/transport-documents/proof-policy";
import type { VehicleSelectionSource } from "#sdk/gen/orders/v1/order_pb";
import type { ExternalAssigneeInput } from "./assignment-request";
import { carryCashStopIndex } from "./cash-stop";
import { ensureCreateOrderIntentId } from "./create-order-intent";
import type { DraftAttachment } from "./draft-attachments";
import { cleanDriverNotes } from "./driver-notes";
import type { ShipmentDetails } from "./goods-lines";
import type { InternalPricingMode, InternalQuote } from "./internal-pricing";
import type { OrderCrmContext } from "./order-crm-context";
import type { ContactSnapshot, OrderStop } from "./order-stop";
import { clonePlaceOrderExtras, type PlaceOrderExtras } from "./place-order-extras";
import type { QuoteSnapshot } from "./quote";

export type PaymentMethod = "cash" | "stripe" | "ledger";
export type BookerContact = ContactSnapshot & { details: string };

/** How much of the goods is loaded and unloaded where, for the stops and lines that the fingerprint names. */
export type GoodsAllocationsDraft = { fingerprint: string; draft: Record<string, Record<string, string>> };

/** A slot that is wanted at a loading site; times in ISO 8601. */
export type FacilityBookingDraft = {
  waypointIndex: number;
  facilityId: string;
  capacityPoolId: string;
  requestedStart: string;
  requestedEnd: string;
  /** The site's; drafts from before know none. */
  timeZone?: string;
};

/** Who gets a link for handing in proof, and how. */
export type PodUploadInviteDraft = { enabled: boolean; deliveryMethods: string[] };

/** What tells a series from others: its intent, its name and where it leads. */
export type SeriesAttempt = {
  createIntentId: string;
  sentAtMs: number;
  digest: string;
  label: string;
  addresses: string[];
};

/** An order as the user is about to send it: what the form holds and what the review decides. */
export type OrderDraft = {
  createIntentId: string;
  /** What was sent last, to tell whether it still stands in the form (`enteredOrderDigest`). */
  sentDigest?: string;
  /** What first went to a partner fleet under an intent, and when. */
  partnerAttempt?: { createIntentId: string; sentAtMs: number; digest: string };
  /** The series that last went out, until somebody knows whether it has arrived. */
  seriesAttempt?: SeriesAttempt | undefined;
  stops: OrderStop[];
  vehicle?: VehicleTypeCard | null;
  vehicleTypeId?: string | null;
  vehicleSelectionSource?: VehicleSelectionSource;
  scheduledAt: string;
  contact: ContactSnapshot;
  bookerContact?: BookerContact;
  extras: PlaceOrderExtras;
  stopDependencies?: { beforeIndex: number; afterIndex: number }[];
  cargoInsuranceValueCents?: number;
  dispatchChoice?: DispatchChoice;
  /** The carrier from whose page the customer came when he chose. */
  dispatchChoiceFor?: string;
  /** On which days the order repeats; left out for a single order. */
  series?: SeriesDraft | undefined;
  quote?: QuoteSnapshot | null;
  paymentMethod?: PaymentMethod;
  billingMode?: BillingMode;
  /** Until then an order is paid as the organization usually pays. */
  isPaymentChosen?: boolean;
  /** With which of the provider's methods, or of the device's wallets, it is paid online. */
  onlineMethod?: string;
  cashStopIndex?: number;
  promoCode?: string;
  expenseCode?: string;
  projectCode?: string;
  expenseMemo?: string;
  driverNotes?: string;
  shipmentDetails?: ShipmentDetails;
  goodsAllocations?: GoodsAllocationsDraft;
  crmContext?: OrderCrmContext;
  externalTmsReference?: ExternalTmsDraft | undefined;
  facilityBookingIntents?: FacilityBookingDraft[];
  proofOfDeliveryPolicyOverride?: PodPolicy;
  /** Whom an e-mail asks for, until somebody is assigned. */
  emailIntakeDriverPreference?: { name?: string; phone?: string; email?: string } | undefined;
  internalPricingVisible?: boolean;
  internalPricingMode?: InternalPricingMode;
  internalQuote?: InternalQuote;
  internalPrice?: number | "";
  internalManualPriceFingerprint?: string;
  internalDriverCollectsCash?: boolean;
  internalFleetAgreedPrice?: number | "";
  internalReference?: string;
  internalAssignmentMode?: "fleet" | "external";
  internalDriverId?: string;
  internalDriverUserId?: string;
  internalDriverName?: string;
  /** Empty if the driver is to have none; left out until his own is known. */
  internalFleetVehicleId?: string | undefined;
  internalFleetVehicleLabel?: string | undefined;
  internalExternalAssignee?: ExternalAssigneeInput;
  internalPodUploadInvite?: PodUploadInviteDraft;
  /** The files behind the ids below, as the form lists them. */
  internalDocumentAttachments?: DraftAttachment[];
  internalDocumentAttachmentUploadIds?: string[];
  internalDocumentAttachmentUploadExpiresAt?: string;
  internalDeliveryNoteAttachmentFileName?: string;
};

/** Decided in the review; a form that is handed over never changes these. */
type ReviewField =
  | "createIntentId"
  | "sentDigest"
  | "partnerAttempt"
  | "seriesAttempt"
  | "dispatchChoice"
  | "dispatchChoiceFor"
  | "paymentMethod"
  | "billingMode"
  | "isPaymentChosen"
  | "onlineMethod"
  | "promoCode"
  | "expenseCode"
  | "projectCode"
  | "expenseMemo";

export type OrderDraftInput = { existingDraft: OrderDraft | null } & Omit<OrderDraft, ReviewField>;

/** The billing of a draft that names none follows from how it is paid. */
export const draftBillingMode = (value: unknown, paymentMethod: PaymentMethod | undefined): BillingMode =>
  isBillingMode(value) ? value : paymentMethod === "ledger" ? "wallet" : "pay_per_order";

/** Makes the draft for the review from what a screen knows and from what was saved before. It stores nothing. */
export function buildOrderDraft(input: OrderDraftInput): OrderDraft {
  const { existingDraft: saved, ...known } = input;
  const { internalPricingVisible: pricingVisible, shipmentDetails } = known;
  /** What the input names, even as nothing, counts; only what it leaves out is taken from the saved draft. */
  const namedOrSaved = <Field extends keyof OrderDraft & keyof typeof known>(field: Field) =>
    field in known ? known[field] : saved?.[field];

  return withoutAbsent({
    ...known,
    createIntentId: ensureCreateOrderIntentId(saved?.createIntentId),
    partnerAttempt: saved?.partnerAttempt,
    seriesAttempt: saved?.seriesAttempt,
    stops: known.stops.map(({ deliveryInfo, ...stop }) => ({
      ...stop,
      ...(deliveryInfo && { deliveryInfo: { ...deliveryInfo } }),
    })),
    vehicle: known.vehicle ? { ...known.vehicle } : null,
    vehicleSelectionSource: known.vehicleSelectionSource ?? saved?.vehicleSelectionSource,
    contact: { ...known.contact },
    bookerContact: {
      ...(known.bookerContact ??
        saved?.bookerContact ?? { name: known.contact.name, phone: known.contact.phone, details: "" }),
    },
    extras: clonePlaceOrderExtras(known.extras),
    stopDependencies: known.stopDependencies?.map((dependency) => ({ ...dependency })),
    cargoInsuranceValueCents: known.cargoInsuranceValueCents || undefined,
    dispatchChoice: saved?.dispatchChoice,
    dispatchChoiceFor: saved?.dispatchChoiceFor,
    series: namedOrSaved("series"),
    quote: known.quote ? { ...known.quote } : null,
    paymentMethod: saved?.paymentMethod ?? "cash",
    billingMode: draftBillingMode(saved?.billingMode, saved?.paymentMethod),
    isPaymentChosen: saved?.isPaymentChosen,
    onlineMethod: saved?.onlineMethod,
    cashStopIndex: known.cashStopIndex ?? carryCashStopIndex(saved, known.stops),
    promoCode: saved?.promoCode ?? "",
    expenseCode: saved?.expenseCode ?? "",
    projectCode: saved?.projectCode ?? "",
    expenseMemo: saved?.expenseMemo ?? "",
    driverNotes: cleanDriverNotes(known.driverNotes ?? saved?.driverNotes ?? ""),
    internalPricingMode: pricingVisible === false ? "none" : known.internalPricingMode,
    internalQuote: pricingVisible === false ? undefined : known.internalQuote,
    internalPrice: pricingVisible === false ? undefined : known.internalPrice,
    internalDriverCollectsCash: pricingVisible === false ? undefined : known.internalDriverCollectsCash,
    emailIntakeDriverPreference: namedOrSaved("emailIntakeDriverPreference"),
    internalPodUploadInvite: known.internalPodUploadInvite ?? saved?.internalPodUploadInvite,
    internalDocumentAttachmentUploadIds:
      known.internalDocumentAttachmentUploadIds ?? saved?.internalDocumentAttachmentUploadIds,
    internalDocumentAttachmentUploadExpiresAt:
      known.internalDocumentAttachmentUploadExpiresAt ?? saved?.internalDocumentAttachmentUploadExpiresAt,
    internalDeliveryNoteAttachmentFileName:
      known.internalDeliveryNoteAttachmentFileName ?? saved?.internalDeliveryNoteAttachmentFileName,
    crmContext: known.crmContext ?? saved?.crmContext,
    shipmentDetails: shipmentDetails ? { ...shipmentDetails } : saved?.shipmentDetails,
    // Its fingerprint tells whether it still belongs to these stops and goods.
    goodsAllocations: known.goodsAllocations ?? saved?.goodsAllocations,
    externalTmsReference: namedOrSaved("externalTmsReference"),
  });
}

function withoutAbsent(draft: OrderDraft): OrderDraft {
  return Object.fromEntries(Object.entries(draft).filter(([, value]) => value !== undefined)) as OrderDraft;
}

/** The home of the workspace in which a page lies. For leaving a form that was opened from elsewhere. @public */
export function workspaceHomePath(path: string, locale: string): "/" | "/business" | "/fleet/dispatch" {
  const page = path.startsWith(`/${locale}/`) ? path.slice(locale.length + 1) : path;
  if (page.startsWith("/fleet")) return "/fleet/dispatch";
  return page.startsWith("/business") ? "/business" : "/";
}
