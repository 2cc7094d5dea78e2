/*
 * Shows and saves a fleet's operations settings for one of two sections, internal orders or proof
 * of delivery. The page checks the plan first and shows an upsell card in place of a section that
 * the plan lacks. Otherwise the unsaved changes are laid over the saved settings to form a draft,
 * the editors return a new draft, and this is reduced to its differences again. The save bar sends
 * the differences and clears them on success. The subcontract terms and the cards below the proofs
 * stand outside this draft.
 */
import { type FleetSettingsEdit, useFleetSettings } from "#app/fleet/settings";
import { ModuleUpsellCard, ModuleUpsellNotice } from "#app/plans-payments/upsell";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { changedFields, FleetOperationsSaveBar, FleetTabHeader, useKeptChanges } from "#app/runtime/records";
import {
  canManageFleetSettingsFromRoles,
  fleetModuleEnabled,
  fleetModuleUpsell,
  useActiveMemberRoles,
} from "#app/session";
import { Cloud4LogConnectionCardGate } from "#app/transport-documents/cloud4log";
import { ConsignmentPreference } from "#app/transport-documents/consignment";
import { ProofOfDeliveryPolicyEditor, withoutPaidPodRequirements } from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { cn, Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { FleetOperationsSettingsTable } from "../components/fleet-operations-settings-table";
import { SubcontractTermsCard } from "../components/subcontract-terms-card";
import { useInternalOrderRows } from "../components/use-internal-order-rows";
import {
  countFleetOperationsChanges,
  type FleetOperationsDraft,
  fleetOperationsChanges,
  fleetOperationsDraftFromSettings,
} from "../rules/fleet-operations-draft";

type FleetOperationsSection = "internal-orders" | "proof-of-delivery";

const MODULES = { "internal-orders": "internal_orders", "proof-of-delivery": "native_pod" } as const;
const TEXTS = { "internal-orders": "internalOrders", "proof-of-delivery": "proofOfDelivery" } as const;
const REQUIREMENTS_MODULE = "proof_requirements";
/**
 * One shared object for "nothing changed", used as the starting value and after each reset or
 * save.
 */
const NO_CHANGES: FleetSettingsEdit = {};

/** How the fleet works with its own orders. */
export default function FleetOperationsContent({ section }: { section: FleetOperationsSection }) {
  const t = useTranslations("fleetManagement.operations");
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { data: status } = useOnboardingStatus();
  if (fleetModuleUpsell(status?.organizationEntitlements, MODULES[section])) {
    return <ModuleUpsellCard module={MODULES[section]} />;
  }
  // The key holds organization and section, so switching either mounts the settings anew instead
  // of carrying state across.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t(`${TEXTS[section]}.title`)} description={t(`${TEXTS[section]}.description`)} />
      {organizationId && (
        <OperationsSettings
          key={`${organizationId}/${section}`}
          section={section}
          organizationId={organizationId}
          trackingLinkChatAvailable={fleetModuleEnabled(status?.organizationEntitlements, "customer_portal")}
          lacksRequirements={fleetModuleUpsell(status?.organizationEntitlements, REQUIREMENTS_MODULE)}
        />
      )}
    </div>
  );
}

type OperationsSettingsProps = {
  section: FleetOperationsSection;
  organizationId: string;
  trackingLinkChatAvailable: boolean;
  /** Only the basic proofs are part of the plan. */
  lacksRequirements: boolean;
};

function OperationsSettings({ section, organizationId, ...plan }: OperationsSettingsProps) {
  const { trackingLinkChatAvailable, lacksRequirements } = plan;
  const userId = useSession().data?.user.id;
  const t = useTranslations("fleetManagement.operations");
  const { data: settings, hasFailed, refetch, update, isUpdating } = useFleetSettings(organizationId);
  // Keyed by organization and section, so the changes made in one are not laid over the settings
  // of another.
  const [changes, setChanges] = useKeptChanges(`operations/${organizationId}/${section}`, NO_CHANGES);
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles();
  // Called before the early returns below, because hooks must run in the same order at each
  // render, even when the rows are not shown.
  const rows = useInternalOrderRows(trackingLinkChatAvailable);

  // A failure matters here just while there are no settings. Once they are loaded, they stay on
  // screen even if a later load fails.
  if (!settings) {
    if (hasFailed) return <LoadFailure message={t("loadFailed")} onRetry={refetch} />;
    return <Skeleton className="h-144 w-full rounded-xl" />;
  }

  const saved = fleetOperationsDraftFromSettings(settings);
  // The changes win over the saved values. The proof policy needs a merge of its own, because the
  // changes hold only some of its fields and a plain spread would drop the rest.
  const draft: FleetOperationsDraft = {
    ...saved,
    ...changes,
    proofOfDeliveryPolicy: { ...saved.proofOfDeliveryPolicy, ...changes.proofOfDeliveryPolicy },
  };
  const count = countFleetOperationsChanges(fleetOperationsChanges(draft, saved));
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  // Keeps members without the right to edit from changing anything, and blocks edits during a
  // save, which would be lost when the changes are cleared afterwards.
  const isLocked = isUpdating || !mayEdit;
  // Compares with the saved settings and not with the draft before. If a switch is saved as off,
  // turning it on leaves one change, and turning it off again leaves none, so the save bar goes
  // back to "no changes".
  const change = (next: FleetOperationsDraft) => {
    const { proofOfDeliveryPolicy: policy, ...made } = fleetOperationsChanges(next, saved);
    // Narrows the policy to the fields that differ, which is the form that the merge into the
    // draft expects.
    const proofs = policy && { proofOfDeliveryPolicy: changedFields(saved.proofOfDeliveryPolicy, policy) };
    setChanges(policy || Object.keys(made).length > 0 ? { ...made, ...proofs } : NO_CHANGES);
  };

  async function save() {
    try {
      const { proofOfDeliveryPolicy: proofs } = changes;
      const policy = draft.proofOfDeliveryPolicy;
      // What the plan no longer holds cannot be seen here, and would go on being asked for.
      const unpaid = lacksRequirements ? changedFields(policy, withoutPaidPodRequirements(policy)) : {};
      // Sends the changes and not the draft, so settings that were not touched here are left out.
      // The unpaid requirements are spread last to win over the member's own changes, and they go
      // along only if the policy was changed at all.
      await update({ ...changes, ...(proofs && { proofOfDeliveryPolicy: { ...proofs, ...unpaid } }) });
    } catch {
      toast.error(t("saveFailed"));
      // Leaves before the changes are cleared, so they are still there for another try.
      return;
    }
    setChanges(NO_CHANGES);
    toast.success(t("saved"));
  }

  // The read-only note waits for the roles, or it could flash up for members who may edit. In the
  // proof section the fieldset is both disabled and inert: disabled reaches form controls, inert
  // also links and other elements that can take the focus. The save bar gets the plain update
  // state, since it is rendered just for those who may edit.
  return (
    <>
      {!mayEdit && !rolesLoading && <p className="text-sm text-trovela-grey">{t("readOnly")}</p>}
      {section === "internal-orders" ? (
        <>
          <FleetOperationsSettingsTable
            draft={draft}
            rows={rows}
            ariaLabel={t("internalOrders.title")}
            categoryHeader={t("table.category")}
            settingHeader={t("table.setting")}
            policyHeader={t("table.policy")}
            enabledLabel={t("on")}
            disabledLabel={t("off")}
            isUpdating={isLocked}
            trackingLinkChatAvailable={trackingLinkChatAvailable}
            onChange={change}
          />
          <SubcontractTermsCard key={organizationId} organizationId={organizationId} />
        </>
      ) : (
        <AdministrationSurface>
          <fieldset disabled={isLocked} inert={isLocked} className={cn("min-w-0", !mayEdit && "opacity-60")}>
            <ProofOfDeliveryPolicyEditor
              value={draft.proofOfDeliveryPolicy}
              onChange={(proofOfDeliveryPolicy) => change({ ...draft, proofOfDeliveryPolicy })}
              arrivalLocationCheck
              paidRequirementsUpsell={lacksRequirements && <ModuleUpsellNotice module={REQUIREMENTS_MODULE} />}
            />
          </fieldset>
        </AdministrationSurface>
      )}
      {section === "proof-of-delivery" && userId && (
        <>
          <ConsignmentPreference organizationId={organizationId} userId={userId} />
          <Cloud4LogConnectionCardGate organizationId={organizationId} userId={userId} />
        </>
      )}
      {mayEdit && (
        <FleetOperationsSaveBar
          hasChanges={count > 0}
          isUpdating={isUpdating}
          resetLabel={t("reset")}
          saveLabel={t("save")}
          savingLabel={t("saving")}
          note={
            count > 0
              ? t.rich("changes", { count, b: (text) => <b className="font-semibold text-trovela-navy">{text}</b> })
              : t("noChanges")
          }
          onReset={() => setChanges(NO_CHANGES)}
          onSave={save}
        />
      )}
    </>
  );
}
