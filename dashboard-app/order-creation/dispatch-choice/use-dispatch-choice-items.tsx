/*
 * Looks up a choice in the options and turns it into a picture, a title and a hint. `listItem`
 * words it for the list and gives undefined if the options do not hold it; `picked` starts from
 * that result and rewords it for a choice standing alone. Both read the options of the current
 * render, so they follow when favourites or partners change.
 */
import { Truck, Users } from "lucide-react";
import type { ReactNode } from "react";
import { type DispatchChoice, type DispatchChoiceOptions, holdWindowDisplay } from "#app/orders/favorites";
import { resolveAvatarImageUrl } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";

/** A choice as it is shown. */
export type DispatchChoiceItem = { key: string; media: ReactNode; title: string; hint: string };

/**
 * Matches the avatar's `size-9`, which is 36 pixels at the usual root font size; change both
 * together.
 */
const MEDIA_PIXELS = 36;

/** What the choices look like: in the list, and once one is picked. */
export function useDispatchChoiceItems({ allFavorites, favorites, partners }: DispatchChoiceOptions) {
  const t = useTranslations("dispatchChoice");
  const tCarrier = useTranslations("businessCarriers.checkout");

  function windowText(seconds: number): string {
    const { value, unit } = holdWindowDisplay(seconds);
    return t(unit === "seconds" ? "windowSeconds" : "windowMinutes", { value });
  }

  function listItem(choice: DispatchChoice): DispatchChoiceItem | undefined {
    // If the options hold no entry for all favourites, the choice falls through to the check for
    // partners below and ends as undefined.
    if (choice.kind === "all_favorites" && allFavorites) {
      const { count, windowSeconds } = allFavorites;
      return {
        key: "all_favorites",
        media: <ChoiceMedia fallback={<Users aria-hidden="true" className="size-4" />} />,
        title: t("allFavorites"),
        hint: t("allFavoritesHint", { count, window: windowText(windowSeconds) }),
      };
    }
    if (choice.kind === "favorite") {
      const entry = favorites.find(({ favorite }) => favorite.id === choice.organizationId);
      if (!entry) return undefined;
      const { id, name, logo, type } = entry.favorite;
      // Drivers get a round picture with their initials as fallback, other favourites the square
      // one with the truck.
      const isDriver = type === "driver";
      return {
        key: `favorite:${id}`,
        media: <ChoiceMedia picture={logo} {...(isDriver && { isPerson: true, fallback: initials(name) })} />,
        title: name,
        hint: t("favoriteHint", {
          type: t(isDriver ? "favoriteDriver" : "favoriteFleet"),
          window: windowText(entry.windowSeconds),
        }),
      };
    }
    // From here on only partners are left, which lets TypeScript allow `fleetOrganizationId`.
    if (choice.kind !== "partner") return undefined;
    const partner = partners.find(({ link }) => link.fleetOrganizationId === choice.fleetOrganizationId)?.link;
    return (
      partner && {
        key: `partner:${partner.fleetOrganizationId}`,
        media: <ChoiceMedia picture={partner.fleetLogoUrl} />,
        title: partner.fleetName || tCarrier("unnamedFleet"),
        hint: t("partnerHint"),
      }
    );
  }

  function picked(choice: DispatchChoice): DispatchChoiceItem | undefined {
    const item = listItem(choice);
    if (!item) return undefined;
    if (choice.kind === "partner") return { ...item, hint: t("partnerSelectedHint") };
    if (choice.kind !== "favorite") return item;
    // The entry exists, since `listItem` has just found it by the same id. The zero below only
    // satisfies the type.
    const entry = favorites.find(({ favorite }) => favorite.id === choice.organizationId);
    return {
      ...item,
      title: t("favoriteSelected", { name: item.title }),
      hint: t("favoriteSelectedHint", { window: windowText(entry?.windowSeconds ?? 0) }),
    };
  }

  return { listItem, picked };
}

type ChoiceMediaProps = { picture?: string | null; isPerson?: boolean; fallback?: ReactNode };

/**
 * A picture whose address cannot be resolved to a sized one is loaded from its original address.
 * The fallback is passed along in either case.
 */
function ChoiceMedia({
  picture,
  isPerson = false,
  fallback = <Truck aria-hidden="true" className="size-4" />,
}: ChoiceMediaProps) {
  return (
    <Avatar className={cn("size-9", !isPerson && "rounded-lg")}>
      {picture && <AvatarImage src={resolveAvatarImageUrl(picture, MEDIA_PIXELS) ?? picture} />}
      <AvatarFallback>{fallback}</AvatarFallback>
    </Avatar>
  );
}
