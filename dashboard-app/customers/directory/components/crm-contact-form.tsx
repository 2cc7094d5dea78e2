/*
 * Renders the editable fields of a contact, together with the account picker that the place form
 * uses as well. Both are controlled: they keep no values of their own, and each edit goes up
 * through onChange, from the form as a partial change that holds just the edited key. The picker
 * translates between the empty account id in the form values and the option value its select works
 * with.
 */
import { useId } from "react";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { PhoneInputLazy, SelectField, StandardInput, Switch } from "#ui/fields";
import type { CrmFormProps } from "./crm-form-props";

/**
 * Stands in for the empty account id inside the select, so that having no account is an option
 * with a value of its own. It must not equal a real account id, or choosing that account would be
 * read back as none.
 */
const NOBODY = "none";

type CrmAccountSelectProps = {
  accountId: string;
  accounts: readonly CrmAccount[];
  onChange: (accountId: string) => void;
};

/**
 * Callers deal in plain ids: "" goes in and comes out for no account, and the option value stays
 * in here. An account without a displayName is listed as untitled rather than as a blank row.
 */
export function CrmAccountSelect({ accountId, accounts, onChange }: CrmAccountSelectProps) {
  const t = useTranslations("fleetCrmManager");
  const id = useId();
  return (
    <SelectField
      id={id}
      size="sm"
      label={t("accountLabel")}
      helperText={t("contactFields.accountHint")}
      value={accountId || NOBODY}
      options={[
        { value: NOBODY, label: t("noAccount") },
        ...accounts.map(({ id: value, displayName }) => ({ value, label: displayName || t("untitled") })),
      ]}
      onValueChange={(value) => onChange(value === NOBODY ? "" : value)}
    />
  );
}

export function CrmContactForm({ values, onChange, accounts }: CrmFormProps & { accounts: readonly CrmAccount[] }) {
  const t = useTranslations("fleetCrmManager");
  // Ties the label to the switch, so that a click on its texts toggles it.
  const id = useId();
  return (
    <>
      <CrmAccountSelect
        accountId={values.accountId}
        accounts={accounts}
        onChange={(accountId) => onChange({ accountId })}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <StandardInput
          label={t("contactFields.name")}
          size="sm"
          required
          value={values.name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
        <StandardInput
          label={t("contactFields.role")}
          size="sm"
          helperText={t("contactFields.roleHint")}
          value={values.role}
          onChange={({ target }) => onChange({ role: target.value })}
        />
      </div>
      <PhoneInputLazy
        id="crm-contact-phone"
        className="h-10! text-sm!"
        label={t("contactFields.phone")}
        value={values.phone}
        onChange={({ target }) => onChange({ phone: target.value })}
      />
      <StandardInput
        label={t("contactFields.email")}
        size="sm"
        type="email"
        value={values.email}
        onChange={({ target }) => onChange({ email: target.value })}
      />
      <div className="flex items-center justify-between gap-4">
        <label htmlFor={id} className="flex flex-col text-sm">
          <span className="font-medium">{t("primaryContactLabel")}</span>
          <span className="text-trovela-grey text-xs">{t("primaryContactHelp")}</span>
        </label>
        <Switch id={id} checked={values.isPrimary} onCheckedChange={(isPrimary) => onChange({ isPrimary })} />
      </div>
    </>
  );
}
