/*
 * Joins two hooks to one view: the language choice with its saving state, and the service area
 * configuration asked for in the locale of the UI environment.
 */
import { useServiceAreaConfig } from "#app/order-creation";
import { useLocale } from "#ui/environment";
import { useLanguageChoice } from "../data/use-language-choice";
import { LocationSection } from "./location-section";

export function LanguageSettings() {
  const { language, isSaving, choose } = useLanguageChoice();
  const { config } = useServiceAreaConfig(useLocale());
  return (
    <LocationSection
      language={language}
      languageSaving={isSaving}
      onUpdateLanguage={choose}
      serviceAreaConfig={config}
    />
  );
}
