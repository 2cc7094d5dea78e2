/*
 * Translates the tax case from its wire message into the plain types used by forms and notices,
 * and a treatment back into its wire enum. The tables below drive both sides: they map the values
 * at run time, and the string types are derived from them. Enum values without a row become
 * "unknown", or "within_limits" for the turnover. Versions and amounts become ordinary numbers,
 * exact up to 2^53 - 1.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import {
  InvoicingMode,
  SmallBusinessLimitStatus as Limit,
  BillingProfileStatus as Status,
  VatRegime,
  type TaxProfileCase as WireCase,
} from "#sdk/gen/payments/v1/payments_common_pb";

/**
 * `EDITABLE` in the tax profile hook repeats two of these names as plain strings, so the compiler
 * does not notice there when one is renamed here.
 */
const STATUSES = {
  [Status.DRAFT]: "draft",
  [Status.PENDING_VERIFICATION]: "pending_verification",
  [Status.CHANGES_REQUESTED]: "changes_requested",
  [Status.VERIFIED]: "verified",
  [Status.REJECTED]: "rejected",
  [Status.SUSPENDED]: "suspended",
} as const;

const MANDATE_KINDS = {
  [InvoicingMode.THIRD_PARTY_INVOICE]: "third_party_invoice",
  [InvoicingMode.SELF_BILLING]: "self_billing",
} as const;

/**
 * Read in both directions, so each name may stand here only once: `toVatRegime` takes the first
 * match.
 */
const TREATMENTS = {
  [VatRegime.STANDARD]: "standard",
  [VatRegime.SMALL_BUSINESS]: "small_business",
  [VatRegime.EXEMPT]: "exempt",
  [VatRegime.NOT_APPLICABLE]: "not_applicable",
} as const;

/**
 * Being within the limits has no row. `toTaxProfileCase` falls back to it, and a value that is not
 * listed therefore brings no warning by itself.
 */
const TURNOVER_STATUSES = {
  [Limit.DETAILS_REQUIRED]: "details_required",
  [Limit.APPROACHING_LIMIT]: "approaching_limit",
  [Limit.ENDS_NEXT_YEAR]: "ends_next_year",
  [Limit.EXCEEDED]: "exceeded",
} as const;

/**
 * The tables are `as const`, so this gives the union of their literal names; a new row widens the
 * type by itself.
 */
type ValueOf<Table> = Table[keyof Table];
export type TaxProfileStatus = ValueOf<typeof STATUSES> | "unknown";
export type TaxMandateKind = ValueOf<typeof MANDATE_KINDS> | "unknown";
export type TaxTreatment = ValueOf<typeof TREATMENTS> | "unknown";
export type SmallBusinessTurnoverStatus = ValueOf<typeof TURNOVER_STATUSES> | "within_limits";

export type TaxProfile = {
  taxNumber: string;
  vatId: string;
  taxTreatment: TaxTreatment;
  taxExemptionReason: string;
  /**
   * Counts the saved details, apart from `caseVersion`. A tax letter is uploaded for exactly this
   * version.
   */
  version: number;
  /** The platform may write invoices in the company's name. */
  invoiceAuthorizationAccepted: boolean;
};

export type TaxMandateAcceptance = { kind: TaxMandateKind; agreementVersion: string; termsSha256: string };
/** The agreement by which a company lets the platform write its invoices. */
export type OfferedTaxMandate = { kind: TaxMandateKind; version: string; termsSha256: string };

/** A small business against the yearly limits of its tax exemption. Amounts are net. */
export type SmallBusinessTurnover = {
  status: SmallBusinessTurnoverStatus;
  year: number;
  /**
   * In cents: 2_500_000 stands for 25,000.00.
   */
  previousYearNetCents: number;
  currentYearNetCents: number;
  previousYearLimitCents: number;
  currentYearLimitCents: number;
  /** A calendar day; empty when unknown. */
  businessStartedOn: string;
  unresolvedDocumentCount: number;
  /**
   * Takes precedence over `status` when the notice is chosen, even over "within_limits".
   */
  documentReviewRequired: boolean;
  /**
   * An ISO time in UTC; the key is left out when the wire message has no value.
   */
  standardVatObservedFrom?: string;
};

/** A company's tax details with the platform's review of them. */
export type TaxProfileCase = {
  status: TaxProfileStatus;
  caseVersion: number;
  reviewReason: string;
  /** Null until the company has saved its details once. */
  profile: TaxProfile | null;
  mandateAcceptances: TaxMandateAcceptance[];
  smallBusinessTurnover: SmallBusinessTurnover | null;
};

/**
 * The return type admits undefined, which a plain index into the table would hide. Callers thus
 * have to name their fallback for numbers that the table does not know.
 */
const lookUp = <Value>(table: Readonly<Record<number, Value>>, key: number): Value | undefined => table[key];

/** Whole seconds are enough here. */
const isoOf = ({ seconds }: Timestamp) => new Date(Number(seconds) * 1000).toISOString();

/**
 * No message at all is an error, whereas a message without a profile is a normal case whose
 * `profile` is null.
 */
export function toTaxProfileCase(wire: WireCase | undefined): TaxProfileCase {
  if (!wire) throw new Error("Failed to load tax profile");
  const { profile, smallBusinessTurnover: turnover } = wire;
  return {
    status: lookUp(STATUSES, wire.status) ?? "unknown",
    caseVersion: Number(wire.caseVersion),
    reviewReason: wire.reviewReason,
    profile: profile
      ? {
          taxNumber: profile.taxNumber,
          vatId: profile.vatId,
          taxTreatment: lookUp(TREATMENTS, profile.taxTreatment) ?? "unknown",
          taxExemptionReason: profile.taxExemptionReason,
          version: Number(profile.version),
          invoiceAuthorizationAccepted: profile.thirdPartyInvoiceMandateAcceptedAt !== undefined,
        }
      : null,
    mandateAcceptances: wire.mandateAcceptances.map(({ kind, agreementVersion, termsSha256 }) => ({
      kind: lookUp(MANDATE_KINDS, kind) ?? "unknown",
      agreementVersion,
      termsSha256,
    })),
    smallBusinessTurnover: turnover
      ? {
          status: lookUp(TURNOVER_STATUSES, turnover.status) ?? "within_limits",
          year: turnover.year,
          previousYearNetCents: Number(turnover.previousYearNetCents),
          currentYearNetCents: Number(turnover.currentYearNetCents),
          previousYearLimitCents: Number(turnover.previousYearLimitCents),
          currentYearLimitCents: Number(turnover.currentYearLimitCents),
          businessStartedOn: turnover.businessStartedOn,
          unresolvedDocumentCount: turnover.unresolvedDocumentCount,
          documentReviewRequired: turnover.documentReviewRequired,
          ...(turnover.standardVatObservedFrom && {
            standardVatObservedFrom: isoOf(turnover.standardVatObservedFrom),
          }),
        }
      : null,
  };
}

/**
 * "unknown" has no row and becomes `UNSPECIFIED`, so a treatment that could not be read is not
 * turned into a definite one.
 */
export function toVatRegime(treatment: TaxTreatment): VatRegime {
  // Object keys come back as strings, hence the `Number` below.
  const [regime] = Object.entries(TREATMENTS).find(([, name]) => name === treatment) ?? [];
  return regime ? Number(regime) : VatRegime.UNSPECIFIED;
}
