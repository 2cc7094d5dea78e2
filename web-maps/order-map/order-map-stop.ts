/** A stop of the order that is being booked. The first is the pickup, the last the drop-off. */
export type OrderMapStop = {
  id?: string;
  latitude?: number;
  longitude?: number;
  type: "pickup" | "dropoff" | "stop";
  address?: string;
  /** "area": the coordinates stand for a town or a street, not for a house. */
  locationPrecision?: "point" | "area";
};

export type PinCandidate = { address: string; latitude: number; longitude: number };

/** Lets the user say on the map where exactly a stop is. */
export type StopPinRequest = {
  /** The stop that is being placed; without one the map only shows the route. */
  stopId?: string | null;
  onPlace: (stopId: string, place: PinCandidate) => void;
  onCancel?: () => void;
  /** Whether the map can be used for it; told as soon as it is known. */
  onSupportChange?: (isSupported: boolean) => void;
};

export type LookupAddress = (latitude: number, longitude: number, signal: AbortSignal) => Promise<string | undefined>;

export type OrderMapProps = {
  /** Keep the value as long as no stop changes. */
  stops: readonly OrderMapStop[];
  stopPin?: StopPinRequest;
  /** The address at a point. */
  lookupAddress: LookupAddress;
  /** An address as people read it. */
  displayAddress: (address: string) => string;
};

/** The stop that is being placed, with its number on the map. */
export function findPinnedStop(
  stops: readonly OrderMapStop[],
  stopId: string | null | undefined,
): { stop: OrderMapStop & { id: string }; number: number } | undefined {
  const index = stopId ? stops.findIndex(({ id }) => id === stopId) : -1;
  const stop = stops[index];
  return stop?.id ? { stop: { ...stop, id: stop.id }, number: index + 1 } : undefined;
}
