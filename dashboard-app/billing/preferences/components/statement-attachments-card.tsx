/*
 * Lets a manager choose what is attached to the monthly statement and whether delivery notes come
 * along, and saves both together. The record form takes its values from the config, holds the
 * edits and says whether anything changed; the card feeds it changes and shows how its save went.
 * After a save the normalized answer goes into the query cache and back to the form. Other members
 * see the same controls locked, without a save row.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useId } from "react";
import {
  getOrganizationBillingConfig,
  normalizeOrganizationBillingConfig,
  type OrganizationBillingConfig,
  organizationBillingConfigQuery,
  type StatementAttachments,
  setOrganizationStatementAttachments,
} from "#app/billing";
import { useRecordForm } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Checkbox, RadioGroup, RadioOptionCard } from "#ui/fields";
import { AdministrationSurface } from "#ui/tables";
import { SaveRow } from "./invoice-cadence-card";

/**
 * Sets the order of the option cards; each entry also begins two translation keys, such as
 * single_pdf.label and single_pdf.hint.
 */
const OPTIONS = ["invoices", "single_pdf"] as const satisfies StatementAttachments[];

/** What comes with the monthly statement. */
export function StatementAttachmentsCard(props: { organizationId: string; config: OrganizationBillingConfig }) {
  const { organizationId, config } = props;
  const t = useTranslations("settingsPage.organization.statementAttachments");
  // One generated id ties the checkbox to its label and, with "-hint" added, to its description.
  const notesId = useId();
  const queryClient = useQueryClient();
  const { roles } = useActiveMemberRoles();
  const mayManage = canManageFleetBillingFromRoles(roles);
  const form = useRecordForm({
    record: config,
    // Picks the two config fields edited here and gives them the shorter names that save and
    // change work with.
    valuesOf: ({ statementAttachments, statementDeliveryNotes }) => ({
      attachments: statementAttachments,
      deliveryNotes: statementDeliveryNotes,
    }),
    hasVersion: false,
    // Normalized like the answer in save, so both return the same shape.
    read: async () => normalizeOrganizationBillingConfig(await getOrganizationBillingConfig(organizationId)),
    async save({ values: { attachments, deliveryNotes } }) {
      // Both values go in one call, so the one that was not touched is sent along as the form
      // holds it.
      const stored = await setOrganizationStatementAttachments(organizationId, attachments, deliveryNotes);
      const now = normalizeOrganizationBillingConfig(stored);
      queryClient.setQueryData(organizationBillingConfigQuery(organizationId).queryKey, now);
      return now;
    },
  });
  const { values: value, isChanged, save } = form;
  // Locked during a save as well, so that the screen keeps showing the values that were sent.
  const isLocked = !mayManage || save.isPending;
  // The radio group and the checkbox both edit through here, each passing just its own field. The
  // reset takes away a "saved" or error line that belonged to the values before this edit.
  const change = (changes: Partial<typeof value>) => {
    save.reset();
    form.change(changes);
  };

  return (
    <AdministrationSurface className="flex flex-col gap-4 text-sm">
      <header>
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <p className="text-trovela-grey">{t("description")}</p>
      </header>
      <RadioGroup
        aria-label={t("title")}
        value={value.attachments}
        disabled={isLocked}
        onValueChange={(next) => {
          // The radio group hands over a plain string. Looking it up narrows its type, and a
          // string that is no option leaves the form as it was.
          const attachments = OPTIONS.find((option) => option === next);
          if (attachments) change({ attachments });
        }}
        className="sm:grid-cols-2"
      >
        {OPTIONS.map((option) => (
          <RadioOptionCard
            key={option}
            value={option}
            label={t(`${option}.label`)}
            description={t(`${option}.hint`)}
            selected={value.attachments === option}
            disabled={isLocked}
          />
        ))}
      </RadioGroup>
      <div className="flex items-start gap-3">
        <Checkbox
          id={notesId}
          checked={value.deliveryNotes}
          disabled={isLocked}
          aria-describedby={`${notesId}-hint`}
          onCheckedChange={(deliveryNotes) => change({ deliveryNotes })}
        />
        <div>
          <label htmlFor={notesId}>{t("deliveryNotes.label")}</label>
          <p id={`${notesId}-hint`} className="text-trovela-grey">
            {t("deliveryNotes.hint")}
          </p>
        </div>
      </div>
      <p className="text-trovela-grey">{t("effective")}</p>
      {mayManage && (
        <SaveRow
          isSaving={save.isPending}
          isChanged={isChanged}
          label={t(save.isPending ? "saving" : "save")}
          saved={save.isSuccess && t("saved")}
          error={save.isError && t("error")}
          onSave={() => save.mutate()}
        />
      )}
    </AdministrationSurface>
  );
}
