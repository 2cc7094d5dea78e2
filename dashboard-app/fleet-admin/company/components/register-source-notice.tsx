import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type RegisterSourceNoticeProps = {
  mode: "search" | "manual" | "picked";
  /** The register had nothing to offer. */
  notFound: boolean;
  /** Leads to the search, where there is one. */
  onSearch?: (() => void) | undefined;
};

/** Says where the details of the form come from. */
export function RegisterSourceNotice({ mode, notFound, onSearch }: RegisterSourceNoticeProps) {
  const t = useTranslations("companyRegistry");
  const isPicked = mode === "picked";
  const text = isPicked ? t("picked") : mode === "manual" && notFound ? t("manualNote") : null;
  if (!text && !onSearch) return null;
  return (
    <div className="flex flex-col items-start gap-1 text-sm">
      {text && <p role="status">{text}</p>}
      {onSearch && (
        <Button variant="link" size="sm" className="h-auto px-0 py-1" onClick={onSearch}>
          {t(isPicked ? "searchAgain" : "searchRegister")}
        </Button>
      )}
    </div>
  );
}
