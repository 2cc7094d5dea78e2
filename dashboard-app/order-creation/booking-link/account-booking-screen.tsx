/*
 * Leads a booking link through its checks and into the order form. The link is parsed first, then
 * the user's present workspace is fetched, and only a workspace of the right kind mounts the
 * second component, which hands the order over. Each obstacle on the way ends in a card with its
 * own way out: home, retry, choosing a workspace, or replacing a draft. The order of the early
 * returns matters, as each one relies on what those before it have ruled out.
 */
import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useEffect, useEffectEvent, useMemo } from "react";
import { buildAccountSelectPath, hasFailedToLoad, platformDate, useDashboardRouter } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Card, Spinner } from "#ui/foundation";
import type { OrderScope } from "../handover/begun-order";
import { useOrderHandover } from "../handover/use-order-handover";
import { type BookingHandoff, bookingHandoffPath, parseBookingHandoff } from "./booking-handoff";
import { bookingHandoffToOrder } from "./booking-handoff-order";
import { fetchBookingWorkspace } from "./booking-workspace";

/** Takes over a booking that a link brings along, in a workspace of the kind that it is for. */
export function AccountBookingScreen({ booking }: { booking: string | undefined }) {
  const t = useTranslations("accountBooking");
  const tHome = useTranslations("acceptInvitationPage.errors");
  const locale = useLocale();
  const router = useDashboardRouter();
  const handoff = useMemo(() => parseBookingHandoff(booking), [booking]);
  // Neither kept nor treated as fresh, because the user may come back from the choice of a
  // workspace with another one active; an old answer would send him there again.
  const query = useQuery({
    queryKey: ["account-booking-workspace", booking],
    queryFn: ({ signal }) => fetchBookingWorkspace(signal),
    enabled: handoff !== undefined,
    staleTime: 0,
    gcTime: 0,
    retry: 1,
    meta: { silent: true },
  });

  // Without a handoff the query is disabled, so a retry would have nothing to load; the way home
  // is offered instead.
  if (!handoff) {
    const home = (
      <Button variant="outline" onClick={() => router.replace("/")}>
        {tHome("backHome")}
      </Button>
    );
    return (
      <BookingCard isFailure actions={home}>
        {t("unavailable")}
      </BookingCard>
    );
  }
  // During a retry the failure is still recorded, so isFetching is checked too: the card gives way
  // to the spinner until the new answer is in.
  if (hasFailedToLoad(query) && !query.isFetching) {
    return (
      <BookingCard isFailure actions={<Button onClick={() => query.refetch()}>{t("retry")}</Button>}>
        {t("unavailable")}
      </BookingCard>
    );
  }
  const { data } = query;
  if (!data) return <PreparingBooking />;

  const { accountType: type, promoCode: code } = handoff;
  const { userId, organizationId, organizationType } = data;
  // A booking for "business" with a "personal" workspace active stops here, as does a user without
  // any workspace. returnTo carries the booking along, so that the choice leads back to this
  // screen.
  if (!organizationId || organizationType !== type) {
    const address = buildAccountSelectPath({
      locale,
      mode: "select",
      type,
      returnTo: bookingHandoffPath(locale, handoff),
    });
    return (
      <BookingCard actions={<Button onClick={() => router.replace(address)}>{t("chooseWorkspace")}</Button>}>
        {t(type === "business" ? "businessWorkspaceRequired" : "personalWorkspaceRequired", { code })}
      </BookingCard>
    );
  }
  const scope = { userId, organizationId };
  // The handover begins only on mount. The key forces a new mount when the user, the workspace or
  // the booking changes, so that no state of the former one is carried over.
  return <AccountBookingRestore key={`${userId}/${organizationId}/${booking}`} handoff={handoff} scope={scope} />;
}

/** Puts the booking into the order form, and asks first where another one was begun. */
function AccountBookingRestore({ handoff, scope }: { handoff: BookingHandoff; scope: OrderScope }) {
  const t = useTranslations("accountBooking");
  const tReplace = useTranslations("businessRebooking");
  const router = useDashboardRouter();
  // Serves both as the target of the handover and as the way to the draft that the user keeps.
  const href = handoff.accountType === "business" ? "/business" : "/";
  const { state, open } = useOrderHandover({
    scope,
    href,
    // Passed as a function, so the date is read when the order is prepared and not at each render.
    prepare: () => bookingHandoffToOrder(handoff, platformDate()),
  });
  // The effect event sees the current open() without being a dependency; the effect therefore runs
  // on mount and not at every new open().
  const begin = useEffectEvent(() => void open());
  useEffect(() => begin(), []);

  if (state === "failed") {
    return (
      <BookingCard isFailure actions={<Button onClick={() => open()}>{t("retry")}</Button>}>
        {t("unavailable")}
      </BookingCard>
    );
  }
  // Any state other than "failed" and "confirm" shows the spinner. On "confirm" nothing is
  // replaced until the user agrees, which calls open() again with force.
  if (state !== "confirm") return <PreparingBooking />;
  return (
    <BookingCard
      title={tReplace("replaceTitle")}
      actions={
        <>
          <Button onClick={() => open({ force: true })}>{t("replaceDraft")}</Button>
          <Button variant="ghost" onClick={() => router.replace(href)}>
            {tReplace("keepDraft")}
          </Button>
        </>
      }
    >
      {t("replaceDescription", { code: handoff.promoCode })}
    </BookingCard>
  );
}

function PreparingBooking() {
  const t = useTranslations("accountBooking");
  return (
    <BookingCard>
      <span role="status" className="flex items-center gap-3">
        <Spinner className="size-5" />
        {t("preparing")}
      </span>
    </BookingCard>
  );
}

type BookingCardProps = { title?: string; isFailure?: boolean; actions?: ReactNode; children: ReactNode };

/**
 * A failure is marked as an alert, so that screen readers announce it at once; other content gets
 * no role here, and PreparingBooking brings its own.
 */
function BookingCard({ title, isFailure = false, actions, children }: BookingCardProps) {
  return (
    <Card className="mx-auto flex w-full max-w-md flex-col gap-4 p-6">
      {title && <h1 className="font-semibold text-xl">{title}</h1>}
      <div role={isFailure ? "alert" : undefined}>{children}</div>
      {actions && <div className="flex flex-col gap-2 [&>button]:w-full">{actions}</div>}
    </Card>
  );
}
