/*
 * Shows one toast for a failed save.
 */
import { useCallback } from "react";
import { useCompanyRulesBlockToast } from "#app/fleet/company-rules";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { classifyTourPlannerError } from "../rules/tour-scheduler-error";

/** Says why a tour or a series could not be saved. */
export function useTourPlannerErrorToast(): (failure: unknown) => void {
  const t = useTranslations("fleetScheduler.tourPlanner.messages");
  const showBlock = useCompanyRulesBlockToast();
  return useCallback(
    (failure) => {
      // A block by company rules has its own toast; only when `showBlock` reports that it showed
      // none is the failure classified and its general message shown.
      if (!showBlock(failure)) toast.error(t(classifyTourPlannerError(failure)));
    },
    [t, showBlock],
  );
}
