/*
 * Shows one invitation's e-mails as up to three lines: the last one sent, one still queued and the
 * next automatic one, with the caller's formatter turning the times into text.
 */
import { useTranslations } from "#ui/environment";
import type { InvitationEmailStatus } from "../data/team-queries";

type InvitationEmailStatusLinesProps = {
  status: InvitationEmailStatus | undefined;
  formatDate: (time: string) => string;
};

/** What an invited person has got by e-mail, and what comes next. */
export function InvitationEmailStatusLines({ status, formatDate }: InvitationEmailStatusLinesProps) {
  const t = useTranslations("fleetManagement.team.invites.email");
  if (!status) return <span>{t("unavailable")}</span>;
  // The three times are independent of each other. Without a last one the first line says there is
  // no history, while the other two lines drop out.
  const { lastEmailSentAt: last, queuedEmailNotBefore: queued, nextAutomaticEmailNotBefore: next } = status;
  return (
    <span className="flex flex-col">
      <span>{last ? t("lastSent", { date: formatDate(last) }) : t("noHistory")}</span>
      {queued && <span>{t("queued", { date: formatDate(queued) })}</span>}
      {next && <span>{t("nextAutomatic", { date: formatDate(next) })}</span>}
    </span>
  );
}
