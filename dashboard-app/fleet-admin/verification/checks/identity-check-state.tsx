/*
 * Turns the view of an identity check into what people see, and holds the two tests that other
 * modules use to decide what may be done. The badge fits any view, while the status line covers
 * only those in which nobody has to act. A sent link is no view of its own: it is worked out from
 * the send time together with the view.
 */
import { CircleCheck, TriangleAlert } from "lucide-react";
import type { IdentityVerificationView } from "#app/verification/identity";
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Spinner } from "#ui/foundation";
import type { IdentityCheckEntry } from "./use-fleet-people-checks";

/**
 * Being a full record, it makes the type checker ask for a tone as soon as a view is added.
 */
const TONES: Record<IdentityVerificationView, BadgeProps["variant"]> = {
  start: "outline",
  preparing: "info",
  continue: "info",
  checking: "info",
  review: "info",
  verified: "success",
  retry: "warning",
  support: "warning",
  unavailable: "warning",
};

/** Whether somebody can go on with a check that looks like this. */
export const canActOnCheck = (view: IdentityVerificationView): view is "start" | "continue" | "retry" =>
  view === "start" || view === "continue" || view === "retry";

/** A link was sent, and nobody has followed it to the end yet. */
export const isLinkSent = ({ linkSentAt }: Pick<IdentityCheckEntry, "linkSentAt">, view: IdentityVerificationView) =>
  linkSentAt !== null && canActOnCheck(view);

type CheckProps = { check: IdentityCheckEntry; view: IdentityVerificationView };

export function IdentityCheckBadge({ check, view }: CheckProps) {
  const t = useTranslations("fleetChecks.phases");
  // Comes before the tones because a check with a sent link still has a view such as `start`,
  // which would otherwise look as if nothing had happened.
  if (isLinkSent(check, view)) return <Badge variant="info">{t("sent")}</Badge>;
  return <Badge variant={TONES[view]}>{t(view)}</Badge>;
}

type IdentityCheckStatusLineProps = { view: IdentityVerificationView; verifiedLabel: string };

/** Says how a check goes while there is nothing to do for it. */
export function IdentityCheckStatusLine({ view, verifiedLabel }: IdentityCheckStatusLineProps) {
  const t = useTranslations("fleetChecks");
  const look = "flex items-center gap-2 text-sm";
  switch (view) {
    case "preparing":
    case "checking":
      return (
        <p role="status" className={look}>
          <Spinner className="size-4" />
          {t(view)}
        </p>
      );
    case "review":
      return <p className={look}>{t("review")}</p>;
    case "verified":
      return (
        <p className={look}>
          <CircleCheck aria-hidden="true" className="size-4 text-green-text" />
          {verifiedLabel}
        </p>
      );
    case "support":
    case "unavailable":
      return (
        <p className={look}>
          <TriangleAlert aria-hidden="true" className="size-4 shrink-0 text-amber-text" />
          {t(view)}
        </p>
      );
    // Reached by `start`, `continue` and `retry`, the views that `canActOnCheck` accepts; for
    // those the caller draws buttons instead.
    default:
      return null;
  }
}
