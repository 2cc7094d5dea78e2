export const PROMOTIONS_SECTION_PARAM = "section";

export const DRIVER_PROMOTION_SECTIONS = ["banner", "referrals", "missions"] as const;
export type DriverPromotionSection = (typeof DRIVER_PROMOTION_SECTIONS)[number];

export const normalizePromotionsSection = (value: string | null | undefined): DriverPromotionSection =>
  DRIVER_PROMOTION_SECTIONS.find((section) => section === value) ?? "banner";
