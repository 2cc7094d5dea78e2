/*
 * Lists the earlier and current wordings of a company profile and hands one back when somebody
 * wants it restored. It stores nothing itself: the chosen version goes to the caller, who decides
 * what becomes of it and closes the dialog.
 */
import { useCompanyProfileHistory } from "#app/fleet/company-rules";
import { dateFormats } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import type { CompanyProfileVersion } from "#sdk/forms";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";

type CompanyProfileHistoryDialogProps = {
  open: boolean;
  organizationId: string;
  /**
   * Decides which entry is labelled as current and therefore gets no restore button.
   */
  currentVersion: number;
  canRestore: boolean;
  onClose: () => void;
  /**
   * Receives the whole entry, text included, so the caller need not look it up again.
   */
  onRestore: (version: CompanyProfileVersion) => void;
};

/** What the profile said before, and who wrote it. */
export function CompanyProfileHistoryDialog(props: CompanyProfileHistoryDialogProps) {
  const { open, organizationId, currentVersion, canRestore, onClose, onRestore } = props;
  const t = useTranslations("fleetManagement.companyRules.profile");
  const locale = useLocale();
  // The editor keeps this component rendered while the dialog is closed, so the hook has to be
  // told whether the history is being looked at.
  const history = useCompanyProfileHistory(organizationId, open);
  const dateOf = (text: string) => dateFormats(locale).moment(new Date(text));
  // Only closing is passed on, since opening is the caller's decision. Missing data and an empty
  // list are separate cases: undefined data has no length of 0, so the empty message cannot appear
  // while the history is still loading.
  return (
    <Dialog open={open} onOpenChange={(next) => next || onClose()}>
      <DialogContent className="max-w-2xl text-sm">
        <DialogHeader>
          <DialogTitle>{t("historyTitle")}</DialogTitle>
        </DialogHeader>
        {!history.data && (
          <NotRead
            of={history}
            inline
            failed={t("historyLoadFailed")}
            waiting={<Skeleton className="h-48 w-full rounded-lg" />}
          />
        )}
        {history.data?.length === 0 && <p className="text-trovela-grey">{t("historyEmpty")}</p>}
        <ol className="[&>*+*]:border-t">
          {history.data?.map((version) => {
            // Matched by version number, not by position in the list: with a current version of 5,
            // entry 5 is marked and entry 4 can be restored.
            const isCurrent = version.version === currentVersion;
            const date = dateOf(version.updatedAt);
            // An entry without an author's name shows its date alone, and one with an empty text
            // says so instead of leaving a gap.
            return (
              <li key={version.version} className="flex flex-col gap-2 border-trovela-creme py-4 first:pt-0">
                <div className="flex min-h-9 items-center justify-between gap-4">
                  <div>
                    <p className="font-semibold">
                      {t(isCurrent ? "versionCurrent" : "version", { version: version.version })}
                    </p>
                    <p className="text-trovela-grey text-xs">
                      {version.updatedByName ? t("savedBy", { date, name: version.updatedByName }) : date}
                    </p>
                  </div>
                  {canRestore && !isCurrent && (
                    <Button variant="outline" size="chat" onClick={() => onRestore(version)}>
                      {t("restore")}
                    </Button>
                  )}
                </div>
                <p className="whitespace-pre-line text-trovela-grey">{version.profile || t("versionEmpty")}</p>
              </li>
            );
          })}
        </ol>
      </DialogContent>
    </Dialog>
  );
}
