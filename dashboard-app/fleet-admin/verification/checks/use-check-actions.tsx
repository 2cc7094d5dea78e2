/*
 * Runs the identity check actions for a list of people and supplies the one dialog they share.
 * Each action goes through `run`, which marks the person and action as pending until the work
 * ends. Sharing and phone both fetch a link first; sharing copies it and falls back to the dialog,
 * while phone shows it as a QR code. After that the phone check is followed by loading the checks
 * again at intervals and on window focus, because its progress arrives only with fresh data.
 */
import { type ReactNode, useEffect, useState } from "react";
import { getDashboardPlatform } from "#app/runtime";
import { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { QrCode } from "#ui/media";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { IdentityCheckAction } from "./identity-check-actions";
import { canActOnCheck } from "./identity-check-state";
import type { FleetPeopleChecks, IdentityCheckEntry } from "./use-fleet-people-checks";

const PHONE_CODE_PX = 176;
const PHONE_INTERVAL_MS = 10_000;

type Running = { personId: string; action: IdentityCheckAction };
type Shown = { kind: "link" | "phone"; name: string; link: string };

const nameOf = ({ firstName, lastName }: IdentityCheckEntry) => `${firstName} ${lastName}`.trim();

const subjectOf = ({ personId }: IdentityCheckEntry) => ({
  purpose: IdentityVerificationSubject.FLEET_PERSON,
  personId,
});

/** What a list of people does for the identity check of each. `dialog` belongs beside the list. */
export function useCheckActions(checks: FleetPeopleChecks) {
  const t = useTranslations("fleetChecks");
  // One entry for the whole list, so the buttons have to be disabled while something runs; a
  // second run would replace the first one's mark.
  const [running, setRunning] = useState<Running | null>(null);
  const [shown, setShown] = useState<Shown | null>(null);

  // Kept apart from `shown`, so that closing the dialog does not end the following of the phone
  // check.
  const [phonePersonId, setPhonePersonId] = useState<string | null>(null);

  const { refresh, data, viewOf } = checks;
  const phoneCheck = data?.people.find(({ personId }) => personId === phonePersonId);
  const phoneView = phoneCheck && viewOf(subjectOf(phoneCheck), phoneCheck.snapshot);
  // The code is wanted only while the person can still act. Once the view is `checking`, the
  // dialog goes away by itself.
  const isPhoneNeeded = phoneView !== undefined && canActOnCheck(phoneView);
  // Wider than the line above: loading goes on through `preparing` and `checking`, until a view
  // such as `verified` or `review` is reached.
  const isPhoneFollowed = isPhoneNeeded || phoneView === "preparing" || phoneView === "checking";
  // What is done on the phone shows here only when it is looked for.
  useEffect(() => {
    // Without a phone check to follow, no timer is started. The cleanup removes timer and listener
    // when following ends or `refresh` changes, so they never pile up.
    if (!isPhoneFollowed) return;
    const timer = setInterval(refresh, PHONE_INTERVAL_MS);
    window.addEventListener("focus", refresh);
    return () => {
      clearInterval(timer);
      window.removeEventListener("focus", refresh);
    };
  }, [isPhoneFollowed, refresh]);

  async function run(check: IdentityCheckEntry, action: IdentityCheckAction, work: () => Promise<void>) {
    setRunning({ personId: check.personId, action });
    try {
      await work();
    } finally {
      // In `finally`, so a failed action also releases its buttons; the error itself still reaches
      // the caller.
      setRunning(null);
    }
  }
  /** Nothing while the platform prepares the link, or when it fails; the checks say why. */
  async function linkOf(check: IdentityCheckEntry): Promise<string | null> {
    // The snapshot goes along with the person, so the request starts from the state that the list
    // is showing.
    const answer = await checks.share(check.personId, check.snapshot);
    if (answer.status === "preparing") toast.info(t("linkPreparing"));
    return answer.status === "ready" ? answer.link : null;
  }

  // A link stays until it is closed, whereas the phone code also needs `isPhoneNeeded`.
  const dialog: ReactNode = shown && (shown.kind === "link" || isPhoneNeeded) && (
    <Dialog open onOpenChange={(isOpen) => isOpen || setShown(null)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{shown.kind === "phone" ? t("phoneTitle") : shown.name}</DialogTitle>
          <DialogDescription>{shown.kind === "phone" ? t("phoneBody") : t("copyFailed")}</DialogDescription>
        </DialogHeader>
        {shown.kind === "phone" ? (
          <div className="flex justify-center py-2">
            <QrCode value={shown.link} sizePx={PHONE_CODE_PX} label={t("phoneTitle")} />
          </div>
        ) : (
          <p className="select-all break-all rounded-lg bg-trovela-surface p-3 text-sm">{shown.link}</p>
        )}
      </DialogContent>
    </Dialog>
  );

  return {
    dialog,
    // Gives the action only to the person it runs for; everybody else in the list gets null and so
    // shows no spinner.
    pendingOf: (personId: string) => (running?.personId === personId ? running.action : null),
    verify: (check: IdentityCheckEntry) => run(check, "verify", () => checks.start(subjectOf(check), check.snapshot)),
    send: (check: IdentityCheckEntry) =>
      run(check, "send", async () => {
        const answer = await checks.sendLink(check.personId, check.snapshot);
        if (answer.status === "sent") toast.success(t("linkSent", { email: answer.sentTo }));
        else if (answer.status === "preparing") toast.info(t("linkPreparing"));
      }),
    share: (check: IdentityCheckEntry) =>
      run(check, "share", async () => {
        const link = await linkOf(check);
        // No link means there is nothing to copy. `linkOf` has already shown the message for a
        // link in preparation.
        if (!link) return;
        try {
          await getDashboardPlatform().clipboard.writeText(link);
          toast.success(t("linkCopied"));
        } catch {
          // Writing to the clipboard can be refused, so the link is then shown as text that can be
          // selected by hand.
          setShown({ kind: "link", name: nameOf(check), link });
        }
      }),
    phone: (check: IdentityCheckEntry) =>
      run(check, "phone", async () => {
        const link = await linkOf(check);
        if (!link) return;
        // Set only once there is a link, so following begins together with the code.
        setPhonePersonId(check.personId);
        setShown({ kind: "phone", name: nameOf(check), link });
      }),
  };
}
