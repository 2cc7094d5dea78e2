/*
 * Walks through the contents of a consignment note and gathers a path for each gap, so that a form
 * can point at all of them at once. An empty list means that nothing checked here is lacking. The
 * paths come in the order of the checks: parties, places, route, texts, goods, then the
 * confirmation of ordinary freight.
 */
import { isKnownCountryCode } from "../forms/country-codes";
import { type ConsignmentContents, ConsignmentDocumentKind } from "../gen/documents/v1/consignments_pb";
import { consignmentRouteKind } from "./route-kind";

const PARTIES = ["sender", "carrier", "consignee"] as const;
const PLACES = ["takeover", "delivery"] as const;
const TEXTS = ["issuePlace", "issueDate", "takeoverDate", "transportCharges", "chargesPayer"] as const;

const isBlank = (text: string | undefined) => !text?.trim();

/** What a consignment note still lacks before it can be issued, as paths such as "sender.address" or "goods.0.unit". */
export function findMissingConsignmentFields(contents: ConsignmentContents): string[] {
  const missing: string[] = [];
  // Adds the path only if the check failed, and never stops early, so one call reports all gaps
  // together.
  const need = (path: string, isMissing: boolean) => isMissing && missing.push(path);

  for (const name of PARTIES) {
    const party = contents[name];
    need(`${name}.legalName`, isBlank(party?.legalName));
    need(`${name}.address`, isBlank(party?.address));
    need(`${name}.countryCode`, !isKnownCountryCode(party?.countryCode ?? ""));
  }
  for (const name of PLACES) {
    need(`${name}.address`, isBlank(contents[name]?.address));
    need(`${name}.countryCode`, !isKnownCountryCode(contents[name]?.countryCode ?? ""));
  }
  // The route counts as a gap only once both countries are known; until then the two countryCode
  // paths already say what to fill in. From FR to FR, for instance, both codes can be right and
  // still no kind of note applies, which yields "route".
  const countries = PLACES.map((name) => contents[name]?.countryCode ?? "") as [string, string];
  const isUncovered = consignmentRouteKind(...countries) === ConsignmentDocumentKind.UNSPECIFIED;
  need("route", countries.every(isKnownCountryCode) && isUncovered);
  for (const name of TEXTS) need(name, isBlank(contents[name]));
  need("goods", contents.goods.length === 0);
  contents.goods.forEach((line, index) => {
    need(`goods.${index}.description`, isBlank(line.description));
    // The quantity is a bigint in thousandths, hence 0n: half a unit is 500n and passes, while
    // zero and negative amounts are reported.
    need(`goods.${index}.quantity`, line.quantityMilli <= 0n);
    need(`goods.${index}.unit`, !line.unitCode);
    need(`goods.${index}.packingMethod`, isBlank(line.packingMethod));
    need(`goods.${index}.packageCount`, line.packageCount <= 0);
  });
  need("ordinaryFreight", !contents.ordinaryFreightConfirmed);
  return missing;
}
