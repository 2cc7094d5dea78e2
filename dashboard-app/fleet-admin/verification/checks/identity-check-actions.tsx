/*
 * Offers the next steps for one person's identity check. The view decides first whether there is
 * anything to press: an unavailable check can only be loaded again, and one that cannot be acted
 * on shows a support text or nothing. Otherwise one action becomes the main button and the
 * remaining ones go into a menu. The component keeps no state; the parent runs the callbacks and
 * reports back through `disabled` and `pending`.
 */
import { Ellipsis } from "lucide-react";
import { useDateFormats } from "#app/runtime";
import type { IdentityVerificationView } from "#app/verification/identity";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { canActOnCheck, isLinkSent } from "./identity-check-state";
import type { IdentityCheckEntry } from "./use-fleet-people-checks";

export type IdentityCheckAction = "verify" | "send" | "share" | "phone";

type IdentityCheckActionsProps = {
  check: IdentityCheckEntry;
  view: IdentityVerificationView;
  /** Some check is being started. */
  disabled: boolean;
  /** What is being done for this one. */
  pending: IdentityCheckAction | null;
  onVerify: () => void;
  onShare: () => void;
  onSend: () => void;
  onPhone: () => void;
  /**
   * Optional: without it, a person who has no e-mail hint gets no button for adding one.
   */
  onAddEmail?: (() => void) | undefined;
  onRefresh: () => void;
};

/** The ways in which a person gets to the identity check: here, on a phone, by e-mail or by a link. */
export function IdentityCheckActions({
  check,
  view,
  disabled,
  pending,
  onVerify,
  onShare,
  onSend,
  onPhone,
  onAddEmail,
  onRefresh,
}: IdentityCheckActionsProps) {
  const t = useTranslations("fleetChecks");
  const dates = useDateFormats();
  // This has to stand before the test below, which would return nothing for the same view. The
  // button here loads the checks again, unlike the view named `retry`, in which the person repeats
  // the check.
  if (view === "unavailable") {
    return (
      <div className="flex flex-wrap items-center gap-3 text-sm">
        <p role="status">{t("unavailable")}</p>
        <Button variant="outline" size="chat" disabled={disabled} onClick={onRefresh}>
          {t("retry")}
        </Button>
      </div>
    );
  }
  if (!canActOnCheck(view)) return view === "support" ? <p className="text-sm">{t("support")}</p> : null;

  const { currentUser, emailHint, linkSentTo, linkSentAt } = check;
  // Turns the label into sending again, and swaps the line that names the address to be used for
  // the one that says where and when a link went.
  const wasSent = isLinkSent(check, view);
  const actions = {
    verify: { label: currentUser ? t("verifyNow") : t("verifyHere"), run: onVerify },
    send: { label: wasSent ? t("sendAgain") : t("sendLink"), run: onSend },
    share: { label: t("copyLink"), run: onShare },
  };
  // The viewer's own check starts here, somebody with an e-mail hint is sent a link, and for the
  // rest the link is copied. Somebody else without a hint gets `share` as the button and `verify`
  // alone in the menu; with a hint he gets `send`, and `verify` and `share` in the menu.
  const main = currentUser ? "verify" : emailHint ? "send" : "share";
  // Sending is left out when there is no e-mail hint, since there is nowhere to send to.
  const others = (["verify", "send", "share"] as const).filter(
    (action) => action !== main && (action !== "send" || emailHint),
  );
  // The menu is shut while its action runs, so its trigger shows the spinner. `phone` is not among
  // these, as it has a button with its own spinner.
  const isOtherPending = others.some((action) => action === pending);

  return (
    <div className="flex flex-col items-start gap-2 text-sm">
      {wasSent && linkSentAt && (
        <p className="text-trovela-grey">{t("linkSentOn", { email: linkSentTo, date: dates.date(linkSentAt) })}</p>
      )}
      {!wasSent && main === "send" && <p className="text-trovela-grey">{t("sendTo", { email: emailHint })}</p>}
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="outline" size="chat" disabled={disabled} onClick={actions[main].run}>
          {pending === main && <Spinner className="size-4" />}
          {actions[main].label}
        </Button>
        {currentUser && (
          <Button variant="outline" size="chat" className="max-md:hidden" disabled={disabled} onClick={onPhone}>
            {pending === "phone" && <Spinner className="size-4" />}
            {t("verifyOnPhone")}
          </Button>
        )}
        {others.length > 0 && (
          <DropdownMenu>
            <DropdownMenuTrigger
              render={<Button variant="outline" size="chat" disabled={disabled} aria-label={t("moreOptions")} />}
            >
              {isOtherPending ? <Spinner className="size-4" /> : <Ellipsis aria-hidden="true" />}
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              {others.map((action) => (
                <DropdownMenuItem key={action} onClick={actions[action].run}>
                  {actions[action].label}
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
      {!emailHint && !currentUser && onAddEmail && (
        <button type="button" className="text-trovela-blue underline" onClick={onAddEmail}>
          {t("noEmail")}
        </button>
      )}
    </div>
  );
}
