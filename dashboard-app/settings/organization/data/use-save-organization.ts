import { type AuthOrganization, authClient, readAuthOrganization, useActiveOrganization } from "#app/runtime";
import { useRecordForm } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { type OrganizationFields, organizationChanges, organizationForm } from "../rules/organization-changes";

const ADDRESS_FIELDS = ["street", "postalCode", "city", "country"] as const;

/** What an organization says of itself, as it is stored now. Its free data are written as a whole. */
async function readStored(organizationId: string): Promise<AuthOrganization> {
  const { data, error } = await readAuthOrganization({ organizationId });
  if (!data) throw error ?? new Error("The organization could not be read");
  return data;
}

export const isSlugTaken = (error: unknown): boolean =>
  (error as { code?: unknown } | null)?.code === "ORGANIZATION_SLUG_ALREADY_TAKEN";

/** What an organization says of itself, as a form that others may change too. */
export function useOrganizationForm(organization: AuthOrganization, fields: OrganizationFields) {
  return useRecordForm({
    record: organization,
    valuesOf: organizationForm,
    together: [ADDRESS_FIELDS, ["billingAddress"]],
    hasVersion: false,
    read: () => readStored(organization.id),
    async save({ record, values }) {
      const data = organizationChanges(values, record, fields);
      const { error } = await authClient.organization.update({ data: data as object, organizationId: record.id });
      if (error) throw error;
      return { ...record, ...data };
    },
  });
}

/** What follows a save, and says how it went. */
export function useOrganizationSaved() {
  const t = useTranslations("settingsPage.organization.toast");
  const active = useActiveOrganization();
  return {
    async onSuccess() {
      toast.success(t("updateSuccess"));
      await active.refetch();
    },
    onError(error: Error) {
      console.error("Failed to update organization", error);
      if (!isSlugTaken(error)) toast.error(t("updateError"));
    },
  };
}
