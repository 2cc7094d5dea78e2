/*
 * Looks companies up in the commercial register. A lookup is started with a name or number, or
 * continued by selecting a candidate, and both paths end in the same polling loop, which asks
 * again until the lookup leaves its searching or selecting state or time runs out. Before that, an
 * availability check decides whether the signed-in person gets a scope at all; that scope of
 * organization and user goes along with each lookup request. Failures are reduced to what the
 * person can do next.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { hasOwnerRole } from "#app/fleet/settings";
import { useSession } from "#app/runtime";
import { useActiveMemberRoles } from "#app/session";
import { getIdentityVerificationClient } from "#app/verification/identity";
import {
  type CompanyRegisterCandidate,
  type CompanyRegisterLookup,
  IdentityVerificationLookupStatus as Status,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { useLocale } from "#ui/environment";

/**
 * The user id is sent as expectedActorId, so a scope belongs to one person in one organization.
 */
export type RegisterScope = { organizationId: string; userId: string };

const AVAILABILITY_FRESH_MS = 60_000;
const POLL_MS = 1_500;
/** The register answers within two minutes, or not at all. */
const MAX_WAIT_MS = 120_000;

/** Whether the owner of the open fleet can look up his company in the commercial register. */
export function useCompanyRegisterAvailability(enabled: boolean): { scope: RegisterScope | null; pending: boolean } {
  const locale = useLocale();
  const { data: session } = useSession();
  const { roles, isLoading } = useActiveMemberRoles(enabled);
  const organizationId = session?.session.activeOrganizationId ?? "";
  const userId = session?.user.id ?? "";
  // Roles are empty-handed until loaded, so this turns true only once the owner role is known and
  // both ids are there.
  const mayAsk = enabled && hasOwnerRole(roles) && organizationId !== "" && userId !== "";
  const availability = useQuery({
    queryKey: ["company-register-availability", organizationId, userId, locale],
    queryFn: async ({ signal }) => {
      const request = { organizationId, expectedActorId: userId, locale };
      const answer = await getIdentityVerificationClient().listFleetIdentityVerifications(request, { signal });
      return answer.registrySearchAvailable;
    },
    enabled: mayAsk,
    retry: false,
    staleTime: AVAILABILITY_FRESH_MS,
    meta: { silent: true },
  });
  // Pending covers the roles first and then the availability request. If that request fails on its
  // first run, scope is null and pending false, so callers go on without the search instead of
  // waiting.
  return {
    scope: mayAsk && availability.data ? { organizationId, userId } : null,
    pending: enabled && (isLoading || (mayAsk && availability.isLoading)),
  };
}

/** "HRB 12345", in any spelling; everything else is a name. */
export const isRegisterNumber = (text: string): boolean =>
  /^(hr ?[ab]|gnr|vr|pr)[\s.-]*\d+(\s?[a-z]{1,2})?$/i.test(text.trim());

const asked = ({ organizationId, userId }: RegisterScope) => ({ organizationId, expectedActorId: userId });

function present(lookup: CompanyRegisterLookup | undefined): CompanyRegisterLookup {
  // Turns an answer without a lookup into an error, so the polling loop can rely on having a
  // status.
  if (!lookup) throw new Error("The register gave no lookup");
  return lookup;
}

/** Searches for a company, and waits for what is found. */
export async function searchCompanyRegister(scope: RegisterScope, text: string, signal: AbortSignal) {
  const query = text.trim();
  // The text goes out either as a number or as a name, never both. "HRB 12345" is sent as
  // registrationNumber, while "VR Bank" has no digits after its prefix and is sent as a name.
  const request = { ...asked(scope), ...(isRegisterNumber(query) ? { registrationNumber: query } : { name: query }) };
  const { lookup } = await getIdentityVerificationClient().startCompanyRegisterLookup(request, { signal });
  return settled(scope, present(lookup), signal);
}

/** Has the entry of a company read, and waits for it. */
export async function readCompanyRegisterEntry(
  scope: RegisterScope,
  lookupId: string,
  { candidateId }: CompanyRegisterCandidate,
  signal: AbortSignal,
) {
  const request = { ...asked(scope), lookupId, candidateId };
  const { lookup } = await getIdentityVerificationClient().selectCompanyRegisterCandidate(request, { signal });
  return settled(scope, present(lookup), signal);
}

async function settled(scope: RegisterScope, begun: CompanyRegisterLookup, signal: AbortSignal) {
  const client = getIdentityVerificationClient();
  const giveUpAt = performance.now() + MAX_WAIT_MS;
  let lookup = begun;
  // With a pause of 1,500 ms and a limit of 120,000 ms this makes about 80 rounds at most, fewer
  // when the answers are slow. When time is up, the last lookup is returned with its unfinished
  // status and no error, so callers must look at the status.
  while ((lookup.status === Status.SEARCHING || lookup.status === Status.SELECTING) && performance.now() < giveUpAt) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    // The pause itself does not listen to the signal. An abort is noticed here, up to one pause
    // later, before another request goes out.
    signal.throwIfAborted();
    lookup = present(
      (await client.getCompanyRegisterLookup({ ...asked(scope), lookupId: begun.lookupId }, { signal })).lookup,
    );
  }
  return lookup;
}

/** What a failure leaves to do: type the details, search anew, or try once more. */
export function registerFailure(error: unknown): "manual" | "expired" | "retry" {
  // Errors that did not come from Connect, such as the one for a missing lookup, get the code
  // Unknown here and so end up as "retry".
  const { code } = ConnectError.from(error);
  if (code === Code.FailedPrecondition || code === Code.NotFound) return "expired";
  return [Code.Unimplemented, Code.PermissionDenied, Code.ResourceExhausted].includes(code) ? "manual" : "retry";
}

const SHOWN_STATUSES = ["active", "dissolved", "inactive", "struck_off"] as const;

/** The register's own word, if people can do something with it. */
export const shownRegisterStatus = (status: string) => {
  // Evens out case and spacing before comparing: " Struck Off " becomes "struck_off". A word
  // outside the list gives undefined.
  const word = status.trim().toLowerCase().replace(/\s+/g, "_");
  return SHOWN_STATUSES.find((known) => known === word);
};
