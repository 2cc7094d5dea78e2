/*
 * Shows the names of a company's representatives, either as read-only text or as editable rows.
 * The names belong to the caller: each edit, addition or removal builds a new full list and sends
 * it through `onChange`. When the names come from the people entered elsewhere, the component only
 * links there and never calls `onChange`.
 */
import { Plus, X } from "lucide-react";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";

type DirectorsEditorProps = {
  names: readonly string[];
  /** A board instead of managing directors. */
  isBoard: boolean;
  /** The names follow from the people entered for platform access. */
  isFromPeople: boolean;
  disabled: boolean;
  /**
   * Concerns the list as a whole and is shown at the first row.
   */
  errorText?: string | undefined;
  onChange: (names: string[]) => void;
};

/** The people who speak for a company. */
export function DirectorsEditor({ names, isBoard, isFromPeople, disabled, errorText, onChange }: DirectorsEditorProps) {
  const t = useTranslations("documentIssuer");
  const { locale } = useDashboardLocation();
  const title = t(isBoard ? "boardMembers" : "managingDirectors");
  // Blank names are left out of the text, and a dash stands in when none remain.
  if (isFromPeople) {
    return (
      <div className="flex flex-col gap-1 text-sm">
        <h3 className="font-semibold text-base">{title}</h3>
        <p>{names.filter(Boolean).join(", ") || "—"}</p>
        <p className="text-trovela-grey">
          {t("directorsFromPeople")}{" "}
          <DashboardLink
            href={`/${locale}/fleet/platform-access?step=people`}
            className="text-trovela-blue underline-offset-4 hover:underline"
          >
            {t("directorsFromPeopleLink")}
          </DashboardLink>
        </p>
      </div>
    );
  }

  // An empty list still shows one blank row to type in. That row isn't in the caller's list until
  // something is typed: from [] the input "Ana" sends ["Ana"].
  const rows = names.length > 0 ? names : [""];
  // Counts from one, and the first row bears the title instead, so the second row is the first
  // with a number, 2.
  const numbered = (index: number) =>
    t(isBoard ? "boardMemberNumber" : "managingDirectorNumber", { number: index + 1 });
  // Edits work by position, since names can repeat: removing place 0 from ["Ana", "Ben"] sends
  // ["Ben"]. The last remaining row has no remove button. Adding is blocked while any row is
  // blank, so ["Ana"] may grow to ["Ana", ""] but no further until the new row is filled.
  return (
    <div data-field="directors" className="flex flex-col items-start gap-3">
      {rows.map((name, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place; names may be empty or alike.
        <div key={index} className="flex w-full items-end gap-2">
          <StandardInput
            size="sm"
            label={index === 0 ? title : numbered(index)}
            placeholder={t("managingDirectorPlaceholder")}
            value={name}
            disabled={disabled}
            errorText={index === 0 ? errorText : undefined}
            containerClassName="flex-1"
            onChange={({ target }) => onChange(rows.map((other, place) => (place === index ? target.value : other)))}
          />
          {rows.length > 1 && (
            <Button
              variant="ghost"
              size="icon"
              className="size-10"
              disabled={disabled}
              aria-label={t(isBoard ? "removeBoardMember" : "removeManagingDirector", { number: index + 1 })}
              onClick={() => onChange(rows.filter((_, place) => place !== index))}
            >
              <X aria-hidden="true" />
            </Button>
          )}
        </div>
      ))}
      <Button
        variant="outline"
        size="chat"
        disabled={disabled || rows.some((name) => !name.trim())}
        onClick={() => onChange([...rows, ""])}
      >
        <Plus aria-hidden="true" />
        {t(isBoard ? "addBoardMember" : "addManagingDirector")}
      </Button>
    </div>
  );
}
