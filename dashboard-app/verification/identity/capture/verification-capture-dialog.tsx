/*
 * Shows a running identity check in an iframe and turns the messages of that page into the end of
 * the check. A final message goes straight to the capture's finish or fail. A wish to leave, from
 * the page or from closing the dialog, only opens a second dialog, and confirming there ends the
 * check as cancelled. The outer dialog has no closed state of its own: it goes away when the
 * capture ends and is no longer rendered.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { IDENTITY_CHECK_ORIGIN } from "#sdk/addresses";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "#ui/overlays";
import type { OpenVerificationCapture } from "./capture-with-verification-sdk";
import { readVerificationEvent } from "./verification-event";

/** The vendor's page in a dialog. Who closes it is asked first, for a check that is left has to begin anew. */
export function VerificationCaptureDialog({ capture }: { capture: OpenVerificationCapture }) {
  const t = useTranslations("identityCapture");
  const frame = useRef<HTMLIFrameElement>(null);
  const [isLoaded, setLoaded] = useState(false);
  const [isLeaving, setLeaving] = useState(false);

  // As an effect event it sees the current capture, although the listener below is registered just
  // once.
  const answer = useEffectEvent(({ data, origin, source }: MessageEvent) => {
    // The window receives messages from other senders too. Both the origin and the sending window
    // must match, so another window of the same origin cannot end this check.
    if (origin !== IDENTITY_CHECK_ORIGIN || source !== frame.current?.contentWindow) return;
    const event = readVerificationEvent(data);
    // Nothing is settled yet, and the iframe stays mounted behind the question, so staying
    // continues the same session.
    if (event === "leaving") setLeaving(true);
    else if (event === "failed") capture.fail();
    else if (event) capture.finish(event);
  });
  useEffect(() => {
    const listen = (event: MessageEvent) => answer(event);
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, []);

  return (
    <>
      <Dialog open onOpenChange={(isOpen) => !isOpen && setLeaving(true)}>
        <DialogContent className="flex h-[min(700px,90dvh)] max-w-125 flex-col">
          <DialogTitle>{t("title")}</DialogTitle>
          <div className="relative min-h-0 flex-1">
            {!isLoaded && (
              <p role="status" className="absolute inset-0 flex items-center justify-center gap-2 text-trovela-grey">
                <Spinner />
                {t("loading")}
              </p>
            )}
            <iframe
              ref={frame}
              src={capture.url}
              title={t("title")}
              allow="camera; microphone; fullscreen"
              onLoad={() => setLoaded(true)}
              className="relative size-full border-0"
            />
          </div>
        </DialogContent>
      </Dialog>
      <Dialog open={isLeaving} onOpenChange={setLeaving}>
        <DialogContent className="max-w-100" showCloseButton={false}>
          <DialogTitle>{t("leave.title")}</DialogTitle>
          <DialogDescription>{t("leave.text")}</DialogDescription>
          <DialogFooter>
            <Button variant="outline" size="sm" onClick={() => capture.finish("cancelled")}>
              {t("leave.confirm")}
            </Button>
            <Button size="sm" onClick={() => setLeaving(false)}>
              {t("leave.stay")}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}
