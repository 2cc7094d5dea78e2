/*
 * Checks that the vehicle switch follows the employment type until it is touched, and that toOffer
 * yields null or a trimmed offer.
 */
import { expect, it } from "vitest";
import { beginOffer, toOffer, withEmploymentType } from "./offer-form";

it("lets the vehicle follow the kind of work until the user decides", () => {
  const begun = beginOffer(["subcontractor", "full_time"]);
  expect(begun).toMatchObject({ employmentType: "subcontractor", vehicleProvided: false });
  const changed = withEmploymentType(begun, "full_time");
  expect(changed.vehicleProvided).toBe(true);
  // With the switch touched, "minijob" no longer turns the vehicle back on, as it would for an
  // untouched form.
  const decided = { ...changed, vehicleProvided: false, vehicleTouched: true };
  expect(withEmploymentType(decided, "minijob").vehicleProvided).toBe(false);
});

it.each([
  [{}, null],
  [{ employmentType: "minijob", compensation: "  " }, null],
  [
    { employmentType: "minijob", compensation: " 16 € ", message: "  " },
    { employmentType: "minijob", compensation: "16 €", vehicleProvided: true, message: null },
  ],
] as const)("turns %o into %o", (fields, offer) => {
  // beginOffer([]) leaves employment type and compensation empty, so the row with no fields gives
  // null.
  expect(toOffer({ ...beginOffer([]), ...fields })).toEqual(offer);
});
