/*
 * Writes a notice about a released or revised tour to its assigned driver, with the tour's label
 * and day as the body in both languages.
 */
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { notify } from "./notify";

const NOTICES = {
  "tour.released": { de: "Neue Tour für Sie", en: "A new tour for you" },
  "tour.revised": { de: "Ihre Tour hat sich geändert", en: "Your tour has changed" },
} as const;

/** Tells the driver of a tour that he has to take it over, unless he has caused that himself. */
export function notifyTourDriver(backend: Backend, tour: Tour, kind: keyof typeof NOTICES, causedBy = ""): void {
  const { assignedDriverUserId, id: tourId, label, planningDate: date } = tour;
  if (assignedDriverUserId === causedBy) return;
  const { de, en } = NOTICES[kind];
  // The message counts months from 1 and Date from 0, so month 3 becomes 2, which is March.
  const dayIn = (locale: string) =>
    date
      ? new Date(date.year, date.month - 1, date.day).toLocaleDateString(locale, { day: "numeric", month: "long" })
      : "";
  // Empty parts are dropped before joining, so a tour without a date shows its label with no
  // dangling dot.
  const body = (locale: string) => [label, dayIn(locale)].filter(Boolean).join(" · ");
  notify(backend, assignedDriverUserId, {
    kind,
    text: { de: [de, body("de")], en: [en, body("en")] },
    data: { tourId },
  });
}
