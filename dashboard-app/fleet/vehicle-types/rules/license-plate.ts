import { displayLicensePlate, type LicensePlateValidation, validateLicensePlate } from "#sdk/forms";

/** A plate as its country writes it. */
export const formatLicensePlate = (plate: string, country?: string | null): string =>
  displayLicensePlate(plate, country);

/** Checks a plate; without a country it has to be a German one. */
export const parseGermanLicensePlate = (plate: string, country?: string): LicensePlateValidation =>
  validateLicensePlate(plate, { region: "DE", country });
