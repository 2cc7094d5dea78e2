import { useFleetSetupGuideStatus } from "#app/onboarding/fleet/guide/status";
import { createLazyClientComponent, useIsDesktopBreakpoint } from "#app/runtime";

export const FleetGettingStartedPanel = createLazyClientComponent(
  async () => (await import("#app/onboarding/fleet/guide")).FleetGettingStartedPanel,
);

/** The first steps on a page where a new fleet begins. Once they are done, the fleet's frame shows what comes after. */
export function FleetGuideOnPage({ inNarrowWindows = false }: { inNarrowWindows?: boolean }) {
  const { active } = useFleetSetupGuideStatus();
  const isDesktop = useIsDesktopBreakpoint();
  return active && (isDesktop || inNarrowWindows) ? <FleetGettingStartedPanel /> : null;
}
