import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type FavoriteTransportCompany,
  FavoriteTransportCompanySchema,
  type TransportCompany,
  TransportCompanySchema,
  TransportServiceType,
} from "#sdk/gen/orders/v1/order_pb";
import type { Row } from "../auth/auth-tables";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { notFound } from "../rpc/refusal";
import { connect, isConnected } from "./customer-links";

export const isCarrier = ({ type }: Row) => type === "fleet" || type === "driver";

export const companyOf = ({ id, name, slug, type }: Row): TransportCompany =>
  create(TransportCompanySchema, {
    id: String(id),
    name: String(name),
    slug: `@${slug}`,
    type: type === "driver" ? TransportServiceType.INDEPENDENT_DRIVER : TransportServiceType.FLEET,
  });

export const favoriteKey = (organizationId: string, carrierId: string) => `${organizationId}/${carrierId}`;

/** Keeps a carrier among a customer's favourites, once. A business can book a fleet directly from then on. */
export function saveFavorite(backend: Backend, caller: Caller, carrierId: string): FavoriteTransportCompany {
  const { store, clock, accounts } = backend;
  const { organizationId, organizationType } = caller;
  const key = favoriteKey(organizationId, carrierId);
  const company = accounts.organization.find((row) => row.id === carrierId && isCarrier(row));
  if (!company) throw notFound("carrier");
  // Fleets with a booking page take their customers' requests; others only get them first.
  if (organizationType === "business" && store.bookingPages.get(carrierId)) connect(backend, caller, carrierId);
  const favorite = create(FavoriteTransportCompanySchema, {
    company: companyOf(company),
    createdAt: timestampFromDate(clock.now()),
  });
  return describeFavorite(
    backend,
    organizationId,
    store.favorites.get(key) ?? store.favorites.put(key, favorite, organizationId),
  );
}

/** A favourite as it is now: the fleet may have ended the connection. */
export const describeFavorite = (backend: Backend, organizationId: string, favorite: FavoriteTransportCompany) => ({
  ...favorite,
  directRequestsEnabled: isConnected(backend, organizationId, favorite.company?.id ?? ""),
});
