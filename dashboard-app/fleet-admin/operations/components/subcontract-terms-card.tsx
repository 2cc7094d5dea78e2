/*
 * Loads, edits and saves the subcontract terms of one organization, with a save and a reset button
 * of its own. All state comes from useSubcontractTerms; the card chooses between failure,
 * placeholder and field, and shows the buttons while there are unsaved changes.
 */
import { useSubcontractTerms } from "#app/orders/carriers";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";

import { SubcontractTermsField } from "./subcontract-terms-field";

/** The terms of the fleet's transport orders. They are saved by themselves. */
export function SubcontractTermsCard({ organizationId }: { organizationId: string }) {
  const t = useTranslations("fleetManagement.operations");
  const terms = useSubcontractTerms(organizationId);

  // Both outcomes are handled in one then, so a rejected save ends in a message and not in an
  // unhandled rejection.
  const save = () =>
    terms.save().then(
      () => toast.success(t("terms.saved")),
      () => toast.error(t("terms.saveFailed")),
    );

  // Checked before readiness: if a failed load left the terms unready, the skeleton would
  // otherwise stand there with no way to retry.
  if (terms.hasFailed) return <LoadFailure panel message={t("terms.loadFailed")} onRetry={terms.refetch} />;
  if (!terms.ready) return <Skeleton className="h-56 w-full rounded-2xl" />;
  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <SubcontractTermsField
        value={terms.value}
        onChange={terms.setValue}
        readOnly={!terms.canEdit}
        disabled={terms.isSaving}
      />
      {terms.hasChanges && (
        <div className="flex justify-end gap-2">
          <Button variant="outline" size="sm" disabled={terms.isSaving} onClick={terms.reset} className="px-4">
            {t("reset")}
          </Button>
          <Button size="sm" disabled={terms.isSaving} onClick={save} className="px-4">
            {terms.isSaving && <Spinner className="size-4" />}
            {t(terms.isSaving ? "saving" : "save")}
          </Button>
        </div>
      )}
    </AdministrationSurface>
  );
}
