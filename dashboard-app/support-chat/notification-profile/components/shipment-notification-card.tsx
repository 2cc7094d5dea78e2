/*
 * Decides whether an organization's notification settings appear and joins the form to its saves.
 * The outer component checks visibility and waits for the organization; the inner one loads the
 * profile with useProfileSaves and passes save as the form's onChange, so there is no separate
 * step to submit. Until a form exists, a skeleton or a failure with a retry takes its place.
 */
import { hasFailedToLoad, useActiveOrganization } from "#app/runtime";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import type { ShipmentNotificationVisibility } from "#app/support-chat/shipment-notifications";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { useProfileSaves } from "../data/use-profile-saves";
import { ShipmentNotificationForm } from "./shipment-notification-form";

type Shown = Pick<ShipmentNotificationVisibility, "canEdit"> & { orgType: "business" | "fleet" };

/** What people hear of an organization's shipments. Each change holds at once. */
export function ShipmentNotificationCard({ visibility }: { visibility: ShipmentNotificationVisibility }) {
  const { data: organization } = useActiveOrganization();
  const { orgType, visible, locked, canEdit } = visibility;
  // Also stops while the organization is still loading, so that ProfileCard and its hooks start
  // with a real id.
  if (!orgType || !visible || locked || !organization) return null;
  // The key mounts a new card when the organization changes. The queue of saves, the refused phone
  // number and half-typed text belong to one organization and must not carry over.
  return <ProfileCard key={organization.id} organization={organization} orgType={orgType} canEdit={canEdit} />;
}

function ProfileCard({ organization, orgType, canEdit }: Shown & { organization: { id: string; name: string } }) {
  const t = useTranslations("shipmentNotifications");
  const isWhatsappOn = useWhatsAppDeliveryEnabled();
  const profile = useProfileSaves(organization.id);
  const { form, save, isPhoneRefused } = profile;

  const content = () => {
    // Checked before the failure: a profile that is already there stays on the screen and can be
    // edited even if a later read fails.
    if (form) {
      return (
        <ShipmentNotificationForm
          idPrefix="shipment-notifications-"
          variant={orgType}
          value={form}
          onChange={save}
          disabled={!canEdit}
          whatsappEnabled={isWhatsappOn}
          senderName={organization.name}
          phoneError={isPhoneRefused ? t("error.invalidWhatsappPhone") : undefined}
        />
      );
    }
    if (hasFailedToLoad(profile)) return <LoadFailure inline message={t("loadFail")} onRetry={profile.refetch} />;
    return (
      <div aria-busy="true" className="flex flex-col gap-4">
        <Skeleton className="h-12 w-full" />
        <Skeleton className="h-48 w-full" />
      </div>
    );
  };

  return (
    <AdministrationSurface className="flex flex-col gap-6 text-sm">
      <header>
        <h3 className="font-semibold text-lg">{t(`title.${orgType}`)}</h3>
        <p className="text-trovela-grey">{t(`subtitle.${orgType}`, { fleet: organization.name })}</p>
        {!canEdit && <p className="pt-1 font-medium">{t("readOnly")}</p>}
      </header>
      {content()}
    </AdministrationSurface>
  );
}
