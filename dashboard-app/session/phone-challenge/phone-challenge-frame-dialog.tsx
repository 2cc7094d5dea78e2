/*
 * Shows the security check in a frame and turns its outcome into a token or null for whoever
 * asked. The first effect registers a runner whose promise stays open while the dialog shows; the
 * second listens for the frame's message. Answer, cancel, timeout, abort and unmount all end in
 * the same finish function, which settles the promise and closes the dialog.
 */
import { useEffect, useRef, useState } from "react";
import {
  PHONE_CHALLENGE_MESSAGE_TYPE,
  PHONE_CHALLENGE_PATH,
  readPhoneChallengeToken,
  registerPhoneChallengeRunner,
} from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, useLateCode } from "#ui/foundation";
import { loadDialog } from "#ui/overlays";

const CHALLENGE_TIMEOUT_MS = 120_000;

type PendingChallenge = { id: string; origin: string; url: string; finish: (token: string | null) => void };

/** Opens the auth service's security check when it wants proof that a person asks for a phone code. */
export function PhoneChallengeFrameDialog() {
  const t = useTranslations("auth");
  const frame = useRef<HTMLIFrameElement>(null);
  const [challenge, setChallenge] = useState<PendingChallenge | null>(null);
  const late = useLateCode(loadDialog, challenge !== null);

  useEffect(() => {
    // A plain variable, since the runner is registered once and must see a change at once, not at
    // the next render.
    let pending: PendingChallenge | null = null;
    const unregister = registerPhoneChallengeRunner(async (challengeOrigin, signal) => {
      // One check at a time: a second request goes without.
      if (pending || signal.aborted) return null;
      return new Promise((resolve) => {
        // May name opened before it is set: it runs only later, from the timer or the abort
        // listener.
        const cancel = () => opened.finish(null);
        const timer = setTimeout(cancel, CHALLENGE_TIMEOUT_MS);
        const opened: PendingChallenge = {
          ...describeChallenge(challengeOrigin),
          finish(token) {
            // Several endings can come for one check. The first clears pending, so a later one
            // stops here and cannot close a newer check.
            if (pending !== opened) return;
            clearTimeout(timer);
            signal.removeEventListener("abort", cancel);
            pending = null;
            setChallenge(null);
            resolve(token);
          },
        };
        pending = opened;
        signal.addEventListener("abort", cancel, { once: true });
        setChallenge(opened);
      });
    });
    return () => {
      unregister();
      // Without this the caller would wait on a dialog that is gone.
      pending?.finish(null);
    };
  }, []);

  useEffect(() => {
    if (!challenge) return;
    const readAnswer = ({ data, origin, source }: MessageEvent) => {
      // The message must come from this very frame, not just from a window of the same origin.
      if (origin !== challenge.origin || source !== frame.current?.contentWindow) return;
      if (data?.type !== PHONE_CHALLENGE_MESSAGE_TYPE || data.id !== challenge.id) return;
      challenge.finish(readPhoneChallengeToken(data, challenge.id));
    };
    window.addEventListener("message", readAnswer);
    return () => window.removeEventListener("message", readAnswer);
  }, [challenge]);

  // The timeout already runs while the dialog's code loads.
  if (!challenge || !late) return null;
  const { Dialog, DialogContent, DialogTitle } = late;
  const cancel = () => challenge.finish(null);
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && cancel()}>
      <DialogContent className="max-w-95" showCloseButton={false}>
        <DialogTitle>{t("phoneChallengeTitle")}</DialogTitle>
        <iframe ref={frame} src={challenge.url} title={t("phoneChallengeTitle")} className="h-40 w-full border-0" />
        <Button variant="outline" onClick={cancel}>
          {t("phoneChallengeCancel")}
        </Button>
      </DialogContent>
    </Dialog>
  );
}

function describeChallenge(challengeOrigin: string): Pick<PendingChallenge, "id" | "origin" | "url"> {
  const id = crypto.randomUUID();
  const url = new URL(PHONE_CHALLENGE_PATH, challengeOrigin);
  // The answer must carry this id again to be accepted.
  url.searchParams.set("id", id);
  url.searchParams.set("parent", window.location.origin);
  return { id, origin: url.origin, url: url.href };
}
