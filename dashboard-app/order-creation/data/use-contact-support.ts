import { openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";

/** Asks people for what the form cannot offer. The chat opens with what they need to know. */
export function useContactSupport(): (draft: string) => void {
  const { capabilities } = useDashboardPlatform();
  return (draft) => {
    if (capabilities.supportChat) openSupportWidget({ draft });
    else void openSupportEmail();
  };
}
