/**
 * Names the address parameter and maps unknown sections to banner.
 */
export const PROMOTIONS_SECTION_PARAM = "section";

export const normalizePromotionsSection = (value: string | undefined) =>
  value === "referrals" || value === "missions" ? value : "banner";
