/*
 * Picks the CSS classes for a tone: neutral has its own grey set here, other tones are looked up
 * in `lifecycleToneClasses`.
 */
import { lifecycleToneClasses, type ToneClasses } from "#app/orders";
import type { TenderTone } from "./invitation-status";

const neutral: ToneClasses = {
  badgeClass: "border-trovela-creme bg-trovela-surface text-trovela-grey",
  progressClass: "bg-trovela-grey",
  toneClass: "border-trovela-creme bg-trovela-surface text-trovela-grey",
};

export const tenderToneClasses = (tone: TenderTone): ToneClasses =>
  tone === "neutral" ? neutral : lifecycleToneClasses[tone];
