/*
 * Answers calls about vehicle types and about a catalog of brands and models from the backend's
 * store. Replacement, compatibility and recommendation share CARGO_HOLDS, whose order carries
 * meaning. Proposals are written straight into the collections that the list calls read, so a
 * proposed brand or model turns up in the next listing without an approval step.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  VehicleBrandProposalSchema,
  type VehicleCatalogService,
  VehicleModelProposalSchema,
  type VehicleService,
  type VehicleType,
  VehicleTypeSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { languageOf } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid } from "../rpc/refusal";
import { CARGO_HOLDS } from "../seed/vehicle-types";
import { fieldsOf } from "../store/fields-of";
import type { Store } from "../store/store";
import { extrasFor } from "./vehicle-extras";
import { recommendVehicle } from "./vehicle-fit";

/** All vehicle types, described in the language of whoever asks. */
export const localizedVehicleTypes = (
  { vehicleTypes, vehicleTypeTranslations }: Store,
  language: "de" | "en",
): VehicleType[] =>
  vehicleTypes.list().map((type) => {
    // The key is the type's id, a slash and the language. Without a translation the type's own
    // three texts are used; they are taken together, so a translation is not filled up field by
    // field.
    const { name, description, loadExamples } = vehicleTypeTranslations.get(`${type.id}/${language}`) ?? type;
    return create(VehicleTypeSchema, { ...fieldsOf(type), name, description, loadExamples });
  });

/** A larger vehicle can do the work of a smaller one. */
export const typesThatReplace = (vehicleTypeId: string): string[] => {
  // Position alone decides what counts as larger, so CARGO_HOLDS has to run from the smallest hold
  // to the largest.
  const index = CARGO_HOLDS.findIndex((hold) => hold.vehicleTypeId === vehicleTypeId);
  // With holds A, B and C, asking for B finds index 1 and gives B and C. A type without a hold can
  // only be replaced by itself.
  return index < 0 ? [vehicleTypeId] : CARGO_HOLDS.slice(index).map((hold) => hold.vehicleTypeId);
};

/** The platform's vehicle types, their extras and its goods. */
export function vehicleTypeMethods({ store }: Backend): Partial<ServiceImpl<typeof VehicleService>> {
  return {
    getItemCatalog: () => ({ catalog: store.itemCatalogs.get("platform") }),

    listVehicleTypes: ({ includeInactive }, context) => {
      const types = localizedVehicleTypes(store, languageOf(context));
      return { vehicles: types.filter(({ active }) => includeInactive || active) };
    },

    recommendVehicleType: ({ cargoProfile, candidateVehicleTypeIds: ids }) => {
      if (!cargoProfile) throw invalid("say what is transported");
      // An empty candidate list means that all holds compete. Candidates without a hold drop out
      // silently, so the list passed on can be empty.
      const holds = CARGO_HOLDS.filter(({ vehicleTypeId }) => ids.length === 0 || ids.includes(vehicleTypeId));
      return { recommendation: recommendVehicle(holds, cargoProfile) };
    },

    // Each type is compatible with itself at least, and the last hold with nothing else.
    getVehicleTypeCompatibilityMatrix: () => ({
      compatibilities: CARGO_HOLDS.map(({ vehicleTypeId }) => ({
        vehicleTypeId,
        compatibleVehicleTypeIds: typesThatReplace(vehicleTypeId),
      })),
    }),

    listExtrasForVehicle: ({ vehicleTypeId, language }) => ({ extras: extrasFor(store, vehicleTypeId, language) }),
  };
}

/**
 * Trimming comes first, so that blanks at the ends do not become hyphens: " Gelber  Blitz 3 "
 * gives "gelber-blitz-3", with one hyphen for a whole run of other characters.
 */
const slugOf = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-");

/** Makers and models to choose from; what is missing can be proposed and used at once. */
export function vehicleCatalogMethods({ store }: Backend): Partial<ServiceImpl<typeof VehicleCatalogService>> {
  // An empty search matches every entry, since any text includes the empty one.
  const matches = (search: string) => (entry: { name: string }) =>
    entry.name.toLowerCase().includes(search.trim().toLowerCase());

  return {
    listBrands: (request) => {
      // Filtering comes before paging, so that a page is cut from the matches and not from the
      // whole list.
      const { page, nextPageToken } = tokenPage(store.vehicleBrands.list().filter(matches(request.search)), request);
      return { brands: page, nextPageToken };
    },

    listModels: (request) => {
      const models = store.vehicleModels.list(request.brandId).filter(matches(request.search));
      const { page, nextPageToken } = tokenPage(models, request);
      return { models: page, nextPageToken };
    },

    proposeBrand: ({ name, slug }) => {
      // Duplicates are found by slug, not by name: "Gelber Blitz" and "gelber-blitz" are the same
      // brand. A slug in the request wins over one made from the name. On a match nothing is
      // written.
      const existingBrand = store.vehicleBrands.list().find((brand) => brand.slug === (slug || slugOf(name)));
      if (existingBrand) return { existingBrand };
      // The stored brand and the returned proposal are filled from this one object, so the caller
      // can use the proposal's id as a brand id right away.
      const brand = { id: randomUUID(), name: name.trim(), slug: slug || slugOf(name) };
      store.vehicleBrands.put(brand.id, create(store.vehicleBrands.schema, brand));
      return { proposal: create(VehicleBrandProposalSchema, brand) };
    },

    proposeModel: ({ brandId, name, slug, category, bodyType, yearFrom, yearTo }) => {
      // Only models of this brand are compared, so two brands may each have a model with the same
      // slug.
      const existingModel = store.vehicleModels.list(brandId).find((model) => model.slug === (slug || slugOf(name)));
      if (existingModel) return { existingModel };
      const model = { id: randomUUID(), brandId, name: name.trim(), slug: slug || slugOf(name) };
      const filled = { ...model, category, bodyType, yearFrom, yearTo };
      // The brand's id files the model under its brand, where listModels and the search for
      // duplicates look.
      store.vehicleModels.put(model.id, create(store.vehicleModels.schema, filled), brandId);
      return { proposal: create(VehicleModelProposalSchema, filled) };
    },
  };
}
