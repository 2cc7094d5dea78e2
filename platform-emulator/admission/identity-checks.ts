import type { VerificationPerson } from "#sdk/gen/payments/v1/verification_people_pb";
import type { Backend } from "../backend";
import { admissionRecords } from "./admission-records";

const QUARTER = 2_500;

/** Who has to confirm his identity: whoever runs, represents or owns a quarter of a company. */
export const takesIdentityCheck = (person: VerificationPerson): boolean =>
  person.representative || person.director || person.ownershipBasisPoints >= QUARTER;

/** How many people of a company have yet to confirm their identity. */
export function openIdentityChecks(backend: Pick<Backend, "store" | "accounts" | "clock">, organizationId: string) {
  const { persons } = admissionRecords(backend).peopleOf(organizationId);
  return persons.filter(
    (person) =>
      takesIdentityCheck(person) && !backend.store.values.get(`identity-approved/${organizationId}/${person.id}`),
  ).length;
}
