/*
 * Switches the session to a chosen workspace, then registers a referral, then replaces the route,
 * each step awaited before the next. A failure in one step skips the rest and reaches the caller,
 * who has to report it.
 */
import { useRef, useState } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { registerReferral, switchActiveOrganization } from "#app/session";
import type { OrganizationType } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { accountSelectDestination } from "../rules/account-auto-selection";

/** Makes a workspace the open one and leads into it, or back to where its user wanted to go. */
export function useOpenWorkspace(returnTo: string | null) {
  const t = useTranslations("referralApply");
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const [openingId, setOpeningId] = useState<string | null>(null);
  // A ref changes at once, while `openingId` shows only after the next render, so a second click
  // in between is stopped by this one.
  const isOpening = useRef(false);

  async function openWorkspace(workspace: { id: string; type: OrganizationType }): Promise<void> {
    if (isOpening.current) return;
    isOpening.current = true;
    setOpeningId(workspace.id);
    try {
      await switchActiveOrganization({ organizationId: workspace.id, expectedType: workspace.type });
      await registerReferral({ failureMessage: t("failed") });
      await router.replace(accountSelectDestination({ locale, organization: workspace, returnTo }));
    } finally {
      // Released after a failure too, so that the user can try again.
      isOpening.current = false;
      setOpeningId(null);
    }
  }
  return { openWorkspace, openingId };
}
