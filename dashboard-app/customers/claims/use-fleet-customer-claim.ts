/*
 * Runs a claim as one sequence and reports each stage as a status: load the invitation, read the
 * session, find a business of the user, make it the active organization, accept. Each step needs
 * the one before it, and the first that cannot go on ends the run with a status of its own. The
 * run starts once by itself when there is a token; after that, only the returned retry starts it
 * again.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import {
  acceptFleetCustomerClaim,
  type FleetCustomerLinkView,
  getFleetCustomerClaimInfo,
  listLinkedFleets,
} from "#app/order-creation/fleet-links";
import { authClient, readAuthSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { switchActiveOrganization } from "#app/session";
import { claimingBusinessId, isEmailMismatch } from "./fleet-customer-claim";

export type FleetCustomerClaimInfo = Awaited<ReturnType<typeof getFleetCustomerClaimInfo>>;

export type FleetCustomerClaimStatus =
  | "checking"
  | "invalid"
  | "expired"
  | "requires-auth"
  | "requires-business"
  | "pending"
  | "accepting"
  | "success"
  | "email-mismatch"
  | "error";

type ClaimState = {
  status: FleetCustomerClaimStatus;
  claim?: FleetCustomerClaimInfo;
  acceptedLink?: FleetCustomerLinkView;
  hasSession: boolean;
  hasBusinessOrg: boolean;
};

type ClaimOptions = {
  token: string;
  /** Whether the visitor wants to connect now; otherwise nobody asks him to sign in. */
  active: boolean;
  onAccepted?: (link: FleetCustomerLinkView) => void;
};

/** Takes a business from the link in its invitation to its fleet. */
export function useFleetCustomerClaim({ token, active, onAccepted }: ClaimOptions) {
  const [state, setState] = useState<ClaimState>({ status: "checking", hasSession: false, hasBusinessOrg: false });
  // Set before the run begins and kept across repeated effects, such as those of React's strict
  // mode in development, so that one mount does not accept the same invitation twice.
  const hasStarted = useRef(false);
  // Merges into the current state and not into that of the render in which the run began, so the
  // claim loaded early is still there when later steps change the status.
  const update = (change: Partial<ClaimState>) => setState((current) => ({ ...current, ...change }));
  const { mutateAsync: accept } = useChange({
    send: acceptFleetCustomerClaim,
    ifUnanswered: { newIn: () => listLinkedFleets(), isIt: ({ status }) => status === "active" },
  });
  const accepted = useEffectEvent((link: FleetCustomerLinkView) => onAccepted?.(link));

  async function run(): Promise<void> {
    update({ status: "checking" });
    try {
      const claim = await getFleetCustomerClaimInfo(token);
      update({ claim });
      // Expiry is looked at first: an invitation that is both expired and not valid is reported as
      // expired, the more precise reason.
      if (claim.expired || !claim.valid) return update({ status: claim.expired ? "expired" : "invalid" });

      const { data: session, error } = await readAuthSession();
      // A 401 only means that nobody is signed in, which the check for a missing session handles
      // below. Other errors must not look like a signed-out visitor, so they end in the error
      // status.
      if (error && error.status !== 401) throw new Error(error.message ?? "The session could not be read");
      update({ hasSession: session !== null });
      if (!session) return update({ status: active ? "requires-auth" : "pending" });

      const { data: organizations, error: listError } = await authClient.organization.list();
      if (listError) throw new Error(listError.message ?? "The workspaces could not be read");
      const organizationId = claimingBusinessId(organizations ?? []);
      update({ hasBusinessOrg: organizationId !== undefined });
      if (!organizationId) return update({ status: active ? "requires-business" : "pending" });

      update({ status: "accepting" });
      // Accepting sends nothing but the token and does not name the business, so the switch has to
      // be finished before it.
      if (session.session.activeOrganizationId !== organizationId) {
        await switchActiveOrganization({ organizationId, expectedType: "business" });
      }
      const link = await accept(token);
      update({ status: "success", acceptedLink: link });
      accepted(link);
    } catch (error) {
      // Failures of all steps end here, so the run itself does not reject and callers need no
      // catch.
      update({ status: isEmailMismatch(error) ? "email-mismatch" : "error" });
    }
  }

  const start = useEffectEvent(run);
  useEffect(() => {
    if (!token || hasStarted.current) return;
    hasStarted.current = true;
    start();
  }, [token]);

  return { ...state, retry: run };
}

export type FleetCustomerClaim = ReturnType<typeof useFleetCustomerClaim>;
