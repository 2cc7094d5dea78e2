/** The tour in a customer's own transport management system, with the shipments of each stop. */
type TmsReference<Stop> = { system: string; tourNumber: string; stops: readonly Stop[] };
/**
 * A stop as it is stored: found by its id, or else by its position in the route.
 */
type StoredStop = { waypointId: string; waypointIndex: number; shipmentNumbers: readonly string[] };
type DraftStop = { stopId: string; shipmentNumbers: readonly string[] };

/** The reference while a form is open: its stops are known by the form's own ids. */
export type ExternalTmsDraft = TmsReference<DraftStop>;

export type StopKey = { waypointId?: string; waypointIndex?: number };

/**
 * Trims before filtering, so numbers made of spaces disappear too.
 */
const withoutEmpty = (numbers: readonly string[]) => numbers.map((number) => number.trim()).filter(Boolean);

export function textOr(text: string | undefined, fallback: string): string {
  return text?.trim() || fallback;
}

/**
 * A reference counts only with a tour number that is not blank; the system may be empty.
 */
export function externalTmsTour(
  reference: Pick<TmsReference<unknown>, "system" | "tourNumber"> | undefined,
): { system: string; tourNumber: string } | undefined {
  const tourNumber = reference?.tourNumber.trim();
  return reference && tourNumber ? { system: reference.system.trim(), tourNumber } : undefined;
}

export function stopShipmentNumbers(reference: TmsReference<StoredStop> | undefined, stop: StopKey): string[] {
  if (!reference || !externalTmsTour(reference)) return [];
  const id = stop.waypointId?.trim();
  // The id wins and the index is the fallback, also when an id was given but not found. With
  // stored id "w1" at index 0, asking for "w1" at index 1 still finds it.
  const entry =
    (id && reference.stops.find(({ waypointId }) => waypointId === id)) ||
    reference.stops.find(({ waypointIndex }) => waypointIndex === stop.waypointIndex);
  return entry ? withoutEmpty(entry.shipmentNumbers) : [];
}

export function stopShipmentLabel(
  reference: TmsReference<StoredStop> | undefined,
  stop: StopKey,
): { system: string; numbers: string; count: number } | undefined {
  const numbers = stopShipmentNumbers(reference, stop);
  // No label for a stop without numbers, so `count` is at least 1.
  if (!reference || numbers.length === 0) return undefined;
  return { system: reference.system.trim(), numbers: numbers.join(", "), count: numbers.length };
}

/** Typed or pasted numbers, however they are separated. */
export function parseShipmentNumbers(text: string): string[] {
  // The set keeps the first of equal numbers and their order: "A1, B2;A1" gives A1 and B2. The
  // filter removes the empty pieces that separators at either end leave.
  return [...new Set(text.split(/[\s,;]+/).filter(Boolean))];
}

export function shipmentNumbersOfStop(reference: ExternalTmsDraft | undefined, stopId: string): readonly string[] {
  return reference?.stops.find((stop) => stop.stopId === stopId)?.shipmentNumbers ?? [];
}

export function draftExternalTmsReference(
  reference: ExternalTmsDraft | undefined,
  tourNumber: string,
): ExternalTmsDraft | undefined {
  // Clearing the tour number discards the draft together with its stops' numbers.
  if (!tourNumber.trim()) return undefined;
  // The tour number stays as typed, so spaces survive while somebody is typing; `externalTmsTour`
  // trims it on the way out.
  return { system: reference?.system ?? "", tourNumber, stops: reference?.stops ?? [] };
}

export function setStopShipmentNumbers(
  reference: ExternalTmsDraft | undefined,
  stopId: string,
  numbers: readonly string[],
): ExternalTmsDraft | undefined {
  // Numbers need a tour to belong to, so without a draft they are not kept.
  if (!reference) return undefined;
  const others = reference.stops.filter((stop) => stop.stopId !== stopId);
  const shipmentNumbers = withoutEmpty(numbers);
  // Replaces the stop's entry instead of adding a second one, and removes it when no number is
  // left. The order of entries does not matter, since they are found by `stopId`.
  return { ...reference, stops: shipmentNumbers.length > 0 ? [...others, { stopId, shipmentNumbers }] : others };
}

/** What goes out with the order. A reference whose stops have all left the form belongs to another route. */
export function buildExternalTmsReferenceInput(
  reference: ExternalTmsDraft | undefined,
  stopIds: readonly string[],
  systemOverride?: string,
): { system: string; tourNumber: string; stops: { waypointIndex: number; shipmentNumbers: string[] }[] } | undefined {
  const tour = externalTmsTour(reference);
  if (!reference || !tour) return undefined;
  // A draft without any stop entries passes, as a tour number alone is enough.
  if (reference.stops.length > 0 && !reference.stops.some(({ stopId }) => stopIds.includes(stopId))) return undefined;
  // Indexes come from the position in `stopIds` and are set before empty stops are filtered out,
  // so they still point at the right waypoint: numbers on only the second stop go out with index
  // 1.
  return {
    system: textOr(systemOverride, tour.system),
    tourNumber: tour.tourNumber,
    stops: stopIds
      .map((stopId, waypointIndex) => ({
        waypointIndex,
        shipmentNumbers: withoutEmpty(shipmentNumbersOfStop(reference, stopId)),
      }))
      .filter(({ shipmentNumbers }) => shipmentNumbers.length > 0),
  };
}
