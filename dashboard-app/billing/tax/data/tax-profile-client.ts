/*
 * Reads and changes a company's tax case through the onboarding and invoicing services. The calls
 * go through `caseOf`, which converts the answer to the app's own type and turns failures into
 * errors that screens can tell apart. Changes carry the profile and case versions that the caller
 * last saw, so each step has to use the case returned by the step before.
 * `submitTaxProfileWithMandate` chains two of them: it saves the draft, then accepts the agreement
 * on the result.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { paymentsTransport, refusedFor } from "#app/runtime";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { InvoicingMode, type TaxProfileCase as WireCase } from "#sdk/gen/payments/v1/payments_common_pb";
import { type OfferedTaxMandate, type TaxProfileCase, toTaxProfileCase, toVatRegime } from "../rules/tax-profile";
import {
  type TaxProfileForm,
  type TaxProfileIssue,
  taxProfileValues,
  validateTaxProfileForm,
} from "../rules/tax-profile-form";

const onboarding = createClient(OnboardingService, paymentsTransport);
const invoicing = createClient(InvoicingService, paymentsTransport);

/** Somebody else has changed the details meanwhile. */
export class TaxProfileConflictError extends Error {
  override readonly name = "TaxProfileConflictError";
}

/** The form cannot be sent as it is. */
export class TaxProfileFormIssueError extends Error {
  override readonly name = "TaxProfileFormIssueError";
  /**
   * Keeps the code as `issue`, so a screen can translate it without parsing the message.
   */
  constructor(readonly issue: TaxProfileIssue) {
    super(`tax profile form issue: ${issue}`);
  }
}

/**
 * Marks an error by its `name` alone, for cases that have no class of their own; the original
 * stays in `cause`.
 */
function named(name: string, message: string, cause: unknown): Error {
  const error = new Error(message, { cause });
  error.name = name;
  return error;
}

/** Why the platform refused, as screens tell it apart. */
export function toTaxProfileError(failure: unknown): Error {
  // Errors that did not come from the RPC layer pass unchanged, and a thrown value that is no
  // Error is wrapped, so the result can always be handled as an Error.
  if (!(failure instanceof ConnectError)) {
    return failure instanceof Error ? failure : new Error("tax profile request failed", { cause: failure });
  }
  // `Aborted` is read as a version conflict, and a timeout counts as the service being
  // unavailable. Other codes are searched for the reason about company details; if it is not
  // there, the original error is returned.
  switch (failure.code) {
    case Code.Aborted:
      return new TaxProfileConflictError("", { cause: failure });
    case Code.PermissionDenied:
      return named("TaxProfilePermissionError", "tax profile management requires owner/admin", failure);
    case Code.Unavailable:
    case Code.DeadlineExceeded:
      return named("TaxProfileUnavailableError", "tax profile service unavailable", failure);
    default:
      return refusedFor(failure, "SUPPLIER_DETAILS_INCOMPLETE")
        ? named("TaxProfileCompanyDetailsError", "company details are incomplete", failure)
        : failure;
  }
}

/**
 * Takes a request already started. The conversion is inside the `try` as well, so an answer that
 * cannot be converted fails by the same route as a refused call.
 */
async function caseOf(request: Promise<{ taxProfileCase?: WireCase | undefined }>): Promise<TaxProfileCase> {
  try {
    return toTaxProfileCase((await request).taxProfileCase);
  } catch (error) {
    throw toTaxProfileError(error);
  }
}

export type TaxProfileVersions = { expectedProfileVersion: bigint; expectedCaseVersion: bigint };

/**
 * A case that does not exist yet counts as version 0 in both fields, so a first save sends `0n`
 * and `0n`.
 */
export const versionsOf = (taxCase: TaxProfileCase | null | undefined): TaxProfileVersions => ({
  expectedProfileVersion: BigInt(taxCase?.profile?.version ?? 0),
  expectedCaseVersion: BigInt(taxCase?.caseVersion ?? 0),
});

export const fetchTaxProfileCase = (organizationId: string, signal?: AbortSignal): Promise<TaxProfileCase> =>
  caseOf(onboarding.getTaxProfileCase({ organizationId }, signal && { signal }));

export function saveTaxProfileDraft(form: TaxProfileForm, versions: TaxProfileVersions): Promise<TaxProfileCase> {
  // The treatment is taken out because the service expects its own enum value; the other values
  // are sent as `taxProfileValues` gives them.
  const { taxTreatment, ...values } = taxProfileValues(form);
  const profile = { ...values, taxTreatment: toVatRegime(taxTreatment) };
  return caseOf(onboarding.saveOrganizationTaxProfileDraft({ profile, ...versions }));
}

export const submitTaxProfileCase = (versions: TaxProfileVersions): Promise<TaxProfileCase> =>
  caseOf(onboarding.submitTaxProfile(versions));

export const saveSmallBusinessDetails = (businessStartedOn: string, versions: TaxProfileVersions) =>
  caseOf(onboarding.saveSmallBusinessDetails({ businessStartedOn, ...versions }));

export const switchToStandardVat = (versions: TaxProfileVersions): Promise<TaxProfileCase> =>
  caseOf(onboarding.switchToStandardVat(versions));

type MandateAcceptance = { mandate: OfferedTaxMandate; locale: string; requestId: string };

/** Lets the platform write invoices in the company's name. */
export const acceptTaxInvoiceMandate = (
  { mandate, locale, requestId }: MandateAcceptance,
  versions: TaxProfileVersions,
): Promise<TaxProfileCase> =>
  caseOf(
    invoicing.acceptOrganizationTaxMandate({
      kind: InvoicingMode.THIRD_PARTY_INVOICE,
      agreementVersion: mandate.version,
      termsSha256: mandate.termsSha256,
      locale,
      requestId,
      ...versions,
    }),
  );

/**
 * Shared by the query and by the code that invalidates it after a letter changes, so both must
 * build the key here.
 */
export const taxProfileCaseQueryKey = (organizationId: string) => ["tax-profile-case", organizationId] as const;

export const taxProfileCaseQueryOptions = (organizationId: string) =>
  queryOptions({
    queryKey: taxProfileCaseQueryKey(organizationId),
    // Passing the signal on lets a cancelled query abort its request.
    queryFn: ({ signal }) => fetchTaxProfileCase(organizationId, signal),
    meta: { silent: true },
  });

export type TaxProfileSaving = {
  form: TaxProfileForm;
  current: TaxProfileCase | null;
  mandate: OfferedTaxMandate | null;
  /** The user has ticked the agreement. */
  mandateAccepted: boolean;
  /**
   * Counts as true when left out. With false the agreement is neither checked nor accepted, and
   * only the draft is saved.
   */
  requireMandate?: boolean;
  locale: string;
  requestId: string;
  getVersions?: typeof versionsOf;
  hasCurrentMandateAcceptance: (taxCase: TaxProfileCase | null, mandate: OfferedTaxMandate | null) => boolean;
  saveDraft?: typeof saveTaxProfileDraft;
  acceptMandate?: typeof acceptTaxInvoiceMandate;
  /** Told after each step, so that a later failure leaves what is saved in view. */
  onCaseChange?: (taxCase: TaxProfileCase) => void;
};

/** Saves the details, then accepts the agreement on what was saved. */
export async function submitTaxProfileWithMandate({
  form,
  current,
  mandate,
  mandateAccepted,
  requireMandate = true,
  locale,
  requestId,
  getVersions = versionsOf,
  hasCurrentMandateAcceptance,
  saveDraft = saveTaxProfileDraft,
  acceptMandate = acceptTaxInvoiceMandate,
  onCaseChange,
}: TaxProfileSaving): Promise<TaxProfileCase> {
  // Asked twice: here for the case before saving, and below for the saved one.
  const isHeld = hasCurrentMandateAcceptance(current, mandate);
  // Missing means offered, not yet held and not ticked. A null mandate is not missing in this
  // sense; it gets its own issue below.
  const isMandateMissing = requireMandate && mandate !== null && !isHeld && !mandateAccepted;
  // Only the first issue is thrown, and form issues come before the agreement. An empty form with
  // an unticked agreement thus reports the form first.
  const issue = validateTaxProfileForm(form)[0] ?? (isMandateMissing ? "mandate_required" : undefined);
  if (issue) throw new TaxProfileFormIssueError(issue);
  if (requireMandate && !mandate) throw new TaxProfileFormIssueError("mandate_unavailable");

  // All checks are done by now, so a form with an issue never reaches the service.
  const saved = await saveDraft(form, getVersions(current));
  onCaseChange?.(saved);
  if (!requireMandate || !mandate || hasCurrentMandateAcceptance(saved, mandate)) return saved;
  // Uses the versions of `saved`, not of `current`, since the save may have raised them and the
  // old ones could then be refused as a conflict.
  const accepted = await acceptMandate({ mandate, locale, requestId }, getVersions(saved));
  onCaseChange?.(accepted);
  return accepted;
}
