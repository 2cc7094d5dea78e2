import { isKnownCountryCode } from "../forms/country-codes";
import { ConsignmentDocumentKind } from "../gen/documents/v1/consignments_pb";

/** The states that have joined the convention on international carriage by road. */
const CMR_STATES = new Set(
  (
    "AL AM AT AZ BA BE BG BY CH CY CZ DE DK EE ES FI FR GB GE GR HR HU IE IR IT JO KG KZ LB LT LU LV MA MD ME MK MN MT NL " +
    "NO OM PK PL PT RO RS RU SE SI SK SY TJ TM TN TR UA UZ"
  ).split(" "),
);

/** Which consignment note a carriage gets: the convention holds between two states as soon as one of them has joined it. */
export function consignmentRouteKind(takeoverCountry: string, deliveryCountry: string): ConsignmentDocumentKind {
  const [from, to] = [takeoverCountry.trim().toUpperCase(), deliveryCountry.trim().toUpperCase()];
  const { UNSPECIFIED, INTERNATIONAL_CMR, GERMAN_FREIGHT_NOTE } = ConsignmentDocumentKind;
  if (!isKnownCountryCode(from) || !isKnownCountryCode(to)) return UNSPECIFIED;
  if (from === to) return from === "DE" ? GERMAN_FREIGHT_NOTE : UNSPECIFIED;
  return CMR_STATES.has(from) || CMR_STATES.has(to) ? INTERNATIONAL_CMR : UNSPECIFIED;
}
