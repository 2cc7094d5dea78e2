/*
 * Turns the host's update status into nothing, a blocking dialog or a small card in the corner.
 * `required` is looked at first, so a version that must be replaced gets the dialog in whatever
 * phase the update is, while an optional update shows only once its phase is `ready`. Checking and
 * installing are left to the callbacks; the only state kept here is whether the card was put off.
 */
import { useId, useState } from "react";
import type { UpdateStatus } from "#sdk/bridge";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "./alert-dialog";

type DesktopUpdatePromptProps = {
  /** Absent until the host has told it. */
  status: UpdateStatus | null | undefined;
  /**
   * Called by the retry button, which only the required dialog has, after the phase `failed`.
   */
  onCheck: () => void;
  /**
   * Called from the dialog or the card, in both cases only while the phase is `ready`.
   */
  onInstall: () => void;
};

/** Offers a downloaded update, and keeps the page closed while the running version is no longer supported. */
export function DesktopUpdatePrompt({ status, onCheck, onInstall }: DesktopUpdatePromptProps) {
  // Lives as long as this component is mounted, so a remount offers the card again. It stands
  // above the early returns because hooks must run in the same order on each render.
  const [postponed, setPostponed] = useState(false);
  if (!status) return null;
  if (status.required) return <RequiredUpdateDialog status={status} onCheck={onCheck} onInstall={onInstall} />;
  if (status.phase !== "ready" || postponed) return null;
  return <ReadyUpdateCard onPostpone={() => setPostponed(true)} onInstall={onInstall} />;
}

/**
 * Narrows `status` to one that is present; the prompt has already returned when there is none.
 */
type RequiredUpdateDialogProps = DesktopUpdatePromptProps & { status: UpdateStatus };

function RequiredUpdateDialog({ status, onCheck, onInstall }: RequiredUpdateDialogProps) {
  const t = useTranslations("DesktopUpdate");
  // The phase picks what follows the text: `ready` gives a restart button, `failed` an alert with
  // a retry button, and anything else a spinner without a button.
  const { phase, currentVersion } = status;
  return (
    // Open without a way to close it: Escape and clicks outside change nothing.
    <AlertDialog open>
      <AlertDialogContent className="max-w-md">
        <AlertDialogHeader>
          <AlertDialogTitle>{t("requiredTitle")}</AlertDialogTitle>
          <AlertDialogDescription>{t("requiredBody", { version: currentVersion })}</AlertDialogDescription>
        </AlertDialogHeader>
        {phase === "failed" && (
          <p role="alert" className="text-destructive text-sm">
            {t("failed")}
          </p>
        )}
        {phase !== "failed" && phase !== "ready" && (
          <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
            <Spinner />
            {t("downloading")}
          </p>
        )}
        {(phase === "ready" || phase === "failed") && (
          <AlertDialogFooter>
            <Button size="sm" onClick={phase === "ready" ? onInstall : onCheck}>
              {phase === "ready" ? t("restartToUpdate") : t("retry")}
            </Button>
          </AlertDialogFooter>
        )}
      </AlertDialogContent>
    </AlertDialog>
  );
}

function ReadyUpdateCard({ onPostpone, onInstall }: { onPostpone: () => void; onInstall: () => void }) {
  const t = useTranslations("DesktopUpdate");
  // Links the region to its visible heading, so that its name and the heading cannot drift apart.
  const titleId = useId();
  return (
    <section
      role="status"
      aria-labelledby={titleId}
      className="fixed end-4 bottom-4 z-(--layer-popup) flex w-90 max-w-[calc(100vw-2rem)] flex-col gap-3 rounded-xl bg-white p-4 shadow-float"
    >
      <div className="flex flex-col gap-1">
        <h2 id={titleId} className="font-semibold text-base">
          {t("readyTitle")}
        </h2>
        <p className="text-sm text-trovela-grey">{t("readyBody")}</p>
      </div>
      <div className="flex justify-end gap-2">
        <Button variant="ghost" size="chat" onClick={onPostpone}>
          {t("later")}
        </Button>
        <Button size="chat" onClick={onInstall}>
          {t("restart")}
        </Button>
      </div>
    </section>
  );
}
