/*
 * Shows the stored invoice cadence as a radio choice and saves another one on request. What is
 * shown is a local draft laid over the config passed in. Saving sends the shown value, writes the
 * normalized answer into the query cache under the organization's key and drops the draft, so the
 * card falls back on its config. Members who may not manage billing, and organizations without
 * invoicing, see the choice disabled and get no save row. That row is exported, because the
 * statement attachments card uses it too.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import {
  getOrganizationBillingConfig,
  type InvoiceCadence,
  normalizeOrganizationBillingConfig,
  type OrganizationBillingConfig,
  organizationBillingConfigQuery,
  setOrganizationInvoiceCadence,
} from "#app/billing";
import { useChange } from "#app/runtime/changes";
import { useUnsavedChanges } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";

/**
 * The order here is the order of the radio buttons, and each entry is also the translation key of
 * its label.
 */
const CADENCES = ["per_order", "monthly"] as const satisfies InvoiceCadence[];

type BillingCardProps = { organizationId: string; config: OrganizationBillingConfig };

/** One invoice for each order, or one a month. */
export function InvoiceCadenceCard({ organizationId, config }: BillingCardProps) {
  const t = useTranslations("settingsPage.organization.invoiceCadence");
  const queryClient = useQueryClient();
  const { roles } = useActiveMemberRoles();
  const mayManage = canManageFleetBillingFromRoles(roles);
  // Undefined while nothing is chosen, so that the stored cadence shows through.
  const [draft, setDraft] = useState<InvoiceCadence>();
  const save = useChange({
    send: (cadence: InvoiceCadence) => setOrganizationInvoiceCadence(organizationId, cadence),
    // Without an answer to the save, the config is read again. If it already holds the cadence
    // that was sent, it stands in for the answer; otherwise the result is undefined.
    ifUnanswered: async (cadence) => {
      const now = await getOrganizationBillingConfig(organizationId);
      return now?.invoiceCadence === cadence ? now : undefined;
    },
    onSuccess(stored) {
      const { queryKey } = organizationBillingConfigQuery(organizationId);
      // The cache is filled before the draft goes, since without a draft the card shows whatever
      // the config holds.
      queryClient.setQueryData(queryKey, normalizeOrganizationBillingConfig(stored));
      setDraft(undefined);
    },
  });
  const value = draft ?? config.invoiceCadence;
  // Going back to the stored cadence counts as no change: with monthly stored, choosing per_order
  // and then monthly leaves a draft but nothing unsaved.
  useUnsavedChanges(value !== config.invoiceCadence, save.isPending);

  return (
    <AdministrationSurface className="flex flex-col gap-4 text-sm">
      <h3 className="font-semibold text-lg">{t("title")}</h3>
      <RadioGroup
        aria-label={t("title")}
        value={value}
        disabled={!mayManage || save.isPending || !config.invoiceEnabled}
        onValueChange={(next) => {
          // Clears the last result, so that "saved" or an error does not stand beside a newer
          // choice.
          save.reset();
          setDraft(CADENCES.find((cadence) => cadence === next));
        }}
      >
        {CADENCES.map((cadence) => (
          <label key={cadence} className="flex items-center gap-3">
            <RadioGroupItem value={cadence} />
            {t(cadence)}
          </label>
        ))}
      </RadioGroup>
      <p className="text-trovela-grey">{t(config.invoiceEnabled ? "effective" : "notEnabled")}</p>
      {mayManage && config.invoiceEnabled && (
        <SaveRow
          isSaving={save.isPending}
          isChanged={value !== config.invoiceCadence}
          label={t(save.isPending ? "saving" : "save")}
          saved={save.isSuccess && t("saved")}
          error={save.isError && t("error")}
          onSave={() => save.mutate(value)}
        />
      )}
    </AdministrationSurface>
  );
}

type SaveRowProps = {
  isSaving: boolean;
  isChanged: boolean;
  label: string;
  saved: string | false;
  error: string | false;
  onSave: () => void;
};

/** Saves one card, and says beside the button how it went. */
export function SaveRow({ isSaving, isChanged, label, saved, error, onSave }: SaveRowProps) {
  return (
    <div className="flex flex-wrap items-center gap-3">
      <Button size="sm" className="px-4" disabled={isSaving || !isChanged} onClick={onSave}>
        {isSaving && <Spinner className="size-4" />}
        {label}
      </Button>
      {saved && <p role="status">{saved}</p>}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
    </div>
  );
}
