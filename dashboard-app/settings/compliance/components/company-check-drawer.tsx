/*
 * Binds the company check form to the shared readiness drawer, and blocks closing while the check
 * is busy.
 */
import { useCompanyCheck } from "#app/fleet-admin/verification";
import { ReadinessFormDrawer } from "#app/verification/readiness";

/** Has the company itself checked. */
export function CompanyCheckDrawer({ onClose }: { onClose: () => void }) {
  const { form, isBusy } = useCompanyCheck();
  return <ReadinessFormDrawer form={form} onClose={onClose} closeBlocked={isBusy} />;
}
