/*
 * Shows an organization's profile text in a textarea, stores it, and offers a way back to earlier
 * wordings. The outer component settles loading and failure, so the form mounts only once there is
 * a record to edit. Typing, discarding and restoring all go through one record form, and saving
 * sends its text together with the version that text was based on. Restoring merely fills the
 * field; the text still has to be saved.
 */
import { useId, useState } from "react";
import { useCompanyProfile } from "#app/fleet/company-rules";
import { DashboardApiError, dateFormats } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { readAnew, useRecordForm } from "#app/runtime/records";
import { COMPANY_PROFILE_MAX_LENGTH, type CompanyProfile } from "#sdk/forms";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner, Textarea } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { CompanyProfileHistoryDialog } from "./company-profile-history-dialog";

/**
 * The counter appears for the last 500 characters: were the limit 4000, it would first show at
 * 3500.
 */
const COUNTED_FROM = COMPANY_PROFILE_MAX_LENGTH - 500;
/**
 * Compared with the code of a DashboardApiError in problemOf; any other failure gets the general
 * save message.
 */
const VERSION_CONFLICT = "company_profile_version_conflict";

type CompanyProfileEditorProps = { organizationId: string; canEdit: boolean };

/** The fleet in its own words. */
export function CompanyProfileEditor(props: CompanyProfileEditorProps) {
  const t = useTranslations("fleetManagement.companyRules.profile");
  const profile = useCompanyProfile(props.organizationId);
  // Tested before the missing data, since a first load that failed has no data either and would
  // otherwise leave the skeleton standing without a retry.
  if (hasFailedToLoad(profile)) return <LoadFailure message={t("loadFailed")} onRetry={profile.refetch} />;
  if (!profile.data) return <Skeleton className="h-96 w-full rounded-2xl" />;
  // The key mounts a new form for another organization, so the open history and other local state
  // do not carry over.
  return <ProfileForm key={props.organizationId} {...props} profile={profile} record={profile.data} />;
}

type ProfileFormProps = CompanyProfileEditorProps & {
  /**
   * The whole query is handed down beside its data because the form also saves, reads anew and
   * refetches through it.
   */
  profile: ReturnType<typeof useCompanyProfile>;
  record: CompanyProfile;
};

/** What is typed stays until it is stored or given up, also while somebody looks at another section. */
function ProfileForm({ organizationId, canEdit, profile, record }: ProfileFormProps) {
  const t = useTranslations("fleetManagement.companyRules.profile");
  const locale = useLocale();
  const id = useId();
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  const form = useRecordForm({
    record,
    valuesOf: ({ profile: text }) => ({ text }),
    read: () => readAnew(profile),
    // The version comes from the record the form holds: text begun on version 3 is sent as
    // expecting 3, so a newer stored version can be answered with a conflict.
    save: ({ record: { version: expectedVersion }, values }) => profile.save({ profile: values.text, expectedVersion }),
    keptAs: `company-profile/${organizationId}`,
  });
  const { text } = form.values;
  // Taken from the form, not from the prop, so the dirty check compares with the same record whose
  // version is sent.
  const { version, updatedAt, profile: stored } = form.record;
  // Blanks at either end do not count as a change: "Night runs " against "Night runs" leaves
  // saving disabled.
  const isDirty = text.trim() !== stored.trim();
  const isSaving = form.save.isPending;
  const problemOf = (error: unknown) =>
    t(error instanceof DashboardApiError && error.code === VERSION_CONFLICT ? "conflict" : "saveFailed");
  // Resetting the mutation first takes the old error away as soon as the text changes, whether by
  // typing or by restoring.
  const write = (next: string) => {
    form.save.reset();
    form.change({ text: next });
  };
  const save = () =>
    form.save.mutate(undefined, {
      onSuccess: () => toast.success(t("saved")),
      onError: (error) => toast.error(problemOf(error)),
    });

  return (
    <AdministrationSurface className="flex flex-col gap-3 text-sm">
      <label htmlFor={id} className="font-semibold text-base">
        {t("label")}
      </label>
      <p id={`${id}-hint`} className="text-trovela-grey">
        {t("hint")}
      </p>
      <Textarea
        id={id}
        rows={12}
        value={text}
        maxLength={COMPANY_PROFILE_MAX_LENGTH}
        placeholder={t(canEdit ? "placeholder" : "empty")}
        readOnly={!canEdit}
        disabled={isSaving}
        aria-describedby={`${id}-hint`}
        onChange={({ target }) => write(target.value)}
        className="text-base leading-relaxed"
      />
      {text.length >= COUNTED_FROM && (
        <p className="text-end text-trovela-grey tabular-nums">
          {t("count", { count: text.length, max: COMPANY_PROFILE_MAX_LENGTH.toLocaleString(locale) })}
        </p>
      )}
      {form.save.isError && (
        <p role="alert" className="text-destructive">
          {problemOf(form.save.error)}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-2">
        {updatedAt && (
          <p className="text-trovela-grey">
            {t("lastChanged", { date: dateFormats(locale).date(new Date(updatedAt)) })}
          </p>
        )}
        {version > 0 && (
          <Button variant="ghost" size="chat" onClick={() => setHistoryOpen(true)}>
            {t("history")}
          </Button>
        )}
        {canEdit && (
          <div className="ms-auto flex gap-2">
            {isDirty && (
              <Button
                variant="outline"
                size="sm"
                className="px-4"
                disabled={isSaving}
                onClick={() => {
                  // Gives up the typed text, then asks for the stored record again, which after a
                  // conflict may be newer than the one the form started from.
                  form.reset();
                  profile.refetch();
                }}
              >
                {t("discard")}
              </Button>
            )}
            <Button size="sm" className="px-4" disabled={!isDirty || isSaving} onClick={save}>
              {isSaving && <Spinner className="size-4" />}
              {t(isSaving ? "saving" : "save")}
            </Button>
          </div>
        )}
      </div>
      <CompanyProfileHistoryDialog
        open={isHistoryOpen}
        organizationId={organizationId}
        currentVersion={version}
        canRestore={canEdit}
        onClose={() => setHistoryOpen(false)}
        onRestore={(earlier) => {
          // Goes through write like typing does, so it replaces unsaved text and becomes an
          // unsaved edit itself. If the earlier wording equals the stored one, there is nothing to
          // save.
          write(earlier.profile);
          setHistoryOpen(false);
          toast.success(t("restored"));
        }}
      />
    </AdministrationSurface>
  );
}
