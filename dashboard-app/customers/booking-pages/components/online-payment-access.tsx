/*
 * Turns a fleet's marketplace readiness into an answer about online payments, and that answer into
 * a notice. The notice takes exactly what the hook returns, so a screen can call the hook once and
 * use the result for its own controls too.
 */
import { DashboardLink, hasFailedToLoad } from "#app/runtime";
import { platformAccessPath } from "#app/runtime/navigation";
import { useFleetMarketplaceReadiness } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";

/** Whether customers may pay this fleet online: only once the platform knows whom it pays out. */
export function useOnlinePaymentAccess() {
  const readiness = useFleetMarketplaceReadiness();
  const { data, refetch, canManage } = readiness;
  // Has three outcomes: undefined without data, otherwise true or false. Either flag is enough for
  // true.
  const isAllowed = data && (data.eligible || data.allowed);
  return { isAllowed, hasFailed: hasFailedToLoad(readiness), refetch, canManage };
}

/** Says what is missing for online payments, and leads there. */
export function OnlinePaymentNotice({
  isAllowed,
  hasFailed,
  refetch,
  canManage,
}: ReturnType<typeof useOnlinePaymentAccess>) {
  const t = useTranslations("fleetManagement.directOrders.payment");
  // Undefined without a failure means still loading, so nothing flashes up before the answer is
  // known.
  if (isAllowed || (isAllowed === undefined && !hasFailed)) return null;
  // Only a failed request gets here, and it offers another try instead of claiming that access is
  // missing.
  if (isAllowed === undefined) {
    return (
      <LoadFailure
        inline
        message={t("accessFailed")}
        onRetry={refetch}
        className="rounded-lg bg-trovela-surface px-4 py-3"
      />
    );
  }
  // Access is known to be missing. Only those who can manage it get the link; others are told whom
  // to ask.
  return (
    <div role="status" className="flex flex-wrap items-center gap-3 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
      <p className="min-w-0 flex-1">{t("needsAccess")}</p>
      {canManage ? (
        <DashboardLink
          href={platformAccessPath(undefined, { from: "direct-orders", purpose: "online-payment" })}
          className={buttonVariants({ variant: "outline", size: "chat" })}
        >
          {t("accessLink")}
        </DashboardLink>
      ) : (
        <p className="w-full text-trovela-grey">{t("askManager")}</p>
      )}
    </div>
  );
}
