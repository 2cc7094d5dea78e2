import { useQuery, useQueryClient } from "@tanstack/react-query";
import { ChevronRight } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { useActiveOrganization } from "#app/runtime";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import {
  ShipmentNotificationForm,
  type StoredProfile,
  shipmentNotificationClient,
  shipmentNotificationErrorCode,
  shipmentNotificationErrorMessage,
  toNotificationProfileForm,
} from "#app/support-chat/notification-profile";
import { notificationProfileQuery, useShipmentNotificationVisibility } from "#app/support-chat/shipment-notifications";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";

type CrmShipmentNotificationsRowProps = { accountId: string; accountName: string };

/** What a customer and the people at his stops hear of his orders, where the fleet has that in its plan. */
export function CrmShipmentNotificationsRow({ accountId, accountName }: CrmShipmentNotificationsRowProps) {
  const t = useTranslations("shipmentNotifications");
  const { orgType, visible, locked, canEdit } = useShipmentNotificationVisibility();
  const { data: organization } = useActiveOrganization();
  const isShown = orgType === "fleet" && visible && !locked && organization !== null && organization !== undefined;
  const { data: profile, isError } = useQuery({
    ...notificationProfileQuery(organization?.id ?? "", accountId),
    enabled: isShown && accountId !== "",
  });
  const summaryOf = useProfileSummary();
  const [isOpen, setOpen] = useState(false);
  if (!isShown) return null;

  const summary = !accountId ? t("crm.rowSaveFirst") : profile ? summaryOf(profile) : isError ? t("loadFail") : "…";
  return (
    <>
      <button
        type="button"
        disabled={!profile}
        onClick={() => setOpen(true)}
        className="flex w-full items-center gap-3 rounded-lg border px-4 py-3 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:bg-trovela-surface"
      >
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="font-medium">{t("crm.rowTitle")}</span>
          <span className="text-trovela-grey text-xs">{summary}</span>
        </span>
        <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      </button>
      {isOpen && profile && (
        <CustomerNotificationsDrawer
          profile={profile}
          accountId={accountId}
          accountName={accountName}
          organization={organization}
          canEdit={canEdit}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

function useProfileSummary(): (profile: StoredProfile) => string {
  const t = useTranslations("shipmentNotifications.crm");
  return ({ profile, inheritsDefault }) => {
    const { arrivalNotice, ccEmails, documentEmails } = toNotificationProfileForm(profile);
    return [
      t(inheritsDefault ? "rowInherits" : "rowOwn"),
      arrivalNotice.enabled ? t("rowArrival", { minutes: arrivalNotice.leadMinutes }) : t("rowArrivalOff"),
      ccEmails.length > 0 && t("rowCc", { count: ccEmails.length }),
      documentEmails.length > 0 && t("rowDocuments", { count: documentEmails.length }),
    ]
      .filter(Boolean)
      .join(" · ");
  };
}

type CustomerNotificationsDrawerProps = CrmShipmentNotificationsRowProps & {
  profile: StoredProfile;
  organization: { id: string; name: string };
  canEdit: boolean;
  onClose: () => void;
};

/** Edits a copy; nothing holds before it is applied. */
function CustomerNotificationsDrawer(props: CustomerNotificationsDrawerProps) {
  const { profile, accountId, accountName, organization, canEdit, onClose } = props;
  const t = useTranslations("shipmentNotifications");
  const id = useId();
  const queryClient = useQueryClient();
  const isWhatsappOn = useWhatsAppDeliveryEnabled();
  const [inherits, setInherits] = useState(profile.inheritsDefault);
  const [form, setForm] = useState(() => toNotificationProfileForm(profile.profile));
  const [isSaving, setSaving] = useState(false);
  const [phoneError, setPhoneError] = useState<string>();
  const { queryKey } = notificationProfileQuery(organization.id, accountId);

  async function apply(): Promise<void> {
    if (inherits && profile.inheritsDefault) return onClose();
    setSaving(true);
    try {
      const saved = inherits
        ? await shipmentNotificationClient.reset(accountId)
        : await shipmentNotificationClient.update(accountId, form, profile.inheritsDefault ? 0n : profile.version);
      queryClient.setQueryData(queryKey, saved);
      toast.success(t("saved"));
      setPhoneError(undefined);
      onClose();
    } catch (error) {
      const code = shipmentNotificationErrorCode(error);
      if (code === "invalid_whatsapp_phone") setPhoneError(t("error.invalidWhatsappPhone"));
      toast.error(t(`error.${shipmentNotificationErrorMessage(code)}`));
      if (code === "version_mismatch") queryClient.invalidateQueries({ queryKey });
    } finally {
      setSaving(false);
    }
  }

  return (
    <Drawer open onOpenChange={(staysOpen) => !staysOpen && !isSaving && onClose()}>
      <DrawerPanel showBackdrop>
        <form
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event: FormEvent) => {
            event.preventDefault();
            // The form of the account stands around this one.
            event.stopPropagation();
            apply();
          }}
        >
          <DrawerPanelHeader
            title={t("title.crm", { customer: accountName })}
            description={t("subtitle.crm", { fleet: organization.name })}
            closeLabel={t("crm.cancel")}
            closeDisabled={isSaving}
          />
          <DrawerPanelBody className="flex flex-col gap-6 text-sm">
            <div className="flex items-start justify-between gap-4 rounded-lg bg-trovela-surface p-4">
              <div>
                <label htmlFor={`${id}-inherit`} className="font-medium">
                  {t("crm.inheritTitle")}
                </label>
                <p id={`${id}-inherit-hint`} className="text-trovela-grey text-xs">
                  {t("crm.inheritDescription")}
                </p>
              </div>
              <Switch
                id={`${id}-inherit`}
                aria-describedby={`${id}-inherit-hint`}
                checked={inherits}
                disabled={isSaving || !canEdit}
                onCheckedChange={setInherits}
              />
            </div>
            <ShipmentNotificationForm
              idPrefix={`crm-shipment-notifications-${accountId}`}
              variant="crm"
              value={form}
              onChange={setForm}
              disabled={inherits || isSaving || !canEdit}
              whatsappEnabled={isWhatsappOn}
              senderName={organization.name}
              customerName={accountName}
              phoneError={phoneError}
            />
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button type="submit" size="chat" className="h-11" disabled={isSaving || !canEdit}>
              {isSaving && <Spinner className="size-4" />}
              {t("crm.apply")}
            </Button>
            <Button variant="ghost" size="chat" className="h-11" disabled={isSaving} onClick={onClose}>
              {t("crm.cancel")}
            </Button>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}
