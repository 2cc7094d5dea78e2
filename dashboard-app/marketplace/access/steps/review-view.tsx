/*
 * Shows the whole application as rows with badges and entered facts, says what still blocks it,
 * and submits it. Readiness, pages and rights together decide which texts and which button appear:
 * a way to the next open page, the submit button, or none. A successful submission is written to
 * the shared query cache, refreshed, and followed by the status view. The rows take their details
 * from the legal form, the verification case and the application facts, and lead back to single
 * pages.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { platformTermsLinkRenderer } from "#app/billing/payout-account";
import { classifyPlatformTermsError } from "#app/billing/payout-destinations";
import { documentPageDefinition, documentPageId, documentPageState, useFleetLegalForm } from "#app/fleet-admin/company";
import { useChange } from "#app/runtime/changes";
import { NotRead } from "#app/runtime/reading";
import { DocumentReadingNotice } from "#app/verification/identity";
import {
  type FleetMarketplaceReadiness,
  type FleetVerificationCase,
  fetchFleetMarketplaceReadiness,
  fleetMarketplaceReadinessQueryKey,
  ReadinessAlert,
  submitFleetPlatformAccessApplication,
  useActiveFleetOrganizationId,
  useInvalidateFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button } from "#ui/foundation";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import { useApplicationFacts } from "../data/use-application-facts";
import type { PlatformAccessRights } from "../data/use-platform-access-rights";
import type { PlatformAccessPage, PlatformAccessView } from "../rules/access-pages";

type ReviewViewProps = {
  readiness: FleetMarketplaceReadiness;
  verificationCase: FleetVerificationCase | undefined;
  pages: readonly PlatformAccessPage[];
  rights: PlatformAccessRights;
  onBack: (() => void) | undefined;
  onOpen: (view: PlatformAccessView) => void;
};

type RowState = "attention" | "optional" | "missing" | "inReview" | "verified" | "saved";

/**
 * The record type demands a badge tone for each row state, so a new state does not compile until
 * it has one.
 */
const TONES: Record<RowState, BadgeProps["variant"]> = {
  attention: "warning",
  optional: "outline",
  missing: "warning",
  inReview: "info",
  verified: "success",
  saved: "secondary",
};

/**
 * Reduces a page's status to one of six badges. Only a missing page looks at required: with
 * required false it reads optional, with required true it reads missing. A status without a case
 * of its own ends up as verified, so one that means anything else needs its own case here.
 */
function rowStateOf({ status, required }: PlatformAccessPage): RowState {
  switch (status) {
    case "action_required":
    case "unavailable":
      return "attention";
    case "missing":
      return required ? "missing" : "optional";
    case "pending":
    case "scanning":
      return "inReview";
    case "ready":
      return "saved";
    default:
      return "verified";
  }
}

/** Whether the application is with the platform, or decided. */
const isHandedIn = ({ submission: { state, canSubmit } }: FleetMarketplaceReadiness): boolean =>
  !canSubmit && !["collecting", "ready_to_submit", "changes_requested"].includes(state);

/** Everything that a fleet has said, and the button that submits it. */
export function ReviewView({ readiness, verificationCase, pages, rights, onBack, onOpen }: ReviewViewProps) {
  const t = useTranslations("fleetPlatformAccess.review");
  const tAccess = useTranslations("fleetPlatformAccess");
  const tPlatform = useTranslations("platformAccess");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const titleOf = usePlatformAccessPageTitle();
  const organizationId = useActiveFleetOrganizationId();
  const queryClient = useQueryClient();
  const refresh = useInvalidateFleetMarketplaceReadiness();
  const { submission, platformTermsVersion } = readiness;
  // Submits with the terms version from the readiness on screen, the same version that the link in
  // the confirmation text is rendered with.
  const submit = useChange({
    send: () => submitFleetPlatformAccessApplication(true, platformTermsVersion),
    // When no answer arrives, the submission may still have gone through. The readiness is read
    // again and counts as the result only if it shows the application as handed in; otherwise
    // undefined says that there is no such result.
    ifUnanswered: async () => {
      const now = await fetchFleetMarketplaceReadiness(organizationId);
      return isHandedIn(now) ? now : undefined;
    },
    // The returned readiness enters the cache before the refresh, so readers of that query need
    // not wait for the refetch to see the submission. The status view opens only after the refresh
    // has resolved.
    onSuccess: async (next) => {
      queryClient.setQueryData(fleetMarketplaceReadinessQueryKey(organizationId), next);
      await refresh();
      onOpen("status");
    },
    // What stands in the way, or which terms apply, is known after a look.
    onError: refresh,
  });

  // Optional pages do not count as open. With tax and payout required and unfinished, in that
  // order, two steps are open and the button names tax.
  const open = pages.filter(({ required, done }) => required && !done);
  // A state of in_review with canSubmit false counts as handed in, while ready_to_submit does not,
  // even when canSubmit is false.
  const isOver = isHandedIn(readiness);
  // Three conditions must hold together: the readiness permits submitting, no required page is
  // open, and the viewer may manage the application. The first can fail while all pages are done,
  // and then the blocking codes are named below the rows.
  const canSubmit = submission.canSubmit && open.length === 0 && rights.canManage;
  const [next] = open;

  // Changed terms are checked before the general error code, so they get their own message. A
  // failed precondition reads as an incomplete application, and other errors as a failed
  // submission.
  function failure(): string | null {
    if (!submit.error) return null;
    if (classifyPlatformTermsError(submit.error) === "changed") return t("termsChanged");
    const { code } = ConnectError.from(submit.error);
    return code === Code.FailedPrecondition ? tPlatform("incomplete") : tPlatform("submitFailed");
  }
  const problem = failure();

  // The order of these checks matters. A handed-in application has no button, an open page comes
  // before submitting, and a viewer who cannot accept the terms gets no submit button but a line
  // of text instead.
  function primary() {
    if (isOver) return undefined;
    if (next && !canSubmit) return { label: t("nextStep", { step: titleOf(next.id) }), onClick: () => onOpen(next.id) };
    if (!submission.viewerCanAcceptTerms) return undefined;
    const label = submission.state === "changes_requested" ? t("resubmit") : t("submit");
    // Stays visible but disabled when the readiness blocks submission or a request is under way,
    // which also prevents a second press from sending twice.
    return { label, disabled: !canSubmit || submit.isPending, onClick: () => submit.mutate() };
  }

  return (
    <PlatformAccessStepFrame
      title={t("title")}
      description={!isOver ? t("description") : submission.state === "in_review" && t("status.inReview")}
      notice={
        <>
          {submission.reviewReason && (
            <ReadinessAlert title={tPlatform("correctionTitle")} body={submission.reviewReason} />
          )}
          {problem && <ReadinessAlert title={problem} />}
        </>
      }
      onBack={onBack}
      primary={primary()}
    >
      <Rows pages={pages} verificationCase={verificationCase} rights={rights} onOpen={onOpen} />
      {!isOver && open.length > 0 && (
        <p className="text-sm">
          <span className="font-semibold">{t("missing", { count: open.length })}</span> {t("missingBody")}
        </p>
      )}
      {!isOver && open.length === 0 && !submission.canSubmit && (
        <p className="text-sm">
          <span className="font-semibold">
            {joinWords(submission.blockingCodes.map((code) => tReadiness(`items.${code}.title`)))}
          </span>{" "}
          {t("missingBody")}
        </p>
      )}
      {!isOver && open.length === 0 && submission.viewerCanAcceptTerms && (
        <p className="text-sm text-trovela-grey">
          {t.rich("confirm", { terms: platformTermsLinkRenderer(platformTermsVersion) })}
        </p>
      )}
      {!isOver && !submission.viewerCanAcceptTerms && (
        <p className="text-sm">{rights.canManage ? t("ownerSubmits") : tAccess("readOnly")}</p>
      )}
    </PlatformAccessStepFrame>
  );
}

type RowsProps = Pick<ReviewViewProps, "pages" | "verificationCase" | "rights" | "onOpen">;

/**
 * Draws one row per page. A page that the viewer can open has a button whether it is done or not;
 * a locked page has one only until it is done.
 */
function Rows({ pages, verificationCase, rights, onOpen }: RowsProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tPlatform = useTranslations("platformAccess");
  const titleOf = usePlatformAccessPageTitle();
  const { legalName, expectedLegalForm, heavyVehicles } = useFleetLegalForm();
  const facts = useApplicationFacts({ pages, canOpen: rights.canOpen });

  // Finds the line of text and the reading result for a row. Document pages are settled first
  // through the verification case; the other pages take theirs from the legal form or the
  // application facts, and an unlisted page shows neither.
  function detailsOf({ id }: PlatformAccessPage) {
    const document = documentPageId(id);
    if (document) {
      const definition = documentPageDefinition(document, expectedLegalForm, heavyVehicles);
      const { current, renewal } = documentPageState(definition, verificationCase?.documents ?? []);
      // A renewal takes precedence over the current document, so file name and reading both come
      // from the same upload. Without either, both are undefined.
      const shown = renewal ?? current;
      return { text: shown?.filename, reading: shown?.reading };
    }
    switch (id) {
      case "business_details":
        return { text: legalName };
      case "people":
        return { text: facts.people.join(", ") };
      case "tax":
        return {
          text: joinFacts([
            facts.tax?.taxNumber && tPlatform("taxNumber", { value: facts.tax.taxNumber }),
            facts.tax?.vatId && tPlatform("vatId", { value: facts.tax.vatId }),
          ]),
          reading: facts.readings.tax,
        };
      case "payout":
        // Until the bank facts are there, the text is undefined and the row shows only its title
        // and badge.
        return {
          text: facts.bank && joinFacts([facts.bank.accountHolderName, facts.bank.maskedIban]),
          reading: facts.readings.payout,
        };
      default:
        return {};
    }
  }

  return (
    <>
      {!facts.reading.data && <NotRead of={facts.reading} inline failed={t("review.detailsFailed")} waiting={null} />}
      <ul className="rounded-xl border border-trovela-creme-dark bg-white [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {pages.map((page) => {
          const state = rowStateOf(page);
          const { text, reading } = detailsOf(page);
          const title = titleOf(page.id);
          // An optional page can be done with nothing uploaded. Its button still says complete,
          // because there is nothing to edit yet.
          const label = page.done && state !== "optional" ? t("review.edit") : t("review.complete");
          return (
            <li key={page.id} className="flex flex-col gap-2 p-4 text-sm">
              <div className="flex items-center gap-3">
                <span className="min-w-0 flex-1">
                  <span className="flex flex-wrap items-center gap-2 font-semibold">
                    {title}
                    <Badge variant={TONES[state]}>{t(`review.status.${state}`)}</Badge>
                  </span>
                  {text && <span className="block truncate text-trovela-grey">{text}</span>}
                </span>
                {(rights.canOpen(page) || (rights.lockedBy(page) && !page.done)) && (
                  <Button
                    variant="outline"
                    size="chat"
                    aria-label={`${label}: ${title}`}
                    onClick={() => onOpen(page.id)}
                  >
                    {label}
                  </Button>
                )}
              </div>
              <DocumentReadingNotice reading={reading} />
            </li>
          );
        })}
      </ul>
    </>
  );
}
