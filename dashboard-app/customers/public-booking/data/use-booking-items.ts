import { useMemo } from "react";
import { type GoodsCategory, useItemCatalog } from "#app/order-creation";

const NO_CATEGORIES: readonly GoodsCategory[] = [];

/** The kinds of goods that anybody can choose. */
export function usePublicGoodsCategories(enabled = true): readonly GoodsCategory[] {
  const { data } = useItemCatalog({ enabled });
  return useMemo(() => data?.goodsCategories.filter((category) => category.enabled) ?? NO_CATEGORIES, [data]);
}

/** How the platform lays out vehicle types for choice. */
export const usePublicVehicleLayout = (enabled = true) => useItemCatalog({ enabled }).data?.vehicleLayout;
