/*
 * Lays out the billing page of the active organization: a header, the billing details, the invoice
 * and statement cards, and the delivery card block. Until the organization is there, one skeleton
 * takes the place of everything below the header. The config loads and fails on its own, so the
 * details and the delivery card block still show when it cannot be read.
 */
import { useOrganizationBillingConfig } from "#app/billing";
import { BillingDetailsSummary } from "#app/billing/details";
import { useActiveOrganization, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { DeliveryCardBlock } from "./delivery-card-block";
import { InvoiceCadenceCard } from "./invoice-cadence-card";
import { StatementAttachmentsCard } from "./statement-attachments-card";
import { StatementCollectionCard } from "./statement-collection-card";

/** How the open organization is billed, and how it pays. */
export function OrganizationBilling() {
  const t = useTranslations("settingsPage.organization.billing");
  // Empty while there is no session data; it ends up as the payer's default email in the mandate
  // form.
  const email = useSession().data?.user.email ?? "";
  const { data: organization, refetch: refetchOrganization } = useActiveOrganization();
  // Hooks have to run on every render, so a missing organization becomes an empty id here instead
  // of an early return.
  const organizationId = organization?.id ?? "";
  const config = useOrganizationBillingConfig(organizationId, { silent: true });
  // The read-only note waits for isLoading, so that a manager does not see it before the roles are
  // known.
  const { roles, isLoading } = useActiveMemberRoles();
  const mayManage = canManageFleetBillingFromRoles(roles);

  // A failed load is tested first, then placeholder data, whose values are not the organization's
  // own and must not appear in cards that can save them. The key on the delivery card block
  // remounts it for another organization, so no state carries over.
  return (
    <div className="flex w-full flex-col parts-4">
      <FleetTabHeader isPage title={t("title")} description={!isLoading && !mayManage && t("readOnly")} />
      {!organization ? (
        <Skeleton className="h-96 w-full rounded-2xl" />
      ) : (
        <>
          <BillingDetailsSummary
            metadata={organization.metadata}
            workspaceName={organization.name}
            disabled={!mayManage}
            onSaved={() => refetchOrganization()}
          />
          {hasFailedToLoad(config) ? (
            <LoadFailure panel message={t("loadFailed")} onRetry={config.refetch} />
          ) : config.isPlaceholderData ? (
            <Skeleton className="h-96 w-full rounded-2xl" />
          ) : (
            config.data && (
              <>
                <InvoiceCadenceCard organizationId={organizationId} config={config.data} />
                <StatementAttachmentsCard organizationId={organizationId} config={config.data} />
                <StatementCollectionCard
                  organizationId={organizationId}
                  config={config.data}
                  organizationName={organization.name}
                  email={email}
                  refresh={config.refetch}
                />
              </>
            )
          )}
          <DeliveryCardBlock key={organizationId} organizationId={organizationId} />
        </>
      )}
    </div>
  );
}
