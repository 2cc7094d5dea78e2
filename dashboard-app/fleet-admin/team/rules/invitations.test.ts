/*
 * Checks the dispatcher count, the resend countdown and the granting of roles against a fixed
 * clock, so no result depends on when the tests run.
 */
import { expect, it } from "vitest";
import { canGrantFleetRole, FLEET_ROLES, grantableFleetRoles } from "#auth-config";
import { countDispatchers } from "./invitations";
import { resendSecondsLeft, untilNextSecondMs } from "./resend-countdown";

const now = Date.parse("2026-05-04T10:00:00Z");
const at = (ms: number) => new Date(now + ms).toISOString();

it("counts dispatchers and those who may still become one", () => {
  const members = [{ role: "fleet_dispatcher,driver" }, { role: "owner,fleet_dispatcher" }, { role: "driver" }];
  const invitation = { role: "fleet_dispatcher", status: "pending", expiresAt: at(1000) };
  // The first expires exactly now, which already counts as expired.
  const others = [
    { ...invitation, expiresAt: at(0) },
    { ...invitation, status: "canceled" },
  ];
  // One member and one invitation make 2: the owner who also dispatches counts as an owner.
  expect(countDispatchers(members, [invitation, ...others], now)).toBe(2);
});

it.each([
  [at(60_000), 60, 1000],
  [at(59_400), 60, 400],
  [at(0), 0, 1000],
  [null, 0, 1000],
  ["soon", 0, 1000],
])("until %s: %s s, changing in %s ms", (time, seconds, ms) => {
  // At 59 400 ms the count rounds up to 60 and drops to 59 after 400 ms. Missing or unreadable
  // times give 0.
  expect([resendSecondsLeft(time, now), untilNextSecondMs(time, now)]).toEqual([seconds, ms]);
});

it.each([
  ["owner", ["admin", "fleet_manager", "fleet_dispatcher", "driver"]],
  ["driver,fleet_manager", ["fleet_manager", "fleet_dispatcher", "driver"]],
  ["fleet_dispatcher", ["fleet_dispatcher", "driver"]],
  ["driver", []],
  ["", []],
])("%j may give %o", (roles, granted) => {
  expect(grantableFleetRoles(roles)).toEqual(granted);
  expect(FLEET_ROLES.filter((role) => canGrantFleetRole(roles, role))).toEqual(granted);
});
