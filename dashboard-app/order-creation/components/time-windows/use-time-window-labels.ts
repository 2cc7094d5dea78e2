import { useMemo } from "react";
import { type TimeWindowLabels, timeWindowLabels } from "#app/runtime";
import { useTranslations } from "#ui/environment";

/** The words that the labels of time windows need. */
export function useTimeWindowLabels(): TimeWindowLabels {
  const t = useTranslations("timeWindows");
  return useMemo(() => timeWindowLabels(t), [t]);
}
