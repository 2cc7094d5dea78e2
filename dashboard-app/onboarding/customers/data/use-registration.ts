import { useRef, useState } from "react";
import {
  authClient,
  readAuthSession,
  refusalText,
  sanitizeReturnTo,
  useDashboardLocation,
  useDashboardRouter,
  useRefreshOnboardingStatus,
  WordedError,
} from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { keepPageDuring, registerReferral, workspaceEntryPath } from "#app/session";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { NewOrganization } from "../rules/new-organization";
import { followNewOrganization, isOrganizationCreated } from "./is-organization-created";

/** Gives the checked record, or nothing while the form still lacks something. */
type Prepare = () => Promise<NewOrganization | undefined>;

type RegistrationOptions = {
  type: "business" | "personal";
  /** What stands in the form. */
  values: object;
  createdText: string;
  failedText: string;
};

/** Creates a customer's workspace and leads into it, or back to where its user wanted to go. */
export function useRegistration({ type, values, createdText, failedText }: RegistrationOptions) {
  const t = useTranslations("referralApply");
  const { locale, pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const refreshOnboardingStatus = useRefreshOnboardingStatus();
  const [state, setState] = useState<"idle" | "submitting" | "redirecting">("idle");
  const isRunning = useRef(false);
  useUnsavedChanges(useIsChanged(values) && state === "idle", state === "submitting");

  async function leadOn(): Promise<void> {
    setState("redirecting");
    const destination = sanitizeReturnTo({
      returnTo: searchParams.get("returnTo"),
      locale,
      accountType: type,
      fallbackPath: workspaceEntryPath(locale, type),
      currentPath: pathname,
    });
    await router.replace(destination);
  }

  async function applyReferral(): Promise<void> {
    const failureMessage = t("failed");
    const { error } = await readAuthSession().catch((reason: unknown) => ({ error: reason }));
    if (error) toast.error(failureMessage, { id: "referral-apply-failed" });
    else await registerReferral({ failureMessage });
  }

  /** Whether the user has such a workspace now. */
  async function create(prepare: Prepare): Promise<boolean> {
    try {
      const organization = await prepare();
      if (!organization) return false;
      const { error } = await keepPageDuring(() => authClient.organization.create(organization));
      // Who has one already wanted to get there.
      const exists = error?.message?.includes(`already have a ${type}`);
      if (error && !exists && !(await isOrganizationCreated(organization))) {
        throw new WordedError(error.status < 500 ? error.message : "");
      }
      // It may come from another window, which has moved the session into it.
      if (exists) await followNewOrganization();
      if (!exists) toast.success(createdText);
      await refreshOnboardingStatus();
      if (!exists) await applyReferral();
      return true;
    } catch (error) {
      toast.error(refusalText(error) || failedText);
      return false;
    }
  }

  async function register(prepare: Prepare): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setState("submitting");
    if (await create(prepare)) return leadOn();
    isRunning.current = false;
    setState("idle");
  }

  return { state, register };
}
