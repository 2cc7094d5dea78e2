/*
 * Checks how the roster loader pages through members, cleans them and fails. Small fake loaders
 * stand in for the auth service: one cuts pages out of an array, one counts the requests and one
 * never comes to an end. Each is passed to `loadFleetRoster` through the `load` helper, which
 * fills in an organization.
 */
import { expect, it } from "vitest";
import { type FleetRosterSource, loadFleetRoster } from "./fleet-roster";

/**
 * The default role is untidy on purpose: split, lowercased and freed of repeats it becomes
 * `driver` and `admin`.
 */
const member = (id: number, fields: object = {}) => ({
  id: `m${id}`,
  userId: `u${id}`,
  role: "Driver, admin,driver",
  user: { name: `Driver ${id}` },
  ...fields,
});
/**
 * Without a `total` the loader under test has to recognize the end by the length of a page.
 */
const pages = (members: object[], total?: number): FleetRosterSource["loadPage"] => {
  return async ({ offset, limit }) => ({ data: { members: members.slice(offset, offset + limit), total } });
};
const load = (loadPage: FleetRosterSource["loadPage"], options: Partial<FleetRosterSource> = {}) =>
  loadFleetRoster({ loadPage, organizationId: "org", ...options });

it("gathers members over pages, each once, and skips what is none", async () => {
  // In pages of two, m1 comes first and again last. The later record wins, so its empty user gives
  // "Team member", yet m1 keeps its first place. m2 lacks a user id and is left out; m3 has a
  // blank name and takes its email instead, and the 7 among its roles is dropped.
  const entries = [
    member(1),
    { id: "m2", user: {} },
    member(3, { user: { name: " ", email: " a@b.example " }, role: null, roles: ["owner", 7] }),
    member(1, { user: {} }),
  ];
  expect(await load(pages(entries), { pageSize: 2 })).toEqual([
    { id: "m1", userId: "u1", email: null, image: null, name: "Team member", phone: null, roles: ["driver", "admin"] },
    {
      ...{ id: "m3", userId: "u3", email: "a@b.example", image: null },
      name: "a@b.example",
      phone: null,
      roles: ["owner"],
    },
  ]);
});

it("asks for no more pages than there are", async () => {
  let asked = 0;
  const counted = (total?: number) => {
    const loadPage = pages(
      Array.from({ length: 4 }, (_, id) => member(id)),
      total,
    );
    asked = 0;
    return (page: Parameters<typeof loadPage>[0]) => {
      asked += 1;
      return loadPage(page);
    };
  };
  await load(counted(4), { pageSize: 2 });
  // A known total of 4 ends the loading after two pages of 2. Without it, a third, empty page is
  // needed to see the end, while a page size of 5 gets a short page at once.
  expect(asked).toBe(2);
  await load(counted(), { pageSize: 2 });
  expect(asked).toBe(3);
  await load(counted(), { pageSize: 5 });
  expect(asked).toBe(1);
});

/**
 * Full pages without a total. At 1000 a page the offset is 101000 after the 101st, the first value
 * above the limit of 100000.
 */
const endless: FleetRosterSource["loadPage"] = async ({ limit }) => ({ data: { members: Array(limit).fill({}) } });

it.each<[string, FleetRosterSource["loadPage"], Partial<FleetRosterSource>]>([
  ["An organization identifier is required", endless, { organizationId: " " }],
  ["Fleet roster page size must be between 1 and 1000", endless, { pageSize: 1001 }],
  ["Fleet roster page size must be between 1 and 1000", endless, { pageSize: 2.5 }],
  ["Organization member response is malformed", async () => ({ data: {} }), {}],
  ["No access", async () => ({ error: { message: " No access " } }), {}],
  ["Failed to load organization members", async () => ({ error: [1] }), {}],
  ["Organization member pagination exceeded its safe boundary", endless, { pageSize: 1000 }],
])("says: %s", async (message, loadPage, options) => {
  await expect(load(loadPage, options)).rejects.toThrow(message);
});
