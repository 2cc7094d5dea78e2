/*
 * Runs sample bodies through the REST schema table and checks where each one is refused. A row
 * names the route key, the body and, for a refusal, the dotted path of the issue and sometimes its
 * message. The samples at the top are spread into several rows, so changing one affects every row
 * that uses it. A last test looks at the parsed result instead of the issues.
 */
import { expect, it } from "vitest";
import { REST_BODY_SCHEMAS, type RestBodyKey } from "./rest-bodies";

const pickup = { lat: 52.5, lng: 13.4 };
const identity = {
  fullName: "Aylin Krüger",
  email: "aylin@example.org",
  phone: "+4930123456",
  dateOfBirth: "1990-05-17",
};
const vehicle = { vehicleType: "van", licensePlate: "b ab 123", year: 2019 };

/**
 * Leave out refusedAt for a body that must pass. An empty string is a refusal too: the issue then
 * lies on the body itself, as with an unknown key or an empty podUpdate.
 */
type Case = [key: RestBodyKey, body: unknown, refusedAt?: string, message?: string];

// Several rows sit just past a limit: 1001 characters where 1000 are allowed, 33 waypoints for 32,
// a replay limit of 501 for 500, latitude 91 for 90.
it.each<Case>([
  ["confirmedOrganizationDeletion", { confirmationSlug: "nordfracht", organizationId: "o1" }],
  ["confirmedOrganizationDeletion", { confirmationSlug: "", organizationId: "o1" }, "confirmationSlug"],
  ["driverJoinRequestAction", {}],
  ["driverJoinRequestMessage", { message: "  " }, "message"],
  ["driverOnboardingDraft", { identity: { firstName: "Aylin" }, accountType: "fleet" }],
  ["driverOnboardingDraft", { vehicle: { licensePlate: "B-AB 0123" } }, "vehicle.licensePlate"],
  ["driverOnboardingDraft", { status: "approved" }, ""],
  ["driverOnboardingSubmit", { identity, vehicle, payout: { skipForNow: true } }],
  ["driverOnboardingSubmit", { identity: { ...identity, phone: "030 123456" } }, "identity.phone"],
  ["driverOnboardingSubmit", { vehicle }, "identity"],
  ["fleetJoinOffer", { employmentType: "minijob", compensation: "16 €/h", vehicleProvided: true, message: null }],
  ["fleetJoinRequestAction", { id: "r1" }, ""],
  ["fleetPlatformFeatures", { enabled: "yes" }, "enabled"],
  ["fleetSetupListRead", { filename: "a.csv", mediaType: "text/csv", content: "YQ==", locale: "de", vehicleTypes: [] }],
  ["fleetSetupInterpret", { step: "usage", text: "x".repeat(1001), locale: "de" }, "text"],
  ["geocode", { kind: "address", address: "Ulm" }],
  ["geocode", { kind: "coordinates", lat: 91, lng: 0 }, "lat"],
  ["mapAutocomplete", { input: "Hauptstr", country: [], types: "regions" }],
  ["mapRouteOptimization", { pickup, mode: "driving", waypoints: [{ id: "w1", ...pickup, activity: "load" }] }],
  ["mapRouteOptimization", { pickup, mode: "driving", waypoints: Array(33).fill({ id: "w", ...pickup }) }, "waypoints"],
  ["payoutMethod", { debitCardToken: "" }, "debitCardToken"],
  ["podCreate", { type: "sftp", name: "Archive", config: {}, status: "paused" }],
  [
    "podCreate",
    { type: "webhook", name: "Archive", config: [] },
    "config",
    "Destination configuration must be an object",
  ],
  ["podReplay", { from: "2026-01-01T00:00:00Z", limit: 501 }, "limit"],
  ["podSubscription", { eventType: "order.created.v1" }, "eventType"],
  ["podUpdate", { name: " Archive " }],
  ["podUpdate", {}, "", "At least one field is required"],
  ["userProfileUpdate", { language: "sr-Latn" }],
  ["userProfileUpdate", { first_name: "Aylin" }, "last_name", "Send both first and last name"],
])("%s: %j is refused at %j", (key, body, refusedAt, message) => {
  // Some keys hold null instead of a schema. Such a key gives no issues here, so a row for it
  // would pass with whatever body it has.
  const issues = REST_BODY_SCHEMAS[key]?.safeParse(body).error?.issues ?? [];
  // The whole list is compared, so a refused body must raise exactly one issue; a second one fails
  // the row even when the first is right.
  expect(issues.map((issue) => issue.path.join("."))).toEqual(refusedAt === undefined ? [] : [refusedAt]);
  if (message) expect(issues[0]?.message).toBe(message);
});

it("saves only what a driver has changed", () => {
  const change = { identity: { email: "aylin@example.org" }, drivingEligibility: { licenseClass: "B" } };
  // Equality with the input also proves that parsing adds nothing: a default filled in for an
  // absent field would make this fail, and a saved draft would then carry values the driver never
  // sent.
  expect(REST_BODY_SCHEMAS.driverOnboardingDraft.parse(change)).toEqual(change);
});
