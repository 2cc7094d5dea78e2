/*
 * Checks how a map's answer becomes a verdict on an address, and how `localAddressIssue` weighs
 * that verdict against the street as typed. The lookup is handed in as a function, so the tests
 * need no network and can see what was asked.
 */
import { expect, it } from "vitest";
import { type AddressValidationResult, localAddressIssue, validateOnboardingAddress } from "./index";

/**
 * The long name serves as the short one too, except where they differ: the expected address holds
 * "DE", not "Deutschland".
 */
const part = (type: string, long_name: string, short_name = long_name) => ({ types: [type], long_name, short_name });
const route = part("route", "Hauptstraße");
/**
 * The postcode has to stay first, as one case drops it with `slice(1)`.
 */
const town = [part("postal_code", "50667"), part("locality", "Köln"), part("country", "Deutschland", "DE")];
const found = (...address_components: ReturnType<typeof part>[]) => ({
  status: "OK",
  results: [{ address_components, place_id: "p1" }],
});

// One complete house is valid, but two results that name different towns settle nothing and count
// as unresolved. A refusal for want of a key keeps its own status, apart from an address that was
// not found.
it.each([
  {
    name: "a house",
    answer: found(route, part("street_number", "5"), ...town),
    result: {
      status: "valid",
      address: { street: "Hauptstraße 5", postalCode: "50667", city: "Köln", country: "DE", placeId: "p1" },
    },
  },
  {
    name: "a street without a number",
    answer: found(route, ...town),
    result: { status: "missing_house_number", route: "Hauptstraße" },
  },
  {
    name: "a house without a postcode",
    answer: found(route, part("street_number", "5"), ...town.slice(1)),
    result: { status: "unresolved" },
  },
  {
    name: "houses in two towns",
    answer: {
      status: "OK",
      results: ["Köln", "Bonn"].flatMap(
        (city) => found(route, part("street_number", "5"), part("locality", city), ...town).results,
      ),
    },
    result: { status: "unresolved" },
  },
  { name: "nothing", answer: { status: "ZERO_RESULTS", results: [] }, result: { status: "unresolved" } },
  {
    name: "that it has no key",
    answer: { status: "REQUEST_DENIED", error_message: "Missing Google Maps API key." },
    result: { status: "missing_api_key" },
  },
])("reads $name from the map's answer", async ({ answer, result }) => {
  // Records each request, so the last check also proves that the map is asked exactly once, with
  // the spaces around the street trimmed.
  const asked: unknown[] = [];
  const check = validateOnboardingAddress(
    { street: " Hauptstraße 5 ", postalCode: "50667", city: "Köln", country: "DE", language: "de" },
    async (request) => {
      asked.push(request);
      return answer;
    },
  );
  expect(await check).toEqual(result);
  expect(asked).toEqual([{ kind: "address", address: "Hauptstraße 5, 50667 Köln, DE", country: "DE", language: "de" }]);
});

// A rejected lookup must not reach the caller as an error; it ends in the same verdict as an
// unknown address.
it("takes a map that can't be asked for one that does not know the address", async () => {
  const check = validateOnboardingAddress({ street: "Ring 1", language: "de" }, () =>
    Promise.reject(new Error("gone")),
  );
  expect(await check).toEqual({ status: "unresolved" });
});

const unresolved: AddressValidationResult = { status: "unresolved" };
const withoutNumber = (name: string): AddressValidationResult => ({ status: "missing_house_number", route: name });

// A number typed after the route that the map found is accepted even if the map does not know it:
// "Hauptstraße 5" against "Hauptstraße". With "Platz 4" the route already contains the 4, so it
// belongs to the name and a house number is still missing. Numbers in front and ranges count as
// well.
it.each([
  ["Hauptstraße 5", withoutNumber("Hauptstraße"), undefined],
  ["Hauptstraße", unresolved, "missing_house_number"],
  ["Platz 4", withoutNumber("Platz 4"), "missing_house_number"],
  ["12b Rue de Rivoli", unresolved, undefined],
  ["Main Street 10-12", unresolved, undefined],
])("judges the street %j by itself", (street, result, issue) => {
  const address = { street, postalCode: "50667", city: "Köln", country: "de" };
  expect(localAddressIssue(address, result)).toBe(issue);
  // With a blank city an otherwise accepted street becomes "unresolved", but a missing house
  // number is still reported first.
  expect(localAddressIssue({ ...address, city: " " }, result)).toBe(issue ?? "unresolved");
});
