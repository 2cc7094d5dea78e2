/*
 * Changes or clears the price that the customer of an order pays. The dialog mounts its form only
 * while open, so price and etag are read afresh at every opening. The submit handler and the clear
 * button both go through save(), which sends the change with the kept etag. Success closes the
 * dialog and then tells the caller; a refusal is turned into a message by useRefusalText and
 * leaves the form open.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useRef, useState } from "react";
import { orderRefusalReason } from "#app/orders";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { NumberInput } from "#ui/fields";
import { Button } from "#ui/foundation";
import { DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { orderClient, useOrderChange } from "../data/use-order-change";

/**
 * In the unit that the user types, not in cents: 0.01 is one cent.
 */
const LEAST_PRICE = 0.01;
const PRICE_STEP = 0.5;
const twoDecimals = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

type PriceFormProps = {
  orderId: string;
  /**
   * May be missing; the form then sends an empty string.
   */
  etag: string | undefined;
  currency: string;
  currentPriceCents: number | null;
  /** A price that is there can be taken away. */
  allowClear: boolean;
  onSuccess?: (() => void) | undefined;
};

type InternalPriceDialogProps = PriceFormProps & { open: boolean; onOpenChange: (open: boolean) => void };

/** Changes what a fleet's own customer pays. */
export function InternalPriceDialog({ open, onOpenChange, ...form }: InternalPriceDialogProps) {
  const t = useTranslations("internalPrice");
  const field = useRef<HTMLInputElement>(null);
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} className="max-w-md" initialFocus={field}>
      <DialogTitle>{t("editTitle")}</DialogTitle>
      {open && <InternalPriceForm {...form} field={field} onClose={() => onOpenChange(false)} />}
    </EditorDialog>
  );
}

/**
 * The key clearPrice tells the two kinds apart, and isMade relies on it being absent from a
 * request with a price.
 */
type PriceChange = { priceCents: bigint; currency: string } | { clearPrice: true };

const priceChange = {
  send: (request: { id: string; etag: string } & PriceChange) => orderClient.updateInternalOrderPrice(request),
  // For a clear, a missing total and an amount of 0n both count as done. For a price the cents
  // must match exactly; the currency is not compared.
  isMade: ({ fareTotal }: Order, request: PriceChange) =>
    "clearPrice" in request ? !fareTotal?.amountCents : fareTotal?.amountCents === request.priceCents,
};

/**
 * The specific reasons are tested before the status code, so an invoiced order or collected cash
 * is named as such even if the code is Aborted.
 */
function useRefusalText() {
  const t = useTranslations("internalPrice");
  return (error: unknown) => {
    const reason = orderRefusalReason(error);
    if (reason === "invoiced") return t("invoicedError");
    if (reason === "cash_collected") return t("cashCollectedError");
    return t(ConnectError.from(error).code === Code.Aborted ? "staleError" : "updateError");
  };
}

function InternalPriceForm({
  orderId,
  currency,
  currentPriceCents,
  allowClear,
  field,
  onSuccess,
  onClose,
  ...order
}: PriceFormProps & { field: React.RefObject<HTMLInputElement | null>; onClose: () => void }) {
  const t = useTranslations("internalPrice");
  const refusalText = useRefusalText();
  // The price is changed for the order that the user saw when he began.
  const [etag] = useState(order.etag ?? "");
  // The field works in whole units, so 1250 cents start as 12.5. Null means an empty field, which
  // differs from a price of 0.
  const [price, setPrice] = useState(currentPriceCents === null ? null : currentPriceCents / 100);
  const { mutate, isPending } = useOrderChange(orderId, priceChange);
  useUnsavedChanges(useIsChanged({ price }), isPending);
  // The field accepts 0, but 0 cannot be saved as a price; taking a price away goes through the
  // clear button.
  const isValid = price !== null && price >= LEAST_PRICE;

  // The change is spread over the id and the etag from mount, not over those of the latest render.
  function save(change: PriceChange): void {
    mutate(
      { id: orderId, etag, ...change },
      {
        onSuccess() {
          onClose();
          onSuccess?.();
        },
        onError: (error) => toast.error(refusalText(error)),
      },
    );
  }

  return (
    <form
      noValidate
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        // Rounding is needed because 19.99 * 100 gives 1998.9999999999998 in floating point, and
        // BigInt throws on a fraction. Rounded, it becomes 1999n. An invalid price makes the
        // submit do nothing.
        if (isValid) save({ priceCents: BigInt(Math.round(price * 100)), currency });
      }}
    >
      <NumberInput
        label={t("priceLabel")}
        size="sm"
        inputRef={field}
        value={price}
        onValueChange={setPrice}
        min={0}
        step={PRICE_STEP}
        format={twoDecimals}
        unit={currency.toUpperCase()}
        placeholder="0.00"
        helperText={t("helper")}
        disabled={isPending}
      />
      <DialogFooter>
        {allowClear && currentPriceCents !== null && (
          <Button
            type="button"
            variant="ghost"
            size="sm"
            className="me-auto text-destructive hover:text-destructive"
            disabled={isPending}
            onClick={() => save({ clearPrice: true })}
          >
            {t("clearAction")}
          </Button>
        )}
        <Button type="submit" size="sm" disabled={!isValid || isPending}>
          {t("save")}
        </Button>
      </DialogFooter>
    </form>
  );
}
