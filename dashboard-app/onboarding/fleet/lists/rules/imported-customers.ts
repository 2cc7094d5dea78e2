/*
 * Stores the customers of an imported list one row after the other and keeps a progress entry per
 * row, so that a run that failed can be taken up again. saveImportedCustomers hands each row to
 * saveCustomer together with what is known of it, and files every step that comes back through a
 * callback. Within a row the order is fixed: contact, address and place carry the account's id,
 * and the place also carries the address's id. For a retry the caller passes the returned map back
 * in as the known progress.
 */
import { create } from "@bufbuild/protobuf";
import {
  type CrmAccount,
  CrmAccountSchema,
  CrmAccountType,
  type CrmAddress,
  CrmAddressSchema,
  type CrmContact,
  CrmContactSchema,
  type CrmPlace,
  CrmPlaceSchema,
} from "#sdk/gen/crm/v1/crm_pb";
import type { ListedCustomer } from "../data/read-fleet-setup-list";

/** How much of a customer is stored. */
export type CustomerProgress = {
  accountId: string;
  etag: string;
  hasContact?: boolean;
  addressId?: string;
  /** Nothing of the customer is missing any more. */
  isDone?: boolean;
};
/**
 * The key is the row number from the list, so a retry has to come with the same numbering.
 */
export type ImportedCustomers = ReadonlyMap<number, CustomerProgress>;

/**
 * With the name "account" this is a call that takes organizationId and account, and whose answer
 * may lack the account. That is why an id is read only after a check.
 */
type Creates<Name extends string, Record> = (
  request: { organizationId: string } & { [Key in Name]: Record },
) => Promise<{ [Key in Name]?: { id: string; etag: string } | undefined }>;

export type CustomerDirectory = {
  createAccount: Creates<"account", CrmAccount>;
  createContact: Creates<"contact", CrmContact>;
  createAddress: Creates<"address", CrmAddress>;
  createPlace: Creates<"place", CrmPlace>;
};

type CustomerImport = {
  organizationId: string;
  rows: readonly ListedCustomer[];
  /** What an earlier try has stored. */
  known: ImportedCustomers;
  directory: CustomerDirectory;
};

/** Stores the customers of a list. It ends at the first failure and tells how far it came, so that the next try goes on there. */
export async function saveImportedCustomers({ organizationId, rows, known, directory }: CustomerImport) {
  // A copy, so the caller's map stays unchanged while steps are added.
  const saved = new Map(known);
  try {
    for (const row of rows) {
      // Each step is filed as soon as it is reached, not when the row ends. A row that throws
      // halfway therefore still leaves its last step in the map.
      await saveCustomer(organizationId, row, saved.get(row.row), directory, (step) => saved.set(row.row, step));
    }
    return { saved, isComplete: true };
  } catch {
    return { saved, isComplete: false };
  }
}

async function saveCustomer(
  organizationId: string,
  row: ListedCustomer,
  before: CustomerProgress | undefined,
  directory: CustomerDirectory,
  remember: (progress: CustomerProgress) => void,
): Promise<void> {
  const { name, contactName, email, phone, street, postalCode, city, country } = row;
  if (before?.isDone) return;
  let progress = before;
  const reach = (step: CustomerProgress) => {
    remember(step);
    return step;
  };

  if (!progress) {
    const account = create(CrmAccountSchema, { displayName: name, type: CrmAccountType.COMPANY });
    const answer = await directory.createAccount({ organizationId, account });
    if (!answer.account) throw new Error("CreateAccount returned no account.");
    progress = reach({ accountId: answer.account.id, etag: answer.account.etag });
  }
  const { accountId } = progress;

  // One of the three details is enough for a contact. A row with only an email gets a contact
  // under the customer's own name.
  if (!progress.hasContact && (contactName || email || phone)) {
    const person = { name: contactName || name, email: email ?? "", phone: phone ?? "" };
    const contact = create(CrmContactSchema, { accountId, ...person, isPrimary: true });
    await directory.createContact({ organizationId, contact });
    progress = reach({ ...progress, hasContact: true });
  }

  // Without both street and city there is neither address nor place, and the row still counts as
  // done.
  if (street && city) {
    if (!progress.addressId) {
      const town = [postalCode, city].filter(Boolean).join(" ");
      const address = create(CrmAddressSchema, {
        formattedAddress: [street, town, country].filter(Boolean).join(", "),
        streetLine1: street,
        postalCode: postalCode ?? "",
        city,
        country: country ?? "",
      });
      const answer = await directory.createAddress({ organizationId, address });
      if (!answer.address) throw new Error("CreateAddress returned no address.");
      progress = reach({ ...progress, addressId: answer.address.id });
    }
    // The place has no mark of its own. If creating it throws, the address id is already
    // remembered, so the next try skips the address and repeats only the place.
    const { addressId = "" } = progress;
    const place = create(CrmPlaceSchema, { accountId, addressId, label: name });
    await directory.createPlace({ organizationId, place });
  }
  reach({ ...progress, isDone: true });
}
