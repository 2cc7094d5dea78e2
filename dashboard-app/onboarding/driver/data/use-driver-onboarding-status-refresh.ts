/*
 * Watches the onboarding status and moves the driver to another page once the startup intent
 * differs from the one this page stands for. The timer and the manual refresh both run lookAndMove
 * and share the isMoving ref, so that only one of them carries out a move. If the intent names
 * another organization, the switch and the invalidated status come before the navigation. After a
 * successful move the ref stays set until the effect runs again; a failed move releases it at
 * once.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { type OnboardingStatus, routeBootstrapKeys, useDashboardRouter, usePathname } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { switchActiveOrganization } from "#app/session";
import { driverStartupIntentPath, intendedWorkspaceKind } from "../rules/driver-startup-intent";

const REFRESH_WAIT_MS = 3_000;
const MAX_REFRESHES = 10;

type StatusRefresh = {
  refreshOnboardingStatus: () => Promise<OnboardingStatus | undefined>;
  invalidateOnboardingStatus: () => Promise<unknown>;
  currentIntentType: string | undefined;
  activeOrganizationId: string | null | undefined;
  locale: string;
  enableAutoRefresh?: boolean;
};

/**
 * Kept in the module rather than in a ref, so leaving the page and coming back does not count the
 * same activation again until the app is reloaded.
 */
let isActivationCounted = false;

/** Counts once that somebody may drive now. */
function countActivation(): void {
  if (isActivationCounted) return;
  isActivationCounted = true;
  trackEvent("driver_activation_ready", { account_type: "driver" });
}

/** Leads a driver on as soon as the platform has decided: for half a minute by itself, then whenever somebody asks. */
export function useDriverOnboardingStatusRefresh({
  refreshOnboardingStatus,
  invalidateOnboardingStatus,
  currentIntentType,
  activeOrganizationId,
  locale,
  enableAutoRefresh = true,
}: StatusRefresh) {
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const pathname = usePathname();
  const [isRefreshingStatus, setRefreshing] = useState(false);
  const isMoving = useRef(false);

  /** What was true a moment ago would send somebody back here. */
  async function leaveFor(path: string): Promise<void> {
    queryClient.removeQueries({ queryKey: routeBootstrapKeys.all });
    await router.replace(path);
  }

  async function lookAndMove(): Promise<void> {
    if (isMoving.current) return;
    const intent = (await refreshOnboardingStatus())?.startupIntent;
    // isMoving is read a second time because a timed look and a manual one can both be waiting for
    // the status; the first to come back moves, the other stops here.
    if (!intent || intent.type === currentIntentType || isMoving.current) return;
    const path = driverStartupIntentPath(intent, locale);
    // Somebody who has another workspace open, or whom the platform wants just here, has nothing new to see.
    const isOpen = intent.type === "workspace" && intent.organizationId === activeOrganizationId;
    // An open workspace normally ends the look here, but one of the type "driver:independent" goes
    // on, so that its activation is counted and its path opened.
    if (path === pathname || (isOpen && intent.workspaceType !== "driver:independent")) return;
    isMoving.current = true;
    try {
      const organizationId = intent.type === "workspace" ? intent.organizationId : null;
      if (organizationId && organizationId !== activeOrganizationId) {
        const expectedType = intendedWorkspaceKind(intent);
        await switchActiveOrganization({ organizationId, ...(expectedType && { expectedType }) });
        await invalidateOnboardingStatus();
      }
      if (intent.workspaceType === "driver:independent") countActivation();
      if (path) await leaveFor(path);
    } catch (error) {
      isMoving.current = false;
      throw error;
    }
  }

  const look = useEffectEvent(lookAndMove);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each of these the platform may decide anew.
  useEffect(() => {
    isMoving.current = false;
    if (!enableAutoRefresh) return;
    let refreshCount = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = () => {
      // Ten looks with 3,000 ms before each make 30 seconds of waiting, plus the time the answers
      // take.
      if (refreshCount === MAX_REFRESHES || isMoving.current) return;
      timer = setTimeout(async () => {
        refreshCount += 1;
        // Cleanup sets timer to undefined, so a look that finishes afterwards finds a different
        // value than running and starts no new timer.
        const running = timer;
        // A failed look is dropped silently but still uses up one of the ten.
        await look().catch(() => {});
        if (timer === running) wait();
      }, REFRESH_WAIT_MS);
    };
    wait();
    return () => {
      clearTimeout(timer);
      timer = undefined;
    };
  }, [enableAutoRefresh, activeOrganizationId, currentIntentType, locale]);

  // The ref is renewed after each render, so refreshStatus can keep one identity and still use the
  // current intent, organization and locale.
  const refresh = useRef(lookAndMove);
  useEffect(() => {
    refresh.current = lookAndMove;
  });
  const refreshStatus = useCallback(async () => {
    setRefreshing(true);
    try {
      await refresh.current();
    } finally {
      setRefreshing(false);
    }
  }, []);

  return { isRefreshingStatus, refreshStatus, leaveFor };
}
