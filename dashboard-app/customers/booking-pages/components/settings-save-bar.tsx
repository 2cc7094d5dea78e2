import { FleetOperationsSaveBar } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";

type SettingsSaveBarProps = {
  /** How many settings have been changed. */
  count: number;
  isSaving: boolean;
  /** In place of "Save", for what does not exist yet. */
  saveLabel?: string | undefined;
  /** What has never been saved can be saved as it is. */
  isNew?: boolean;
  onReset: () => void;
  onSave: () => void;
};

export function SettingsSaveBar({ count, isSaving, saveLabel, isNew = false, onReset, onSave }: SettingsSaveBarProps) {
  const t = useTranslations("fleetManagement.operations");
  return (
    <FleetOperationsSaveBar
      hasChanges={count > 0 || isNew}
      isUpdating={isSaving}
      resetLabel={t("reset")}
      saveLabel={saveLabel ?? t("save")}
      savingLabel={t("saving")}
      note={
        count > 0
          ? t.rich("changes", { count, b: (text) => <b className="font-semibold text-trovela-navy">{text}</b> })
          : !isNew && t("noChanges")
      }
      onReset={onReset}
      onSave={onSave}
    />
  );
}
