/*
 * Loads one tender invitation and picks one of four views: the panel, a skeleton, a failure with a
 * retry, or a note that the tender is gone. Data is tested before any state, so a record borrowed
 * from the cached lists fills the panel while the detail is still being fetched.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { hasFailedToLoad } from "#app/runtime/queries";
import { TenderInvitationScope } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { tenderInvitationDetailQueryOptions, tenderInvitationsQueryOptions } from "../data/tender-invitation-queries";
import { TenderPanel } from "./tender-panel";

export type TenderInvitationDrawerContentProps = { organizationId: string; tenderId: string; onClose: () => void };

/** A tender as its carrier reads and answers it. */
export function TenderInvitationDrawerContent({
  organizationId,
  tenderId,
  onClose,
}: TenderInvitationDrawerContentProps) {
  const t = useTranslations("tenders.invitation");
  const queryClient = useQueryClient();
  const query = useQuery({
    ...tenderInvitationDetailQueryOptions(organizationId, tenderId),
    // The list has read the same record a moment ago.
    placeholderData: () =>
      [TenderInvitationScope.OPEN, TenderInvitationScope.ENDED]
        .flatMap((scope) => {
          // Only reads the cache and starts no request. A list that was never loaded counts as
          // empty, and if neither holds the tender the skeleton is shown.
          const { queryKey } = tenderInvitationsQueryOptions(organizationId, scope);
          return queryClient.getQueryData(queryKey) ?? [];
        })
        .find((invitation) => invitation.tenderId === tenderId),
  });

  if (query.data) {
    return (
      <>
        <DrawerTitle className="sr-only">{query.data.publicTitle}</DrawerTitle>
        <TenderPanel organizationId={organizationId} invitation={query.data} onClose={onClose} />
      </>
    );
  }
  // A query that is still pending but already counts as failed skips the skeleton and goes on to
  // the failure views.
  if (query.isPending && !hasFailedToLoad(query)) {
    return (
      <div role="status" aria-label={t("drawer.loading")} className="flex flex-col gap-4 p-6">
        <DrawerTitle className="sr-only">{t("drawer.loading")}</DrawerTitle>
        <Skeleton className="h-16" />
        <Skeleton className="h-32" />
        <Skeleton className="h-32" />
      </div>
    );
  }
  // Data was dealt with above, so a success at this point means an empty answer, which is treated
  // like `NotFound`. Other errors may pass and get a retry.
  const isGone = query.isSuccess || ConnectError.from(query.error).code === Code.NotFound;
  const close = (
    <Button variant="secondary" size="sm" onClick={onClose}>
      {t("bar.close")}
    </Button>
  );
  if (!isGone) {
    const message = <DrawerTitle render={<span />}>{t("drawer.loadError")}</DrawerTitle>;
    return (
      <LoadFailure message={message} onRetry={query.refetch} className="m-auto">
        {close}
      </LoadFailure>
    );
  }
  return (
    <div role="alert" className="flex flex-col items-start gap-4 p-6 text-sm">
      <DrawerTitle className="font-normal text-sm leading-normal">{t("drawer.gone")}</DrawerTitle>
      {close}
    </div>
  );
}
