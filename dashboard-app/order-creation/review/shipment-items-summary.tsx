/*
 * Lists the goods of an order in the review, each with a picture, a title, a line of facts and a
 * barcode. Lines without content are dropped first, and what remains is passed through the shared
 * goods presentation together with the item catalogue. The same catalogue categories then decide
 * the picture. Without any goods or description the section is not rendered at all.
 */
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { useItemCatalog } from "../data/use-item-catalog";
import { SHIPMENT_IMAGES } from "../data/web-images";
import { type GoodsHandling, goodsLineFields, goodsLinePresentation } from "../rules/goods-line-presentation";
import type { GoodsLine } from "../rules/goods-lines";
import type { GoodsCategory, ShipmentImageKey } from "../rules/item-catalog";

/**
 * Translation keys for the handling flags. The satisfies clause turns a flag without a key into a
 * type error.
 */
const HANDLING_KEYS = {
  fragile: "itemFragile",
  keepUpright: "itemKeepUpright",
  noStacking: "itemNoStacking",
} as const satisfies Record<GoodsHandling, string>;

/**
 * Blank text and zero amounts do not count, and neither does a category on its own: a line with a
 * category but nothing else filled in stays hidden.
 */
const hasContent = (line: GoodsLine): boolean =>
  Boolean(
    line.description.trim() ||
      line.quantity.trim() ||
      line.quantityMilli > 0n ||
      line.unitWeightGrams ||
      line.grossWeightKg.trim() ||
      line.dimensions ||
      line.marksOrBarcode.trim(),
  );

type ShipmentItemsSummaryProps = { lines: readonly GoodsLine[]; description?: string | undefined };

/** What is transported: in somebody's own words, and piece by piece. */
export function ShipmentItemsSummary({ lines, description = "" }: ShipmentItemsSummaryProps) {
  const t = useTranslations("dashboardOrderConfirm");
  const tGoods = useTranslations("transportChoice");
  const tForm = useTranslations("dashboardPlaceOrder.transportChoice");
  const locale = useLocale();
  // Positions and the line count passed on below refer to this filtered list. If the first of
  // three lines is empty, the second one gets index 0 of 2.
  const shown = lines.filter(hasContent);
  // Goods without a category need no catalogue.
  const catalog = useItemCatalog({ enabled: shown.some(({ category }) => category) });
  // Empty while the catalogue is loading or not requested; titles and pictures then have to do
  // without categories.
  const categories = catalog.data?.goodsCategories ?? [];
  // Has to stay below the hooks, which React requires to run in the same order on each render.
  if (shown.length === 0 && !description.trim()) return null;

  const details = (line: GoodsLine, index: number) => {
    const item = goodsLinePresentation(line, {
      index,
      lineCount: shown.length,
      categories,
      locale,
      presetLabel: (preset) => tGoods(`goodsPreset.${preset}`),
      itemLabel: (number) => tForm("itemNumber", { number: number ?? 1 }),
    });
    // The weight of a single piece wins and is labelled as such; the typed gross weight is used
    // when there is none.
    const weight = item.unitWeightKg
      ? `${tGoods("itemWeightEach")}: ${item.unitWeightKg} kg`
      : line.grossWeightKg.trim() && `${line.grossWeightKg.trim()} kg`;
    const size = item.dimensions && `${item.dimensions} cm`;
    return {
      title: item.quantity ? `${item.quantity} × ${item.title}` : item.title,
      text: joinFacts([size, weight, ...item.handling.map((flag) => tGoods(HANDLING_KEYS[flag]))]),
      barcode: line.marksOrBarcode.trim(),
    };
  };

  return (
    <section aria-label={t("shipmentItems")} className="mt-4 border-trovela-creme border-t pt-4">
      <h4 className="mb-2 text-trovela-grey text-xs">{t("shipmentItems")}</h4>
      {description.trim() && <p className="mb-3 text-[15px] last:mb-0">{description}</p>}
      <ul className="flex flex-col gap-3 empty:hidden">
        {shown.map((line, index) => {
          const { title, text, barcode } = details(line, index);
          return (
            <li key={line.itemId || line.lineId || title} className="flex items-center gap-3">
              <img
                src={SHIPMENT_IMAGES[lineImage(line, categories)]}
                alt=""
                className="size-10 shrink-0 object-contain"
              />
              <div className="min-w-0">
                <p className="font-medium text-[15px]">{title}</p>
                {text && <p className="text-trovela-grey text-xs">{text}</p>}
                {barcode && (
                  <p className="text-trovela-grey text-xs">
                    {tForm("barcodeLabel")}: {barcode}
                  </p>
                )}
              </div>
            </li>
          );
        })}
      </ul>
    </section>
  );
}

const PRESET_IMAGES: Record<string, ShipmentImageKey> = {
  small_item: "parcel",
  large_item: "parcel",
  bulky_item: "armchair",
  extra_large_item: "wardrobe",
  euro_pallet: "euro_pallet",
};

/**
 * The picture of the catalogue category comes first, then that of the size preset, then "custom".
 * A bulky_item whose category is unknown shows the armchair.
 */
function lineImage(line: GoodsLine, categories: readonly GoodsCategory[]): ShipmentImageKey {
  const known = categories.find(({ key }) => key === line.category?.key)?.image;
  return known ?? PRESET_IMAGES[goodsLineFields(line).presetKey] ?? "custom";
}
