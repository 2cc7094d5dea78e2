/*
 * Checks map positions in degrees and brings longitudes beyond ±180 back into range.
 */
import { z } from "zod";

export const mapPositionSchema = z.strictObject({
  lat: z.number().min(-90).max(90),
  lng: z.number().min(-180).max(180),
});

export type DesktopMapPosition = z.infer<typeof mapPositionSchema>;

export const isDesktopMapPosition = (value: unknown): value is DesktopMapPosition =>
  mapPositionSchema.safeParse(value).success;

/** A position whose longitude may have run past the date line. */
export function normalizeDesktopMapPosition(lat: number, lng: number): DesktopMapPosition | undefined {
  const isInRange = lng >= -180 && lng <= 180;
  // The second remainder keeps negative values right: -190 gives -10, then 350, then 170. 190
  // gives 10, then -170.
  const position = { lat, lng: isInRange ? lng : ((((lng + 180) % 360) + 360) % 360) - 180 };
  // Latitudes are not wrapped, so 91 gives undefined.
  return isDesktopMapPosition(position) ? position : undefined;
}
