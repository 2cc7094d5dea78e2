/*
 * Turns a roster status into a coloured badge with a translated label. Busy and offline share a
 * tone, so the label alone tells them apart.
 */
import type { RosterStatus } from "#app/fleet/drivers";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";

const tones = { online: "success", pending: "warning", busy: "secondary", offline: "secondary" } as const;

/** Whether a driver is at work. */
export function RosterStatusBadge({ status }: { status: RosterStatus }) {
  const t = useTranslations("personDetail.status");
  return <Badge variant={tones[status]}>{t(status)}</Badge>;
}
