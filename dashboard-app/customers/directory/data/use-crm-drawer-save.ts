import { create } from "@bufbuild/protobuf";
import { type CrmAddress, CrmContactSchema, CrmPlaceSchema } from "#sdk/gen/crm/v1/crm_pb";
import { type CrmFormValues, crmFormValuesFromRecord } from "../rules/crm-form-utils";
import {
  buildCrmAccount,
  buildCrmAddress,
  buildCrmContact,
  buildCrmPlace,
  crmAddressChanged,
  laidOverAddress,
  writtenAddress,
} from "../rules/crm-record-values";
import type { CrmSectionRecord } from "../rules/crm-records";
import { locateCrmAddress } from "./locate-crm-address";
import { useCrmRecordSubmit } from "./use-crm-record-submit";

/** What comes after a business partner is saved: nothing, or a person or a place there. */
export type CrmSaveMode = "close" | "contact" | "place";

type CrmDrawerSave = {
  record: CrmSectionRecord;
  values: CrmFormValues;
  mode: CrmSaveMode;
  addresses: readonly CrmAddress[];
  /** Hears of a place's address as soon as it is saved: the place itself may still fail. */
  onAddressSaved: (address: CrmAddress) => void;
};

/** Saves what the drawer holds. Answers with the record to go on with, or nothing when the drawer can close. */
export function useCrmDrawerSave(organizationId: string) {
  const submit = useCrmRecordSubmit(organizationId);

  /** The address of a place: the chosen one with its changes, or a new one. */
  async function settleAddress({ record, values: typed, addresses, onAddressSaved }: CrmDrawerSave): Promise<string> {
    const chosen = addresses.find(({ id }) => id === typed.addressId);
    const values = chosen ? laidOverAddress(chosen, crmFormValuesFromRecord(record), typed) : typed;
    const isChanged = Boolean(chosen?.etag) && chosen !== undefined && crmAddressChanged(chosen, values);
    const isNew = !values.addressId && (values.formattedAddress.trim() || writtenAddress(values)) !== "";
    if (!isChanged && !isNew) return values.addressId;
    const address = buildCrmAddress(organizationId, await locateCrmAddress(values), isNew ? undefined : chosen);
    const saved = await submit({ section: "addresses", value: address }, { silent: true });
    if (saved?.section !== "addresses" || !saved.value) return values.addressId;
    onAddressSaved(saved.value);
    return saved.value.id;
  }

  return async (task: CrmDrawerSave): Promise<CrmSectionRecord | undefined> => {
    const { record, values, mode } = task;
    if (record.section === "accounts") {
      const saved = await submit({ section: "accounts", value: buildCrmAccount(organizationId, values, record.value) });
      if (mode === "close" || !saved?.value) return undefined;
      const at = { organizationId, accountId: saved.value.id };
      return mode === "contact"
        ? { section: "contacts", value: create(CrmContactSchema, at) }
        : { section: "places", value: create(CrmPlaceSchema, at) };
    }
    if (record.section === "contacts") {
      await submit({ section: "contacts", value: buildCrmContact(organizationId, values, record.value) });
    } else if (record.section === "addresses") {
      const located = await locateCrmAddress(values);
      await submit({ section: "addresses", value: buildCrmAddress(organizationId, located, record.value) });
    } else {
      const addressId = await settleAddress(task);
      const place = buildCrmPlace(organizationId, { ...values, addressId }, record.value);
      await submit({ section: "places", value: place });
    }
    return undefined;
  };
}
