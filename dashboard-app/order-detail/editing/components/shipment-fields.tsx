/*
 * Edits the goods of a placed order as a goods profile, while the caller keeps them as
 * ShipmentDetails. Each change is converted and handed up, and the typed profile is remembered
 * next to the message made from it. When the caller passes that same message back, the typed
 * profile is shown instead of one converted back.
 */
import { useState } from "react";
import {
  defaultGoodsProfile,
  type FleetItemCatalog,
  type GoodsCategory,
  type GoodsProfile,
  goodsProfileFromShipmentDetails,
  shipmentDetailsMessage,
} from "#app/order-creation";
import { ShipmentSection } from "#app/order-creation/components";
import type { ShipmentDetails } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type ShipmentFieldsProps = {
  details: ShipmentDetails | undefined;
  onChange: (details: ShipmentDetails) => void;
  categories: readonly GoodsCategory[];
  fleetCatalog: FleetItemCatalog | undefined;
  /** The goods are being loaded, or already on board. */
  isLocked: boolean;
};

/**
 * Keeps at least one row in the form, as an empty list would leave nothing to type into.
 */
const withOneRow = (profile: GoodsProfile): GoodsProfile =>
  profile.items.length > 0 ? profile : defaultGoodsProfile();

/** The goods of a placed order. Its lines keep their ids, by which other papers know them. */
export function ShipmentFields({ details, onChange, categories, fleetCatalog, isLocked }: ShipmentFieldsProps) {
  const t = useTranslations("orderEdit");
  // What was typed stays as typed, also where the order writes it otherwise.
  const [typed, setTyped] = useState<{ profile: GoodsProfile; details: ShipmentDetails | undefined }>();
  // Compared by identity: the caller has to hand back the very object it got from onChange. Any
  // other object, such as a reloaded order, drops the typed profile.
  const known = typed?.details === details ? typed?.profile : undefined;
  // Without a profile the existing lines cannot be shown in the form, and the user is offered to
  // enter the goods anew.
  const profile = known ?? goodsProfileFromShipmentDetails(details);

  function change(goods: GoodsProfile): void {
    const texts = details ?? { referenceNumber: "", cargoDescription: "", handlingInstructions: "" };
    // The existing lines go in together with the new items, so that ids can be carried over. The
    // texts come from the order, or are empty if it has no details yet.
    const changed = shipmentDetailsMessage(texts, details?.lines ?? [], goods.items);
    setTyped({ profile: goods, details: changed });
    onChange(changed);
  }

  return (
    <section aria-label={t("shipment")} className="flex flex-col gap-3">
      <h3 className="font-semibold text-base">{t("shipment")}</h3>
      {isLocked ? (
        <p className="text-sm text-trovela-grey">{t("cargoLocked")}</p>
      ) : profile ? (
        <ShipmentSection
          categories={categories}
          fleetCatalog={fleetCatalog}
          goodsProfile={withOneRow(profile)}
          onGoodsProfileChange={change}
        />
      ) : (
        <div className="flex flex-wrap items-center gap-3 text-sm">
          <p>{t("unstructuredLines")}</p>
          <Button variant="outline" size="chat" onClick={() => change(defaultGoodsProfile())}>
            {t("reenterItems")}
          </Button>
        </div>
      )}
    </section>
  );
}
