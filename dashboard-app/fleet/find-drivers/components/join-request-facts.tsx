/*
 * Holds how a join request looks: a table of colours for each state, and two small views for the
 * place and for the licence and kinds of work. Each view takes only the slice of the request it
 * draws and puts a translated text where a value is absent, so callers pass the data on as it
 * comes.
 */
import { MapPin } from "lucide-react";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import type { JoinRequestState } from "../rules/join-request-state";

/**
 * The satisfies clause makes the compiler ask for an entry for each state, while as const keeps
 * the exact strings, which the badge's variant needs.
 */
export const JOIN_REQUEST_TONES = {
  available: { badge: "outline", edge: "border-s-trovela-creme-dark" },
  offerSent: { badge: "info", edge: "border-s-blue-text" },
  reserved: { badge: "warning", edge: "border-s-amber-progress" },
  elsewhere: { badge: "secondary", edge: "border-s-trovela-grey-muted" },
  dismissed: { badge: "secondary", edge: "border-s-trovela-grey-muted" },
  withdrawn: { badge: "secondary", edge: "border-s-trovela-grey-muted" },
  joined: { badge: "success", edge: "border-s-green-progress" },
  joinedElsewhere: { badge: "secondary", edge: "border-s-trovela-grey-muted" },
} as const satisfies Record<JoinRequestState, object>;

/** Where a driver lives, and how far away that is. */
export function JoinRequestPlace({ profile }: Pick<DriverJoinRequest, "profile">) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const locale = useLocale();
  const { city, postalCode, distanceKm } = profile;
  // Undefined becomes null, so one check covers both and a distance of 0 still counts as known.
  const km = distanceKm ?? null;
  // Without a distance this is false and only the place is left to show. 0.4 reads as under one
  // kilometre, 12.6 as 13.
  const distance =
    km !== null && (km < 1 ? t("distanceUnderOne") : t("distance", { km: Math.round(km).toLocaleString(locale) }));
  // Dropping empty parts before joining avoids a stray space when only the postal code or only the
  // city is known.
  const place = [postalCode, city].filter(Boolean).join(" ") || t("localityUnknown");
  return (
    <p className="flex items-center gap-1.5 text-sm text-trovela-grey">
      <MapPin aria-hidden="true" className="size-3.5 shrink-0" />
      {joinFacts([place, distance])}
    </p>
  );
}

/** What a driver may drive, and how he wants to work. */
export function JoinRequestChips({ screening }: Pick<DriverJoinRequest, "screening">) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const { licenseClasses, licenseSince, employmentTypes } = screening;
  const classes = licenseClasses.join(", ");
  // Without classes the licence counts as missing, even if a year is given, and the badge turns to
  // the warning colour. The year is passed as text, so its digits are not grouped like an amount.
  const license = !classes
    ? t("licenseMissing")
    : licenseSince
      ? t("licenseWithYear", { classes, year: String(licenseSince) })
      : t("licenseClasses", { classes });
  return (
    <p className="flex flex-wrap gap-1.5">
      <Badge variant={classes ? "outline" : "warning"}>{license}</Badge>
      {employmentTypes.map((type) => (
        <Badge key={type} variant="outline">
          {t(`employmentTypes.${type}`)}
        </Badge>
      ))}
    </p>
  );
}
