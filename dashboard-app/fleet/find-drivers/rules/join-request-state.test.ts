/*
 * Checks the rules for join requests as one fleet sees them. The first test runs a table of server
 * values through the state and on into the question whether an offer may be sent; the second
 * filters and sorts a small list.
 */
import { expect, it } from "vitest";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import { canSendOffer, groupJoinRequests, joinRequestState } from "./join-request-state";

const offer = { employmentType: "full_time", compensation: "18 €", vehicleProvided: true, message: null } as const;

// Each row gives status, fleet, whether there is an offer, the expected state and whether sending
// is allowed. The viewer is "own", so in_review turns into three states depending on fleet and
// offer.
it.each<[DriverJoinRequest["status"], string | null, boolean, string, boolean]>([
  ["pending", null, false, "available", true],
  ["reopened", null, false, "available", true],
  ["in_review", "own", true, "offerSent", false],
  ["in_review", "own", false, "reserved", true],
  ["in_review", "another", false, "elsewhere", false],
  ["dismissed", null, false, "dismissed", false],
  ["withdrawn", null, false, "withdrawn", false],
  ["confirmed", "own", true, "joined", false],
  ["confirmed", "another", false, "joinedElsewhere", false],
])("%s at %s, with an offer: %s, is %s", (status, fleetId, hasOffer, state, sends) => {
  const shown = joinRequestState({ status, fleetId, offer: hasOffer ? offer : null }, "own");
  expect([shown, canSendOffer(shown)]).toEqual([state, sends]);
});

it("shows whoever fits, the nearest first and those without a distance last", () => {
  // Fills in only the fields needed here, hence the cast through unknown.
  const seeker = (id: string, distanceKm: number | null, licenseClasses: string[] = ["B"]) =>
    ({
      id,
      status: "pending",
      profile: { distanceKm },
      screening: { licenseClasses, employmentTypes: ["minijob"] },
    }) as unknown as DriverJoinRequest;
  // Deliberately out of order, so that the sorting has something to do.
  const all = [seeker("nowhere", null), seeker("far", 40), seeker("near", 2, ["B", "C"])];
  const found = (filter: object) =>
    groupJoinRequests(all, { radiusKm: null, licenseClass: null, employmentType: null, ...filter }, "own")
      .get("available")
      ?.map(({ id }) => id);
  // A radius of 25 keeps the driver at 2 km and drops the one at 40, and the one without a
  // distance as well. The last case expects an empty array, not undefined: the group stays in the
  // map when nobody fits.
  expect(found({})).toEqual(["near", "far", "nowhere"]);
  expect(found({ radiusKm: 25 })).toEqual(["near"]);
  expect(found({ licenseClass: "C" })).toEqual(["near"]);
  expect(found({ employmentType: "full_time" })).toEqual([]);
});
