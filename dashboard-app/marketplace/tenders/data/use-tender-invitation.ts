/*
 * Binds the calls to the tender service to one organization and one tender and keeps the query
 * cache in step with them. Answers to the shipper pass through write, which stores the returned
 * tender as the new detail and marks the lists as outdated. Reading goes through the same detail
 * query, so its result reaches open views too. The runner of actions uses read and reload to find
 * out what became of an answer that failed.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { organizationCallOptions } from "#app/runtime";
import type { SubmitTenderBidsRequestSchema, TenderInvitation } from "#sdk/gen/orders/v1/tender_pb";
import {
  invalidateTenderInvitations,
  tenderClient,
  tenderInvitationDetailQueryOptions,
  tenderInvitationKeys,
} from "./tender-invitation-queries";

/**
 * The tender's id is left out because the actions below fill it in themselves.
 */
type Bids = Omit<MessageInitShape<typeof SubmitTenderBidsRequestSchema>, "tenderId" | "$typeName">;
type Question = { actionId: string; lotId: string; body: string };

function createTenderActions(queryClient: QueryClient, organizationId: string, tenderId: string) {
  const options = organizationCallOptions(organizationId);

  /** The answer is the tender as it now stands; lists say too where it stands. */
  async function write(call: Promise<{ invitation?: TenderInvitation | undefined }>): Promise<TenderInvitation> {
    // A call that fails throws here, before the cache is touched.
    const { invitation } = await call;
    if (invitation) {
      queryClient.setQueryData<TenderInvitation | null>(
        tenderInvitationKeys.detail(organizationId, tenderId),
        invitation,
      );
    }
    // This key is the beginning of both the open and the ended list, so a tender that moves from
    // one to the other is right in both. It runs before the check below, because the change may
    // have been made even if the response carries no tender.
    queryClient.invalidateQueries({ queryKey: tenderInvitationKeys.lists(organizationId) });
    if (!invitation) throw new Error("Tender invitation missing from the response.");
    return invitation;
  }

  return {
    /** The tender as it is now. */
    read: () =>
      queryClient.fetchQuery({ ...tenderInvitationDetailQueryOptions(organizationId, tenderId), staleTime: 0 }),
    submitBids: (bids: Bids) => write(tenderClient.submitTenderBids({ tenderId, ...bids }, options)),
    withdrawBids: (actionId: string) => write(tenderClient.withdrawTenderBids({ tenderId, actionId }, options)),
    decline: (actionId: string, reason: string) =>
      write(tenderClient.declineTenderInvitation({ tenderId, actionId, reason }, options)),
    acceptCounterOffer: (actionId: string, counterOfferId: string) =>
      write(tenderClient.acceptTenderCounterOffer({ tenderId, actionId, counterOfferId }, options)),
    declineCounterOffer: (actionId: string, counterOfferId: string) =>
      write(tenderClient.declineTenderCounterOffer({ tenderId, actionId, counterOfferId }, options)),
    // The actions use no "this", so they can be passed on by themselves, as the gate does with
    // client.confirmTerms.
    confirmTerms: (actionId: string) => write(tenderClient.confirmTenderTerms({ tenderId, actionId }, options)),
    askQuestion: (question: Question) => write(tenderClient.askTenderQuestion({ tenderId, ...question }, options)),
    // Changes nothing about the tender, so it goes around write and leaves the cache alone.
    downloadAttachment: async (attachmentId: string) => {
      const { downloadUrl, fileName } = await tenderClient.downloadTenderAttachment(
        { tenderId, attachmentId },
        options,
      );
      return { downloadUrl, fileName };
    },
    // Reaches further than write: the details and lists of the whole organization become outdated.
    reload: () => invalidateTenderInvitations(queryClient, organizationId),
  };
}

export type TenderActions = ReturnType<typeof createTenderActions>;

/** All that a carrier can say to the shipper of a tender. */
export function useTenderInvitation(
  organizationId: string | null | undefined,
  tenderId: string | null | undefined,
): TenderActions | undefined {
  const queryClient = useQueryClient();
  // The same object is kept until the organization, the tender or the query client changes.
  // Without both ids there are no actions, and the runner then does nothing.
  return useMemo(
    () => (organizationId && tenderId ? createTenderActions(queryClient, organizationId, tenderId) : undefined),
    [queryClient, organizationId, tenderId],
  );
}
