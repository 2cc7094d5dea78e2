/*
 * Opens the application with a list of the papers and identity checks that a fleet will need, then
 * starts it on request. A plan computed from the pages and the legal form decides which sections
 * appear and how many minutes are announced. Starting goes through a change that refreshes the
 * readiness before it tells the parent. A viewer without the right to start sees the same list
 * with a disabled button and a read-only note.
 */
import { FileText, IdCard } from "lucide-react";
import { useFleetLegalForm } from "#app/fleet-admin/company";
import { useChange } from "#app/runtime/changes";
import {
  fetchFleetVerificationCase,
  ReadinessAlert,
  readinessPaymentsClient,
  startFleetPlatformAccessConfirmed,
  useActiveFleetOrganizationId,
  useInvalidateFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import { type PlatformAccessPage, type PlatformAccessStartPlan, platformAccessStartPlan } from "../rules/access-pages";

type StartViewProps = { pages: readonly PlatformAccessPage[]; canStart: boolean; onStarted: () => void };

/**
 * Keyed by the value of the plan's identity checks. The constant assertion keeps the literal
 * names, from which the translation key is put together.
 */
const IDENTITY_TEXTS = {
  sole_owner: "identitySoleOwner",
  partnership: "identityPartnership",
  corporation: "identityCorporation",
} as const;

/** What a fleet needs at hand before it applies. */
export function StartView({ pages, canStart, onStarted }: StartViewProps) {
  const t = useTranslations("fleetPlatformAccess");
  const { structure, expectedLegalForm } = useFleetLegalForm();
  const organizationId = useActiveFleetOrganizationId();
  const refresh = useInvalidateFleetMarketplaceReadiness();
  const start = useChange({
    send: () => startFleetPlatformAccessConfirmed(readinessPaymentsClient(), organizationId ?? ""),
    // After a lost answer, the verification case tells whether the start took effect. A false flag
    // becomes undefined, so only an application that has really started counts as a result.
    ifUnanswered: async () => (await fetchFleetVerificationCase()).platformAccessStarted || undefined,
    // The parent hears of the start only after the refresh has resolved, so it does not move on
    // ahead of it.
    onSuccess: async () => {
      await refresh();
      onStarted();
    },
  });
  // Sections without content are dropped: an empty list of papers or an absent identity check
  // leaves out its heading too.
  const plan = platformAccessStartPlan(pages, { structure, legalForm: expectedLegalForm });
  return (
    <PlatformAccessStepFrame
      title={t("start.title")}
      description={t("start.description", { minutes: plan.minutes })}
      notice={
        start.isError ? (
          <ReadinessAlert title={t("start.failed")} />
        ) : (
          !canStart && <p className="text-sm text-trovela-grey">{t("readOnly")}</p>
        )
      }
      primary={{ label: t("start.cta"), disabled: !canStart || start.isPending, onClick: () => start.mutate() }}
    >
      {plan.papers.length > 0 && (
        <section className="flex flex-col gap-3">
          <h2 className="font-semibold text-base">{t("start.papers")}</h2>
          <ul className="rounded-xl border border-trovela-creme-dark bg-white [&>*+*]:border-trovela-creme [&>*+*]:border-t">
            {plan.papers.map((entry) => (
              <PaperRow key={entry.paper} entry={entry} />
            ))}
          </ul>
        </section>
      )}
      {plan.identityChecks && (
        <section className="flex flex-col gap-3">
          <h2 className="font-semibold text-base">{t("start.identity")}</h2>
          <p className="flex gap-3 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm">
            <IdCard aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
            {t(`start.${IDENTITY_TEXTS[plan.identityChecks]}`)}
          </p>
        </section>
      )}
    </PlatformAccessStepFrame>
  );
}

/**
 * Shows one paper with its name and, where there is one, a hint below it.
 */
function PaperRow({ entry: { paper, page, required } }: { entry: PlatformAccessStartPlan["papers"][number] }) {
  const t = useTranslations("fleetPlatformAccess.start");
  const tTax = useTranslations("taxEvidence");
  const tBank = useTranslations("payoutBank");
  const titleOf = usePlatformAccessPageTitle();
  // Each entry is a label with an optional hint, picked by the paper's key. Insurance and licence
  // carry the heavy vehicle hint only when they are not required: with required true the second
  // value is false and no hint line is drawn. A new kind of paper needs an entry here.
  const [label, hint] = {
    business_registration: [t("business_registration")],
    tax_proof: [tTax("screenTitle"), t("taxProofHint")],
    bank_proof: [tBank("proof.title"), t("bankProofHint")],
    liability_insurance: [titleOf(page), !required && t("heavyVehiclesHint")],
    transport_licence: [titleOf(page), !required && t("heavyVehiclesHint")],
    vehicle_registration: [titleOf(page)],
  }[paper];
  return (
    <li className="flex gap-3 p-4 text-sm">
      <FileText aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
      <span>
        <span className="font-medium">{label}</span>
        {hint && <span className="block text-trovela-grey text-xs">{hint}</span>}
      </span>
    </li>
  );
}
