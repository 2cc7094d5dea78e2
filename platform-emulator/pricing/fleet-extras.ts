/*
 * Manages the extras that a fleet sells, both the platform's and its own. The platform's list is
 * derived anew from the vehicle types; once a fleet changes an entry, its own copy is stored and
 * takes that entry's place. Every reader goes through extrasOf, which merges the two, and
 * offeredFleetExtras turns the result into what one vehicle type offers. Changes are checked
 * before anything is stored.
 */
import { clone, create } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  ExtraPricingModel,
  type FleetExtra,
  FleetExtraSchema,
  type FleetExtraVehicleSetting,
  type FleetPricingService,
} from "#sdk/gen/pricing/v1/pricing_pb";
import { ExtraType, type VehicleExtra, VehicleExtraSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { callerWith, languageOf } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import type { Store } from "../store/store";
import { extrasFor } from "../vehicles/vehicle-extras";

export const EXTRA_TYPE_NAMES: Record<ExtraType, string> = {
  [ExtraType.UNSPECIFIED]: "boolean",
  [ExtraType.BOOLEAN]: "boolean",
  [ExtraType.SELECT_ONE]: "select_one",
  [ExtraType.SELECT_MANY]: "select_many",
  [ExtraType.QUANTITY]: "quantity",
  [ExtraType.LOADING_TIME]: "loading_time",
};

/**
 * One entry per fleet and extra, so saving again replaces the earlier copy.
 */
const keyOf = (organizationId: string, extraId: string) => `${organizationId}/${extraId}`;

/** The platform's extras as a fleet has them that has decided nothing: on, at their usual price. */
function platformExtras({ vehicleTypes, vehicleExtras }: Store): FleetExtra[] {
  // The same extra is listed under several vehicle types. They are merged into one entry that
  // collects a link and a setting for each type, while name, options and default price come from
  // the first type that has it.
  const byId = new Map<string, FleetExtra>();
  for (const { id: vehicleTypeId } of vehicleTypes.list()) {
    for (const extra of vehicleExtras.list(vehicleTypeId)) {
      const known =
        byId.get(extra.id) ??
        create(FleetExtraSchema, {
          extra: {
            id: extra.id,
            name: extra.name,
            description: extra.description,
            defaultPriceCents: extra.basePriceCents,
            type: EXTRA_TYPE_NAMES[extra.type],
            options: extra.options.map((option) => ({ ...fieldsOf(option), key: option.id })),
            pricingModel: ExtraPricingModel.FLAT,
          },
        });
      known.linkedVehicleTypeIds.push(vehicleTypeId);
      known.vehicleSettings.push({
        $typeName: "pricing.v1.FleetExtraVehicleSetting",
        vehicleTypeId,
        enabled: true,
        priceOverrideCents: extra.priceOverrideCents || undefined,
      });
      byId.set(extra.id, known);
    }
  }
  return [...byId.values()];
}

/**
 * A stored copy wins over the derived entry. The filter adds just the fleet's own extras, because
 * changed copies of platform extras lie in the same list and would otherwise appear twice.
 */
function extrasOf(store: Store, organizationId: string): FleetExtra[] {
  const usual = platformExtras(store).map(
    (extra) => store.fleetExtras.get(keyOf(organizationId, extra.extra?.id ?? "")) ?? extra,
  );
  return [...usual, ...store.fleetExtras.list(organizationId).filter(({ fleetOwned }) => fleetOwned)];
}

/** Where extras are offered: in the fleet's own orders, or to customers on its booking page. */
export type ExtrasPlace = "internalOrdersEnabled" | "bookingPagesEnabled";

/** What a fleet offers with a vehicle type, at its own prices. */
export function offeredFleetExtras(
  store: Store,
  organizationId: string,
  vehicleTypeId: string,
  place: ExtrasPlace = "internalOrdersEnabled",
  language = "",
): VehicleExtra[] {
  // Supplies the platform's full records in the wanted language; the fleet's entries below decide
  // which are offered and at what price.
  const known = new Map(extrasFor(store, vehicleTypeId, language).map((extra) => [extra.id, extra]));
  return extrasOf(store, organizationId).flatMap((offer) => {
    const setting = offer.vehicleSettings.find((candidate) => candidate.vehicleTypeId === vehicleTypeId);
    const { extra } = offer;
    // Only an explicit false closes a place, so a fleet that has decided nothing offers the extra
    // in both. A vehicle type without a setting does not get it.
    if (!extra || !setting?.enabled || offer[place] === false) return [];
    // An extra of the fleet's own has no platform record, so a plain yes-or-no one is made up,
    // with its id serving as slug.
    const base = known.get(extra.id) ?? {
      id: extra.id,
      slug: extra.id,
      name: extra.name,
      description: extra.description,
      type: ExtraType.BOOLEAN,
      basePriceCents: extra.defaultPriceCents,
      sortOrder: 100,
    };
    return create(VehicleExtraSchema, {
      ...("$typeName" in base ? fieldsOf(base) : base),
      // The price of a ride along is free when the fleet says so: 0 would mean the usual one.
      ...(setting.priceOverrideCents !== undefined && {
        basePriceCents: setting.priceOverrideCents,
        priceOverrideCents: 0n,
      }),
    });
  });
}

type Methods = Pick<
  ServiceImpl<typeof FleetPricingService>,
  "getMyFleetExtras" | "replaceFleetExtraVehicleSettings" | "saveFleetCustomExtra" | "setFleetExtraAvailability"
>;

/** What a fleet sells beside the transport itself. */
export function fleetExtraMethods({ store }: Backend): Methods {
  // Works on a clone, so if apply throws, the store still holds the old state. The first change to
  // a platform extra creates the fleet's copy, and from then on extrasOf returns that copy instead
  // of the derived entry.
  function change(organizationId: string, extraId: string, apply: (draft: FleetExtra) => void) {
    const held = extrasOf(store, organizationId).find(({ extra }) => extra?.id === extraId);
    if (!held) throw notFound("extra");
    const draft = clone(FleetExtraSchema, held);
    apply(draft);
    return { extra: store.fleetExtras.put(keyOf(organizationId, extraId), draft, organizationId) };
  }

  // Shared by both ways of saving settings. An empty list passes, and so does a price of 0, which
  // makes the extra free for that vehicle type.
  function assertSettings(settings: readonly FleetExtraVehicleSetting[], linked: readonly string[]): void {
    const ids = settings.map(({ vehicleTypeId }) => vehicleTypeId);
    // For two settings of the same type the set has size 1 against a length of 2.
    if (new Set(ids).size < ids.length) throw invalid("a vehicle type is named twice");
    if (ids.some((id) => !linked.includes(id))) throw invalid("the extra does not go with this vehicle type");
    if (settings.some(({ priceOverrideCents = 0n }) => priceOverrideCents < 0n)) throw invalid("a price is negative");
  }

  return {
    getMyFleetExtras: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      // Cloned because the names may be replaced below, and that must not reach the fleet's stored
      // copies.
      const extras = extrasOf(store, organizationId).map((offer) => clone(FleetExtraSchema, offer));
      // For any other language the loop runs over an empty list and the names stay as they are.
      for (const { extra, fleetOwned, linkedVehicleTypeIds } of languageOf(context) === "en" ? extras : []) {
        // The English text is looked up by the first linked vehicle type, as part of the key. The
        // fleet's own extras keep the name the fleet gave them.
        const english = store.vehicleExtras.get(`${linkedVehicleTypeIds[0]}/${extra?.id}/en`);
        if (extra && english && !fleetOwned) extra.name = english.name;
      }
      return { extras };
    },

    replaceFleetExtraVehicleSettings: ({ extraId, settings }, context) =>
      change(callerWith(context, "fleetAdministration").organizationId, extraId, (draft) => {
        // Checks against the links of the held extra, so a fleet cannot add a vehicle type by
        // sending a setting for it.
        assertSettings(settings, draft.linkedVehicleTypeIds);
        draft.vehicleSettings = settings;
      }),

    setFleetExtraAvailability: ({ extraId, internalOrdersEnabled, bookingPagesEnabled }, context) =>
      change(callerWith(context, "fleetAdministration").organizationId, extraId, (draft) => {
        // Both places are written together, so a call replaces the earlier choice for each of
        // them.
        Object.assign(draft, { internalOrdersEnabled, bookingPagesEnabled });
      }),

    // Creates or replaces an extra of the fleet's own; the id comes from the client and decides
    // which of the two happens.
    saveFleetCustomExtra: ({ extra: offer }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration");
      const id = offer?.extra?.id;
      if (!offer || !id || !offer.extra?.name.trim()) throw invalid("the extra needs a name");
      // Under a platform id the entry would take the place of the platform's extra in extrasOf and
      // be added once more as the fleet's own.
      if (platformExtras(store).some(({ extra }) => extra?.id === id)) throw forbidden("that extra is the platform's");
      if (offer.extra.defaultPriceCents < 0n) throw invalid("a price is negative");
      if (offer.linkedVehicleTypeIds.some((typeId) => !store.vehicleTypes.get(typeId))) {
        throw invalid("unknown vehicle type");
      }
      // Comes after the links have been checked, since the settings are measured against them.
      assertSettings(offer.vehicleSettings, offer.linkedVehicleTypeIds);
      // Set here whatever the client sent. Without the mark extrasOf would leave the extra out.
      offer.fleetOwned = true;
      return { extra: store.fleetExtras.put(keyOf(organizationId, id), offer, organizationId) };
    },
  };
}
