/*
 * Gives a board of orders its list of tenders, the drawer for the open one and the pins of its
 * lots. The address holds which tender is open: opening and closing only change the search
 * parameter, and the drawer, the selected entry and the detail query follow from it. Open and
 * ended invitations are two queries read as one result, which decides whether the list is offered
 * at all. While the board is enabled, messages on the user's inbox topic mark the cached tenders
 * as outdated.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect } from "react";
import {
  createGatewayConfig,
  registerResync,
  useDashboardLocation,
  useDashboardRouter,
  useSession,
  watchGatewayInvalidations,
} from "#app/runtime";
import { NotRead, readTogether, useOrNone } from "#app/runtime/reading";
import { recordId, searchScheme, useSearchValues } from "#app/runtime/search";
import { buildChatInboxTopic } from "#sdk/gateway";
import { type TenderInvitation, TenderInvitationScope } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import { TenderInvitationDrawer } from "../components/tender-drawer";
import { TenderInvitationList } from "../components/tender-list";
import { type TenderPin, tenderLotPins } from "../rules/lot-route";
import {
  invalidateTenderInvitations,
  tenderInvitationDetailQueryOptions,
  tenderInvitationsQueryOptions,
} from "./tender-invitation-queries";

/** The address names the tender that is open. */
export const TENDER_SEARCH_PARAM = "tender";
const tenderSearch = searchScheme({ [TENDER_SEARCH_PARAM]: recordId });

/** Tenders as one more list of a board. */
export type TendersTab = { value: "tenders"; label: string; count: number | undefined; content: ReactNode };

type TenderBoardOptions = {
  organizationId: string | null | undefined;
  enabled?: boolean;
  onOpen?: (tenderId: string) => void;
};

type TenderBoard = {
  extraList: TendersTab | undefined;
  openTenderId: string | undefined;
  close: () => void;
  pins: TenderPin[];
  drawer: ReactNode;
};

/**
 * One shared array keeps its identity from render to render, which a literal written inside the
 * hook would not.
 */
const NO_INVITATIONS: TenderInvitation[] = [];

/** Everything with which a board of orders shows the tenders to which its organization is invited. */
export function useAvailableTenderInvitations({
  organizationId,
  enabled = true,
  onOpen,
}: TenderBoardOptions): TenderBoard {
  const t = useTranslations("tenders.invitation");
  const tPage = useTranslations("tenderInvitationPage");
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { tender } = useSearchValues(tenderSearch);
  // A board that is not enabled ignores the address: without an id the detail query doesn't run
  // and the drawer gets no tender.
  const openTenderId = enabled ? tender : undefined;
  const open = useQuery(tenderInvitationsQueryOptions(organizationId, TenderInvitationScope.OPEN, enabled));
  const ended = useQuery(tenderInvitationsQueryOptions(organizationId, TenderInvitationScope.ENDED, enabled));
  const reading = readTogether({ open: useOrNone(open, NO_INVITATIONS), ended: useOrNone(ended, NO_INVITATIONS) });
  const { data: detail } = useQuery(tenderInvitationDetailQueryOptions(organizationId, openTenderId));
  useTenderNews(enabled ? organizationId : undefined);

  // Starts from a copy of the current parameters, so that the board's other filters survive. From
  // "?a=1&tender=x", opening y gives "?a=1&tender=y" and closing gives "?a=1"; if nothing remains,
  // the path stands without a question mark.
  const addressWith = (tenderId?: string) => {
    const query = new URLSearchParams(searchParams);
    query.delete(TENDER_SEARCH_PARAM);
    if (tenderId) query.set(TENDER_SEARCH_PARAM, tenderId);
    return query.size > 0 ? `${path}?${query}` : path;
  };
  const openTender = (tenderId: string) => {
    onOpen?.(tenderId);
    // Pushing adds a step to the history, so the browser's back button closes the tender again.
    // Closing replaces the address instead and adds no step.
    router.push(addressWith(tenderId), { scroll: false });
  };
  const close = () => {
    // Asks the address itself, not openTenderId, so the parameter can be cleared even while the
    // board is not enabled. Without the parameter nothing is navigated.
    if (searchParams.has(TENDER_SEARCH_PARAM)) router.replace(addressWith(), { scroll: false });
  };

  const list = (invitations: readonly TenderInvitation[]) => (
    <TenderInvitationList invitations={invitations} selectedId={openTenderId} onOpen={openTender} />
  );
  // Until the detail has arrived, or when it comes back as null, the entry from the lists serves,
  // so the pins need not wait for a second request.
  const shown =
    detail ?? [open, ended].flatMap(({ data }) => data ?? []).find(({ tenderId }) => tenderId === openTenderId);
  const content = reading.data ? (
    <>
      {list(reading.data.open)}
      {reading.data.ended.length > 0 && (
        <section aria-label={t("ended")}>
          <h3 className="px-1 pt-4 pb-2 font-semibold text-sm">{t("ended")}</h3>
          {list(reading.data.ended)}
        </section>
      )}
    </>
  ) : (
    <NotRead of={reading} panel failed={tPage("offline")} waiting={null} />
  );
  // Once read, the list is offered if it has at least one tender, open or ended. Before that it
  // appears only after a failure, to give the message a place; while loading it stays away. With
  // no open and two ended tenders it is offered with a count of 0.
  const isOffered = reading.data ? reading.data.open.length + reading.data.ended.length > 0 : reading.hasFailed;
  return {
    extraList: isOffered
      ? { value: "tenders", label: t("filter"), count: reading.data?.open.length, content }
      : undefined,
    openTenderId,
    close,
    pins: openTenderId ? tenderLotPins(shown) : [],
    drawer: (
      <TenderInvitationDrawer
        organizationId={organizationId}
        tenderId={openTenderId}
        onOpenChange={(isOpen) => !isOpen && close()}
      />
    ),
  };
}

/** News about tenders arrive together with a notice. */
function useTenderNews(organizationId: string | null | undefined): void {
  const queryClient = useQueryClient();
  const userId = useSession().data?.user?.id;
  useEffect(() => {
    // The topic is built from both ids, so nothing is watched until the session has a user. A
    // change of either one stops the old watch and starts a new one.
    if (!organizationId || !userId) return;
    const topic = buildChatInboxTopic(organizationId, userId);
    const reload = () => invalidateTenderInvitations(queryClient, organizationId);
    // Registered before the try, so that it stays in force and is still stopped on cleanup when
    // the gateway can't be set up.
    const stops = [registerResync(topic, reload)];
    try {
      stops.push(watchGatewayInvalidations(createGatewayConfig(), topic, reload));
    } catch {
      // Without a gateway the lists are read at intervals.
    }
    return () => {
      for (const stop of stops) stop();
    };
  }, [organizationId, userId, queryClient]);
}
