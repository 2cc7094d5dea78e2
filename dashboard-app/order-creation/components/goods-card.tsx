import { Package } from "lucide-react";
import { useLocale, useTranslations } from "#ui/environment";
import { shipmentTotals } from "../rules/goods-lines";
import { filledShipmentItems } from "../rules/shipment-rows";
import { OrderFormCard } from "./frame/order-form-card";
import { ShipmentSection, type ShipmentSectionProps } from "./shipment/shipment-section";

export const GOODS_CARD_ID = "order-goods";

/** What is transported. */
export function GoodsCard(props: ShipmentSectionProps) {
  const t = useTranslations("transportChoice.shipment");
  return (
    <OrderFormCard id={GOODS_CARD_ID} icon={Package} title={t("title")} summary={useGoodsSummary(props)} defaultOpen>
      <ShipmentSection {...props} />
    </OrderFormCard>
  );
}

/** "6 pieces · 1,940 kg", or that goods are no must. */
function useGoodsSummary({ goodsProfile, required }: ShipmentSectionProps): string | undefined {
  const t = useTranslations("transportChoice.shipment");
  const locale = useLocale();
  if (filledShipmentItems(goodsProfile).length === 0) return required ? undefined : t("optional");
  const { packageCount, grossWeightKg } = shipmentTotals(goodsProfile);
  const weight =
    grossWeightKg &&
    new Intl.NumberFormat(locale, { style: "unit", unit: "kilogram", maximumFractionDigits: 1 }).format(
      Number(grossWeightKg),
    );
  return [t("pieces", { count: packageCount }), weight].filter(Boolean).join(" · ");
}
