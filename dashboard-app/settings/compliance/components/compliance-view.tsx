/*
 * Builds the compliance settings page from three queries: the readiness list, the verification
 * case and the payout destinations. The readiness items decide whether the carrier block appears
 * and whether its query starts, while the payout query depends on the member's billing role. Rows
 * report what they want opened to the single `drawer` state, which `ComplianceDrawers` turns into
 * a drawer; the platform terms have an open flag of their own. `ComplianceDrawers` gets no `items`
 * here, so finishing a step closes it instead of leading to the next item.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { PlatformTermsDrawer, type PlatformTermsState, platformTermsState } from "#app/billing/payout-account";
import { usePayoutDestinations } from "#app/billing/payout-destinations";
import { useFleetPlatformFeaturesEnabled } from "#app/fleet/settings";
import { documentPageDefinition, documentPageState, useFleetLegalForm } from "#app/fleet-admin/company";
import { DocumentDeclineNote, useDocumentStatusLabel } from "#app/fleet-admin/verification";
import { hasFailedToLoad } from "#app/runtime/queries";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import {
  type FleetVerificationCase,
  type ReadinessItem,
  ReadinessNotice,
  ReadinessPendingStatus,
  useActiveFleetOrganizationId,
  useFleetMarketplaceReadiness,
  useFleetVerificationCase,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { type ComplianceDrawer, carrierDocumentRows, complianceAction, needsFleet } from "../rules/compliance-items";
import { ComplianceDrawers } from "./compliance-drawers";
import { ComplianceRow, ComplianceRows, ReadinessItemList } from "./readiness-item-list";

type ComplianceViewProps = { openItem?: "payment-terms" | undefined };

/** What the platform checks before it pays a fleet out. */
export function ComplianceView({ openItem }: ComplianceViewProps) {
  const t = useTranslations("settingsPage.organization.compliance");
  const tMenu = useTranslations("settingsPage.menu");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const isEnabled = useFleetPlatformFeaturesEnabled();
  const organizationId = useActiveFleetOrganizationId();
  const { roles, isLoading: areRolesLoading } = useActiveMemberRoles();
  const mayManageBilling = canManageFleetBillingFromRoles(roles);
  const readiness = useFleetMarketplaceReadiness({ enabled: isEnabled });
  const { data, canManage } = readiness;
  // Gives undefined both while the list is still loading and when the list does not name the code.
  const itemOf = (code: ReadinessItem["code"]) => data?.items.find((item) => item.code === code);
  // An item can be on the list and still not be asked for. Both a missing item and one marked
  // `not_applicable` count as not asked.
  const isAsked = (item: ReadinessItem | undefined) => item !== undefined && item.status !== "not_applicable";
  const registration = itemOf("BUSINESS_REGISTRATION_DOCUMENT");
  const bank = itemOf("BANK_PAYOUT_ACCOUNT");
  const asksCarrier = isAsked(itemOf("CARRIER_DOCUMENTS"));
  // Stays off until readiness has arrived and asks for carrier documents, since `asksCarrier` is
  // false while there is no data.
  const verification = useFleetVerificationCase({ enabled: isEnabled && asksCarrier });
  const payouts = usePayoutDestinations(organizationId, isEnabled && mayManageBilling);
  const terms = platformTermsState(payouts.data);
  const [drawer, setDrawer] = useState<ComplianceDrawer | null>(null);
  const [areTermsOpen, setTermsOpen] = useState(false);

  // Gates the whole payout part: the load notice, the block with its rows, and the terms drawer.
  // The null check also narrows `organizationId` for that drawer.
  const canOpenTerms = isEnabled && mayManageBilling && organizationId !== null;
  // Remembers across renders that the terms were opened on request. A ref is enough, because
  // nothing on screen depends on it.
  const hasOpened = useRef(false);
  useEffect(() => {
    // Roles and organization may arrive after the first render, so the effect runs again when
    // `canOpenTerms` turns true. The ref keeps it to one opening: if `canOpenTerms` drops and
    // returns later, terms that the member has closed stay closed.
    if (openItem !== "payment-terms" || !canOpenTerms || hasOpened.current) return;
    hasOpened.current = true;
    setTermsOpen(true);
  }, [openItem, canOpenTerms]);

  // Stands below the hooks, because React needs the same hooks to run on each render even when the
  // page shows nothing.
  if (!isEnabled) return null;

  function documents(): ReactNode {
    // A failed load is checked before missing data, as the loading line would otherwise stay up
    // without a way to retry.
    if (hasFailedToLoad(readiness)) return <Unavailable onRetry={readiness.refetch} />;
    if (!data) return <ReadinessPendingStatus label={tCommon("loading")} />;
    // An absent item and one that is not applicable read differently: the first says that there
    // are no documents, the second that the registry has confirmed the company.
    if (!registration) return <p className="text-trovela-grey">{tReadiness("review.noDocuments")}</p>;
    if (!isAsked(registration)) return <p>{t("registryConfirmed")}</p>;
    // The list holds the registration item alone, so the status of the people is passed separately
    // for the extra row that owners get.
    return (
      <ReadinessItemList
        items={[registration]}
        peopleStatus={itemOf("PEOPLE_VERIFICATION")?.status}
        interactive={canManage}
        onOpenFocusDrawer={setDrawer}
      />
    );
  }

  // The read-only note waits for the roles, so it does not flash up for a member who turns out to
  // manage the fleet. The payout block can appear for the bank item alone, in which case
  // `TermsRow` renders nothing while the terms are hidden. The drawers are mounted only for
  // members who can manage.
  return (
    <div className="flex flex-col parts-4 text-sm">
      <FleetTabHeader
        title={tMenu("organizationCompliance")}
        description={!areRolesLoading && !canManage && t("readOnly")}
      />
      {data && (
        <ReadinessNotice
          tone={data.allowed ? "success" : "warning"}
          title={t(data.allowed ? "approvedTitle" : "restrictedTitle")}
          body={t(data.allowed ? "approvedBody" : "restrictedBody")}
        />
      )}
      <Block title={t("documentsTitle")}>{documents()}</Block>
      {asksCarrier && (
        <Block title={t("carrierTitle")}>
          {hasFailedToLoad(verification) ? (
            <Unavailable onRetry={verification.refetch} />
          ) : verification.data ? (
            <CarrierDocuments
              verificationCase={verification.data}
              canManage={canManage}
              onOpen={(step) => setDrawer({ kind: "carrierDocuments", step })}
            />
          ) : (
            <ReadinessPendingStatus label={tCommon("loading")} />
          )}
        </Block>
      )}
      {canOpenTerms && !payouts.data && (
        <NotRead of={payouts} panel failed={tReadiness("unavailableTitle")} waiting={null} />
      )}
      {canOpenTerms && (isAsked(bank) || terms.kind !== "hidden") && (
        <Block title={t("payoutsTitle")}>
          <ComplianceRows>
            {bank && isAsked(bank) && <BankRow item={bank} onOpen={setDrawer} />}
            <TermsRow state={terms} onOpen={() => setTermsOpen(true)} />
          </ComplianceRows>
        </Block>
      )}
      {canManage && <ComplianceDrawers active={drawer} onChange={setDrawer} />}
      {canOpenTerms && (
        <PlatformTermsDrawer organizationId={organizationId} open={areTermsOpen} onOpenChange={setTermsOpen} />
      )}
    </div>
  );
}

const Block = ({ title, children }: { title: string; children: ReactNode }) => (
  <AdministrationSurface className="flex flex-col gap-4">
    <h3 className="font-semibold text-lg">{title}</h3>
    {children}
  </AdministrationSurface>
);

function Unavailable({ onRetry }: { onRetry: () => unknown }) {
  const t = useTranslations("fleetMarketplaceReadiness");
  return <LoadFailure inline message={t("unavailableTitle")} onRetry={onRetry} />;
}

type CarrierDocumentsProps = {
  verificationCase: FleetVerificationCase;
  canManage: boolean;
  /**
   * Takes its type from the rows themselves, so a paper added to `carrierDocumentRows` is accepted
   * here as well.
   */
  onOpen: (step: ReturnType<typeof carrierDocumentRows>[number]) => void;
};

/** The insurance and permits that are on file, and the way to hand in newer ones. */
function CarrierDocuments({ verificationCase: { documents }, canManage, onOpen }: CarrierDocumentsProps) {
  const t = useTranslations("settingsPage.organization.compliance");
  const tDocuments = useTranslations("fleetChecks.documents");
  const statusLabel = useDocumentStatusLabel();
  // While `heavyVehicles` is null, the licence gets a row only if one is already on file, so the
  // list can grow from two rows to three once the answer is in.
  const { heavyVehicles } = useFleetLegalForm();
  return (
    <ComplianceRows>
      {carrierDocumentRows(heavyVehicles, documents).map((id) => {
        const page = documentPageDefinition(id, "", heavyVehicles);
        const line = documentPageState(page, documents);
        const title = tDocuments(id as "liability_insurance");
        // A paper with a current version is offered for renewal, any other for a first upload.
        // Several rows can share the same wording, so the button's accessible name adds the title
        // of the paper.
        const label = t(line.current ? "uploadNew" : "upload");
        return (
          <ComplianceRow
            key={id}
            status={line.status}
            title={title}
            subtitle={
              <>
                {statusLabel(line, { optional: !page.required })}
                <DocumentDeclineNote document={line.declined} />
              </>
            }
          >
            {canManage && (
              <Button variant="outline" size="chat" aria-label={`${label}: ${title}`} onClick={() => onOpen(id)}>
                {label}
              </Button>
            )}
          </ComplianceRow>
        );
      })}
    </ComplianceRows>
  );
}

function BankRow({ item, onOpen }: { item: ReadinessItem; onOpen: (drawer: ComplianceDrawer) => void }) {
  const t = useTranslations("fleetMarketplaceReadiness");
  // The owner flag has no effect for this code: the bank case in `complianceAction` looks at the
  // status alone.
  const action = complianceAction(item, true);
  // A missing account gives the drawer and a hint, a pending one the drawer without a hint. For an
  // unavailable one the action is null, so both names are undefined and the row cannot be opened.
  // A complete account still carries the hint, but `needsFleet` is false for it and the plain
  // status text is shown.
  const { drawer, hint } = action?.kind === "focus" ? action : {};
  return (
    <ComplianceRow
      status={item.status}
      title={t("items.BANK_PAYOUT_ACCOUNT.title")}
      subtitle={hint && needsFleet(item) ? t(`drawer.${hint}`) : t(`statuses.${item.status}`)}
      onOpen={drawer && (() => onOpen(drawer))}
    />
  );
}

/**
 * Translates the kinds of terms state into the statuses that rows understand. The `accept` kind is
 * absent because its status also depends on `blocking`.
 */
const TERMS_STATUSES = { updating: "pending", needs_attention: "action_required", done: "complete" } as const;
const TERMS_TEXTS = {
  updating: "detail.updating",
  needs_attention: "detail.needsAttention",
  done: "sheet.accepted",
} as const;

function TermsRow({ state, onOpen }: { state: PlatformTermsState; onOpen: () => void }) {
  const t = useTranslations("payoutTerms");
  if (state.kind === "hidden") return null;
  // Terms waiting for acceptance show as `action_required` when they block and as `missing` when
  // they do not. The hidden kind has returned above, which leaves the three kinds that both tables
  // cover.
  const row =
    state.kind === "accept"
      ? ({ status: state.blocking ? "action_required" : "missing", subtitle: t("sheet.title") } as const)
      : { status: TERMS_STATUSES[state.kind], subtitle: t(TERMS_TEXTS[state.kind]) };
  return <ComplianceRow {...row} title={t("title")} onOpen={onOpen} />;
}
