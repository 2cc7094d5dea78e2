/*
 * Lets a fleet decide inside the guide which proofs drivers collect at a delivery, and which
 * consignment preference applies. Two sources feed it, the fleet settings and the consignment
 * preference, and each has its own unsaved edits on top of the stored value. Saving writes just
 * the sources that changed, and onDone follows once nothing has failed. The recipients are merely
 * counted here and managed on another page.
 */
import { useState } from "react";
import { DEFAULT_PROOF_OF_DELIVERY_POLICY, type FleetSettings, useFleetSettings } from "#app/fleet/settings";
import { DashboardLink, refusalText, useDashboardLocation, useSession } from "#app/runtime";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import {
  CONSIGNMENT_PREFERENCES,
  type ConsignmentPreference,
  useConsignmentPreference,
} from "#app/transport-documents/consignment/preference";
import { useTranslations } from "#ui/environment";
import { NumberInput, Switch, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { buttonVariants, Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import type { FleetNextStepCardProps } from "./fleet-next-step-card";
import { NextStepCardFrame, NextStepSettingRow } from "./next-step-card-frame";

/**
 * The part of the policy that this card edits, under short names. Photos are a minimum count,
 * where 0 means that none are required.
 */
type Draft = { signature: boolean; photos: number; deliveryNote: boolean };

const draftOf = ({ proofOfDeliveryPolicy: policy }: Pick<FleetSettings, "proofOfDeliveryPolicy">): Draft => ({
  signature: policy.dropoffSignatureRequired,
  photos: policy.dropoffMinPhotoCount,
  deliveryNote: policy.dropoffSignedDeliveryNoteRequired,
});

/**
 * Object.keys returns plain strings, hence the cast. The order of the keys is the order of the
 * options on screen.
 */
const PREFERENCES = Object.keys(CONSIGNMENT_PREFERENCES) as ConsignmentPreference[];

/** What the fleet's drivers bring back from a delivery, and who gets it. */
export function ProofDefaultsCard(props: FleetNextStepCardProps) {
  const { step, organizationId, podDestinationCount, onBack, onDone, onOpenAll, onNavigate } = props;
  const t = useTranslations("fleetGettingStarted.next.cards");
  const tConsignments = useTranslations("consignments");
  const tGuide = useTranslations("fleetSetup.guide");
  const tMessages = useTranslations("settingsPage.fleetSettings.messages");
  const { locale } = useDashboardLocation();
  const userId = useSession().data?.user.id ?? "";
  const { roles } = useActiveMemberRoles();
  const found = useFleetSettings(organizationId);
  const { data: settings, update } = found;
  const { preference, isLoading: isPreferenceLoading, change } = useConsignmentPreference(organizationId, userId);
  // Holds touched fields alone, so an untouched one keeps following the stored settings when they
  // are read again.
  const [edited, setEdited] = useState<Partial<Draft>>({});
  // Undefined means that nobody has chosen yet, and the stored preference shows.
  const [chosen, setChosen] = useState<ConsignmentPreference>();
  const [isSaving, setSaving] = useState(false);

  // The defaults stand in until the settings arrive. They are not shown as the fleet's own,
  // because the frame hides the controls until then.
  const stored = draftOf(settings ?? { proofOfDeliveryPolicy: { ...DEFAULT_PROOF_OF_DELIVERY_POLICY } });
  const draft = { ...stored, ...edited };
  // Compares values instead of asking whether something was touched: a signature switched on and
  // off again is in the edits, yet equals the stored value and counts as unchanged.
  const isPolicyChanged = (Object.keys(stored) as (keyof Draft)[]).some((name) => draft[name] !== stored[name]);
  const isPreferenceChanged = chosen !== undefined && chosen !== preference;
  const shownPreference = chosen ?? preference;
  // Merges into the latest edits, so two changes in quick succession do not overwrite each other.
  const edit = (changed: Partial<Draft>) => setEdited((known) => ({ ...known, ...changed }));

  async function save(): Promise<void> {
    // Without settings there is no stored state to compare with, and a running save must not start
    // a second one.
    if (!settings || isSaving) return;
    setSaving(true);
    try {
      const { signature, photos, deliveryNote } = edited;
      // Tests for undefined, not for truth: switching the signature off or setting photos to 0
      // must be sent too. Spreading false adds nothing, so untouched fields stay out of the
      // update. Requiring a delivery note also forbids leaving goods at the door; switching it off
      // does not allow that again.
      const policy = {
        ...(signature !== undefined && { dropoffSignatureRequired: signature }),
        ...(photos !== undefined && { dropoffMinPhotoCount: photos }),
        ...(deliveryNote !== undefined && { dropoffSignedDeliveryNoteRequired: deliveryNote }),
        // Nobody signs for goods that are left at the door.
        ...(deliveryNote && { dropoffLeftAtDoorAllowed: false }),
      };
      // Waits for both writes even if one fails, so the card is not released while the other still
      // runs. An unchanged part puts false in the list, which counts as fulfilled.
      const writes = await Promise.allSettled([
        isPolicyChanged && update({ proofOfDeliveryPolicy: policy }),
        isPreferenceChanged && change(chosen),
      ]);
      // Reports the first failure alone. The other write may have gone through by then, as the two
      // are not one transaction.
      const failed = writes.find((write) => write.status === "rejected");
      if (failed) throw failed.reason;
      if (isPolicyChanged || isPreferenceChanged) toast.success(tMessages("updated"));
    } catch (error) {
      toast.error(refusalText(error) || tMessages("updateFailed"));
      // Leaves the card open with its edits, so that the fleet can try again. The finally block
      // still runs and releases the controls.
      return;
    } finally {
      setSaving(false);
    }
    // Reached without any change too: keeping the settings as they are also completes the step.
    onDone();
  }

  // Switching photos on asks for at least one, and switching them off stores 0 and hides the
  // number. With 3 stored, off and on again gives 1, since the draft has been 0 in between. A
  // count that is empty, broken or below 1 becomes 1, so typing cannot turn the requirement off by
  // accident. A preference that matches no known option clears the choice and brings back the
  // stored one. Only roles that may manage the fleet settings can change it.
  return (
    <NextStepCardFrame
      step={step}
      allLabel={t("allRequirements")}
      settings={found}
      isSaving={isSaving}
      isChanged={isPolicyChanged || isPreferenceChanged}
      onBack={onBack}
      onOpenAll={onOpenAll}
      onSave={save}
    >
      <NextStepSettingRow label={t("proof.signature")}>
        <Switch
          aria-label={t("proof.signature")}
          checked={draft.signature}
          disabled={isSaving}
          onCheckedChange={(signature) => edit({ signature })}
        />
      </NextStepSettingRow>
      <NextStepSettingRow label={t("proof.photos")} hint={draft.photos > 0 && t("proof.photosHint")}>
        {draft.photos > 0 && (
          <NumberInput
            size="sm"
            aria-label={t("proof.photosCount")}
            value={draft.photos}
            min={1}
            step={1}
            disabled={isSaving}
            mayBeUnread
            className="w-16"
            onValueChange={(count) =>
              edit({ photos: Number.isInteger(count) && Number(count) > 0 ? Number(count) : 1 })
            }
          />
        )}
        <Switch
          aria-label={t("proof.photos")}
          checked={draft.photos > 0}
          disabled={isSaving}
          onCheckedChange={(isOn) => edit({ photos: isOn ? Math.max(draft.photos, 1) : 0 })}
        />
      </NextStepSettingRow>
      <NextStepSettingRow label={t("proof.deliveryNote")} hint={t("proof.deliveryNoteHint")}>
        <Switch
          aria-label={t("proof.deliveryNote")}
          checked={draft.deliveryNote}
          disabled={isSaving}
          onCheckedChange={(deliveryNote) => edit({ deliveryNote })}
        />
      </NextStepSettingRow>
      <div className="flex flex-col items-start gap-2 py-3 text-sm">
        <p className="font-medium">{tConsignments("preferenceTitle")}</p>
        {isPreferenceLoading ? (
          <Skeleton className="h-9 w-56" />
        ) : (
          <ToggleGroup
            aria-label={tConsignments("preferenceTitle")}
            value={shownPreference}
            disabled={isSaving || !canManageFleetSettingsFromRoles(roles)}
            onValueChange={(next) => setChosen(PREFERENCES.find((known) => known === next))}
          >
            {PREFERENCES.map((option) => (
              <ToggleGroupItem key={option} value={option}>
                {tGuide(`consignments.${option}`)}
              </ToggleGroupItem>
            ))}
          </ToggleGroup>
        )}
        {shownPreference && (
          <p className="text-trovela-grey text-xs">{tConsignments(`preferenceOptions.${shownPreference}`)}</p>
        )}
      </div>
      <NextStepSettingRow
        label={t("proof.recipientsTitle")}
        hint={
          podDestinationCount > 0
            ? t("proof.recipientsSome", { count: podDestinationCount })
            : t("proof.recipientsNone")
        }
      >
        <DashboardLink
          href={`/${locale}/fleet/fleet?tab=pod-destinations`}
          onClick={onNavigate}
          className={buttonVariants({ variant: "outline", size: "chat" })}
        >
          {t(podDestinationCount > 0 ? "proof.recipientsManage" : "proof.recipientsAdd")}
        </DashboardLink>
      </NextStepSettingRow>
    </NextStepCardFrame>
  );
}
