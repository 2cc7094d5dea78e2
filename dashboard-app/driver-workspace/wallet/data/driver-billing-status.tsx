/*
 * Loads a driver's payout account and hands it to the components below through a context. The
 * children are drawn only once there is data; before that, a fixed order of checks answers for
 * fleets, other workspaces, failed loads and loading. Components inside read the result with the
 * hook and can ask for a fresh copy, whose outcome is reported as a toast.
 */
import { useQuery } from "@tanstack/react-query";
import { createContext, type ReactNode, useContext } from "react";
import {
  buildAccountSelectPath,
  refusalText,
  toWorkspaceContextError,
  useActiveOrganization,
  useSession,
} from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useLocale, useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { WorkspaceRequiredCard } from "../components/workspace-required-card";
import { driverConnectAccountQuery } from "./driver-connect-account";

/** How a driver is paid by the payment provider. */
export type DriverBillingStatus = {
  /**
   * Null when there is no account yet; the provider turns an empty id into null.
   */
  accountId: string | null;
  payoutsEnabled: boolean;
  detailsSubmitted: boolean;
  payoutsDisabledReason: string;
  payoutScheduleInterval: string;
  payoutScheduleWeeklyDay: string;
};

const none: DriverBillingStatus = {
  accountId: null,
  payoutsEnabled: false,
  detailsSubmitted: false,
  payoutsDisabledReason: "",
  payoutScheduleInterval: "",
  payoutScheduleWeeklyDay: "",
};

type BillingContext = DriverBillingStatus & {
  /** `unconfigured` while nothing is known. */
  statusKey: "unconfigured" | "configured";
  /**
   * True during every fetch, including one in the background while older data is still shown.
   */
  isBillingStatusLoading: boolean;
  handleSync: () => Promise<void>;
};

/**
 * What a component gets outside the provider: no account, nothing loading, and a sync that does
 * nothing.
 */
export const DriverBillingStatusContext = createContext<BillingContext>({
  ...none,
  statusKey: "unconfigured",
  isBillingStatusLoading: false,
  handleSync: async () => {},
});

export const useDriverBillingStatus = (): BillingContext => useContext(DriverBillingStatusContext);

const NOT_DRIVERS = ["fleet", "business", "personal"];

/** Finds out how the driver is paid, and says so where it is not his own business. */
export function DriverBillingStatusProvider({ children }: { children: ReactNode }) {
  const t = useTranslations("settingsPage.billing");
  const tBilling = useTranslations("billingPage.states");
  const locale = useLocale();
  const session = useSession().data;
  const active = useActiveOrganization().data;
  const userId = session?.user.id ?? "";
  // The session's organization goes before the active one. If both are missing, the empty text
  // keeps the query from running.
  const organizationId = session?.session.activeOrganizationId ?? active?.id ?? "";
  const type = String(active?.type ?? "").toLowerCase();
  // Only the listed types are turned away. A type that is unknown or not loaded yet counts as a
  // driver, so the query need not wait for it and no wrong notice flashes up.
  const isDriver = !NOT_DRIVERS.includes(type);
  const query = useQuery({
    ...driverConnectAccountQuery(userId, organizationId),
    enabled: userId !== "" && organizationId !== "" && isDriver,
  });

  // Has to come before the next check, because a fleet is also on the list of types that are not
  // drivers and would get the other card.
  if (type === "fleet") {
    return <p className="rounded-2xl bg-white p-5 text-sm">{tBilling("fleetManaged")}</p>;
  }
  // A missing organization counts only once the session is there; until then the loading text
  // below is shown. An error that names the wrong workspace leads here too, since a retry would
  // not cure it.
  if ((session && !organizationId) || !isDriver || toWorkspaceContextError(query.error)) {
    return <WorkspaceRequiredCard href={buildAccountSelectPath({ locale, mode: "select" })} />;
  }
  if (hasFailedToLoad(query)) {
    return <LoadFailure panel message={t("loadError")} onRetry={query.refetch} />;
  }
  if (!query.data) {
    return (
      <p role="status" className="rounded-2xl bg-white p-5 text-sm text-trovela-grey">
        {t("loading")}
      </p>
    );
  }

  async function handleSync(): Promise<void> {
    // A refetch resolves with its error and does not reject, so failure is read from the result
    // and needs no catch.
    const { error } = await query.refetch();
    if (error) toast.error(refusalText(error) ?? t("messages.syncFailed"));
    else toast.success(t("messages.synced"));
  }
  // An empty account id means that the driver has no account: it is passed down as null, with the
  // status "unconfigured".
  const { accountId, payoutsEnabled, detailsSubmitted, payoutsDisabledReason } = query.data;
  const { payoutScheduleInterval, payoutScheduleWeeklyDay } = query.data;
  return (
    <DriverBillingStatusContext
      value={{
        accountId: accountId || null,
        payoutsEnabled,
        detailsSubmitted,
        payoutsDisabledReason,
        payoutScheduleInterval,
        payoutScheduleWeeklyDay,
        statusKey: accountId ? "configured" : "unconfigured",
        isBillingStatusLoading: query.isFetching,
        handleSync,
      }}
    >
      {children}
    </DriverBillingStatusContext>
  );
}
