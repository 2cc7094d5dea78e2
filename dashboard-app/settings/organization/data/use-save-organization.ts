import { useMutation } from "@tanstack/react-query";
import { type AuthOrganization, authClient, readAuthOrganization, useActiveOrganization } from "#app/runtime";
import { changedFields } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  type OrganizationFields,
  type OrganizationForm,
  organizationChanges,
  organizationForm,
} from "../rules/organization-changes";

const ADDRESS_FIELDS = ["street", "postalCode", "city", "country"] as const;

/** What an organization says of itself, as it is stored now. Its free data are written as a whole. */
async function readStored(organizationId: string): Promise<AuthOrganization> {
  const { data, error } = await readAuthOrganization({ organizationId });
  if (!data) throw error ?? new Error("The organization could not be read");
  return data;
}

export const isSlugTaken = (error: unknown): boolean =>
  (error as { code?: unknown } | null)?.code === "ORGANIZATION_SLUG_ALREADY_TAKEN";

/** Saves what a member has typed about the organization, and says how it went. */
export function useSaveOrganization(organizationId: string, fields: OrganizationFields) {
  const t = useTranslations("settingsPage.organization.toast");
  const active = useActiveOrganization();
  return useMutation({
    mutationFn: async ({ typed, begun }: { typed: OrganizationForm; begun: OrganizationForm }) => {
      const stored = await readStored(organizationId);
      // What a colleague has saved meanwhile stays, unless it was changed here too.
      const form = { ...organizationForm(stored), ...changedFields(begun, typed, [ADDRESS_FIELDS]) };
      const data = organizationChanges(form, stored, fields);
      if (Object.keys(data).length === 0) return { isChanged: false, form };
      const { error } = await authClient.organization.update({ data: data as object, organizationId });
      if (error) throw error;
      return { isChanged: true, form };
    },
    onSuccess: async ({ isChanged }) => {
      if (isChanged) toast.success(t("updateSuccess"));
      else toast.info(t("noChanges"));
      await active.refetch();
    },
    onError(error) {
      console.error("Failed to update organization", error);
      if (!isSlugTaken(error)) toast.error(t("updateError"));
    },
    meta: { silent: true },
  });
}
