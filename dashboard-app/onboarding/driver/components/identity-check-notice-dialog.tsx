/*
 * Shows what to have ready, followed by the notice text from the check's snapshot, and a button
 * that begins the check. The dialog keeps no state: whether it is open, which view applies and
 * whether something is running all come from the `check` object, and closing and starting go back
 * through it.
 */
import { Clock, IdCard, Sun } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Dialog, DialogContent, DialogFooter, DialogTitle } from "#ui/overlays";
import type { DriverIdentityCheck } from "../data/use-driver-identity-check";

/**
 * The keys are also the endings of the translation keys under "prepare", and their order is the
 * order of the list.
 */
const PREPARATIONS = { document: IdCard, time: Clock, light: Sun } as const;

/** What somebody reads before the check begins. */
export function IdentityCheckNoticeDialog({ check }: { check: DriverIdentityCheck }) {
  const t = useTranslations("driverIdentityCheck");
  // Without a snapshot this is empty, which disables the start button, so the check can't begin
  // from here before its notice is on screen.
  const notice = check.snapshot?.notice.text ?? "";
  const start = check.view === "continue" ? t("continue") : check.view === "retry" ? t("status.tryAgain") : t("start");
  return (
    <Dialog open={check.isNoticeOpen} onOpenChange={check.setNoticeOpen}>
      <DialogContent className="max-w-md">
        <DialogTitle>{t("title")}</DialogTitle>
        <ul className="flex flex-col gap-3">
          {Object.entries(PREPARATIONS).map(([name, Icon]) => (
            <li key={name} className="flex items-center gap-3">
              <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
              {t(`prepare.${name as keyof typeof PREPARATIONS}`)}
            </li>
          ))}
        </ul>
        <p className="whitespace-pre-line text-sm text-trovela-grey">{notice}</p>
        <DialogFooter>
          <Button
            size="sm"
            disabled={!notice || check.busy}
            onClick={() => {
              // Closes the notice before starting, so the dialog isn't left open over whatever the
              // check shows next.
              check.setNoticeOpen(false);
              check.start();
            }}
          >
            {start}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
