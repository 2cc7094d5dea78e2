/*
 * Pins down three rules for accounts: which workspace opens without asking, where an opened one
 * leads, and which account types count as held. The cases are tables of small made-up
 * organizations, so a new rule usually needs just another row.
 */
import { expect, it } from "vitest";
import type { OrganizationType } from "#auth-config";
import {
  type AccountOrganization,
  accountSelectDestination,
  resolveAccountAutoSelection,
  selectableAccountTypes,
} from "./account-auto-selection";

const organization = (id: string, type: OrganizationType, role = "owner"): AccountOrganization => ({
  id,
  type,
  role,
  name: id,
});
const home = organization("home", "personal");
const shop = organization("shop", "business");
const fleet = organization("fleet", "fleet");

/**
 * Leaving out `id` means that no workspace was named, whereas null stands for a name that cannot
 * be one, so the two must stay distinct.
 */
type Request = {
  has?: AccountOrganization[];
  type?: OrganizationType;
  id?: string | null;
  returnTo?: string;
  manual?: boolean;
};

// The last column joins the kind of decision and its target. An unmet wish for a type does not
// block the only workspace: with just `home`, asking for a fleet still activates `home`, while
// with two workspaces nothing is clear and the user chooses.
it.each<[string, Request, string]>([
  ["the only workspace", { has: [home] }, "activate home"],
  ["the only workspace, by choice", { has: [home], manual: true }, "none"],
  ["one of several", { has: [home, shop] }, "none"],
  ["the only business of several workspaces", { has: [home, shop], type: "business" }, "activate shop"],
  ["a type that the only workspace lacks", { has: [home], type: "fleet" }, "activate home"],
  ["a type that several workspaces lack", { has: [home, shop], type: "fleet" }, "none"],
  ["a first driver's workspace", { has: [], type: "driver" }, "onboarding driver"],
  ["a first workspace that cannot be added", { has: [], type: "fleet" }, "none"],
  ["a named workspace", { has: [home, shop], id: "shop" }, "activate shop"],
  ["a foreign workspace", { has: [home], id: "other" }, "none"],
  ["an impossible name", { has: [home], id: null }, "none"],
  ["the way back to onboarding", { has: [home], returnTo: "/en/onboarding/driver" }, "none"],
  ["the way back to this choice", { has: [home], returnTo: "/en/account-select" }, "none"],
])("decides on %s", (_, { has = [], type, id, returnTo, manual }, decision) => {
  // Only `driver` can be added in every case, which is why a first driver's workspace leads to
  // onboarding and a first fleet to "none".
  const result = resolveAccountAutoSelection({
    manualSelect: manual ?? false,
    requestedType: type ?? null,
    requestedTypeOrganizations: has.filter((entry) => entry.type === type),
    profileOrganizations: has,
    missingTypes: ["driver"],
    returnToBasePath: returnTo ?? null,
    requestedOrganizationId: id,
  });
  // For "none" the target is false and gets filtered out, leaving the bare kind.
  const target = result.kind === "activate" ? result.organization.id : "accountType" in result && result.accountType;
  expect([result.kind, target].filter(Boolean).join(" ")).toBe(decision);
});

// The path to driver onboarding survives for a driver's workspace alone; a fleet with the same
// wish lands on its own entry page. The path with a backslash is one that browsers would read as
// another host, so it gives way to the entry page too.
it.each<[OrganizationType, unknown, string]>([
  ["driver", "/en/onboarding/driver?step=payout", "/en/onboarding/driver?step=payout"],
  ["fleet", "/en/onboarding/driver?step=payout", "/en/fleet"],
  ["business", "/en/fleet/orders", "/en/business"],
  ["fleet", "/en/fleet/orders?orderId=o1", "/en/fleet/orders?orderId=o1"],
  ["personal", "/\\evil.example", "/en"],
  ["personal", undefined, "/en"],
])("a %s workspace asked for %s opens %s", (type, returnTo, destination) => {
  expect(accountSelectDestination({ locale: "en", organization: { type }, returnTo })).toBe(destination);
});

it("counts a fleet for its owner only", () => {
  expect([...selectableAccountTypes([home, organization("work", "fleet", "driver")])]).toEqual(["personal"]);
  expect([...selectableAccountTypes([fleet])]).toEqual(["fleet"]);
});
