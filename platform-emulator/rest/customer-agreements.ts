/*
 * Keeps one agreement per fleet and customer account, and lets the fleet list, read, write and
 * delete them. The key joins the organization's id and the account's id, so a listing is a scan of
 * store.values by prefix. Writing and deleting both pass through readCurrent, which compares
 * versions before anything changes.
 */
import { type CustomerAgreementRecord, customerAgreementWriteSchema } from "#sdk/forms";
import type { Backend } from "../backend";
import type { Store } from "../store/store";
import { memberWith, notFound, RestRefusal, type RestRoute, route, routeWithBody } from "./rest-route";

const PATH = "/api/fleet/customer-agreements";

/**
 * The closing slash keeps ids apart that begin alike: without it, the prefix for org-1 would also
 * match the keys of org-10.
 */
const prefix = (organizationId: string) => `customer-agreement/${organizationId}/`;

export const agreementWith = ({ values }: Pick<Store, "values">, organizationId: string, crmAccountId: string) =>
  values.get(prefix(organizationId) + crmAccountId) as CustomerAgreementRecord | undefined;

/** What a fleet and each of its customers have agreed on. */
export function customerAgreementRoutes({ store, clock }: Backend): RestRoute[] {
  // An agreement that does not exist counts as version 0, so creating one takes expectedVersion 0.
  // Returns the held record, or undefined if there is none.
  const readCurrent = (key: string, expectedVersion: number) => {
    const held = store.values.get(key) as CustomerAgreementRecord | undefined;
    if (expectedVersion !== (held?.version ?? 0)) {
      throw new RestRefusal(409, "version_conflict", "the agreement has changed");
    }
    return held;
  };

  return [
    route("GET", PATH, (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      const records = [...store.values].flatMap(([key, value]) =>
        key.startsWith(prefix(organizationId)) ? (value as CustomerAgreementRecord) : [],
      );
      // Sorting in place is harmless here, since flatMap has just built this array; German
      // collation puts Ä next to A rather than after Z.
      return { agreements: records.sort((a, b) => a.customerName.localeCompare(b.customerName, "de")) };
    }),

    route("GET", `${PATH}/{id}`, (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      const record = store.values.get(prefix(organizationId) + request.params.id);
      if (!record) throw notFound("agreement");
      return record;
    }),

    routeWithBody("PUT", `${PATH}/{id}`, customerAgreementWriteSchema, (request) => {
      const { organizationId, name } = memberWith(request, "fleetAdministration");
      const crmAccountId = request.params.id ?? "";
      const { expectedVersion, customerName, agreement } = request.body;
      const key = prefix(organizationId) + crmAccountId;
      // Must run before the write; its result is not needed, only its refusal. Once it passes,
      // expectedVersion equals the held version, so adding 1 below gives the next one.
      readCurrent(key, expectedVersion);
      const record: CustomerAgreementRecord = {
        crmAccountId,
        customerName,
        agreement,
        version: expectedVersion + 1,
        updatedAt: clock.now().toISOString(),
        updatedByName: name,
      };
      store.values.set(key, record);
      return record;
    }),

    route("DELETE", `${PATH}/{id}`, (request) => {
      const { organizationId } = memberWith(request, "fleetAdministration");
      const key = prefix(organizationId) + request.params.id;
      // For an agreement that does not exist, expectedVersion 0 leads to 404 and any other number
      // to 409. After a deletion, counting starts again from 0.
      if (!readCurrent(key, Number(request.query.get("expectedVersion")))) throw notFound("agreement");
      store.values.delete(key);
      return { success: true };
    }),
  ];
}
