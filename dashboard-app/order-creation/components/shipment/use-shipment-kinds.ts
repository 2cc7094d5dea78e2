/*
 * Supplies the kind menu with its tiles and with functions that word them for the user's language.
 * Both functions branch on the tile's kind: categories and fleet items bring data of their own,
 * the other kinds use fixed translations.
 */
import {
  type FleetItemCatalog,
  formatSizeCm,
  type GoodsCategory,
  goodsCategoryLabel,
  type ShipmentTile,
  shipmentTilesFor,
} from "#app/order-creation";
import { useLocale, useTranslations } from "#ui/environment";
import type { ShipmentKindChoices } from "./shipment-kind-menu";

/** The kinds of goods that can be chosen, in the user's words. */
export function useShipmentKinds(
  categories: readonly GoodsCategory[],
  fleetCatalog: FleetItemCatalog | undefined,
): ShipmentKindChoices {
  const t = useTranslations("transportChoice");
  const locale = useLocale();

  function label(tile: ShipmentTile): string {
    if (tile.kind === "category") return goodsCategoryLabel(tile.category, locale);
    // A fleet item's name is shown as it was entered, in every language.
    if (tile.kind === "fleet_item") return tile.item.name;
    return t(tile.kind === "euro_pallet" ? "shipment.euroPallet" : "shipment.custom");
  }

  function hint(tile: ShipmentTile): string | undefined {
    if (tile.kind === "category") {
      const size = tile.category.defaultSizeCm;
      // A category without a default size gets no hint, and the menu then leaves out the second
      // line.
      return size && t("shipment.approxSize", { size: `${formatSizeCm(size, locale)} cm` });
    }
    if (tile.kind === "fleet_item") {
      // The sides are renamed because formatSizeCm takes length, width and height without the unit
      // in the name.
      const { lengthCm: length, widthCm: width, heightCm: height } = tile.item;
      return `${formatSizeCm({ length, width, height }, locale)} cm`;
    }
    return t(tile.kind === "euro_pallet" ? "goodsPresetShortHint.euro_pallet" : "shipment.customHint");
  }

  return { tiles: shipmentTilesFor(categories, fleetCatalog), label, hint };
}
