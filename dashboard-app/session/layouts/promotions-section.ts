export type PromotionsSection = "missions" | "referrals";

/** What a page of rewards shows, by its address. */
export const promotionsSectionOf = (search: URLSearchParams): PromotionsSection =>
  search.get("section") === "referrals" ? "referrals" : "missions";
