/*
 * Offers a handful of switches for how a fleet's team handles its own orders. One table drives the
 * switches, the type of the draft and the check for changes, so a further setting needs just a row
 * there and its texts. Edits lie over the stored settings until they are saved, and the step is
 * done after a successful save or when nothing has changed.
 */
import { useState } from "react";
import { type FleetSettings, useFleetSettings } from "#app/fleet/settings";
import { refusalText } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { toast } from "#ui/toast";
import type { FleetNextStepCardProps } from "./fleet-next-step-card";
import { NextStepCardFrame, NextStepSettingRow } from "./next-step-card-frame";

/**
 * Each row holds the name of the setting, the key of its label and the key of its hint. "as const"
 * keeps the names literal, which the type below needs.
 */
const SETTINGS = [
  ["allowDriverSelf", "selfAcceptLabel", "selfAccept"],
  ["internalOrderCreatePricingVisible", "createPricingVisibleLabel", "sellPrice"],
  ["internalOrderCreateBuyPriceVisible", "createBuyPriceVisibleLabel", "buyPrice"],
  ["internalOrderStopCustomersEnabled", "stopCustomersEnabledLabel", "stopCustomers"],
  ["internalOrderStopActivitiesEnabled", "stopActivitiesEnabledLabel", "stopActivities"],
] as const;

type Draft = Pick<FleetSettings, (typeof SETTINGS)[number][0]>;

/** How the fleet's team works with its own orders. */
export function WorkingStyleCard({ step, organizationId, onBack, onDone, onOpenAll }: FleetNextStepCardProps) {
  const t = useTranslations("fleetGettingStarted.next.cards");
  const tLabels = useTranslations("promotionsDashboard.fleetOperations.internalOrders");
  const tMessages = useTranslations("settingsPage.fleetSettings.messages");
  const found = useFleetSettings(organizationId);
  const { data: settings, update, isUpdating } = found;
  // What is edited does not follow the settings, which may be read again meanwhile.
  const [edited, setEdited] = useState<Partial<Draft>>({});
  // A switch flipped and flipped back equals the stored value again, so the button returns to
  // "keep".
  const isChanged = SETTINGS.some(([name]) => edited[name] !== undefined && edited[name] !== settings?.[name]);

  async function save(): Promise<void> {
    if (!settings) return;
    if (isChanged) {
      try {
        // Sends the touched settings alone, so the others cannot be overwritten with values read
        // earlier.
        await update(edited);
        toast.success(tMessages("updated"));
      } catch (error) {
        toast.error(refusalText(error) || tMessages("updateFailed"));
        // Skips onDone: the card stays open and the edits remain for another try.
        return;
      }
    }
    onDone();
  }

  // An edit wins over the stored value even when it is false, since ?? passes over null and
  // undefined alone.
  return (
    <NextStepCardFrame
      step={step}
      allLabel={t("allSettings")}
      settings={found}
      isSaving={isUpdating}
      isChanged={isChanged}
      onBack={onBack}
      onOpenAll={onOpenAll}
      onSave={save}
    >
      {SETTINGS.map(([name, label, hint]) => (
        <NextStepSettingRow key={name} label={tLabels(label)} hint={t(`workingStyle.${hint}`)}>
          <Switch
            aria-label={tLabels(label)}
            checked={edited[name] ?? settings?.[name] ?? false}
            disabled={isUpdating}
            onCheckedChange={(isOn) => setEdited((known) => ({ ...known, [name]: isOn }))}
          />
        </NextStepSettingRow>
      ))}
    </NextStepCardFrame>
  );
}
