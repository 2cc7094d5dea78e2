/*
 * Sends one CRM record to the backend and tells the user how it went. The returned function hands
 * the record to an inner writer, which creates or updates it depending on whether it has an id,
 * then invalidates the organization's CRM queries and resolves with the stored record. A failure
 * becomes a toast before it is rethrown, so a caller that chains saves stops at the first one that
 * fails.
 */
import { useQueryClient } from "@tanstack/react-query";
import { invalidateFleetCrmQueries, useFleetCrmMutations } from "#app/fleet/partners";
import { refusalText, refusedFor } from "#app/runtime";
import { isVersionConflict } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { CrmSectionRecord } from "../rules/crm-records";

/** The sender of order e-mails that another partner has already, if that is what a save failed on. */
export function orderEmailSenderTakenFromError(error: unknown): string | undefined {
  const taken = refusedFor(error, "CRM_ORDER_EMAIL_SENDER_TAKEN");
  // A refusal that names no sender still gives a string, because undefined is how the caller
  // learns that the save failed on something else.
  return taken && (taken.metadata.sender ?? "");
}

/** Saves a record of any kind and says how it went. A failure is thrown on, so that the form stays open. */
export function useCrmRecordSubmit(organizationId: string) {
  const t = useTranslations("fleetCrmManager");
  const tForm = useTranslations("recordForm");
  const queryClient = useQueryClient();
  const write = useCrmRecordWrite(organizationId);

  return async (record: CrmSectionRecord, { silent = false } = {}): Promise<CrmSectionRecord | undefined> => {
    // Nothing is sent and no toast appears without an organization or a value; the caller gets
    // undefined.
    if (!organizationId || !record.value) return undefined;
    try {
      const answer = await write(record);
      // A new record without its id could be neither linked nor changed.
      if (!answer.value && !record.value.id) throw new Error("The record came back without its id");
      if (!silent) toast.success(t("recordSaved"));
      await invalidateFleetCrmQueries(queryClient, organizationId);
      // An update may be answered without its record. What was sent then takes its place, and it
      // has an id already.
      return answer.value ? answer : record;
    } catch (error) {
      const sender = orderEmailSenderTakenFromError(error);
      if (sender !== undefined) toast.error(t("orderEmailSenderTaken", { sender }));
      else if (isVersionConflict(error)) toast.error(tForm("changedMeanwhile"));
      else toast.error(refusalText(error) ?? t("recordSaveFailed"));
      throw error;
    }
  };
}

function useCrmRecordWrite(organizationId: string) {
  const crm = useFleetCrmMutations();
  return async (record: CrmSectionRecord): Promise<CrmSectionRecord> => {
    // A missing or empty id marks a record that is not stored yet.
    const isNew = !record.value?.id;
    const { section } = record;
    if (section === "accounts") {
      const request = { organizationId, account: record.value };
      const saved = await (isNew ? crm.createAccount.mutateAsync(request) : crm.updateAccount.mutateAsync(request));
      return { section, value: saved.account };
    }
    if (section === "contacts") {
      const request = { organizationId, contact: record.value };
      const saved = await (isNew ? crm.createContact.mutateAsync(request) : crm.updateContact.mutateAsync(request));
      return { section, value: saved.contact };
    }
    if (section === "addresses") {
      const request = { organizationId, address: record.value };
      const saved = await (isNew ? crm.createAddress.mutateAsync(request) : crm.updateAddress.mutateAsync(request));
      return { section, value: saved.address };
    }
    // The returns above leave only places, so the value is a place here.
    const request = { organizationId, place: record.value };
    const saved = await (isNew ? crm.createPlace.mutateAsync(request) : crm.updatePlace.mutateAsync(request));
    return { section, value: saved.place };
  };
}
