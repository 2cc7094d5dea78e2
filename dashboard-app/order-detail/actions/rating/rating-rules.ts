import { shortPersonName } from "#app/orders";
import { FavoriteTargetKind, type OrderRatingState } from "#sdk/gen/orders/v1/order_pb";

export const STARS = [1, 2, 3, 4, 5] as const;
export const TIP_AMOUNTS_CENTS = [200, 500, 1000] as const;
export const MAX_NOTE_LENGTH = 500;

export const FEEDBACK_REASONS = [
  "punctuality",
  "communication",
  "friendliness",
  "cargoHandling",
  "vehicle",
  "other",
] as const;

export type FeedbackReason = (typeof FEEDBACK_REASONS)[number];

const TOP_STARS = STARS.length;
/** Whoever was less content is not asked whether he wants the driver again. */
const MIN_FAVORITE_STARS = 4;

/** Whether something could have been better. */
export const asksForFeedback = (stars: number): boolean => stars > 0 && stars < TOP_STARS;

/** The carrier whom a customer can keep as a favourite after an order. */
export type FavoriteTarget = {
  kind: "fleet" | "driver";
  organizationId: string;
  name: string;
  /** Fleets only. */
  driverName?: string;
  alreadyFavorite: boolean;
};

type RatedParties = Pick<OrderRatingState, "favoriteTarget" | "subjectSnapshot">;

export function ratingFavoriteTarget(state: RatedParties | undefined): FavoriteTarget | null {
  const target = state?.favoriteTarget;
  const organizationId = target?.organizationId.trim();
  if (!target || !organizationId) return null;
  const { alreadyFavorite, displayName } = target;
  return target.kind === FavoriteTargetKind.FLEET
    ? {
        kind: "fleet",
        organizationId,
        name: displayName.trim(),
        driverName: shortPersonName(state.subjectSnapshot?.displayName ?? ""),
        alreadyFavorite,
      }
    : { kind: "driver", organizationId, name: shortPersonName(displayName), alreadyFavorite };
}

/** The carrier that a form with so many stars speaks of. */
export const favoriteForStars = (target: FavoriteTarget | null, stars: number): FavoriteTarget | null =>
  stars >= MIN_FAVORITE_STARS ? target : null;

/** What is sent with the stars: the chosen reasons in their fixed order, then the customer's own words. */
export function ratingComment(
  { stars, reasons, note, isEdited }: { stars: number; reasons: ReadonlySet<string>; note: string; isEdited: boolean },
  labelOf: (reason: FeedbackReason) => string,
): string {
  const hasFeedback = asksForFeedback(stars);
  const labels = hasFeedback ? FEEDBACK_REASONS.filter((reason) => reasons.has(reason)).map(labelOf) : [];
  return [...labels, hasFeedback || isEdited ? note.trim() : ""].filter(Boolean).join("\n");
}
