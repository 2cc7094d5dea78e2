/*
 * Covers the hints given before a workspace is added, and the grouping of the types on offer.
 */
import { expect, it } from "vitest";
import { addWorkspaceGroups, resolveWorkspaceCrossing } from "./add-workspace";

/**
 * `work` is a fleet that the user merely drives for, `own` is his. The first case lists `work`
 * first to show that ownership, not position, picks the fleet.
 */
const work = { id: "work", type: "fleet", role: "driver", name: "Lahn Kurier" } as const;
const own = { id: "own", type: "fleet", role: "owner", name: "Rheinland" } as const;
const alone = { id: "alone", type: "driver", role: "owner", name: "Emre" } as const;

it.each([
  ["driver", [work, own], { kind: "drive-in-fleet", fleet: { id: "own", name: "Rheinland" } }],
  ["driver", [alone], null],
  ["fleet", [alone], { kind: "new-fleet" }],
  ["fleet", [], null],
  ["business", [own, alone], null],
] as const)("adding a %s workspace to %o", (type, organizations, crossing) => {
  expect(resolveWorkspaceCrossing(type, organizations)).toEqual(crossing);
});

it("offers only groups that have something left", () => {
  // "book" vanishes because neither of its types is on offer.
  expect(addWorkspaceGroups(["fleet"])).toEqual([{ id: "drive", types: ["fleet"] }]);
  expect(addWorkspaceGroups([])).toEqual([]);
});
