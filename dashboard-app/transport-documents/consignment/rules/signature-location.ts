/*
 * Turns the position captured with a signature into something to display: a stop with its
 * distance, or coordinates as text. The distance is tried first, so coordinates count only when it
 * is missing, negative or above 300 m.
 */
import { type ConsignmentAcceptance, ConsignmentPartyRole } from "#sdk/gen/documents/v1/consignments_pb";

const AT_STOP_M = 300;
const MAX_ACCURACY_M = 100_000;

export type SignaturePlace =
  | { kind: "stop"; stop: "pickup" | "delivery"; distanceM: number }
  | { kind: "coordinates"; latitude: string; longitude: string; accuracyM?: number };

/**
 * NaN and infinite values fail here too, and so does an absent one, which lets callers use the
 * value as a number.
 */
const isWithin = (value: number | undefined, limit: number): value is number =>
  value !== undefined && Number.isFinite(value) && Math.abs(value) <= limit;

/** Where somebody signed: near the stop, or at a point on the map. */
export function describeSignatureLocation(
  location: ConsignmentAcceptance["capturedLocation"],
  role: ConsignmentPartyRole,
): SignaturePlace | undefined {
  if (!location) return undefined;
  const { distanceToStopM, latitude, longitude, accuracyM } = location;
  if (distanceToStopM !== undefined && distanceToStopM >= 0 && distanceToStopM <= AT_STOP_M) {
    const stop = role === ConsignmentPartyRole.CONSIGNEE ? "delivery" : "pickup";
    return { kind: "stop", stop, distanceM: distanceToStopM };
  }
  if (!isWithin(latitude, 90) || !isWithin(longitude, 180)) return undefined;
  // An accuracy of 12.6 comes out as 13; 0.4 or 100000 is dropped, and the coordinates stay
  // without it.
  const isAccuracyUseful = accuracyM !== undefined && accuracyM >= 1 && accuracyM < MAX_ACCURACY_M;
  return {
    kind: "coordinates",
    latitude: latitude.toFixed(4),
    longitude: longitude.toFixed(4),
    ...(isAccuracyUseful && { accuracyM: Math.round(accuracyM) }),
  };
}
