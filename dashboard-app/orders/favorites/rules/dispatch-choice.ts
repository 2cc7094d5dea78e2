import type { MessageInitShape } from "@bufbuild/protobuf";
import type { DispatchPreference, DispatchPreferenceSchema, FleetCustomerLink } from "#sdk/gen/orders/v1/order_pb";
import type { FavoriteTransportCompany } from "./transport-company";

type FavoriteChoice = { kind: "favorite"; organizationId: string };
type PartnerChoice = { kind: "partner"; fleetOrganizationId: string };

/** Who is asked first for an order: nobody in particular, favourites, or a partner fleet alone. */
export type DispatchChoice = { kind: "none" | "all_favorites" } | FavoriteChoice | PartnerChoice;

export const NO_DISPATCH_CHOICE: DispatchChoice = Object.freeze({ kind: "none" });

/** A fleet whose customer one is. */
export type LinkedFleet = Pick<
  FleetCustomerLink,
  "fleetOrganizationId" | "fleetName" | "fleetLogoUrl" | "serviceCatalogConfigured" | "enabledVehicleTypeIds"
>;

/** What there is to choose from. Windows tell how long somebody has an order for himself. */
export type DispatchChoiceOptions = {
  allFavorites: { count: number; windowSeconds: number } | null;
  favorites: { choice: FavoriteChoice; favorite: FavoriteTransportCompany; windowSeconds: number }[];
  partners: { choice: PartnerChoice; link: LinkedFleet; isDefault: boolean }[];
};

type DispatchChoiceInput = {
  favorites: readonly FavoriteTransportCompany[];
  linkedFleets: readonly LinkedFleet[];
  vehicleTypeId: string;
  singleFavoriteWindowSeconds: number;
  allFavoritesWindowSeconds: number;
};

/** A favourite that is a partner too is offered as a partner: he drives at his own rates. */
export function buildDispatchChoices(input: DispatchChoiceInput): DispatchChoiceOptions {
  const { favorites, linkedFleets, vehicleTypeId } = input;
  const isDefault = (id: string) => favorites.some((favorite) => favorite.isDefault && favorite.id === id);
  const isLinked = (id: string) => linkedFleets.some(({ fleetOrganizationId }) => fleetOrganizationId === id);
  return {
    allFavorites:
      favorites.length > 0 ? { count: favorites.length, windowSeconds: input.allFavoritesWindowSeconds } : null,
    favorites: favorites
      .filter(({ id }) => !isLinked(id))
      .map((favorite) => ({
        choice: { kind: "favorite", organizationId: favorite.id },
        favorite,
        windowSeconds: input.singleFavoriteWindowSeconds,
      })),
    partners: linkedFleets
      .filter((link) => !link.serviceCatalogConfigured || link.enabledVehicleTypeIds.includes(vehicleTypeId))
      .map((link) => ({
        choice: { kind: "partner", fleetOrganizationId: link.fleetOrganizationId },
        link,
        isDefault: isDefault(link.fleetOrganizationId),
      })),
  };
}

export const hasDispatchChoices = ({ allFavorites, partners }: DispatchChoiceOptions): boolean =>
  allFavorites !== null || partners.length > 0;

export function choicesEqual(a: DispatchChoice, b: DispatchChoice): boolean {
  if (a.kind === "favorite" && b.kind === "favorite") return a.organizationId === b.organizationId;
  if (a.kind === "partner" && b.kind === "partner") return a.fleetOrganizationId === b.fleetOrganizationId;
  return a.kind === b.kind;
}

/** A choice that is no longer offered is none. */
export function sanitizeDispatchChoice(choice: DispatchChoice, options: DispatchChoiceOptions): DispatchChoice {
  const isOffered =
    choice.kind === "all_favorites"
      ? options.allFavorites !== null
      : [...options.favorites, ...options.partners].some((option) => choicesEqual(option.choice, choice));
  return isOffered ? choice : NO_DISPATCH_CHOICE;
}

/** What a customer has set as his default, as a choice for a new order. */
export function choiceFromPreference(
  preference: DispatchPreference | undefined,
  options: DispatchChoiceOptions,
): DispatchChoice {
  const target = preference?.target;
  if (target?.case === "allFavorites" && target.value)
    return sanitizeDispatchChoice({ kind: "all_favorites" }, options);
  if (target?.case !== "favoriteOrganizationId") return NO_DISPATCH_CHOICE;
  const partner: DispatchChoice = { kind: "partner", fleetOrganizationId: target.value };
  const isPartner = options.partners.some(({ choice }) => choicesEqual(choice, partner));
  return isPartner ? partner : sanitizeDispatchChoice({ kind: "favorite", organizationId: target.value }, options);
}

type PreferenceInput = MessageInitShape<typeof DispatchPreferenceSchema>;

/** A choice as a default; an empty one clears it. */
export function preferenceFromChoice(choice: DispatchChoice): PreferenceInput {
  switch (choice.kind) {
    case "all_favorites":
      return { target: { case: "allFavorites", value: true } };
    case "favorite":
      return { target: { case: "favoriteOrganizationId", value: choice.organizationId } };
    case "partner":
      return { target: { case: "favoriteOrganizationId", value: choice.fleetOrganizationId } };
    default:
      return {};
  }
}

/** What an order says of it. A partner is booked directly, so his orders say nothing. */
export const directedRequestPreference = (choice: DispatchChoice | undefined): PreferenceInput | undefined =>
  choice?.kind === "all_favorites" || choice?.kind === "favorite" ? preferenceFromChoice(choice) : undefined;

const SECONDS_SHOWN_BELOW = 120;

/** How long a window is, in the unit in which people read it. */
export const holdWindowDisplay = (seconds: number): { value: number; unit: "seconds" | "minutes" } =>
  seconds < SECONDS_SHOWN_BELOW
    ? { value: Math.max(seconds, 0), unit: "seconds" }
    : { value: Math.round(seconds / 60), unit: "minutes" };

const FAVORITE = "org:";

/** The value of the field that sets a customer's default. */
export function defaultPreferenceSelectValue(
  preference: DispatchPreference | undefined,
  favorites: readonly Pick<FavoriteTransportCompany, "id">[],
): string {
  const target = preference?.target;
  if (target?.case === "allFavorites" && target.value) return "all";
  const isFavorite = target?.case === "favoriteOrganizationId" && favorites.some(({ id }) => id === target.value);
  return isFavorite ? FAVORITE + target.value : "none";
}

export function choiceFromSelectValue(value: string): DispatchChoice {
  if (value === "all") return { kind: "all_favorites" };
  return value.startsWith(FAVORITE)
    ? { kind: "favorite", organizationId: value.slice(FAVORITE.length) }
    : NO_DISPATCH_CHOICE;
}
