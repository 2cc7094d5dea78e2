/*
 * Shows a phone button and, behind it, a dialog with the number, the service hours and ways to
 * call or copy. The hotline comes from useSupportHotline, and as long as that gives nothing, the
 * button is absent as well. SupportHotline owns whether the dialog is open; HotlineDetails owns
 * what happened to the last call or copy. Calling and copying go through the dashboard platform
 * rather than straight to the browser.
 */
import { Copy, Phone } from "lucide-react";
import { useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import { useSupportHotline } from "../data/use-support-hotline";
import type { HelpContext } from "../rules/help-workspace";
import type { SupportHotlineInfo } from "../rules/hotline";
import { helpTile } from "./help-tile";

export type SupportHotlineProps = { context: HelpContext; variant?: "nav" | "help" | "compact" };

/**
 * The keys are the values of variant, so a new variant needs an entry here. The help variant
 * borrows the look of the help tiles.
 */
const triggers = {
  help: helpTile,
  nav: "flex items-start gap-2 rounded-md px-3 py-2 text-start text-sm outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue",
  compact:
    "flex size-10 items-center justify-center rounded-md outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue",
};

/** The way to call support, for companies that have a hotline. */
export function SupportHotline({ context, variant = "nav" }: SupportHotlineProps) {
  const t = useTranslations("supportHotline");
  const hotline = useSupportHotline(context);
  const [isOpen, setOpen] = useState(false);
  // This return must stay below the hooks, since React needs the same hooks in every render, and
  // the hotline can appear later when its data arrives.
  if (!hotline) return null;
  // The details are mounted only while the dialog is open. Closing it discards their state, so the
  // next opening starts without "copied" and without an old error. In the nav variant, number and
  // short info appear only from 1440 pixels of width.
  return (
    <>
      <button
        type="button"
        aria-label={t("title")}
        title={t("title")}
        onClick={() => setOpen(true)}
        className={cn(triggers[variant])}
      >
        <Phone aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
        {variant === "compact" ? (
          <span className="sr-only">{t("title")}</span>
        ) : (
          <span className="flex min-w-0 flex-col">
            <span className="font-medium">
              {t("title")}
              {variant === "nav" && <span className="hidden min-[1440px]:inline"> · {hotline.displayNumber}</span>}
            </span>
            {variant === "nav" && hotline.shortInfo && (
              <span className="hidden text-trovela-grey text-xs min-[1440px]:inline">{hotline.shortInfo}</span>
            )}
          </span>
        )}
      </button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="max-w-sm">
          <DialogHeader>
            <DialogTitle>{t("title")}</DialogTitle>
          </DialogHeader>
          {isOpen && <HotlineDetails hotline={hotline} />}
        </DialogContent>
      </Dialog>
    </>
  );
}

function HotlineDetails({ hotline }: { hotline: SupportHotlineInfo }) {
  const t = useTranslations("supportHotline");
  const { clipboard, openExternal } = useDashboardPlatform();
  const [isCopied, setCopied] = useState(false);
  // The value doubles as the translation key of the message. There is one slot for both actions,
  // so a newer failure replaces an older one, and a success of either clears it.
  const [problem, setProblem] = useState<"callError" | "copyError">();

  // The address is parsed inside the try, so a malformed one also ends in the error message
  // instead of an unhandled rejection.
  async function call(): Promise<void> {
    try {
      await openExternal(new URL(hotline.callUrl));
      setProblem(undefined);
    } catch {
      setProblem("callError");
    }
  }

  // What is copied is phoneNumber, not the displayNumber shown above it, which may be written
  // differently. The label changes only after the clipboard has accepted the text, and then stays
  // until the dialog is closed.
  async function copy(): Promise<void> {
    try {
      await clipboard.writeText(hotline.phoneNumber);
      setCopied(true);
      setProblem(undefined);
    } catch {
      setProblem("copyError");
    }
  }

  return (
    <div className="flex flex-col gap-5">
      <div>
        <p className="select-text font-semibold text-2xl tabular-nums">{hotline.displayNumber}</p>
        <p className="whitespace-pre-line pt-1 text-sm text-trovela-grey">{hotline.serviceHours}</p>
      </div>
      <div className="flex flex-wrap gap-3">
        <Button size="sm" onClick={call}>
          <Phone aria-hidden="true" />
          {t("call")}
        </Button>
        <Button variant="outline" size="sm" onClick={copy}>
          <Copy aria-hidden="true" />
          {t(isCopied ? "copied" : "copy")}
        </Button>
      </div>
      {problem && (
        <p role="alert" className="text-destructive text-sm">
          {t(problem)}
        </p>
      )}
    </div>
  );
}
