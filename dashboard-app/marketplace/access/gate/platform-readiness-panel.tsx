/*
 * Shows the standing of a fleet's marketplace access as a badge, a text and a link to the
 * application. The outer component checks the entitlement, the next one loads readiness, and the
 * last one works out what to say from readiness, the pages and the open steps. A restriction
 * outranks everything else in badge and text, followed by open steps and then eligibility.
 */
import { useFleetLegalForm } from "#app/fleet-admin/company";
import { DashboardLink, hasFailedToLoad, useDateFormats, useOnboardingStatus } from "#app/runtime";
import { platformAccessPath } from "#app/runtime/navigation";
import { hasMarketplacePlatformAccess } from "#app/session";
import {
  type FleetMarketplaceReadiness,
  ReadinessPendingStatus,
  useFleetMarketplaceReadiness,
  useFleetVerificationCase,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { useOpenStepsText } from "../data/use-access-texts";
import { usePlatformAccessRights } from "../data/use-platform-access-rights";
import { platformAccessPages, platformAccessProgress } from "../rules/access-pages";
import { platformAccessOpenSteps, platformAccessPageId, platformAccessSummary } from "../rules/access-summary";

/** How far a fleet's access to the marketplace has come, among its settings. */
export function PlatformReadinessPanel() {
  const { data: status } = useOnboardingStatus();
  // Kept as a separate component so that the readiness hooks run only for fleets with marketplace
  // access.
  return hasMarketplacePlatformAccess(status?.organizationEntitlements) ? <ReadinessPanel /> : null;
}

function ReadinessPanel() {
  const t = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const readiness = useFleetMarketplaceReadiness();
  // Data is checked before failure, so a standing that is already there stays visible even if a
  // later read fails.
  if (readiness.data) return <Standing readiness={readiness.data} canManage={readiness.canManage} />;
  return (
    <section className="flex flex-col gap-3 rounded-xl bg-white p-4">
      <h3 className="font-semibold text-base">{t("title")}</h3>
      {hasFailedToLoad(readiness) ? (
        <LoadFailure inline message={t("unavailableTitle")} onRetry={readiness.refetch} />
      ) : (
        <ReadinessPendingStatus label={tCommon("loading")} />
      )}
    </section>
  );
}

function Standing({ readiness, canManage }: { readiness: FleetMarketplaceReadiness; canManage: boolean }) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const tCompliance = useTranslations("settingsPage.organization.compliance");
  const tStatus = useTranslations("fleetPlatformAccess.status");
  const dates = useDateFormats();
  const openStepsText = useOpenStepsText();
  const { data: verificationCase } = useFleetVerificationCase({ enabled: true });
  const { heavyVehicles } = useFleetLegalForm();
  const { canOpen } = usePlatformAccessRights();

  const { eligible, allowed, submission } = readiness;
  const { state } = submission;
  // Until the verification case has loaded the pages are worked out with null documents, and again
  // once it arrives.
  const pages = platformAccessPages(readiness, verificationCase?.documents ?? null, { heavyVehicles });
  const open = platformAccessOpenSteps(readiness, pages, { actionable: canOpen });
  const next = open && openStepsText(open);
  const isUpdateRequired = open?.kind === "update_required";
  const isRestricted = state === "restricted";
  // Stays falsy for an eligible fleet or when an update is required, so the end date is rendered
  // in neither case.
  const accessUntil = !eligible && !isUpdateRequired && platformAccessSummary(readiness, pages)?.accessUntil;

  // The first match wins. Without restriction, open steps or eligibility, "in_review" shows its
  // submission title, while "collecting" falls through to the progress count.
  const badge = isRestricted
    ? tCompliance("restrictedTitle")
    : next
      ? next.title
      : eligible
        ? tCompliance("approvedTitle")
        : state === "in_review" || state === "changes_requested"
          ? t(`submission.${state}.title`)
          : t("panel.progress", platformAccessProgress(pages));
  // Follows the badge's order at first, but then asks whether access is still allowed instead of
  // looking at the state. A fleet in review that is not eligible but allowed therefore gets the
  // review badge with the grace text.
  const text = isRestricted
    ? tCompliance("restrictedBody")
    : next
      ? next.body
      : eligible
        ? tCompliance("approvedBody")
        : allowed
          ? t("graceBody")
          : t("blockedBody");
  // Open steps come first here, even ahead of a restriction, which does no harm to the order above
  // because a restricted fleet is shown no button.
  const action = open
    ? t("updateRequired.cta")
    : eligible || state === "in_review"
      ? tStatus("viewDetails")
      : state === "changes_requested"
        ? t("drawer.fixCta")
        : t("manage");
  // Without a target this is not a page id, and the link is built without naming a step.
  const step = open?.target && platformAccessPageId(open.target);

  // A restricted fleet gets neither the link nor the read-only note; otherwise canManage decides
  // between the two.
  return (
    <section className="flex flex-col items-start gap-3 rounded-xl bg-white p-4 text-sm">
      <div className="flex w-full flex-wrap items-center justify-between gap-2">
        <h3 className="font-semibold text-base">{t("title")}</h3>
        <Badge variant={isRestricted || isUpdateRequired ? "warning" : eligible ? "success" : "outline"}>{badge}</Badge>
      </div>
      <p>{text}</p>
      {accessUntil && (
        <p className="text-amber-text">{t("accessUntil", { date: dates.date(new Date(accessUntil)) })}</p>
      )}
      {!isRestricted &&
        (canManage ? (
          <Button asChild variant="outline" size="chat">
            <DashboardLink href={platformAccessPath(step, { from: "settings" })}>{action}</DashboardLink>
          </Button>
        ) : (
          <p className="text-trovela-grey">{tCompliance("readOnly")}</p>
        ))}
    </section>
  );
}
