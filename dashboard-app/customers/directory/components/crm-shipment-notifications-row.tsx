/*
 * Shows a row that sums up the shipment notifications of one account and opens a drawer to edit
 * them. The row reads the profile through the query cache, and the drawer edits a copy held by
 * useRecordForm. Applying either resets the account to inheriting or stores a profile of its own.
 * The answer is written to the cache entry that the row reads, so the summary follows without
 * another request.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { ChevronRight } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { hasFailedToLoad, useActiveOrganization } from "#app/runtime";
import { isVersionConflict, useRecordForm } from "#app/runtime/records";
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
import { joinFacts } from "#sdk/locale";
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
  // Stays false until the organization has loaded, so the markup below can rely on its id and
  // name.
  const isShown = orgType === "fleet" && visible && !locked && organization !== null && organization !== undefined;
  // Set up even when the row is hidden, because hooks must run on every render. The enabled flag
  // holds the request back until there are both an organization and an account id.
  const query = useQuery({
    ...notificationProfileQuery(organization?.id ?? "", accountId),
    enabled: isShown && accountId !== "",
  });
  // Without an id, the cache may hold the fleet's own settings.
  const profile = accountId ? query.data : undefined;
  const summaryOf = useProfileSummary();
  const [isOpen, setOpen] = useState(false);
  // Must stay below the last hook, or the number of hooks would change between renders.
  if (!isShown) return null;

  // The order matters: an account not saved yet comes first, then a profile in hand, even if a
  // later refetch failed, then a failed load, and last the wait. The button opens only with a
  // profile.
  const summary = !accountId
    ? t("crm.rowSaveFirst")
    : profile
      ? summaryOf(profile)
      : hasFailedToLoad(query)
        ? t("loadFail")
        : "…";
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

/**
 * Gives back a function instead of a text, so that the hook can be called before a profile has
 * arrived.
 */
function useProfileSummary(): (profile: StoredProfile) => string {
  const t = useTranslations("shipmentNotifications.crm");
  return ({ profile, inheritsDefault }) => {
    const { arrivalNotice, ccEmails, documentEmails } = toNotificationProfileForm(profile);
    // Example: an own profile with notice 30 minutes ahead, two cc addresses and no document
    // addresses gives rowOwn, rowArrival with 30, rowCc with 2 and false. An empty address list is
    // thus not reported as a count of 0.
    return joinFacts([
      t(inheritsDefault ? "rowInherits" : "rowOwn"),
      arrivalNotice.enabled ? t("rowArrival", { minutes: arrivalNotice.leadMinutes }) : t("rowArrivalOff"),
      ccEmails.length > 0 && t("rowCc", { count: ccEmails.length }),
      documentEmails.length > 0 && t("rowDocuments", { count: documentEmails.length }),
    ]);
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
  const tForm = useTranslations("recordForm");
  const id = useId();
  const queryClient = useQueryClient();
  const isWhatsappOn = useWhatsAppDeliveryEnabled();
  // The same query as in the row. Its queryKey must stay the same, or a save would update an entry
  // that the row does not read.
  const options = notificationProfileQuery(organization.id, accountId);
  const record = useRecordForm({
    record: profile,
    // Puts the switch next to the form fields, so that one set of values and one isChanged cover
    // both.
    valuesOf: (stored) => ({ inherits: stored.inheritsDefault, ...toNotificationProfileForm(stored.profile) }),
    // With a staleTime of 0, fetchQuery asks the server instead of answering from the cache.
    read: () => queryClient.fetchQuery({ ...options, staleTime: 0 }),
    async save({ record: { inheritsDefault, version }, values: { inherits, ...form } }) {
      // Inheriting calls reset, which is given no version. An update sends the version only if the
      // account had a profile of its own: one at 7n sends 7n, while an account that inherited
      // until now sends 0n.
      const saved = inherits
        ? await shipmentNotificationClient.reset(accountId)
        : await shipmentNotificationClient.update(accountId, form, inheritsDefault ? 0n : version);
      queryClient.setQueryData(options.queryKey, saved);
      return saved;
    },
  });
  const { values, change, save } = record;
  // Separates the switch again, as ShipmentNotificationForm takes only the fields. Both report to
  // the same change.
  const { inherits, ...form } = values;
  const isSaving = save.isPending;
  // This refusal is shown at the phone field as well as in the toast.
  const isPhoneRefused = shipmentNotificationErrorCode(save.error) === "invalid_whatsapp_phone";

  function apply(): void {
    // The account inherits already and is to go on doing so, so there is nothing to send. This
    // holds even if fields were edited while the switch was off for a moment.
    if (inherits && record.record.inheritsDefault) {
      onClose();
      return;
    }
    // Only success closes the drawer; after an error it stays open for another try.
    save.mutate(undefined, {
      onSuccess() {
        toast.success(t("saved"));
        onClose();
      },
      onError(error) {
        const refusal = t(`error.${shipmentNotificationErrorMessage(shipmentNotificationErrorCode(error))}`);
        // A version conflict has its own wording, which takes the place of the text for the error
        // code.
        toast.error(isVersionConflict(error) ? tForm("changedMeanwhile") : refusal);
      },
    });
  }

  return (
    <Drawer open onOpenChange={(next) => next || onClose()} isChanged={record.isChanged} isSaving={isSaving}>
      <DrawerPanel showBackdrop>
        <form
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event: FormEvent) => {
            // React passes a submit up the component tree, even out of an overlay that is rendered
            // elsewhere in the page. Without the second call, applying here would also submit the
            // account.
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
                onCheckedChange={(inherits) => change({ inherits })}
              />
            </div>
            <ShipmentNotificationForm
              idPrefix={`crm-shipment-notifications-${accountId}`}
              variant="crm"
              value={form}
              onChange={change}
              disabled={inherits || isSaving || !canEdit}
              whatsappEnabled={isWhatsappOn}
              senderName={organization.name}
              customerName={accountName}
              phoneError={isPhoneRefused ? t("error.invalidWhatsappPhone") : undefined}
            />
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button type="submit" size="chat" className="h-11" disabled={isSaving || !canEdit}>
              {isSaving && <Spinner className="size-4" />}
              {t("crm.apply")}
            </Button>
            <Button variant="secondary" size="chat" className="h-11" disabled={isSaving} onClick={onClose}>
              {t("crm.cancel")}
            </Button>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}
