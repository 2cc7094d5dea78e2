/*
 * Asks for one date, either the first day of a pause or the last day of a series, and hands it to
 * `onConfirm`. `kind` both opens the dialog and chooses its texts, while `makes` adapts the
 * wording to orders or tours. Confirming does not close anything here: the parent does that by
 * clearing `kind`.
 */
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button } from "#ui/foundation";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "#ui/overlays";

type SeriesDayDialogProps = {
  kind: "pause" | "end" | undefined;
  /** What the series makes on each of its days. */
  makes: "orders" | "tours";
  /**
   * Both the first value of the field and the earliest day it offers.
   */
  today: string;
  /**
   * Marks the dialog as saving and disables the confirm button, so the same change is not sent
   * twice.
   */
  busy: boolean;
  onClose: () => void;
  onConfirm: (date: string) => void;
};

/** Asks from which day on a series rests, or which one is its last. */
export function SeriesDayDialog({ kind, ...props }: SeriesDayDialogProps) {
  return (
    <Dialog open={kind !== undefined} onOpenChange={(isOpen) => !isOpen && props.onClose()} isSaving={props.busy}>
      {kind && <DayQuestion kind={kind} {...props} />}
    </Dialog>
  );
}

function DayQuestion({ kind, makes, today, busy, onConfirm }: SeriesDayDialogProps & { kind: "pause" | "end" }) {
  const t = useTranslations("series");
  // The question is mounted only while `kind` is set, so a date picked before closing is gone at
  // the next opening, which starts from `today` again.
  const [date, setDate] = useState(today);
  const isEnd = kind === "end";
  const ofOrders = makes === "orders";
  return (
    <DialogContent>
      <DialogHeader>
        <DialogTitle>{t(isEnd ? "endDialog.title" : "pauseDialog.title")}</DialogTitle>
        <DialogDescription>
          {ofOrders
            ? t(isEnd ? "order.endDescription" : "order.pauseDescription")
            : t(isEnd ? "endDialog.description" : "pauseDialog.description")}
        </DialogDescription>
      </DialogHeader>
      <DateField
        label={isEnd ? t(ofOrders ? "order.lastDate" : "endDialog.lastDate") : t("pauseDialog.fromDate")}
        size="sm"
        value={date}
        min={today}
        onChange={setDate}
      />
      <DialogFooter>
        <DialogClose render={<Button variant="outline" size="sm" />}>{t("actions.keep")}</DialogClose>
        <Button
          size="sm"
          variant={isEnd ? "destructive" : "default"}
          disabled={busy || !date}
          onClick={() => onConfirm(date)}
        >
          {t(isEnd ? "endDialog.confirm" : "pauseDialog.confirm")}
        </Button>
      </DialogFooter>
    </DialogContent>
  );
}
