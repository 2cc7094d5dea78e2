import { useMemo } from "react";
import { useLocale } from "#ui/environment";
import type { ValueFormatter } from "./chart-props";

/** Writes numbers as the user's language does. The same function as long as the language stays. */
export function useNumberText(): ValueFormatter {
  const locale = useLocale();
  return useMemo(() => {
    const { format } = new Intl.NumberFormat(locale, { maximumFractionDigits: 2 });
    return (value) => format(value);
  }, [locale]);
}
