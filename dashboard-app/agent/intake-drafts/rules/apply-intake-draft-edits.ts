/*
 * Lays a user's edits over a draft, leaving the draft itself unchanged, and works out anew what is
 * still open. The pickup goes into the fields first, the windows of the route are read from those
 * fields, and the issues are then checked against both.
 */
import { INTAKE_TIME_ZONE, type IntakeDraft, type IntakeDraftEdit } from "#sdk/agent";
import { intakeDraftIssues } from "./intake-draft-issues";
import { type IntakeArrival, intakeArrivalWindows, pickupFieldsFromWindow } from "./intake-draft-windows";
import { emptyIntakeDraftEdit, type IntakeFields, SOURCE_INTAKE_ISSUES } from "./intake-route";

export type EditedIntakeDraft = {
  draft: IntakeDraft;
  /** When each point of the route is served. */
  arrivals: IntakeArrival[];
};

/** A draft as the user has changed it, with the issues that are left. */
export function applyIntakeDraftEdits(
  draft: IntakeDraft,
  edit: IntakeDraftEdit | undefined,
  today: string,
): EditedIntakeDraft {
  const { windows, customer, vehicleTypeId, takenPlaces } = edit ?? emptyIntakeDraftEdit(draft.id);
  const { additionalStops: stops } = draft;
  // A null window becomes undefined but keeps its key, so `has` can tell a removed window from one
  // never edited.
  const edited = new Map(windows.map(({ index, window }): [number, IntakeArrival] => [index, window ?? undefined]));
  const pickup = edited.has(0) ? edited.get(0) : intakeArrivalWindows(draft.fields, stops)[0];

  // Removing the pickup's window clears its time and leaves the day.
  const fields: IntakeFields = {
    ...draft.fields,
    ...(pickup ? pickupFieldsFromWindow(pickup) : edited.has(0) && { pickupTime: "" }),
    ...(customer && {
      customerName: customer.name.trim(),
      customerEmail: customer.email.trim(),
      customerPhone: customer.phone.trim(),
    }),
  };
  // Index 0 takes `pickup` itself, since the fields receive its start but not its end.
  const arrivals = intakeArrivalWindows(fields, stops).map((window, index) =>
    index === 0 ? pickup : edited.has(index) ? edited.get(index) : window,
  );
  // The other issues are dropped and found afresh, so a settled one disappears.
  const ofSource = draft.issues.filter((issue) => SOURCE_INTAKE_ISSUES.includes(issue));
  // The draft's `arrivals` are empty unless the edit holds windows; then each point has an entry,
  // null where it has none.
  return {
    draft: {
      ...draft,
      fields,
      issues: [...new Set([...intakeDraftIssues(fields, today, stops, arrivals), ...ofSource])],
      vehicleTypeId: vehicleTypeId ?? draft.vehicleTypeId,
      places: draft.places.map((place, index) =>
        place?.match === "suggested" && takenPlaces.includes(index) ? { ...place, match: "exact" } : place,
      ),
      arrivals:
        windows.length === 0
          ? []
          : arrivals.map((window) => (window ? { ...window, timeZone: INTAKE_TIME_ZONE, windowType: 1 } : null)),
    },
    arrivals,
  };
}
