/*
 * Checks and tidies the plates of a subcontractor's vehicle and trailer between form, stored
 * assignee and outgoing message. Form values start from EMPTY_SUBCONTRACT_PLATES or
 * subcontractPlatesFromAssignee, are checked by arePlatesValid, and subcontractPlatesMessage
 * brings them into their outgoing shape. The functions change none of their arguments.
 */
import { displayLicensePlate, normalizePlateCountry, validateLicensePlate } from "#sdk/forms";
import type { ExternalAssignee } from "#sdk/gen/orders/v1/order_pb";

/** With what a subcontractor comes. Empty texts were not given; a plate without a country is German. */
export type SubcontractPlates = {
  vehiclePlate: string;
  trailerPlate: string;
  vehiclePlateCountry: string;
  trailerPlateCountry: string;
};

/**
 * Frozen because the one object is shared; changes have to go into a copy, as withVehicleCountry
 * makes one.
 */
export const EMPTY_SUBCONTRACT_PLATES: SubcontractPlates = Object.freeze({
  vehiclePlate: "",
  trailerPlate: "",
  vehiclePlateCountry: "",
  trailerPlateCountry: "",
});

/**
 * An empty plate is not invalid, since plates are optional; only text that fails the rules of its
 * country is.
 */
export const isPlateInvalid = (plate: string, country = ""): boolean =>
  plate.trim() !== "" && !validateLicensePlate(plate, { country }).isValid;

export const arePlatesValid = (plates: SubcontractPlates): boolean =>
  !isPlateInvalid(plates.vehiclePlate, plates.vehiclePlateCountry) &&
  !isPlateInvalid(plates.trailerPlate, plates.trailerPlateCountry);

/** A country alone says nothing. */
export function normalizeSubcontractPlate(plate: string, country: string): { plate: string; country: string } {
  // A country that is not recognised becomes empty, and the plate is then formatted without one:
  // "K-AB 12" with "Austria" comes back with country "".
  const known = normalizePlateCountry(country) ?? "";
  const normalized = plate.trim() ? displayLicensePlate(plate, known) : "";
  return { plate: normalized, country: normalized ? known : "" };
}

/**
 * Vehicle and trailer are normalized apart, so a missing trailer plate drops the trailer's country
 * and leaves the vehicle's alone.
 */
export function subcontractPlatesMessage(plates: SubcontractPlates): SubcontractPlates {
  const vehicle = normalizeSubcontractPlate(plates.vehiclePlate, plates.vehiclePlateCountry);
  const trailer = normalizeSubcontractPlate(plates.trailerPlate, plates.trailerPlateCountry);
  return {
    vehiclePlate: vehicle.plate,
    vehiclePlateCountry: vehicle.country,
    trailerPlate: trailer.plate,
    trailerPlateCountry: trailer.country,
  };
}

/**
 * Without an assignee this gives four empty texts, so the form can start from it either way.
 * Unlike the message above, a country without a plate is kept here.
 */
export const subcontractPlatesFromAssignee = (assignee: ExternalAssignee | undefined): SubcontractPlates => ({
  vehiclePlate: assignee?.vehiclePlate ?? "",
  trailerPlate: assignee?.trailerPlate ?? "",
  vehiclePlateCountry: normalizePlateCountry(assignee?.vehiclePlateCountry) ?? "",
  trailerPlateCountry: normalizePlateCountry(assignee?.trailerPlateCountry) ?? "",
});

/** Trailers mostly come from where their vehicle does. */
export const withVehicleCountry = (plates: SubcontractPlates, country: string): SubcontractPlates => ({
  ...plates,
  vehiclePlateCountry: country,
  ...(plates.trailerPlateCountry === plates.vehiclePlateCountry && { trailerPlateCountry: country }),
});
