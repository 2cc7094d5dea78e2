import type { BookingPageSlugProblem } from "./booking-page-config";

const MESSAGES = {
  required: "validation.required",
  "too-short": "validation.tooShort",
  "too-long": "validation.tooLong",
  "consecutive-hyphen": "validation.consecutiveHyphen",
  reserved: "validation.reserved",
  format: "validation.format",
} as const satisfies Record<BookingPageSlugProblem, string>;

/** What to say about a slug that cannot be taken. */
export const slugReasonMessageKey = (reason: BookingPageSlugProblem) => MESSAGES[reason];
