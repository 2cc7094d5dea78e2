/*
 * A button that shows its children when an invitation can be sent again, and until then stays
 * disabled and shows the seconds left.
 */
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { usePhoneInvitationResendCountdown } from "../data/use-resend-countdown";

type ResendInviteButtonProps = {
  children: ReactNode;
  disabled?: boolean;
  onClick: () => void;
  resendAvailableAt?: string | null | undefined;
};

/** Sends an invitation again, as soon as the platform takes it. */
export function ResendInviteButton({
  children,
  disabled = false,
  onClick,
  resendAvailableAt,
}: ResendInviteButtonProps) {
  const t = useTranslations("teamInvite");
  // Above zero it locks the button and replaces its label, whatever the disabled prop says; at
  // zero that prop alone decides.
  const seconds = usePhoneInvitationResendCountdown(resendAvailableAt);
  return (
    <Button variant="outline" size="chat" disabled={disabled || seconds > 0} onClick={onClick} className="tabular-nums">
      {seconds > 0 ? t("resendIn", { seconds }) : children}
    </Button>
  );
}
