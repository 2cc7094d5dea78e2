/*
 * Draws the small grey line of details under a timeline entry. TimelineEntryMeta turns one
 * ActivityMeta into keyed parts in a fixed order, drops the empty ones and joins the rest with
 * dots, or draws nothing at all when none is left. The location and map parts are drawn by the two
 * smaller components, and the map link leaves the application through the dashboard platform.
 */
import { ExternalLink, MapPin } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import type { ActivityMeta } from "#app/orders";
import { formatMoney, resolveAvatarImageUrl, useDashboardPlatform, useRemotePicture } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";

/** Whether something was reported from the stop itself. */
export function TimelineGeoBadge({ geo }: { geo: NonNullable<ActivityMeta["geo"]> }) {
  const t = useTranslations("orderSheet.internal.timeline.meta");
  // Each status other than atStop takes the amber look and the text with the distance.
  const isAtStop = geo.status === "atStop";
  return (
    <span className={cn("inline-flex items-center gap-0.5", isAtStop ? "text-green-text" : "text-amber-text")}>
      <MapPin aria-hidden="true" className="size-3" />
      {isAtStop ? t("atStop") : t("awayFromStop", { distance: geo.distanceLabel })}
    </span>
  );
}

/** Shows the place of an event on the map, outside the application. */
export function TimelineMapLink({ href }: { href: string }) {
  const t = useTranslations("orderSheet.internal.timeline.meta");
  const { openExternal, telemetry } = useDashboardPlatform();
  return (
    <a
      href={href}
      aria-label={t("openInMaps")}
      title={t("openInMaps")}
      onClick={(event) => {
        // The browser must not follow the link itself, since openExternal does the opening.
        event.preventDefault();
        // The href has to be an absolute address: new URL throws on a relative one, before there
        // is a promise whose catch could report it.
        openExternal(new URL(href)).catch((error) => telemetry.captureError(error, { operation: "open-google-maps" }));
      }}
      className="inline-flex align-text-bottom hover:text-trovela-navy"
    >
      <ExternalLink aria-hidden="true" className="size-3.5" />
    </a>
  );
}

/** Who, where and how much, below the line that says what happened. */
export function TimelineEntryMeta({ meta }: { meta: ActivityMeta }) {
  const t = useTranslations("orderSheet.internal.timeline.meta");
  const tLifecycle = useTranslations("orderLifecycle");
  const locale = useLocale();
  const { actorName, amountCents, priceChange } = meta;
  // Asked for even without an actor name, because a hook may not be called conditionally.
  const actorPhoto = useRemotePicture(resolveAvatarImageUrl(meta.actorPhotoUrl, 16));
  // Only null becomes a dash; 0 is still written as an amount. With previousCents null and
  // newCents 1250 the part reads as a dash, an arrow and the formatted 1250 cents.
  const price = (cents: number | null) => (cents === null ? "—" : formatMoney(cents, priceChange?.currency, locale));
  // The order here is the order on screen, and the first item of each pair is its React key, so
  // keys must stay unique.
  const parts: [string, ReactNode][] = [
    [
      "actor",
      actorName && (
        <span className="inline-flex items-center gap-1">
          <Avatar className="size-4 text-[8px]">
            <AvatarImage src={actorPhoto} />
            <AvatarFallback>{initials(actorName)}</AvatarFallback>
          </Avatar>
          {actorName}
        </span>
      ),
    ],
    ["stop", meta.stopNumber && t("stop", { index: meta.stopNumber })],
    ["recipient", meta.recipientName && t("recipient", { name: meta.recipientName })],
    ["amount", amountCents && formatMoney(amountCents, meta.amountCurrency, locale)],
    ["price", priceChange && `${price(priceChange.previousCents)} → ${price(priceChange.newCents)}`],
    ["exception", meta.exceptionTitleKey && tLifecycle(meta.exceptionTitleKey)],
    ["note", meta.note],
    ["geo", meta.geo && <TimelineGeoBadge geo={meta.geo} />],
    ["arrival", meta.arrivalExceptionKey && tLifecycle(meta.arrivalExceptionKey)],
    ["map", meta.mapUrl && <TimelineMapLink href={meta.mapUrl} />],
  ];
  // Drops undefined, null, empty text and 0, so an amountCents of 0 leaves no bare "0" behind.
  // Filtering before drawing also keeps the dots right: they depend on the position among the
  // parts that are left.
  const shown = parts.filter(([, part]) => part);
  if (shown.length === 0) return null;
  return (
    <p className="text-trovela-grey text-xs leading-4.5">
      {shown.map(([key, part], position) => (
        <Fragment key={key}>
          {position > 0 && " · "}
          {part}
        </Fragment>
      ))}
    </p>
  );
}
