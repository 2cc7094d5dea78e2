/*
 * Shows one section in either of two states that the parent holds: closed, with a summary and a
 * button, or open, with the fields in its place. The button only asks the parent through onOpen,
 * and nothing here closes a section again. Fields are mounted only while it is open.
 */
import { type ReactNode, useId } from "react";
import { useTranslations } from "#ui/environment";

type EditSectionProps = {
  title: string;
  /** What stands there now, the most important first. */
  summary: readonly string[];
  isOpen: boolean;
  onOpen: () => void;
  children: ReactNode;
};

/** One subject of a note: to read, until somebody wants to change it. */
export function EditSection({ title, summary, isOpen, onOpen, children }: EditSectionProps) {
  const t = useTranslations("consignments");
  // Ties the heading to the section and to the button, whose text is the same in each section.
  const id = useId();
  // Blank lines are dropped before the first is picked: "Tiles", "" and "12 kg" give "Tiles" in
  // bold and "12 kg" below. With nothing left, a dash stands there.
  const [first = "–", ...others] = summary.filter((line) => line.trim());
  return (
    <section aria-labelledby={id} className="flex flex-col gap-3 rounded-lg border p-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1 break-words text-sm">
          <h3 id={id} className="text-trovela-grey text-xs">
            {title}
          </h3>
          {!isOpen && (
            <>
              <p className="font-medium">{first}</p>
              {others.map((line) => (
                <p key={line} className="text-trovela-grey">
                  {line}
                </p>
              ))}
            </>
          )}
        </div>
        {!isOpen && (
          <button
            type="button"
            aria-describedby={id}
            onClick={onOpen}
            className="rounded-sm text-sm underline underline-offset-4 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            {t("edit")}
          </button>
        )}
      </div>
      {isOpen && <div className="grid gap-4 sm:grid-cols-2">{children}</div>}
    </section>
  );
}
