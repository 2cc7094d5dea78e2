import { Package } from "lucide-react";
import { useRef } from "react";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import { shipmentTotals } from "../rules/goods-lines";
import type { GoodsProfile } from "../rules/shipment-items";
import { filledShipmentItems } from "../rules/shipment-rows";
import { OrderFormCard } from "./frame/order-form-card";
import { AddGoodsMenu } from "./shipment/add-goods-menu";
import { ShipmentRows, type ShipmentRowsProps } from "./shipment/shipment-rows";
import { type GoodsEditorInput, useGoodsEditor } from "./shipment/use-goods-editor";

export const GOODS_CARD_ID = "order-goods";

type GoodsCardProps = GoodsEditorInput &
  Pick<ShipmentRowsProps, "fitHint" | "isChecked"> & {
    /** The goods in somebody's own words, as an e-mail brings them. Nobody else is asked for them. */
    description?: string | undefined;
    onDescriptionChange: (description: string) => void;
  };

/** What is transported. */
export function GoodsCard({
  fitHint,
  isChecked = false,
  description = "",
  onDescriptionChange,
  ...goods
}: GoodsCardProps) {
  const t = useTranslations("transportChoice.shipment");
  const tGoods = useTranslations("orderPodUpload");
  const editor = useGoodsEditor(goods);
  // Whoever empties the field still works in it.
  const wasDescribed = useRef(false);
  wasDescribed.current ||= description !== "";
  return (
    <OrderFormCard
      id={GOODS_CARD_ID}
      icon={Package}
      title={t("title")}
      summary={useGoodsSummary(goods.goodsProfile)}
      info={<AddGoodsMenu editor={editor} />}
      defaultOpen
    >
      {wasDescribed.current && (
        <Input
          size="sm"
          label={tGoods("cargoDescription")}
          value={description}
          onChange={({ target }) => onDescriptionChange(target.value)}
          className="mb-4"
        />
      )}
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
