import { Package } from "lucide-react";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { shipmentTotals } from "../rules/goods-lines";
import type { GoodsProfile } from "../rules/shipment-items";
import { filledShipmentItems } from "../rules/shipment-rows";
import { OrderFormCard } from "./frame/order-form-card";
import { AddGoodsMenu } from "./shipment/add-goods-menu";
import { ShipmentRows, type ShipmentRowsProps } from "./shipment/shipment-rows";
import { type GoodsEditorInput, useGoodsEditor } from "./shipment/use-goods-editor";

const GOODS_CARD_ID = "order-goods";

/** What is transported. */
export function GoodsCard({
  fitHint,
  isChecked = false,
  ...goods
}: GoodsEditorInput & Pick<ShipmentRowsProps, "fitHint" | "isChecked">) {
  const t = useTranslations("transportChoice.shipment");
  const editor = useGoodsEditor(goods);
  return (
    <OrderFormCard
      id={GOODS_CARD_ID}
      icon={Package}
      title={t("title")}
      summary={useGoodsSummary(goods.goodsProfile)}
      info={<AddGoodsMenu editor={editor} />}
      defaultOpen
    >
      <ShipmentRows editor={editor} fitHint={fitHint} isChecked={isChecked} />
    </OrderFormCard>
  );
}

/** Leads the keyboard to the first field that cannot stay as it is, once the card says so. */
export function focusGoodsProblem(): void {
  requestAnimationFrame(() => {
    const fields = [...document.querySelectorAll<HTMLInputElement>(`#${GOODS_CARD_ID} input[aria-invalid="true"]`)];
    // Of three sizes, the one that is missing.
    (fields.find(({ value }) => !value) ?? fields[0])?.focus();
  });
}

/** "6 pieces · 1,940 kg", or that goods are no must. */
function useGoodsSummary(goodsProfile: GoodsProfile): string {
  const t = useTranslations("transportChoice.shipment");
  const locale = useLocale();
  if (filledShipmentItems(goodsProfile).length === 0) return t("optional");
  const { packageCount, grossWeightKg } = shipmentTotals(goodsProfile);
  const weight =
    grossWeightKg &&
    new Intl.NumberFormat(locale, { style: "unit", unit: "kilogram", maximumFractionDigits: 1 }).format(
      Number(grossWeightKg),
    );
  return joinFacts([t("pieces", { count: packageCount }), weight]);
}
