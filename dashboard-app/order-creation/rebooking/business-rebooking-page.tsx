/*
 * Leads from an address that names an earlier order to a new draft in the business order form. The
 * reference is parsed first, then the matching business workspace must be active, and then the
 * order is loaded and checked. Once it qualifies, the handover starts by itself, and it reads the
 * order again to build the draft. If the handover asks for confirmation, a dialog lets the user
 * keep the draft already begun or replace it by force.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import {
  isRebookableOrder,
  orderQueryKeys,
  parseRebookingReference,
  type RebookingReference,
  rebookingPath,
} from "#app/orders";
import {
  buildAccountSelectPath,
  orderTransport,
  useActiveOrganization,
  useDashboardRouter,
  useSession,
} from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import type { OrderScope } from "../handover/begun-order";
import { useOrderHandover } from "../handover/use-order-handover";
import { recreateDraftFromOrder } from "./recreate-order";

const orders = createClient(OrderService, orderTransport);

/** Lets a business book the route of an earlier order once more. `search` names the order. */
export function BusinessRebookingPage({ search }: { search: unknown }) {
  const t = useTranslations("businessRebooking");
  const router = useDashboardRouter();
  const { data } = useSession();
  const { data: organization } = useActiveOrganization();
  // The search value can be anything. What does not parse ends here, before any order is
  // requested.
  const reference = parseRebookingReference(search);
  if (!reference) {
    return (
      <RebookingFrame>
        <p role="alert">{t("unavailable")}</p>
      </RebookingFrame>
    );
  }

  const { organizationId, orderId } = reference;
  // Session and loaded organization must both name the workspace of the reference. Until they
  // agree, the page offers the workspace choice and does not read the order.
  const isOpen =
    data?.session.activeOrganizationId === organizationId &&
    organization?.id === organizationId &&
    (organization as { type?: string }).type === "business";
  if (!isOpen) {
    // The way back is built from the same reference, so the user returns to this order after
    // choosing.
    const address = buildAccountSelectPath({ organizationId, returnTo: rebookingPath(reference) });
    return (
      <RebookingFrame>
        <Button onClick={() => router.replace(address)}>{t("chooseWorkspace")}</Button>
      </RebookingFrame>
    );
  }
  const userId = data.user.id;
  // The key remounts the review when user, workspace or order changes. Otherwise hasBegun would
  // stay true and the next order would not open by itself.
  return <BusinessRebookingReview key={`${userId}/${organizationId}/${orderId}`} {...{ userId, reference }} />;
}

type BusinessRebookingReviewProps = { userId: string; reference: RebookingReference };

/** The earlier route, which goes into the form by itself unless another order has been begun there. */
function BusinessRebookingReview({ userId, reference }: BusinessRebookingReviewProps) {
  const t = useTranslations("businessRebooking");
  const tCommon = useTranslations("common");
  const { orderId, organizationId } = reference;
  const scope: OrderScope = { userId, organizationId };
  const readOrder = async (signal?: AbortSignal) => {
    const { order } = await orders.getOrder({ id: orderId }, signal ? { signal } : {});
    // A query function must not resolve to undefined in TanStack Query, so a missing order becomes
    // null.
    return order ?? null;
  };
  // Nothing from the cache is trusted: each mount fetches again, and a failed read is shown at
  // once instead of being repeated in silence.
  const { data, isFetching, isFetchedAfterMount, error, refetch } = useQuery({
    queryKey: orderQueryKeys.rebooking(organizationId, userId, orderId),
    queryFn: ({ signal }) => readOrder(signal),
    staleTime: 0,
    refetchOnMount: "always",
    retry: false,
    meta: { silent: true },
  });
  // Stays undefined while a fetch runs or after an error, so an order cached by an earlier visit
  // cannot start the handover.
  const order = isFetchedAfterMount && !isFetching && !error && data ? data : undefined;
  const isRebookable = order !== undefined && isRebookableOrder(order, reference);

  const { state, open, keep } = useOrderHandover({
    scope,
    href: "/business",
    // Reads the order once more, because it may have changed since it was shown, and repeats the
    // check on that result. An order that no longer qualifies throws, so no draft is returned.
    async prepare() {
      const latest = await readOrder();
      const prepared = latest && isRebookableOrder(latest, reference) ? recreateDraftFromOrder(latest) : undefined;
      if (!prepared) throw new Error("Rebooking unavailable");
      return prepared;
    },
  });
  const [isAsked, setAsked] = useState(false);
  // The effect below has no dependency list and runs after each render. This ref limits the
  // automatic opening to one per mount; later attempts come from the buttons.
  const hasBegun = useRef(false);
  useEffect(() => {
    if (!isRebookable || hasBegun.current) return;
    hasBegun.current = true;
    void open();
  });

  // Placed after the hooks, which have to run in each render whatever is returned.
  if (isFetching || !isFetchedAfterMount) {
    return (
      <RebookingFrame>
        <p role="status">{tCommon("loading")}</p>
      </RebookingFrame>
    );
  }
  // A failed read, a missing order and one that may not be repeated look the same here. Trying
  // again brings back the loading text.
  if (!isRebookable) {
    return (
      <RebookingFrame>
        <LoadFailure message={t("unavailable")} onRetry={refetch} />
      </RebookingFrame>
    );
  }
  // While the state is opening, isAsked keeps its value: after a forced opening the dialog stays
  // up with its buttons disabled. The comparison below also ends the extra render that setting
  // state during rendering causes.
  const isBusy = state === "opening";
  // The question stays until the order is taken over.
  if (!isBusy && isAsked !== (state === "confirm")) setAsked(state === "confirm");
  // The index is part of the key because a route can visit one address twice, as in 0/Ring 1 and
  // 2/Ring 1.
  const places = [order.pickup, ...order.stops, order.dropoff].map((place, index) => ({
    key: `${index}/${place?.address}`,
    address: place?.address,
  }));
  return (
    <RebookingFrame>
      <h1 className="font-semibold text-2xl tracking-tight">{t("title")}</h1>
      <ol className="flex list-decimal flex-col gap-2 ps-5">
        {places.map(({ key, address }) => (
          <li key={key}>{address}</li>
        ))}
      </ol>
      <p className="text-trovela-grey">{t("reviewHint")}</p>
      {state === "failed" && (
        <p role="alert" className="text-destructive">
          {t("unavailable")}
        </p>
      )}
      <Button disabled={isBusy} onClick={() => open()}>
        {t("openDraft")}
      </Button>
      <Dialog open={isAsked} onOpenChange={() => !isBusy && keep()}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t("replaceTitle")}</DialogTitle>
            <DialogDescription>{t("replaceDescription")}</DialogDescription>
          </DialogHeader>
          <DialogFooter>
            <Button size="sm" variant="outline" disabled={isBusy} onClick={keep}>
              {t("keepDraft")}
            </Button>
            <Button size="sm" disabled={isBusy} onClick={() => open({ force: true })}>
              {t("openDraft")}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </RebookingFrame>
  );
}

function RebookingFrame({ children }: { children: React.ReactNode }) {
  return <div className="mx-auto flex w-full max-w-xl flex-col items-start gap-5 px-4 py-10 sm:px-8">{children}</div>;
}
