import type { IntakeDraft, IntakeDraftEdit } from "#sdk/agent";

export type IntakeFields = IntakeDraft["fields"];
export type IntakeStop = IntakeDraft["additionalStops"][number];
export type IntakeIssue = IntakeDraft["issues"][number];

/** Only the reader of the source can tell of these, so no edit takes them away. */
export const SOURCE_INTAKE_ISSUES: readonly IntakeIssue[] = ["formulaValues", "sourceNeedsReview", "stopsOmitted"];

export const emptyIntakeDraftEdit = (draftId: string): IntakeDraftEdit => ({ draftId, windows: [], takenPlaces: [] });

export type IntakePoint = {
  type: "pickup" | "stop" | "dropoff";
  address: string;
  /** Whom the driver meets there. */
  contact: { name: string; phone: string; email: string; details: string };
};

/** The points of a draft's route, from the pickup to the drop-off. */
export function intakePoints({
  fields,
  additionalStops,
}: Pick<IntakeDraft, "fields" | "additionalStops">): IntakePoint[] {
  return [
    {
      type: "pickup",
      address: fields.pickupAddress,
      contact: {
        name: fields.pickupContactName,
        phone: fields.pickupContactPhone,
        email: fields.pickupContactEmail,
        details: fields.pickupDetails,
      },
    },
    ...additionalStops.map(
      ({ address, contactName: name, contactPhone: phone, contactEmail: email, details }): IntakePoint => ({
        type: "stop",
        address,
        contact: { name, phone, email, details },
      }),
    ),
    {
      type: "dropoff",
      address: fields.dropoffAddress,
      contact: {
        name: fields.dropoffContactName,
        phone: fields.dropoffContactPhone,
        email: fields.dropoffContactEmail,
        details: fields.dropoffDetails,
      },
    },
  ];
}

/** The places of a draft, one for each point of its route; nothing when the list does not fit the route. */
export const routePlaces = ({ places, additionalStops }: Pick<IntakeDraft, "places" | "additionalStops">) =>
  places.length === additionalStops.length + 2 ? places : undefined;
