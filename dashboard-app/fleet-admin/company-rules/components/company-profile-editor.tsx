import { useId, useState } from "react";
import { useCompanyProfile } from "#app/fleet/company-rules";
import { DashboardApiError } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useKeptChanges } from "#app/runtime/records";
import { COMPANY_PROFILE_MAX_LENGTH } from "#sdk/forms";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner, Textarea } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { CompanyProfileHistoryDialog } from "./company-profile-history-dialog";

const COUNTED_FROM = COMPANY_PROFILE_MAX_LENGTH - 500;
const VERSION_CONFLICT = "company_profile_version_conflict";

/** The fleet in its own words. What is typed stays until it is stored or given up. */
export function CompanyProfileEditor({ organizationId, canEdit }: { organizationId: string; canEdit: boolean }) {
  const t = useTranslations("fleetManagement.companyRules.profile");
  const locale = useLocale();
  const id = useId();
  const profile = useCompanyProfile(organizationId);
  const [typed, setTyped] = useKeptChanges<string | null>(`company-profile/${organizationId}`, null);
  const [problem, setProblem] = useState<string | null>(null);
  const [isHistoryOpen, setHistoryOpen] = useState(false);

  if (hasFailedToLoad(profile)) return <LoadFailure message={t("loadFailed")} onRetry={profile.refetch} />;

  if (!profile.data) return <Skeleton className="h-96 w-full rounded-2xl" />;

  const { profile: stored, version, updatedAt } = profile.data;
  const text = typed ?? stored;
  const isDirty = typed !== null && typed.trim() !== stored.trim();
  const write = (next: string | null) => {
    setProblem(null);
    setTyped(next);
  };

  async function save() {
    if (!isDirty || profile.isSaving) return;
    setProblem(null);
    try {
      await profile.save({ profile: text, expectedVersion: version });
    } catch (error) {
      const isConflict = error instanceof DashboardApiError && error.code === VERSION_CONFLICT;
      const message = t(isConflict ? "conflict" : "saveFailed");
      setProblem(message);
      toast.error(message);
      return;
    }
    setTyped(null);
    toast.success(t("saved"));
  }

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
        disabled={profile.isSaving}
        aria-describedby={`${id}-hint`}
        onChange={({ target }) => write(target.value)}
        className="text-base leading-relaxed"
      />
      {text.length >= COUNTED_FROM && (
        <p className="text-end text-trovela-grey tabular-nums">
          {t("count", { count: text.length, max: COMPANY_PROFILE_MAX_LENGTH.toLocaleString(locale) })}
        </p>
      )}
      {problem && (
        <p role="alert" className="text-destructive">
          {problem}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-2">
        {updatedAt && (
          <p className="text-trovela-grey">
            {t("lastChanged", { date: new Date(updatedAt).toLocaleDateString(locale, { dateStyle: "medium" }) })}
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
                disabled={profile.isSaving}
                onClick={() => {
                  write(null);
                  profile.refetch();
                }}
              >
                {t("discard")}
              </Button>
            )}
            <Button size="sm" className="px-4" disabled={!isDirty || profile.isSaving} onClick={save}>
              {profile.isSaving && <Spinner className="size-4" />}
              {t(profile.isSaving ? "saving" : "save")}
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
          write(earlier.profile);
          setHistoryOpen(false);
          toast.success(t("restored"));
        }}
      />
    </AdministrationSurface>
  );
}
