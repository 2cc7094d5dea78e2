/*
 * Pins the order of choice: an active driver beats a fleet, an active business yields to the
 * fleet, and a business alone gives undefined.
 */
import { expect, it } from "vitest";
import { choosePartnerWorkspace } from "./partner-workspace";

const business = { id: "b", type: "business", name: "B" };
const driver = { id: "d", type: "driver", name: "D" };
const fleet = { id: "f", type: "fleet" };

it.each([
  [[business, driver, fleet], "b", "f"],
  [[business, driver, fleet], "d", "d"],
  [[business, driver], null, "d"],
  [[business], "b", undefined],
])("connects the workspace that can drive, case %#", (organizations, active, chosen) => {
  expect(choosePartnerWorkspace(organizations, active)?.id).toBe(chosen);
});
