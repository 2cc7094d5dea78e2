/*
 * Checks how favourites and partner fleets become dispatch choices, and how a choice survives
 * being stored as a default, shown in a select field and read back. One set of options, built from
 * two favourites and three linked fleets, is shared by the tests and must not be changed by them.
 * The last test covers the display of windows and the search text.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { DispatchPreferenceSchema } from "#sdk/gen/orders/v1/order_pb";
import {
  buildDispatchChoices,
  choiceFromPreference,
  choiceFromSelectValue,
  type DispatchChoice,
  defaultPreferenceSelectValue,
  directedRequestPreference,
  hasDispatchChoices,
  holdWindowDisplay,
  preferenceFromChoice,
  sanitizeDispatchChoice,
} from "./dispatch-choice";
import { companySearchRequest, isCompanySearchLongEnough } from "./transport-company";

const favorite = (id: string, isDefault = false) => ({
  id,
  name: id,
  slug: `@${id}`,
  logo: null,
  type: "fleet" as const,
  createdAt: "",
  directRequestsEnabled: true,
  isDefault,
});
/**
 * Leaving out the vehicle types means that the fleet has no configured catalogue, which is
 * different from passing an empty list.
 */
const link = (fleetOrganizationId: string, enabledVehicleTypeIds?: string[]) => ({
  fleetOrganizationId,
  fleetName: fleetOrganizationId,
  fleetLogoUrl: "",
  serviceCatalogConfigured: enabledVehicleTypeIds !== undefined,
  enabledVehicleTypeIds: enabledVehicleTypeIds ?? [],
});
const windows = { vehicleTypeId: "van", singleFavoriteWindowSeconds: 60, allFavoritesWindowSeconds: 180 };
/**
 * Each carrier stands for one case: "lahn" is only a favourite, "rhein" is favourite, default and
 * partner, "main" has no catalogue, and "sieg" drives trucks but no vans.
 */
const options = buildDispatchChoices({
  ...windows,
  favorites: [favorite("lahn"), favorite("rhein", true)],
  linkedFleets: [link("rhein", ["van"]), link("main"), link("sieg", ["truck"])],
});

it("offers a favourite that is a partner as a partner, and only who drives the vehicle", () => {
  // The count includes "rhein", although it is missing from the single favourites below.
  expect(options.allFavorites).toEqual({ count: 2, windowSeconds: 180 });
  expect(options.favorites.map(({ choice }) => choice.organizationId)).toEqual(["lahn"]);
  // "main" is offered because a fleet without a catalogue is not filtered by vehicle; "sieg" is
  // dropped because it lacks the van.
  expect(options.partners.map(({ choice, isDefault }) => [choice.fleetOrganizationId, isDefault])).toEqual([
    ["rhein", true],
    ["main", false],
  ]);
  expect(hasDispatchChoices(buildDispatchChoices({ ...windows, favorites: [], linkedFleets: [] }))).toBe(false);
});

/**
 * "gone" appears in no option, like a favourite that was removed after it had been chosen.
 */
const choices: Record<string, DispatchChoice> = {
  none: { kind: "none" },
  all: { kind: "all_favorites" },
  lahn: { kind: "favorite", organizationId: "lahn" },
  rhein: { kind: "partner", fleetOrganizationId: "rhein" },
  gone: { kind: "favorite", organizationId: "gone" },
};

// The request column is the case that an order carries. It is undefined for "rhein" because
// partners are booked directly, while "gone" still has one, since that step doesn't look at the
// options.
it.each([
  { name: "none", kept: "none", request: undefined },
  { name: "all", kept: "all", request: "allFavorites" },
  { name: "lahn", kept: "lahn", request: "favoriteOrganizationId" },
  { name: "rhein", kept: "rhein", request: undefined },
  { name: "gone", kept: "none", request: "favoriteOrganizationId" },
])("keeps $name as a default and gives back $kept", ({ name, kept, request }) => {
  const choice = choices[name] as DispatchChoice;
  const stored = create(DispatchPreferenceSchema, preferenceFromChoice(choice));
  // A partner is stored under the same case as a favourite, so "rhein" comes back as a partner
  // only because the partners are searched first.
  expect(choiceFromPreference(stored, options)).toEqual(choices[kept]);
  expect(sanitizeDispatchChoice(choice, options)).toEqual(choices[kept]);
  expect(directedRequestPreference(choice)?.target?.case).toBe(request);
});

it.each([
  ["all", "all", choices.all],
  ["lahn", "org:lahn", choices.lahn],
  ["gone", "none", choices.none],
])("shows the default %s as %s", (name, value, choice) => {
  const stored = create(DispatchPreferenceSchema, preferenceFromChoice(choices[name] as DispatchChoice));
  // Only "lahn" is in the list, so a default of "gone" shows as "none" and reads back as no
  // choice.
  expect(defaultPreferenceSelectValue(stored, [{ id: "lahn" }])).toBe(value);
  expect(choiceFromSelectValue(value)).toEqual(choice);
});

it("reads short windows in seconds, and searches by name or handle", () => {
  // Negative lengths are raised to 0, minutes begin at exactly 120 seconds, and 150 seconds are
  // 2.5 minutes, rounded up to 3.
  expect([-1, 119, 120, 150].map(holdWindowDisplay).map(({ value, unit }) => `${value} ${unit}`)).toEqual([
    "0 seconds",
    "119 seconds",
    "2 minutes",
    "3 minutes",
  ]);
  expect(["@", "a", "@ab", " ü "].map(isCompanySearchLongEnough)).toEqual([false, false, true, false]);
  expect(companySearchRequest(" @ lahn ", 20)).toEqual({ query: "lahn", limit: 8 });
});
