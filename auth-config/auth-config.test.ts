/*
 * Checks the package's plain functions through its index, with no mocks and no state between
 * cases. Tables drive the role rights, portal names, role lists and hosts, so a new rule usually
 * needs one more row. Two longer tests cover the OAuth origin and the merging of members.
 */
import { describe, expect, it } from "vitest";
import {
  classifyDashboardHost,
  isFleetPortalSlug,
  normalizeMemberDisplayList,
  normalizeRoleList,
  ORGANIZATION_ROLES,
  type OrganizationRole,
  type PortalRollout,
  toOAuthResourceOrigin,
} from "./index";

// A request passes only if the role holds all the actions asked for. A fleet manager's `member`
// list has create and update, so delete fails, while a driver's role is empty and grants nothing.
it.each<[OrganizationRole, Record<string, string[]>, boolean]>([
  ["fleet_manager", { organization: ["update"], member: ["create", "update"] }, true],
  ["fleet_manager", { member: ["delete"] }, false],
  ["fleet_dispatcher", { invitation: ["create", "cancel"] }, true],
  ["fleet_dispatcher", { member: ["create"] }, false],
  ["owner", { member: ["delete"] }, true],
  ["driver", { invitation: ["create"] }, false],
])("%s asking for %o is allowed: %s", (role, request, allowed) => {
  expect(ORGANIZATION_ROLES[role].authorize(request as never).success).toBe(allowed);
});

// The form wants at least three characters, which rules out `ab`. `ab--c` and `portal` fit it and
// fail later, on the double hyphen and the reserved names.
it.each([
  ["ab", false],
  ["-abc", false],
  ["abc-", false],
  ["ab--c", false],
  ["Abc", false],
  ["portal", false],
  ["abc", true],
  ["rhein-1", true],
])("portal name %s is free to use: %s", (name, free) => {
  expect(isFleetPortalSlug(name)).toBe(free);
});

// The ftp address parses, so the protocol check refuses it; the blank one is refused before
// parsing.
it("takes the API's origin as the resource, and nothing but http", () => {
  expect(toOAuthResourceOrigin("  https://api.trovela.example/v1 ")).toBe("https://api.trovela.example");
  expect(() => toOAuthResourceOrigin("ftp://api.trovela.example")).toThrow("Expected an HTTP(S) API base URL");
  expect(() => toOAuthResourceOrigin(" ")).toThrow("Expected a non-empty API base URL");
});

it.each([
  [" admin, ,fleet_manager ", ["admin", "fleet_manager"]],
  [[" owner ", ""], ["owner"]],
  [null, []],
])("reads roles from %o", (value, roles) => {
  expect(normalizeRoleList(value)).toEqual(roles);
});

it("shows a person once, with the roles of every entry", () => {
  const members = [
    { id: "m1", userId: "u1", role: "member", name: "Ayla" },
    { id: "m2", userId: "u1", role: "admin,member", phone: "1" },
    { id: "m3", email: " A@b.example ", role: "driver" },
    { id: "m4", email: "a@B.example", role: "driver" },
  ];
  // `m2` comes second but is preferred, so its id survives and `m1` only fills in the name. Roles
  // keep the order of the entries. `m3` and `m4` share an address once trimmed and lower-cased.
  expect(normalizeMemberDisplayList(members, { preferredMemberId: "m2" })).toEqual([
    { id: "m2", userId: "u1", role: "member,admin", name: "Ayla", phone: "1" },
    { id: "m3", email: " A@b.example ", role: "driver" },
  ]);
});

describe("host of the dashboard", () => {
  const all: PortalRollout = { mode: "all" };
  // `a.nord` fails because a slug has no dots, and the last host because it does not end in the
  // base domain.
  it.each([
    { host: "Dashboard.Trovela.Example.", rollout: all, kind: "platform" },
    { host: "localhost", rollout: all, kind: "platform" },
    { host: "nord-kurier.trovela.example", rollout: all, kind: "fleetPortal" },
    { host: "nord-kurier.trovela.example", rollout: { mode: "off" } as const, kind: "invalid" },
    { host: "nord-kurier.trovela.example", rollout: { mode: "pilot", slugs: ["sued"] } as const, kind: "invalid" },
    { host: "sued.trovela.example", rollout: { mode: "pilot", slugs: ["sued"] } as const, kind: "fleetPortal" },
    { host: "api.trovela.example", rollout: all, kind: "invalid" },
    { host: "nord--kurier.trovela.example", rollout: all, kind: "invalid" },
    { host: "a.nord.trovela.example", rollout: all, kind: "invalid" },
    { host: "trovela.example.evil.example", rollout: all, kind: "invalid" },
  ])("$host under $rollout.mode is $kind", ({ host, rollout, kind }) => {
    expect(classifyDashboardHost(host, "trovela.example", `https://${host}`, rollout).kind).toBe(kind);
  });
});
