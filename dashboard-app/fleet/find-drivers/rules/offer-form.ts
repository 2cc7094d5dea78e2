import type { DriverJoinOffer } from "#app/fleet/people/join-requests";

type EmploymentType = DriverJoinOffer["employmentType"];

export type OfferForm = {
  employmentType: EmploymentType | "";
  compensation: string;
  vehicleProvided: boolean;
  /** The user has set the switch himself; from then on it stays. */
  vehicleTouched: boolean;
  message: string;
};

/** Subcontractors bring their own vehicle. */
const comesWithVehicle = (type: EmploymentType | "") => type !== "subcontractor";

export function beginOffer(wantedTypes: readonly EmploymentType[]): OfferForm {
  const wanted = wantedTypes[0] ?? "";
  return {
    employmentType: wanted,
    compensation: "",
    vehicleProvided: comesWithVehicle(wanted),
    vehicleTouched: false,
    message: "",
  };
}

export const withEmploymentType = (form: OfferForm, employmentType: EmploymentType): OfferForm => ({
  ...form,
  employmentType,
  vehicleProvided: form.vehicleTouched ? form.vehicleProvided : comesWithVehicle(employmentType),
});

/** The offer as it is sent; nothing while something is missing. */
export function toOffer({ employmentType, vehicleProvided, ...form }: OfferForm): DriverJoinOffer | null {
  const compensation = form.compensation.trim();
  if (!employmentType || !compensation) return null;
  return { employmentType, compensation, vehicleProvided, message: form.message.trim() || null };
}
