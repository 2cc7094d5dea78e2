import { validityDateRange } from "#app/fleet-admin/company";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";

type ValidUntilFieldProps = {
  documentType: string;
  value: string;
  onChange: (day: string) => void;
  /** Somebody has tried to hand the paper in without the day. */
  isMissing?: boolean;
  disabled?: boolean;
};

/** The last day of a paper. Papers without an end have no such field. */
export function ValidUntilField({ documentType, isMissing = false, ...field }: ValidUntilFieldProps) {
  const t = useTranslations("fleetChecks.documents");
  const range = validityDateRange(documentType);
  if (!range) return null;
  return (
    <DateField
      {...field}
      {...range}
      size="sm"
      label={t("validUntil")}
      description={t("validUntilHint")}
      captionLayout="dropdown"
      required
      error={isMissing ? t("validUntilRequired") : undefined}
    />
  );
}
