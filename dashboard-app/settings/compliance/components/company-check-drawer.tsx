import { canActOnCheck, IdentityCheckStatusLine, useFleetPeopleChecks } from "#app/fleet-admin/verification";
import {
  ReadinessAlert,
  type ReadinessForm,
  ReadinessFormDrawer,
  ReadinessPendingStatus,
} from "#app/verification/readiness";
import { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

const COMPANY = { purpose: IdentityVerificationSubject.FLEET_BUSINESS } as const;

/** Has the company itself checked. */
export function CompanyCheckDrawer({ onClose }: { onClose: () => void }) {
  const t = useTranslations("fleetChecks");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const checks = useFleetPeopleChecks();
  const business = checks.data?.business;
  const view = business && checks.viewOf(COMPANY, business);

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
            label: t(checks.busyKey ? "preparing" : view),
            disabled: checks.busyKey !== null,
            onClick: () => void checks.start(COMPANY, business),
          }
        : undefined,
  };
  return <ReadinessFormDrawer form={form} onClose={onClose} closeBlocked={checks.busyKey !== null} />;
}
