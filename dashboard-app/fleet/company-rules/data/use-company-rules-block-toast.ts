import { useCallback } from "react";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { companyRulesBlockFromError } from "../rules/company-rules-block";

/** Says whom the fleet's own rules block, when that is why something failed. Gives the title that it showed. */
export function useCompanyRulesBlockToast(): (error: unknown) => string | null {
  const t = useTranslations("fleetDispatch.companyRulesBlock");
  return useCallback(
    (error) => {
      const block = companyRulesBlockFromError(error);
      if (!block) return null;
      const title = t(block.kind);
      toast.error(title, { description: block.reason ?? undefined });
      return title;
    },
    [t],
  );
}
