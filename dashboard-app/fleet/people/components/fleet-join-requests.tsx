/*
 * Lists the people who ask to join, takes the decision on each and confirms who became a member.
 * Both exported components render `WaitingPeople`, which picks its share of the requests by their
 * source. A decision adds the request's id to `decided`, which hides the row at once, and a new
 * member is added to `joined` for the confirmation. If a decision gets no answer, the waiting list
 * and the latest members show what became of it.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { authClient, DashboardApiError } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";
import { NotRead, useOrNone } from "#app/runtime/reading";
import {
  type AccessDecision,
  type AccessRequestForReview,
  decideAccessRequest,
  listAccessRequestsForReview,
} from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { membershipAccessRequestsQueryKey, membershipAccessRequestsQueryOptions } from "../data/people-queries";

/**
 * Fifteen seconds, so that new requests turn up without a reload.
 */
const POLL_MS = 15_000;

/**
 * `||` instead of `??` lets empty values fall through too: a name made of spaces is trimmed to
 * nothing and gives way to the phone number, then to the email.
 */
const nameOf = ({ name, phoneNumber, email }: AccessRequestForReview) => name?.trim() || phoneNumber || email || "";

/**
 * Takes the first letters of the first two words: "north star haulage" gives "NS". Spreading a
 * word splits it by code points, so a character made of two UTF-16 units is not cut in half. An
 * empty name gives an empty badge.
 */
const badgeOf = (name: string) =>
  name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0]?.toUpperCase())
    .join("");

type AccessRequestsProps = {
  organizationId: string;
  className?: string;
  /** Somebody has become a member. */
  onApproved?: () => void;
};

/**
 * Somebody who was let in a moment ago stands near the top of this order, so one page of a hundred
 * serves the check.
 */
const LATEST_MEMBERS = { offset: 0, limit: 100, sortBy: "createdAt", sortDirection: "desc" } as const;

/**
 * Compares by email if the request has one, and by name otherwise.
 */
async function hasJoined(organizationId: string, request: AccessRequestForReview): Promise<boolean> {
  const query = { organizationId, ...LATEST_MEMBERS };
  const { data, error } = await authClient.organization.listMembers({ query });
  // The auth client hands errors back as a value. Throwing keeps a failed read from passing for
  // "not a member".
  if (error) throw error;
  return data.members.some(({ user }) => (request.email ? user.email === request.email : user.name === request.name));
}

/**
 * Travels as the variables of the change, so that the callbacks and the rows know who is being
 * decided on.
 */
type Decision = { request: AccessRequestForReview; decision: AccessDecision };

/** Who came through the join link and waits for the fleet's word. */
export const FleetJoinRequests = (props: AccessRequestsProps) => <WaitingPeople {...props} throughLink />;

/** Who asks to join a fleet or a business by its id. */
export const AccessRequests = (props: AccessRequestsProps) => <WaitingPeople {...props} throughLink={false} />;

function WaitingPeople({
  organizationId,
  className,
  onApproved,
  throughLink,
}: AccessRequestsProps & { throughLink: boolean }) {
  const t = useTranslations("fleetJoinLink");
  const tAccess = useTranslations("accessRequests");
  const queryClient = useQueryClient();
  const query = useQuery({
    ...membershipAccessRequestsQueryOptions(organizationId),
    refetchInterval: POLL_MS,
  });
  const [decided, setDecided] = useState<readonly string[]>([]);
  // Keeps the name as well, because the request itself has left the list by the time the
  // confirmation shows.
  const [joined, setJoined] = useState<readonly { id: string; name: string }[]>([]);
  const waiting = useOrNone(query, []);
  // Comparing two booleans serves both sections: with `throughLink` true it keeps the source
  // "join_link", with false it keeps the others.
  const requests = waiting.data?.filter(
    ({ id, source }) => (source === "join_link") === throughLink && !decided.includes(id),
  );

  const decide = useChange({
    // Answers in the same shape as `ifUnanswered`, so `onSuccess` need not know which of the two
    // spoke.
    send: ({ request, decision }: Decision) =>
      decideAccessRequest(request.id, decision).then(() => ({ isMember: decision === "approve" })),
    // Who no longer waits was let in or turned away, perhaps by a colleague.
    async ifUnanswered({ request, decision }) {
      // A request that still waits shows no effect of the decision, hence undefined.
      const isWaiting = (await listAccessRequestsForReview()).some(({ id }) => id === request.id);
      if (isWaiting) return undefined;
      const isMember = await hasJoined(organizationId, request);
      // A member counts as joined even if a rejection was sent, as a colleague may have approved
      // him first. Somebody who neither waits nor is a member settles a rejection with `isMember`
      // false, but leaves an approval unproven.
      return isMember || decision === "reject" ? { isMember } : undefined;
    },
    movesList: ({ request }) => request.id,
    onSuccess({ isMember }, { request }) {
      // Hides the row before the list has been read again, and keeps it hidden if a poll that
      // began earlier still brings the request.
      setDecided((before) => [...before, request.id]);
      if (isMember) {
        setJoined((before) => [...before, { id: request.id, name: nameOf(request) }]);
        onApproved?.();
      }
    },
    onError(error) {
      // The full fleet has a message of its own; other errors share a general one.
      const isFull = error instanceof DashboardApiError && error.code === "driver_limit";
      toast.error(t(isFull ? "driverLimit" : "decisionFailed"));
    },
    onSettled() {
      // Runs after a failure too, since the list on screen may then be out of date.
      queryClient.invalidateQueries({ queryKey: membershipAccessRequestsQueryKey(organizationId) });
      queryClient.invalidateQueries({ queryKey: fleetGettingStartedQueryKey(organizationId) });
    },
  });

  if (!requests) return <NotRead of={waiting} panel failed={tAccess("loadFailed")} waiting={null} />;
  // Confirmations keep the list in place after the last request has gone.
  if (requests.length === 0 && joined.length === 0) return null;
  return (
    <ul ref={nextFocusRef} className={cn("flex flex-col gap-2", className)}>
      {requests.map((request) => {
        const name = nameOf(request);
        // `variables` holds the decision under way, so the spinner appears only in the row that is
        // being approved, while the buttons of all rows are disabled.
        const isConfirming =
          decide.isPending && decide.variables.request.id === request.id && decide.variables.decision === "approve";
        return (
          <li
            key={request.id}
            className="flex flex-wrap items-center gap-3 rounded-xl border border-amber-border bg-white p-3"
          >
            <span
              aria-hidden="true"
              className="flex size-9 shrink-0 items-center justify-center rounded-full bg-trovela-creme font-semibold text-xs"
            >
              {badgeOf(name)}
            </span>
            <div className="min-w-40 flex-1">
              <p className="font-semibold text-sm">{t("wantsToJoin", { name })}</p>
              <p className="text-trovela-grey text-xs">{throughLink ? t("throughLink") : tAccess("byId")}</p>
            </div>
            <div className="ms-auto flex items-center gap-3">
              <Button
                variant="ghost"
                size="chat"
                disabled={decide.isPending}
                onClick={() => decide.mutate({ request, decision: "reject" })}
              >
                {t("reject")}
              </Button>
              <Button
                size="chat"
                disabled={decide.isPending}
                aria-busy={isConfirming}
                onClick={() => decide.mutate({ request, decision: "approve" })}
              >
                {isConfirming && <Spinner className="size-4" />}
                {t("approve")}
              </Button>
            </div>
          </li>
        );
      })}
      {joined.map(({ id, name }) => (
        <li key={id} role="status" className="rounded-xl bg-green-bg px-3 py-2 text-green-text text-sm">
          {throughLink ? t("joined", { name }) : tAccess("joined", { name })}
        </li>
      ))}
    </ul>
  );
}
