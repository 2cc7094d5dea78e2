import { type FieldGroups, laidOver } from "#app/runtime/records";
import type { AgreementPrice, CustomerAgreement } from "#sdk/forms";
import { changeRewritten } from "./change-rewritten";

/** A change of an agreement, made to whatever it is by then; null when the part to change is no longer there. */
export type AgreementChange = (agreement: CustomerAgreement) => CustomerAgreement | null;

const TOGETHER: FieldGroups<CustomerAgreement> = [
  ["dieselClause"],
  ["palletExchange", "palletNote"],
  ["validFrom", "validUntil"],
];

/** Changes terms as somebody has `found` them. What a colleague has changed meanwhile stays. */
export const changeTerms =
  (found: CustomerAgreement, changes: Partial<CustomerAgreement>): AgreementChange =>
  (agreement) =>
    laidOver(found, { ...found, ...changes }, agreement, TOGETHER);

/** Replaces, adds or removes one price, wherever it stands by now. */
export const changePrice =
  (before: AgreementPrice | null, next: AgreementPrice | null): AgreementChange =>
  (agreement) => {
    const subject = ({ label, unit, vehicleTypeId }: AgreementPrice) => ({ label, unit, vehicleTypeId });
    const prices = changeRewritten(agreement.prices, subject, before, next);
    return prices && { ...agreement, prices };
  };
