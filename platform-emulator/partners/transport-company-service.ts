/*
 * Lets customers search for carriers, view their ratings and keep them as favourites, and stores
 * whom their orders should be offered to first. Favourites and direct booking are coupled: saving
 * a carrier may connect a business with it, and removing it disconnects them. The dispatch
 * preference is kept separately, as one value for each organization.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { DispatchPreferenceSchema, type TransportCompanyService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { FAVORITE_SECONDS } from "../orders/place-order";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { disconnect } from "./customer-links";
import { companyOf, describeFavorite, favoriteKey, isCarrier, saveFavorite } from "./favorites";

/** The carriers that a customer can find and keep as favourites. */
export function transportCompanyMethods(backend: Backend): Partial<ServiceImpl<typeof TransportCompanyService>> {
  const { store, accounts } = backend;

  return {
    listFavoriteTransportCompanies: (_, context) => {
      const { organizationId } = callerOf(context);
      const preferred = store.values.get(`dispatch-preference/${organizationId}`);
      // The stored value is either the word "all" or a carrier's id. Without one, the target built
      // here goes unused, because the reply then leaves the preference undefined.
      const target =
        preferred === "all"
          ? { case: "allFavorites" as const, value: true }
          : { case: "favoriteOrganizationId" as const, value: String(preferred) };
      return {
        favorites: store.favorites.list(organizationId).map((favorite) => ({
          ...describeFavorite(backend, organizationId, favorite),
          isDefault: favorite.company?.id === preferred,
        })),
        defaultDispatchPreference: preferred ? create(DispatchPreferenceSchema, { target }) : undefined,
        allFavoritesWindowSeconds: FAVORITE_SECONDS.all,
        singleFavoriteWindowSeconds: FAVORITE_SECONDS.one,
        success: true,
      };
    },

    searchTransportCompanies: ({ query, limit }, context) => {
      const { organizationId } = callerOf(context);
      // Slugs are shown with a leading @ but stored without it, so it is removed before matching.
      // An empty query matches every carrier that passes the other filters.
      const wanted = query.trim().toLowerCase().replace(/^@/, "");
      const found = accounts.organization
        .filter((row) => isCarrier(row) && row.id !== organizationId)
        // Where nobody works any more, an order would wait in vain.
        .filter(({ id }) => accounts.member.some((member) => member.organizationId === id))
        .filter(({ name, slug }) => `${name} ${slug}`.toLowerCase().includes(wanted));
      // A limit of zero, which is also what an unset number reads as, means ten.
      return { companies: found.slice(0, limit || 10).map(companyOf), success: true };
    },

    getTransportCompanyProfile: ({ fleetOrganizationId }) => {
      const company = accounts.organization.find((row) => row.id === fleetOrganizationId && isCarrier(row));
      if (!company) throw notFound("carrier");
      // Orders without a rating contribute nothing, neither to the sum nor to the count: ratings
      // of 5 and 4 beside one unrated order give 4.5 from 2.
      const stars = store.orders
        .list()
        .filter(({ assignment }) => assignment?.organizationId === fleetOrganizationId)
        .flatMap(({ id }) => store.orderRatings.get(id)?.stars ?? []);
      // With no ratings the average is 0, since dividing by the empty count would give NaN.
      const average = stars.length ? stars.reduce((sum, value) => sum + value, 0) / stars.length : 0;
      const memberSince = timestampFromDate(company.createdAt as Date);
      return { profile: { name: String(company.name), rating: { average, count: BigInt(stars.length) }, memberSince } };
    },

    addFavoriteTransportCompany: ({ transportOrganizationId }, context) => {
      const caller = callerOf(context);
      const key = favoriteKey(caller.organizationId, transportOrganizationId);
      // This has to be read before saveFavorite runs, as the carrier is always among the
      // favourites afterwards.
      const alreadyFavorited = store.favorites.get(key) !== undefined;
      return {
        success: true,
        alreadyFavorited,
        favorite: saveFavorite(backend, caller, transportOrganizationId),
      };
    },

    removeFavoriteTransportCompany: ({ transportOrganizationId }, context) => {
      const { organizationId } = callerOf(context);
      const success = store.favorites.delete(favoriteKey(organizationId, transportOrganizationId));
      // The connection is ended only if a favourite was really removed, so a repeated call leaves
      // it alone and returns false.
      if (success) disconnect(backend, organizationId, transportOrganizationId);
      return { success };
    },

    setDefaultDispatchPreference: ({ preference }, context) => {
      const key = `dispatch-preference/${callerOf(context).organizationId}`;
      const target = preference?.target;
      // A request without a target clears the preference.
      if (target?.case) store.values.set(key, target.case === "allFavorites" ? "all" : target.value);
      else store.values.delete(key);
      return { success: true };
    },
  };
}
