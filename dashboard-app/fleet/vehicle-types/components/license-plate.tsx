/*
 * Draws a plate as a coloured band with the country's sign, followed by the formatted number.
 */
import { cn } from "#ui/foundation";
import { formatLicensePlate } from "../rules/license-plate";
import { hasEuropeanBand, plateCountryOf, plateSign } from "../rules/plate-countries";

type LicensePlateProps = { plate: string; country?: string | null; className?: string };

/** A licence plate as it hangs on the vehicle. */
export function LicensePlate({ plate, country, className }: LicensePlateProps) {
  // Trimmed, in capitals, and "DE" when missing, because the sign and the band are looked up by
  // exact code. So " at " becomes "AT", with the sign "A" and the European blue.
  const issuer = plateCountryOf(country);
  return (
    <span
      dir="ltr"
      className={cn(
        "inline-flex h-5 w-fit items-stretch overflow-hidden rounded-sm border border-trovela-grey bg-white",
        "font-semibold text-trovela-navy text-xs",
        className,
      )}
    >
      <span
        aria-hidden="true"
        className={cn(
          "flex min-w-3 items-end justify-center px-0.5 pb-px text-[8px] text-white leading-none",
          hasEuropeanBand(issuer) ? "bg-[#003399]" : "bg-trovela-navy",
        )}
      >
        {plateSign(issuer)}
      </span>
      <span className="flex items-center whitespace-nowrap px-1.5 tabular-nums tracking-wide">
        {formatLicensePlate(plate, country)}
      </span>
    </span>
  );
}
