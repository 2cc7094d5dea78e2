/*
 * Checks which comment goes out with a rating and which carrier is offered as a favourite.
 */
import { expect, it } from "vitest";
import { FavoriteTargetKind } from "#sdk/gen/orders/v1/order_pb";
import { ratingComment, ratingFavoriteTarget } from "./rating-rules";

// A new rating with 5 stars drops reasons and note, an edited one keeps the note, and 3 stars send
// both.
it.each([
  { stars: 5, isEdited: false, comment: "" },
  { stars: 5, isEdited: true, comment: "Zu spät" },
  { stars: 3, isEdited: false, comment: "punctuality\nvehicle\nZu spät" },
])("$stars stars (edited: $isEdited) come with $comment", ({ stars, isEdited, comment }) => {
  // "vehicle" is put in first, yet "punctuality" is expected first: the fixed order counts.
  const form = { stars, isEdited, reasons: new Set(["vehicle", "punctuality"]), note: " Zu spät " };
  expect(ratingComment(form, (reason) => reason)).toBe(comment);
});

// A fleet keeps its full name, a driver's is shortened, and a blank id gives no target.
it.each([
  { kind: FavoriteTargetKind.FLEET, id: "f", answer: { kind: "fleet", name: "Anna Berg", driverName: "Ole T." } },
  { kind: FavoriteTargetKind.DRIVER, id: "d", answer: { kind: "driver", name: "Anna B." } },
  { kind: FavoriteTargetKind.FLEET, id: " ", answer: null },
])("offers the carrier $id", ({ kind, id, answer }) => {
  const favoriteTarget = { kind, organizationId: id, displayName: "Anna Berg", alreadyFavorite: false } as never;
  const subjectSnapshot = { displayName: "Ole Tann" } as never;
  const target = ratingFavoriteTarget({ favoriteTarget, subjectSnapshot });
  if (answer) expect(target).toMatchObject(answer);
  else expect(target).toBeNull();
});
