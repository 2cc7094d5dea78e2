/*
 * Lets a fleet edit its booking page settings in a form behind the customer portal gate, with
 * links to the page while it is enabled. BookingPageTab loads the page and picks form, failure or
 * skeleton; BookingPageForm keeps the edits through useRecordForm and the store handed down to it.
 * Input goes through change, slug and contact e-mail are checked on each render, and submit trims
 * the slug, saves, and turns an "already exists" answer into an error at the slug field. The links
 * use the slug of the loaded page, not the one being typed.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { Copy, ExternalLink } from "lucide-react";
import { useState } from "react";
import { isValidBookingEmail } from "#app/order-creation/booking";
import { useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { changedFields, FleetTabHeader, useRecordForm } from "#app/runtime/records";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { useLocale, useTranslations } from "#ui/environment";
import { StandardInput, StandardTextarea } from "#ui/fields";
import { Button, Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { BookingVehicleChoice } from "../components/booking-vehicle-choice";
import { FleetCustomerPortalGate } from "../components/fleet-customer-portal-gate";
import { SettingSwitch } from "../components/setting-switch";
import { SettingsSaveBar } from "../components/settings-save-bar";
import { SettingsSection, SettingsSurface } from "../components/settings-section";
import { useFleetBookingPage } from "../data/use-fleet-booking-page";
import { fleetPortalOrigin, publicBookingPageUrl, validateBookingPageSlug } from "../rules/booking-page-config";
import { type FleetBookingPageView, sameBookingPageSettings } from "../rules/booking-page-settings";
import { slugReasonMessageKey } from "../rules/slug-messages";

/** Where a fleet sets up the page on which its customers book. */
export const FleetBookingPages = () => (
  <FleetCustomerPortalGate>
    <BookingPageTab />
  </FleetCustomerPortalGate>
);

function BookingPageTab() {
  const t = useTranslations("fleetManagement.bookingPages.page");
  const { data: organization } = useActiveOrganization();
  // Undefined and null differ: without a page value yet, page is undefined and the tab shows the
  // skeleton or the failure; null is a fleet that has no page and opens the form for creating one.
  const { page, refetch, isError, store } = useFleetBookingPage({
    id: organization?.id ?? "",
    name: organization?.name ?? "",
  });
  // The page is tested before the error, so a failure while a page is at hand doesn't take away
  // the form and what was typed. The key ties the form to one organization: after a switch React
  // mounts a new one, and isChecked and takenSlug start afresh.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("title")}
        description={t("description")}
        actions={page?.enabled && <PageLinks slug={page.slug} />}
      />
      {page !== undefined && organization ? (
        <BookingPageForm key={organization.id} organizationId={organization.id} page={page} store={store} />
      ) : isError ? (
        <LoadFailure message={t("loadFailed")} onRetry={refetch} />
      ) : (
        <Skeleton className="h-144 w-full rounded-xl" />
      )}
    </div>
  );
}

/**
 * Needs a slug that isFleetPortalSlug accepts: fleetPortalOrigin throws a TypeError for others,
 * and here that would happen while rendering.
 */
function PageLinks({ slug }: { slug: string }) {
  const t = useTranslations("fleetManagement.bookingPages.page");
  const { clipboard, openExternal } = useDashboardPlatform();
  // No presentation is passed, so the address has no query: for the locale "de" it is the fleet's
  // origin followed by "/de".
  const address = publicBookingPageUrl(useLocale(), slug);
  // Both outcomes are handled in one then, so a refused clipboard ends in a toast and not in an
  // unhandled rejection.
  const copy = () =>
    clipboard.writeText(address).then(
      () => toast.success(t("copied")),
      () => toast.error(t("copyFailed")),
    );
  return (
    <>
      <Button variant="outline" size="chat" className="h-10" onClick={copy}>
        <Copy aria-hidden="true" />
        {t("copyLink")}
      </Button>
      <Button
        variant="outline"
        size="chat"
        className="h-10"
        onClick={() => openExternal(new URL(address)).catch(() => {})}
      >
        <ExternalLink aria-hidden="true" />
        {t("open")}
      </Button>
    </>
  );
}

type BookingPageFormProps = {
  organizationId: string;
  /** Null for a fleet that has none yet. */
  page: FleetBookingPageView | null;
  /**
   * Typed by the hook's result, so the two can't drift apart. It is spread into useRecordForm, and
   * its valuesOf also gives the values that edits are compared with.
   */
  store: ReturnType<typeof useFleetBookingPage>["store"];
};

/**
 * Two comparisons run side by side. The fields in changes differ as typed and decide whether a
 * slug error may show before the first attempt to save; changed drops those that mean the same and
 * gives the count in the save bar.
 */
function BookingPageForm({ organizationId, page, store }: BookingPageFormProps) {
  const t = useTranslations("fleetManagement.bookingPages.page");
  const tSettings = useTranslations("fleetManagement.operations");
  // The read-only note waits until the roles are loaded, or it could flash up for someone who may
  // edit.
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles();
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  // The name in keptAs contains the organization's id, so two fleets don't share one entry.
  const {
    values: settings,
    record,
    change,
    save,
    reset,
  } = useRecordForm({
    ...store,
    record: page,
    keptAs: `booking-page/${organizationId}`,
  });
  // Set by an attempt to save. Until then a wrong e-mail isn't marked, as half an address is wrong
  // while it is being typed.
  const [isChecked, setChecked] = useState(false);
  // The slug that the server refused last. validateBookingPageSlug can't know what is taken, so
  // the answer is remembered here.
  const [takenSlug, setTakenSlug] = useState<string>();
  // A running save locks the fields as well, so the form can't move away from what is being sent.
  const isLocked = save.isPending || !mayEdit;
  // Taken from the record that the form hands back, not from the page prop, so that edits and
  // their starting point come from the same source.
  const saved = store.valuesOf(record);
  const changes = changedFields(saved, settings);
  // Half a slug, such as "nord-", stays in its field although it means no other page yet.
  const changed = Object.entries(changes).filter(
    ([field, value]) => !sameBookingPageSettings(saved, { ...saved, [field]: value }),
  );

  // Checks and address use the trimmed slug, while the field keeps the spaces until submit.
  const slug = settings.slug.trim();
  const check = validateBookingPageSlug(slug);
  // Either a message or false. After "nord-kurier" was refused, typing "nord-kurier-2" removes the
  // error, and going back to "nord-kurier" shows it again without another request.
  const slugProblem = check.ok ? slug === takenSlug && t("slugTaken") : t(slugReasonMessageKey(check.reason));
  // An e-mail is optional, so blank text passes; anything else has to be valid.
  const isEmailWrong = settings.contactEmail.trim() !== "" && !isValidBookingEmail(settings.contactEmail);

  // Marks the form as checked first, so that errors show even in fields nobody has touched. With
  // both fields wrong the focus goes to the slug, which comes first on the page; nothing is sent.
  function submit(): void {
    setChecked(true);
    if (slugProblem || isEmailWrong) {
      document.getElementById(slugProblem ? "booking-page-slug" : "booking-page-email")?.focus();
      return;
    }
    // mutate gets no values, so the trimmed slug has to be in the form before it is called.
    change({ slug });
    save.mutate(undefined, {
      onSuccess() {
        setChecked(false);
        toast.success(tSettings("saved"));
      },
      onError(error) {
        // Only this code is put down to the slug and shown at its field, where it can be
        // corrected. Other errors leave the input as it is and end in a toast.
        if (ConnectError.from(error).code === Code.AlreadyExists) {
          setTakenSlug(slug);
          document.getElementById("booking-page-slug")?.focus();
        } else toast.error(tSettings("saveFailed"));
      },
    });
  }

  // Props for a text field, to be spread into it. The listed names are the fields that hold
  // strings, so target.value fits without conversion; toggle does the same for the boolean ones.
  const text = (field: "title" | "intro" | "contactEmail" | "contactPhone") => ({
    value: settings[field],
    disabled: isLocked,
    onChange: ({ target }: { target: { value: string } }) => change({ [field]: target.value }),
  });
  const toggle = (field: "enabled" | "requireCustomerEmail" | "allowScheduledOrders" | "collectReference") => ({
    label: t(field),
    checked: settings[field],
    disabled: isLocked,
    onChange: (checked: boolean) => change({ [field]: checked }),
  });

  // In the address section fleetPortalOrigin(slug) is called only once check.ok holds, because it
  // throws for a slug that fails the test. The notice about a changed address is for pages that
  // exist already, as a new one has no earlier address.
  return (
    <>
      {!mayEdit && !rolesLoading && <p className="text-sm text-trovela-grey">{tSettings("readOnly")}</p>}
      {!page && <p className="text-sm">{t("isNew")}</p>}
      <SettingsSurface>
        <SettingsSection id="booking-page-status" title={t("status")}>
          <SettingSwitch {...toggle("enabled")} hint={t("enabledHint")} />
        </SettingsSection>
        <SettingsSection id="booking-page-address" title={t("address")}>
          <StandardInput
            id="booking-page-slug"
            size="sm"
            label={t("slug")}
            value={settings.slug}
            disabled={isLocked}
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            onChange={({ target }) => change({ slug: target.value })}
            helperText={check.ok ? fleetPortalOrigin(slug) : t("slugHint")}
            errorText={(isChecked || changes.slug !== undefined) && slugProblem}
          />
          {page && check.ok && slug !== page.slug && (
            <p role="status" className="rounded-lg border border-amber-border bg-amber-surface p-3 text-sm">
              {t("slugChanged", { address: fleetPortalOrigin(page.slug) })}
            </p>
          )}
        </SettingsSection>
        <SettingsSection id="booking-page-texts" title={t("texts")}>
          <StandardInput size="sm" label={t("headline")} helperText={t("headlineHint")} {...text("title")} />
          <StandardTextarea label={t("intro")} minRows={3} {...text("intro")} />
        </SettingsSection>
        <SettingsSection id="booking-page-contact" title={t("contact")} description={t("contactHint")}>
          <StandardInput
            id="booking-page-email"
            size="sm"
            type="email"
            label={t("contactEmail")}
            labelHint={t("optional")}
            errorText={isChecked && isEmailWrong && t("emailInvalid")}
            {...text("contactEmail")}
          />
          <StandardInput
            size="sm"
            type="tel"
            label={t("contactPhone")}
            labelHint={t("optional")}
            {...text("contactPhone")}
          />
        </SettingsSection>
        <SettingsSection id="booking-page-form" title={t("form")}>
          <SettingSwitch {...toggle("requireCustomerEmail")} hint={t("requireCustomerEmailHint")} />
          <SettingSwitch {...toggle("allowScheduledOrders")} hint={t("allowScheduledOrdersHint")} />
          <SettingSwitch {...toggle("collectReference")} />
        </SettingsSection>
        <SettingsSection
          id="booking-page-vehicles"
          title={t("vehicles")}
          description={settings.allowVehicleSelection ? t("vehiclesHint") : undefined}
        >
          {settings.allowVehicleSelection ? (
            <BookingVehicleChoice
              page={page}
              value={settings.allowedVehicleTypeIds}
              disabled={isLocked}
              onChange={(allowedVehicleTypeIds) => change({ allowedVehicleTypeIds })}
            />
          ) : (
            <p className="text-sm text-trovela-grey">{t("vehiclesOff")}</p>
          )}
        </SettingsSection>
      </SettingsSurface>
      {mayEdit && (
        <SettingsSaveBar
          count={changed.length}
          isNew={!page}
          saveLabel={page ? undefined : t("create")}
          isSaving={save.isPending}
          onReset={() => {
            // Both are needed: with isChecked left on, a slug error in the restored values would
            // still show as if a save had been tried.
            reset();
            setChecked(false);
          }}
          onSave={submit}
        />
      )}
    </>
  );
}
