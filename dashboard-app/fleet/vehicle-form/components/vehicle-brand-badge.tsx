/*
 * Resolves a brand's trimmed logo address to a picture and, while there is none, falls back to the
 * first two letters in upper case, so "abc" shows as "AB".
 */
import { useRemotePicture } from "#app/runtime";
import { SafeImage } from "#ui/media";
import type { VehicleBrandChoice } from "../rules/vehicle-form";

/** The maker's logo, or the beginning of the name. */
export function VehicleBrandBadge({ brand }: { brand: VehicleBrandChoice }) {
  const logo = useRemotePicture(brand.logoUrl?.trim());
  return (
    <span
      aria-hidden="true"
      className="flex size-6 shrink-0 items-center justify-center rounded-md bg-trovela-creme font-semibold text-[10px] text-trovela-navy"
    >
      {logo ? <SafeImage src={logo} alt="" className="size-5 object-contain" /> : brand.name.slice(0, 2).toUpperCase()}
    </span>
  );
}
