/*
 * Builds the readiness form for the check of the company itself. It takes the business entry from
 * the same hook that serves the people checks, turns it into a view, and lets that view choose
 * between a notice with a button and a plain status line. The caller gets the form and whether a
 * check is busy.
 */
import { ReadinessAlert, type ReadinessForm, ReadinessPendingStatus } from "#app/verification/readiness";
import { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { canActOnCheck, IdentityCheckStatusLine } from "./identity-check-state";
import { useFleetPeopleChecks } from "./use-fleet-people-checks";

const COMPANY = { purpose: IdentityVerificationSubject.FLEET_BUSINESS } as const;

/** Has the company itself checked: what it is about, and the button that begins or goes on. */
export function useCompanyCheck(): { form: ReadinessForm; isBusy: boolean } {
  const t = useTranslations("fleetChecks");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const checks = useFleetPeopleChecks();
  const business = checks.data?.business;
  // Undefined until the data is there, and also when the fleet has no business entry. Once loading
  // ends without an error, the latter shows as not applicable.
  const view = business && checks.viewOf(COMPANY, business);
  // Any busy check counts, not only the company's, so the button also waits for a person's check.
  const isBusy = checks.busyKey !== null;

  // An error can stand above data that was loaded earlier. Retry is offered only when there is no
  // data at all.
  const body = (
    <div className="flex flex-col gap-4 text-sm">
      {checks.error && (
        <ReadinessAlert title={t(`errors.${checks.error}`)}>
          {!checks.data && (
            <Button variant="outline" size="chat" onClick={() => checks.refresh()}>
              {tCommon("retry")}
            </Button>
          )}
        </ReadinessAlert>
      )}
      {checks.loading && <ReadinessPendingStatus label={tCommon("loading")} />}
      {business && view && canActOnCheck(view) && <p className="whitespace-pre-line">{business.notice.text}</p>}
      {view && !canActOnCheck(view) && <IdentityCheckStatusLine view={view} verifiedLabel={t("companyVerified")} />}
      {!checks.loading && !checks.error && !business && <p>{tReadiness("statuses.not_applicable")}</p>}
    </div>
  );
  const form: ReadinessForm = {
    title: tReadiness("items.BUSINESS_VERIFICATION.title"),
    body,
    dirty: false,
    primaryAction:
      business && view && canActOnCheck(view)
        ? {
            label: t(isBusy ? "preparing" : view),
            disabled: isBusy,
            // The entry on display is passed along, so the start works from the same state as the
            // label.
            onClick: () => void checks.start(COMPANY, business),
          }
        : undefined,
  };
  return { form, isBusy };
}
