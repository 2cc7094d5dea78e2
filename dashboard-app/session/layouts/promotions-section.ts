import { useSearchValues } from "#app/runtime/search";
import { promotionsSearch } from "./page-search";

export type PromotionsSection = "missions" | "referrals";

/** What a page of rewards shows, by its address. */
export const usePromotionsSection = (): PromotionsSection =>
  useSearchValues(promotionsSearch).section === "referrals" ? "referrals" : "missions";
