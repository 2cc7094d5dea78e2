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
import type { Backend } from "../backend";
import { notFound } from "../rpc/refusal";

export const isCarrier = ({ type }: Row) => type === "fleet" || type === "driver";

export const companyOf = ({ id, name, slug, type }: Row): TransportCompany =>
  create(TransportCompanySchema, {
    id: String(id),
    name: String(name),
    slug: `@${slug}`,
    type: type === "driver" ? TransportServiceType.INDEPENDENT_DRIVER : TransportServiceType.FLEET,
  });

export const favoriteKey = (organizationId: string, carrierId: string) => `${organizationId}/${carrierId}`;

/** Keeps a carrier among a customer's favourites, once. */
export function saveFavorite(
  { store, clock, accounts }: Backend,
  organizationId: string,
  carrierId: string,
): FavoriteTransportCompany {
  const key = favoriteKey(organizationId, carrierId);
  const company = accounts.organization.find((row) => row.id === carrierId && isCarrier(row));
  if (!company) throw notFound("carrier");
  const favorite = create(FavoriteTransportCompanySchema, {
    company: companyOf(company),
    createdAt: timestampFromDate(clock.now()),
    // Fleets take their customers' requests; drivers only get them first.
    directRequestsEnabled: company.type === "fleet",
  });
  return store.favorites.get(key) ?? store.favorites.put(key, favorite, organizationId);
}
