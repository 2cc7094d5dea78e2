/*
 * Fills the party's name into the translated consent sentence and links its marked passage to the
 * signing procedure for this version and language.
 */
import { useLocale, useTranslations } from "#ui/environment";
import { consignmentProcedureUrl } from "../rules/note-facts";

type ConsentTextProps = {
  /** For whom somebody signs. */
  party: string;
  /** The rules of signing in force. */
  version: string;
};

export function ConsignmentConsentText({ party, version }: ConsentTextProps) {
  const t = useTranslations("consignments.sign");
  const url = consignmentProcedureUrl(version, useLocale());
  return (
    <p className="text-sm text-trovela-grey">
      {t.rich("consent", {
        name: party,
        // Without an address for the version the passage stays plain text, so the sentence still
        // reads whole.
        procedure: (text) =>
          url ? (
            <a href={url} target="_blank" rel="noopener noreferrer" className="text-trovela-navy underline">
              {text}
            </a>
          ) : (
            text
          ),
      })}
    </p>
  );
}
