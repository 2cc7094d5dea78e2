/*
 * Translates the platform's readiness message into the plain record that screens use. Tables turn
 * the numeric enums into texts, and the same tables yield the TypeScript unions, so both change
 * together. Numbers that a table lacks are dropped where they name an item, and replaced by a
 * cautious default where they describe one. Timestamps become ISO texts or null. The setup items
 * can then be put in the order in which a fleet fills them in.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  OnboardingCaseStatus as Case,
  OnboardingRequirementKind as Kind,
  OnboardingActionOwner as Owner,
  OnboardingStage as Stage,
  OnboardingRequirementState as State,
  FleetDriverReviewStatus as Turn,
  type FleetMarketplaceReadiness as WireReadiness,
} from "#sdk/gen/payments/v1/onboarding_pb";

/**
 * A kind missing here makes its item vanish from items, blockingCodes and approvalBlockers alike,
 * so a new kind needs an entry before screens can show it.
 */
const ITEM_CODES = {
  [Kind.BUSINESS_DETAILS]: "BUSINESS_DETAILS",
  [Kind.BUSINESS_REGISTRATION_DOCUMENT]: "BUSINESS_REGISTRATION_DOCUMENT",
  [Kind.VAT_VALIDATION]: "VAT_VALIDATION",
  [Kind.STRIPE_PAYOUT_ACCOUNT]: "STRIPE_PAYOUT_ACCOUNT",
  [Kind.MANUAL_REVIEW]: "MANUAL_REVIEW",
  [Kind.MARKETPLACE_RESTRICTION]: "MARKETPLACE_RESTRICTION",
  [Kind.TAX_PROFILE]: "TAX_PROFILE",
  [Kind.INVOICE_MANDATE]: "INVOICE_MANDATE",
  [Kind.BANK_PAYOUT_ACCOUNT]: "BANK_PAYOUT_ACCOUNT",
  [Kind.BUSINESS_VERIFICATION]: "BUSINESS_VERIFICATION",
  [Kind.PEOPLE_VERIFICATION]: "PEOPLE_VERIFICATION",
  [Kind.CARRIER_DOCUMENTS]: "CARRIER_DOCUMENTS",
} as const;

/**
 * Statuses missing here read as pending, which never makes an item look finished by mistake.
 */
const ITEM_STATUSES = {
  [State.MISSING]: "missing",
  [State.PENDING]: "pending",
  [State.ACTION_REQUIRED]: "action_required",
  [State.COMPLETE]: "complete",
  [State.NOT_APPLICABLE]: "not_applicable",
  [State.UNAVAILABLE]: "unavailable",
  [State.READY]: "ready",
  [State.SCANNING]: "scanning",
} as const;

const OWNERS = {
  [Owner.NONE]: "none",
  [Owner.FLEET]: "fleet",
  [Owner.TROVELA]: "trovela",
  [Owner.SYSTEM]: "system",
} as const;

const TURNS = {
  [Turn.NOT_SUBMITTED]: "not_submitted",
  [Turn.TO_REVIEW]: "to_review",
  [Turn.WAITING_FOR_FLEET]: "waiting_for_fleet",
  [Turn.CHECKING]: "checking",
  [Turn.APPROVED]: "approved",
  [Turn.RESTRICTED]: "restricted",
  [Turn.REJECTED]: "rejected",
} as const;

const SUBMISSION_STATES = {
  [Case.COLLECTING]: "collecting",
  [Case.READY_TO_SUBMIT]: "ready_to_submit",
  [Case.IN_REVIEW]: "in_review",
  [Case.CHANGES_REQUESTED]: "changes_requested",
  [Case.APPROVED]: "approved",
  [Case.RESTRICTED]: "restricted",
  [Case.PROCESSING]: "processing",
} as const;

/**
 * The union of a table's values. It yields literal texts only because the tables are declared as
 * const; without that it would widen to string.
 */
type ValueOf<Table> = Table[keyof Table];
export type ReadinessItemCode = ValueOf<typeof ITEM_CODES>;
export type ReadinessItemStatus = ValueOf<typeof ITEM_STATUSES>;
export type ReadinessItemKind = "setup" | "check";
export type ReadinessItemOwner = ValueOf<typeof OWNERS>;
export type ReadinessTurn = ValueOf<typeof TURNS>;
/**
 * Arrives as free text; whatever is neither shadow nor enforced is held as off.
 */
export type ReadinessMode = "off" | "shadow" | "enforced";
export type VerificationSubmissionState = ValueOf<typeof SUBMISSION_STATES>;

/** One thing that the platform wants to know of a fleet, and how far it is. */
export type ReadinessItem = {
  code: ReadinessItemCode;
  status: ReadinessItemStatus;
  /** What the fleet fills in, or what the platform checks. */
  kind: ReadinessItemKind;
  required: boolean;
  owner: ReadinessItemOwner;
  decidable: boolean;
};

export type VerificationSubmission = {
  state: VerificationSubmissionState;
  /**
   * Kinds unknown to ITEM_CODES are left out, so an empty list does not prove that nothing blocks.
   * Ask canSubmit for that.
   */
  blockingCodes: ReadinessItemCode[];
  canSubmit: boolean;
  viewerCanAcceptTerms: boolean;
  reviewReason: string;
  submittedAt: string | null;
};

/** Whether a fleet may take orders of the marketplace, and what it lacks. Times are ISO texts. */
export type FleetMarketplaceReadiness = {
  usesPlatformAccount: boolean;
  eligible: boolean;
  /** The fleet may take orders now, if only for a time of grace. */
  allowed: boolean;
  mode: ReadinessMode;
  caseStatus: string;
  items: ReadinessItem[];
  /**
   * Passed on as the platform sends them, with no table to filter them, unlike the item codes.
   */
  reasonCodes: string[];
  evaluatedAt: string | null;
  submission: VerificationSubmission;
  changeReviewDeadline: string | null;
  requirementsDueAt: string | null;
  turn: ReadinessTurn;
  turnSince: string | null;
  approvalBlockers: ReadinessItemCode[];
  /**
   * Without the spaces around it: " 2026-01 " is held as "2026-01".
   */
  platformTermsVersion: string;
};

/** What a fleet fills in, in the order in which it does. */
export const SETUP_ITEM_ORDER: readonly ReadinessItemCode[] = [
  "BUSINESS_DETAILS",
  "BUSINESS_VERIFICATION",
  "PEOPLE_VERIFICATION",
  "BUSINESS_REGISTRATION_DOCUMENT",
  "CARRIER_DOCUMENTS",
  "TAX_PROFILE",
  "BANK_PAYOUT_ACCOUNT",
];

/**
 * Widens the key to any number and admits undefined in the result, so the compiler makes callers
 * deal with values that the table lacks.
 */
const lookUp = <Value>(table: Readonly<Record<number, Value>>, key: number): Value | undefined => table[key];

export function isoTimeOf(timestamp: Timestamp | undefined): string | null {
  if (!timestamp) return null;
  // A timestamp beyond the range of Date gives an invalid date, and toISOString throws on that.
  // One bad time then reads as null instead of failing the whole record.
  try {
    return timestampDate(timestamp).toISOString();
  } catch {
    return null;
  }
}

/**
 * Unknown kinds become an empty array, which flatMap flattens away to nothing.
 */
const itemCodes = (kinds: readonly Kind[]) => kinds.flatMap((kind) => lookUp(ITEM_CODES, kind) ?? []);

/**
 * The stage that the platform names wins. Only when it names neither is the place in
 * SETUP_ITEM_ORDER asked: TAX_PROFILE without a stage is setup, VAT_VALIDATION is a check.
 */
function stageOf(stage: Stage, code: ReadinessItemCode): ReadinessItemKind {
  if (stage === Stage.SETUP) return "setup";
  if (stage === Stage.CHECK) return "check";
  return SETUP_ITEM_ORDER.includes(code) ? "setup" : "check";
}

/** The platform's answer as screens hold it. What a newer platform adds is left out. */
export function toFleetMarketplaceReadiness(wire: WireReadiness): FleetMarketplaceReadiness {
  // May be undefined. The record then gets a submission in state collecting that cannot be
  // submitted, so screens need no check of their own.
  const { submission } = wire;
  return {
    usesPlatformAccount: wire.usesPlatformAccount,
    eligible: wire.eligible,
    allowed: wire.allowed,
    mode: wire.mode === "shadow" || wire.mode === "enforced" ? wire.mode : "off",
    caseStatus: wire.caseStatus,
    items: wire.items.flatMap(({ code: kind, status, kind: stage, required, owner, decidable }) => {
      const code = lookUp(ITEM_CODES, kind);
      // Items of unknown kind go entirely, since a screen would have no name for them.
      if (!code) return [];
      return {
        code,
        status: lookUp(ITEM_STATUSES, status) ?? "pending",
        kind: stageOf(stage, code),
        required,
        owner: lookUp(OWNERS, owner) ?? "none",
        decidable,
      };
    }),
    reasonCodes: [...wire.reasonCodes],
    evaluatedAt: isoTimeOf(wire.evaluatedAt),
    submission: {
      state: lookUp(SUBMISSION_STATES, submission?.state ?? 0) ?? "collecting",
      blockingCodes: itemCodes(submission?.blockingCodes ?? []),
      canSubmit: submission?.canSubmit ?? false,
      viewerCanAcceptTerms: submission?.viewerCanAcceptTerms ?? false,
      reviewReason: submission?.reviewReason ?? "",
      submittedAt: isoTimeOf(submission?.submittedAt),
    },
    changeReviewDeadline: isoTimeOf(wire.changeReviewDeadline),
    requirementsDueAt: isoTimeOf(wire.requirementsDueAt),
    turn: lookUp(TURNS, wire.turn) ?? "checking",
    turnSince: isoTimeOf(wire.turnSince),
    approvalBlockers: itemCodes(wire.approvalBlockers),
    platformTermsVersion: wire.platformTermsVersion.trim(),
  };
}

/** What a fleet has to fill in, in order. */
export function orderedSetupItems(items: readonly ReadinessItem[]): ReadinessItem[] {
  const place = ({ code }: ReadinessItem) => SETUP_ITEM_ORDER.indexOf(code);
  // Items that do not apply are left out, and so is one that the platform calls setup but
  // SETUP_ITEM_ORDER does not list: its place would be -1 and put it first. The filter makes a new
  // array, so sorting leaves the caller's items in their order.
  return items
    .filter((item) => item.kind === "setup" && item.status !== "not_applicable" && place(item) >= 0)
    .sort((a, b) => place(a) - place(b));
}
