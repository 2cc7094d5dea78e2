/*
 * Checks how organizations become workspaces and in which order these are listed.
 */
import { expect, it } from "vitest";
import { listWorkspaces, toWorkspace } from "./workspace";

/**
 * The blanks around the address show that pictures are trimmed.
 */
const user = { name: "Sabine Kessler", image: " https://images.trovela.example/s.png " };
const kindLabelOf = (type: string) => type.toUpperCase();

it.each([
  [
    { id: "o", type: "personal", name: "Household" },
    { name: "Sabine Kessler", image: user.image.trim() },
  ],
  [
    { id: "o", type: "business", name: " ", slug: "bergmann", logo: "/l.png" },
    { name: "bergmann", image: "/l.png" },
  ],
  [
    { id: "o", type: "fleet" },
    { name: "FLEET", image: null },
  ],
  [{ id: "o", type: "shop", name: "Shop" }, null],
  [{ id: " ", type: "fleet", name: "Fleet" }, null],
])("shows %o", (organization, shown) => {
  // An organization that cannot be shown gives null, which && passes on to the comparison.
  const workspace = toWorkspace(organization, user, kindLabelOf);
  expect(workspace && { name: workspace.name, image: workspace.image }).toEqual(shown);
});

it("sorts by kind, then by name, and keeps the open workspace that the list lacks", () => {
  const active = toWorkspace({ id: "new", type: "business", name: "Gamma" }, user, kindLabelOf);
  // Kinds rank personal 0, business 1, fleet 2, so "Alpha" comes last despite its name. Among the
  // businesses "alpha" precedes "Beta", as the collator does not put capitals first, and the added
  // "Gamma" is sorted in after them.
  const organizations = [
    { id: "f", type: "fleet", name: "Alpha" },
    { id: "b", type: "business", name: "Beta" },
    { id: "a", type: "business", name: "alpha" },
    { id: "p", type: "personal" },
  ];
  const workspaces = listWorkspaces({ organizations, active, user, kindLabelOf, locale: "de" });
  expect(workspaces.map(({ id }) => id)).toEqual(["p", "a", "b", "new", "f"]);
});
