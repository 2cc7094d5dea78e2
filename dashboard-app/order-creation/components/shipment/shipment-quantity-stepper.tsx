/*
 * Shows a quantity between a minus and a plus button. It holds no number of its own: a press
 * reports -1 or 1 through onStep, and the result comes back as the next quantity prop.
 */
import { Minus, Plus } from "lucide-react";
import { MAX_ITEM_QUANTITY } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { shipmentFrame } from "./shipment-field";

const stepButton = cn(
  "flex size-8 shrink-0 items-center justify-center rounded-md text-trovela-grey outline-none hover:text-trovela-navy",
  "focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-40 [&_svg]:size-4",
);

type ShipmentQuantityStepperProps = { quantity: string; onStep: (delta: -1 | 1) => void };

export function ShipmentQuantityStepper({ quantity, onStep }: ShipmentQuantityStepperProps) {
  const t = useTranslations("transportChoice.shipment");
  // The quantity is text and may be unreadable. Only a whole number at or above the maximum
  // switches the plus button off; "2.5" or a NaN leaves it on. The minus button has no lower bound
  // here, because the goods editor's step takes a press at 1 as removal of the item.
  const pieces = Number(quantity);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
    <div
      role="group"
      aria-label={t("quantity")}
      className={cn(shipmentFrame, "flex-row items-center justify-between border-trovela-creme px-1")}
    >
      <button type="button" aria-label={t("decreaseQuantity")} onClick={() => onStep(-1)} className={stepButton}>
        <Minus aria-hidden="true" />
      </button>
      <output className="min-w-6 text-center font-semibold text-sm tabular-nums" aria-live="polite">
        {quantity}
      </output>
      <button
        type="button"
        aria-label={t("increaseQuantity")}
        disabled={Number.isInteger(pieces) && pieces >= MAX_ITEM_QUANTITY}
        onClick={() => onStep(1)}
        className={stepButton}
      >
        <Plus aria-hidden="true" />
      </button>
    </div>
  );
}
