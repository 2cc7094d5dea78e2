import { useDashboardLocation } from "#app/runtime";
import { bilingual } from "./bilingual";

const NOT_YET = {
  en: "This page is not part of the dashboard yet.",
  de: "Diese Seite gibt es im Dashboard noch nicht.",
};

/** Stands in for every page whose feature is still to come. */
export function UnbuiltPage() {
  const { locale } = useDashboardLocation();
  return <p className="p-8 text-center text-trovela-grey">{bilingual(NOT_YET, locale)}</p>;
}
