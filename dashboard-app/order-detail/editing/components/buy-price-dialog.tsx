/*
 * Lets the user set, change or clear the buy price of an order. The dialog mounts its form only
 * while open, so the text and the etag are taken afresh at every opening. The form parses the text
 * on each render, and submitting it sends either a price or a clear through useOrderChange.
 * Success closes the dialog and then tells the caller; a failure shows a toast and leaves the form
 * open with what was typed.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useRef, useState } from "react";
import { subcontractPriceView } from "#app/orders";
import { formatCentsInput, parseMoneyInput } from "#app/runtime";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import { DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { orderClient, useOrderChange } from "../data/use-order-change";

type BuyPriceFormProps = {
  order: Pick<Order, "id" | "etag">;
  currentPriceCents: number | null;
  onSuccess?: (() => void) | undefined;
};

type BuyPriceDialogProps = BuyPriceFormProps & { open: boolean; onOpenChange: (open: boolean) => void };

/** Changes what the fleet pays to whoever drives. */
export function BuyPriceDialog({ open, onOpenChange, ...form }: BuyPriceDialogProps) {
  const t = useTranslations("internalPrice.buy");
  const field = useRef<HTMLInputElement>(null);
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} className="max-w-md" initialFocus={field}>
      <DialogTitle>{t("editTitle")}</DialogTitle>
      {open && <BuyPriceForm {...form} field={field} onClose={() => onOpenChange(false)} />}
    </EditorDialog>
  );
}

/**
 * Either a price or a clear goes with the id and etag, so a price of zero has no form of its own
 * here.
 */
type PriceChange = { id: string; etag: string } & ({ priceCents: bigint } | { clearPrice: true });

/**
 * The sell side is a blank, as just the buy amount is read from the view. No view or no amount
 * counts as 0, which is how a cleared price looks to isMade.
 */
const buyPriceCents = (order: Order) =>
  subcontractPriceView({ order, sell: { cents: null, currency: "" }, canEditPrice: true })?.amountCents ?? 0;

const priceChange = {
  send: (request: PriceChange) => orderClient.updateInternalOrderBuyPrice(request),
  // Compares the order with what was asked for: a request with priceCents 12500n matches an amount
  // of 12500, and a clear matches 0.
  isMade: (order: Order, request: PriceChange) =>
    buyPriceCents(order) === ("priceCents" in request ? Number(request.priceCents) : 0),
};

function BuyPriceForm({
  order,
  currentPriceCents,
  field,
  onSuccess,
  onClose,
}: BuyPriceFormProps & { field: React.RefObject<HTMLInputElement | null>; onClose: () => void }) {
  const t = useTranslations("internalPrice");
  // The price is changed for the order that the user saw when he began.
  const [{ id, etag }] = useState(order);
  const [text, setText] = useState(currentPriceCents === null ? "" : formatCentsInput(BigInt(currentPriceCents)));
  const { mutate, isPending } = useOrderChange(id, priceChange);
  useUnsavedChanges(useIsChanged({ text }), isPending);
  // Null stands for text that is not an amount; it marks the field as invalid and blocks saving.
  const priceCents = parseMoneyInput(text);
  // Zero may be saved only where there is a price to take away: with a current price of 12500 it
  // becomes a clear, with none the button stays disabled. Without an etag nothing can be saved.
  const canSave = priceCents !== null && (priceCents > 0n || currentPriceCents !== null) && etag !== "";

  function save(): void {
    // The form's submit handler calls this without a check of its own. The test also narrows
    // priceCents to a bigint for the comparison below.
    if (!canSave || isPending) return;
    mutate(
      { id, etag, ...(priceCents > 0n ? { priceCents } : { clearPrice: true }) },
      {
        onSuccess() {
          onClose();
          onSuccess?.();
        },
        // Aborted is reported as a stale order, since the request carries the etag from when the
        // form was opened; other codes get the general message.
        onError: (error) =>
          toast.error(ConnectError.from(error).code === Code.Aborted ? t("staleError") : t("buy.saveError")),
      },
    );
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <StandardInput
        ref={field}
        label={t("buy.label")}
        size="sm"
        inputMode="decimal"
        autoComplete="off"
        placeholder="0.00"
        value={text}
        onChange={({ target }) => setText(target.value)}
        endIcon={<span className="text-trovela-grey text-xs">EUR</span>}
        helperText={t("buy.helper")}
        aria-invalid={priceCents === null || undefined}
        disabled={isPending}
      />
      <DialogFooter>
        <Button type="submit" size="sm" disabled={!canSave || isPending}>
          {t("save")}
        </Button>
      </DialogFooter>
    </form>
  );
}
