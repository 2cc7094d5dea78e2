/*
 * Reads and changes an organization's favourite carriers, its default for dispatching orders, and
 * the search for carriers. The plain functions call the service, turn a refusal in the answer into
 * an error, and shape the result; the query options wrap the reading ones with cache keys. The
 * carrier profile goes through the RPC query hook instead and has no such check on its answer.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { queryOptions } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import { TransportCompanyService } from "#sdk/gen/orders/v1/order_pb";
import { type DispatchChoice, preferenceFromChoice } from "../rules/dispatch-choice";
import { companySearchRequest, toFavorites, toTransportCompany } from "../rules/transport-company";

const companies = createClient(TransportCompanyService, transport);

/** The service refuses in two ways: with an error, and with an answer that is no success. */
async function succeeded<Answer extends { success: boolean }>(call: Promise<Answer>, failure: string): Promise<Answer> {
  // A failed call rejects here by itself. An answer without success becomes an error too, so
  // callers have just one kind of failure to handle.
  const answer = await call;
  if (!answer.success) throw new Error(failure);
  return answer;
}

export async function listFavoriteTransportCompanies(signal?: AbortSignal) {
  const answer = await succeeded(companies.listFavoriteTransportCompanies({}, { signal }), "Failed to load favorites");
  const { defaultDispatchPreference, allFavoritesWindowSeconds, singleFavoriteWindowSeconds } = answer;
  return {
    favorites: toFavorites(answer.favorites),
    defaultDispatchPreference,
    /** How long favourites have an order for themselves. */
    allFavoritesWindowSeconds,
    singleFavoriteWindowSeconds,
  };
}

export type FavoriteChange = { id: string; isFavorite: boolean };

export async function setFavoriteTransportCompany({ id, isFavorite }: FavoriteChange) {
  const request = { transportOrganizationId: id };
  // Both branches answer in the same shape. A carrier that is removed can't take direct requests,
  // so false is returned without asking the service again.
  if (!isFavorite) {
    await succeeded(companies.removeFavoriteTransportCompany(request), "Failed to remove favorite");
    return { directRequestsEnabled: false };
  }
  const { favorite } = await succeeded(companies.addFavoriteTransportCompany(request), "Failed to add favorite");
  // An answer that leaves out the favourite counts as direct requests being off.
  return { directRequestsEnabled: favorite?.directRequestsEnabled ?? false };
}

export async function setDefaultDispatchPreference(choice: DispatchChoice): Promise<void> {
  // The choice "none" becomes an empty preference, which is still sent, because that is how the
  // default is cleared.
  const preference = preferenceFromChoice(choice);
  await succeeded(companies.setDefaultDispatchPreference({ preference }), "Failed to set the default");
}

export async function searchTransportCompanies(text: string, signal?: AbortSignal) {
  const answer = await succeeded(
    companies.searchTransportCompanies(companySearchRequest(text), { signal }),
    "Failed to search transport companies",
  );
  return answer.companies.map(toTransportCompany);
}

/**
 * Shared start of the favourites keys. Invalidating it reaches the list of every organization, but
 * not the search results, whose second part differs.
 */
export const TRANSPORT_COMPANY_FAVORITES_KEY = ["transport-companies", "favorites"] as const;

/** The carriers that an organization keeps at hand. */
export const transportCompanyFavoritesQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: [...TRANSPORT_COMPANY_FAVORITES_KEY, organizationId || null],
    // The organization is part of the key but not of the call: it only keeps cached lists apart. A
    // missing or empty id is stored under null.
    queryFn: ({ signal }) => listFavoriteTransportCompanies(signal),
    meta: { silent: true },
  });

export const transportCompanySearchQueryOptions = (organizationId: string | null | undefined, text: string) =>
  queryOptions({
    queryKey: ["transport-companies", "search", organizationId || null, text],
    // Each search text has its own cache entry, and the signal lets a search that is no longer
    // needed be cancelled.
    queryFn: ({ signal }) => searchTransportCompanies(text, signal),
    meta: { silent: true },
  });

const PROFILE_STALE_MS = 60_000;

/** What a customer can read about a carrier. */
export function useTransportCompanyProfile(organizationId: string, enabled = true) {
  // An id of blanks only is trimmed to nothing and keeps the query from running.
  const fleetOrganizationId = organizationId.trim();
  return useRpcQuery(
    TransportCompanyService.method.getTransportCompanyProfile,
    { fleetOrganizationId },
    {
      transport,
      enabled: enabled && fleetOrganizationId !== "",
      staleTime: PROFILE_STALE_MS,
      // Null means that the service answered without a profile, which stays distinct from
      // undefined while loading.
      select: ({ profile }) => profile ?? null,
      meta: { silent: true },
    },
  );
}
