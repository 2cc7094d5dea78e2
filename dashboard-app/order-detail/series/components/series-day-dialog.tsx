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
  today: string;
  busy: boolean;
  onClose: () => void;
  onConfirm: (date: string) => void;
};

/** Asks from which day on a series rests, or which one is its last. */
export function SeriesDayDialog({ kind, ...props }: SeriesDayDialogProps) {
  return (
    <Dialog open={kind !== undefined} onOpenChange={(isOpen) => !isOpen && props.onClose()}>
      {kind && <DayQuestion kind={kind} {...props} />}
    </Dialog>
  );
}

function DayQuestion({ kind, today, busy, onConfirm }: SeriesDayDialogProps & { kind: "pause" | "end" }) {
  const t = useTranslations("series");
  const [date, setDate] = useState(today);
  const isEnd = kind === "end";
  return (
    <DialogContent>
      <DialogHeader>
        <DialogTitle>{t(isEnd ? "endDialog.title" : "pauseDialog.title")}</DialogTitle>
        <DialogDescription>{t(isEnd ? "endDialog.description" : "pauseDialog.description")}</DialogDescription>
      </DialogHeader>
      <DateField
        label={t(isEnd ? "endDialog.lastDate" : "pauseDialog.fromDate")}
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
