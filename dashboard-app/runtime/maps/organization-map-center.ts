/*
 * Finds the point at which an organization's map starts and offers it to components as a cached
 * query. The hook loads the organization, then the resolver tries the coordinates stored with the
 * address, the details of its place id and the geocoding of its text, in that order. A later
 * source is asked only when the earlier ones gave no position, so stored coordinates cost no maps
 * request.
 */
import { useQuery } from "@tanstack/react-query";
import type { DesktopMapPosition } from "#sdk/map-frame";
import { useLocale } from "#ui/environment";
import { authClient } from "../auth/auth-client";
import { isPlainObject, parseJsonObject, trimmedText } from "../format/organization-metadata";
import { type PlaceRecord, requestGeocode, requestPlaceDetails } from "./maps-client";

const DAY_MS = 86_400_000;
const MIN_ADDRESS_LENGTH = 4;

/** Where maps of an organization begin: at its address. Without one there is no data or null. */
export function useOrganizationMapCenter(organizationId: string | null | undefined) {
  const locale = useLocale();
  return useQuery({
    queryKey: ["organization-map-center", organizationId, locale],
    enabled: Boolean(organizationId),
    queryFn: async ({ signal }) => {
      const { data, error } = await authClient.organization.getFullOrganization({
        query: { organizationId: organizationId ?? "", membersLimit: 1 },
        fetchOptions: { signal },
      });
      // An error reported by the load becomes null data, while an exception from a maps request
      // makes the query itself fail.
      return error ? null : resolveOrganizationMapCenter(data, locale, signal);
    },
    staleTime: DAY_MS,
    gcTime: DAY_MS,
    retry: false,
    meta: { silent: true },
  });
}

/** The position of an organization's stored address: the one saved with it, else that of its place or of its text. */
export async function resolveOrganizationMapCenter(
  organization: unknown,
  language: string,
  signal?: AbortSignal,
): Promise<DesktopMapPosition | null> {
  const metadata = parseJsonObject(isPlainObject(organization) ? organization.metadata : undefined);
  const { address } = metadata;
  if (!isPlainObject(address)) return null;
  const { latitude, longitude } = address;
  // Both have to be finite numbers. Zero counts, so 0, 0 is returned as saved.
  if (Number.isFinite(latitude) && Number.isFinite(longitude)) {
    return { lat: latitude as number, lng: longitude as number };
  }

  const placeId = trimmedText(address.placeId);
  const details = placeId ? await requestPlaceDetails({ placeId, language }, signal) : undefined;
  const center = positionOf(details?.result);
  if (center) return center;

  const line = organizationAddressLine(metadata, address);
  // Very short text is not geocoded: "Au" has two characters and ends here with null.
  if (line.length < MIN_ADDRESS_LENGTH) return null;
  // A two-letter country such as "de" is also sent as a field of its own; "Deutschland" stays in
  // the text alone.
  const country = trimmedText(address.country);
  const { results = [] } = await requestGeocode(
    { kind: "address", address: line, language, ...(/^[a-z]{2}$/i.test(country) && { country }) },
    signal,
  );
  return positionOf(results[0]);
}

function positionOf(place: PlaceRecord | undefined): DesktopMapPosition | null {
  const { lat, lng } = place?.geometry?.location ?? {};
  return typeof lat === "number" && typeof lng === "number" ? { lat, lng } : null;
}

function organizationAddressLine(metadata: Record<string, unknown>, address: Record<string, unknown>): string {
  const town = [trimmedText(address.postalCode), trimmedText(address.city)].filter(Boolean).join(" ");
  const parts = [trimmedText(address.street), town, trimmedText(address.country)].filter(Boolean);
  // A written address line wins over the parts, and a blank one counts as missing. The parts "Ring
  // 1", "50667", "Köln" and "Deutschland" become "Ring 1, 50667 Köln, Deutschland".
  return trimmedText(metadata.addressLine) || parts.join(", ");
}
