/*
 * Shows a fleet's company details as its invoices carry them, with a button to edit them for
 * members whose roles allow it. The roles decide twice: billing rights open the card, and company
 * rights add the button. The editor comes from a hook and may be absent, in which case neither
 * button nor dialog appears. Once it closes, the profile is read again.
 */
import { useState } from "react";
import { useFleetInvoiceIssuer, useIssuerEditors } from "#app/billing/invoices";
import {
  canManageFleetBillingFromRoles,
  canManageFleetCompanyDetailsFromRoles,
  useActiveMemberRoles,
} from "#app/session";
import { FleetCompanyDetails } from "#app/verification/legal-forms";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";

type CompanyDetailsCardProps = { organizationId: string; className?: string };

/** The company as it stands on its invoices, for those who answer for them. */
export function CompanyDetailsCard({ organizationId, className }: CompanyDetailsCardProps) {
  const t = useTranslations("documentIssuer");
  const { roles } = useActiveMemberRoles();
  const mayManageBilling = canManageFleetBillingFromRoles(roles);
  // A hook can't be skipped, so without billing rights it is called with an empty id in place of
  // the organization's.
  const { data: profile, refetch } = useFleetInvoiceIssuer(mayManageBilling ? organizationId : "");
  const { Company } = useIssuerEditors();
  const [isEditing, setEditing] = useState(false);
  // Stands after the hooks, as their number must be the same on each render. The card is left out
  // while the profile loads, too, so it never stands there empty.
  if (!mayManageBilling || !profile) return null;
  return (
    <AdministrationSurface className={className}>
      <div className="flex flex-wrap items-start justify-between gap-4">
        <header className="min-w-60 flex-1">
          <h3 className="font-semibold text-lg">{t("companyTitle")}</h3>
          <p className="text-sm text-trovela-grey">{t("companyDescription")}</p>
        </header>
        {Company && canManageFleetCompanyDetailsFromRoles(roles) && (
          <Button variant="outline" size="chat" onClick={() => setEditing(true)}>
            {t("companyEdit")}
          </Button>
        )}
      </div>
      <div className="mt-4">
        <FleetCompanyDetails profile={profile} />
      </div>
      {Company && isEditing && (
        <Company
          open
          organizationId={organizationId}
          onOpenChange={(isOpen) => {
            setEditing(isOpen);
            // Reads again on each closing, saved or not, since the dialog doesn't tell which it
            // was.
            if (!isOpen) refetch();
          }}
        />
      )}
    </AdministrationSurface>
  );
}
