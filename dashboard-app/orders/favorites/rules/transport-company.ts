import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type FavoriteTransportCompany as FavoriteRecord,
  type TransportCompany as TransportCompanyRecord,
  TransportServiceType,
} from "#sdk/gen/orders/v1/order_pb";

/** A fleet or an independent driver on the platform. */
export type TransportCompany = {
  id: string;
  name: string;
  /** Begins with "@". */
  slug: string;
  logo: string | null;
  type: "fleet" | "driver" | null;
};

/** A carrier that a customer keeps at hand. */
export type FavoriteTransportCompany = TransportCompany & {
  createdAt: string;
  /** He can be asked for a transport directly. */
  directRequestsEnabled: boolean;
  isDefault: boolean;
};

const types = new Map<TransportServiceType, TransportCompany["type"]>([
  [TransportServiceType.FLEET, "fleet"],
  [TransportServiceType.INDEPENDENT_DRIVER, "driver"],
]);

export const toTransportCompany = ({ id, name, slug, logo, type }: TransportCompanyRecord): TransportCompany => ({
  id,
  name,
  slug,
  logo: logo || null,
  type: types.get(type) ?? null,
});

const isoText = (time: Timestamp | undefined) => (time ? timestampDate(time).toISOString() : "");

/** Records without a company are left out. */
export function toFavorites(records: readonly FavoriteRecord[]): FavoriteTransportCompany[] {
  return records.flatMap(({ company, createdAt, directRequestsEnabled, isDefault }) =>
    company?.id
      ? { ...toTransportCompany(company), createdAt: isoText(createdAt), directRequestsEnabled, isDefault }
      : [],
  );
}

export const TRANSPORT_COMPANY_SEARCH_LIMIT = 8;
const MIN_SEARCH_LENGTH = 2;

/** People write the handle with its "@" or without. */
export const normalizeCompanySearch = (text: string): string => text.trim().replace(/^@/, "").trim();

export const isCompanySearchLongEnough = (text: string): boolean =>
  [...normalizeCompanySearch(text)].length >= MIN_SEARCH_LENGTH;

export const companySearchRequest = (text: string, limit = TRANSPORT_COMPANY_SEARCH_LIMIT) => ({
  query: normalizeCompanySearch(text),
  limit: Math.min(Math.max(limit, 1), TRANSPORT_COMPANY_SEARCH_LIMIT),
});
