/*
 * Checks after an unanswered save whether it went through: the record is read again by its section
 * and id, then compared field by field with what was sent. A failed read is not caught here and
 * reaches the caller.
 */
import { createClient } from "@connectrpc/connect";
import { crmTransport } from "#app/runtime";
import { changedFields } from "#app/runtime/records";
import { CrmService } from "#sdk/gen/crm/v1/crm_pb";
import type { CrmSectionRecord } from "../rules/crm-records";

const crm = createClient(CrmService, crmTransport);

const SET_BY_PLATFORM = ["etag", "createdAt", "updatedAt", "lastUsedAt", "useCount", "address", "contact"];

/** The record as it is now, if a save that seems to have failed has only lost its answer. */
export async function findSavedCrmRecord(sent: CrmSectionRecord): Promise<CrmSectionRecord | undefined> {
  // A record without an id cannot be read again.
  if (!sent.value?.id) return undefined;
  const found = await readAgain(sent.section, sent.value);
  // If just `etag` and `updatedAt` differ, the save counts as done; if a name differs too, it does
  // not. No difference at all also counts as saved.
  const isSaved =
    found.value &&
    Object.keys(changedFields<object>(sent.value, found.value)).every((name) => SET_BY_PLATFORM.includes(name));
  return isSaved ? found : undefined;
}

async function readAgain(
  section: CrmSectionRecord["section"],
  { id, organizationId }: { id: string; organizationId: string },
): Promise<CrmSectionRecord> {
  if (section === "accounts") {
    return { section, value: (await crm.getAccount({ organizationId, accountId: id })).account };
  }
  if (section === "contacts") {
    return { section, value: (await crm.getContact({ organizationId, contactId: id })).contact };
  }
  if (section === "addresses") {
    return { section, value: (await crm.getAddress({ organizationId, addressId: id })).address };
  }
  // What is left after the other sections is a place.
  return { section, value: (await crm.getPlace({ organizationId, placeId: id })).place };
}
