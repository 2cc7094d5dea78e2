/*
 * Renders the fields of a place: its account, address, contact person, kind, stop type and notes.
 * The values live in the parent, and each control reports a partial change. Some choices pull
 * others along: another account can clear the contact, and a chosen address fills the address
 * fields below it.
 */
import { useId } from "react";
import type { CrmAccount, CrmAddress, CrmContact, CrmPlace } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { SelectField, StandardInput, StandardTextarea } from "#ui/fields";
import { crmAddressValues, emptyCrmAddressValues } from "../rules/crm-form-utils";
import {
  CRM_PLACE_KINDS,
  CRM_STOP_TYPES,
  crmPlaceKindLabel,
  crmStopTypeLabel,
  formatCrmAddressLine,
} from "../rules/crm-utils";
import { CrmAddressFields } from "./crm-address-fields";
import { CrmAccountSelect } from "./crm-contact-form";
import { COMPACT_TEXTAREA, type CrmFormProps } from "./crm-form-props";

/**
 * Option value for an address that is not stored yet; it is shown while addressId is empty.
 */
const NEW_ADDRESS = "new";
/**
 * Option value for the empty contactId; the change handler turns it back into "".
 */
const NOBODY = "none";

type CrmPlaceFormProps = CrmFormProps & {
  place: CrmPlace | undefined;
  accounts: readonly CrmAccount[];
  contacts: readonly CrmContact[];
  addresses: readonly CrmAddress[];
};

export function CrmPlaceForm({ values, onChange, place, accounts, contacts, addresses }: CrmPlaceFormProps) {
  const t = useTranslations("fleetCrmManager");
  const id = useId();
  // With an account chosen, only its own people are offered; without one, every contact is.
  const people = contacts.filter(({ accountId }) => !values.accountId || accountId === values.accountId);
  return (
    <>
      <StandardInput
        label={t("placeFields.name")}
        size="sm"
        required
        value={values.label}
        onChange={({ target }) => onChange({ label: target.value })}
      />
      <CrmAccountSelect
        accountId={values.accountId}
        accounts={accounts}
        onChange={(accountId) => {
          // Searches all contacts and not people, because people is still filtered by the account
          // chosen before.
          const works = contacts.some((person) => person.id === values.contactId && person.accountId === accountId);
          // Example: a contact of account a1 is chosen. Switching to a2 sends accountId "a2" and
          // contactId "" in one change, so no render pairs the new account with the old person.
          // Switching to no account sends accountId alone and keeps the contact, as spreading ""
          // or false adds no keys.
          onChange({ accountId, ...(accountId && !works && { contactId: "" }) });
        }}
      />
      <SelectField
        id={`${id}-address`}
        size="sm"
        label={t("placeFields.address")}
        value={values.addressId || NEW_ADDRESS}
        options={[
          { value: NEW_ADDRESS, label: t("placeFields.newAddress") },
          ...addresses.map((address) => ({
            value: address.id,
            label: formatCrmAddressLine(address) || t("untitled"),
          })),
        ]}
        onValueChange={(addressId) => {
          // NEW_ADDRESS is not the id of an address, so the lookup finds nothing for it, and that
          // is the sign for a new one.
          const address = addresses.find((candidate) => candidate.id === addressId);
          // Without a match, the address fields go back to their empty values. With one, its
          // values are copied in; addressId and country come after the spread so that they win,
          // and an address without a country gets "DE". A changed addressId also changes the key
          // of CrmAddressFields, which remounts it and drops its local state.
          if (!address) onChange(emptyCrmAddressValues());
          else onChange({ ...crmAddressValues(address), addressId, country: address.country || "DE" });
        }}
      />
      <CrmAddressFields key={values.addressId} values={values} onChange={onChange} systemData={false} />
      <SelectField
        id={`${id}-contact`}
        size="sm"
        label={t("placeFields.contact")}
        value={values.contactId || NOBODY}
        placeholder={place?.contact?.name ?? ""}
        options={[
          { value: NOBODY, label: t("placeFields.noContact") },
          ...people.map((person) => ({ value: person.id, label: person.name || t("untitled") })),
        ]}
        onValueChange={(contactId) => onChange({ contactId: contactId === NOBODY ? "" : contactId })}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <SelectField
          id={`${id}-kind`}
          size="sm"
          label={t("placeFields.kind")}
          value={values.placeKind}
          placeholder={t("placeKinds.custom")}
          options={CRM_PLACE_KINDS.map((kind) => ({ value: String(kind), label: crmPlaceKindLabel(kind, t) }))}
          onValueChange={(placeKind) => onChange({ placeKind })}
        />
        <SelectField
          id={`${id}-stop`}
          size="sm"
          label={t("placeFields.stopType")}
          value={values.stopType}
          options={CRM_STOP_TYPES.map((type) => ({ value: String(type), label: crmStopTypeLabel(type, t) }))}
          onValueChange={(stopType) => onChange({ stopType })}
        />
      </div>
      <StandardTextarea
        containerStyle={COMPACT_TEXTAREA}
        label={t("placeFields.instructions")}
        value={values.instructions}
        onChange={({ target }) => onChange({ instructions: target.value })}
      />
      <StandardTextarea
        containerStyle={COMPACT_TEXTAREA}
        label={t("placeFields.accessNotes")}
        value={values.accessNotes}
        onChange={({ target }) => onChange({ accessNotes: target.value })}
      />
    </>
  );
}
