import * as z from "zod/mini";
import { encodePathSegment, requestDashboardJson } from "#app/runtime";
import { EMPLOYMENT_TYPES, fleetJoinOfferSchema, REST_BODY_SCHEMAS } from "#sdk/forms";

const text = z.nullish(z.string());
const success = z.literal(true);
const employmentType = z.enum(EMPLOYMENT_TYPES);

const offerSchema = z.object({
  employmentType,
  compensation: z.string(),
  vehicleProvided: z.boolean(),
  message: text,
});

const joinRequestSchema = z.object({
  id: z.string(),
  status: z.enum(["pending", "reopened", "in_review", "dismissed", "withdrawn", "confirmed"]),
  createdAt: z.string(),
  updatedAt: text,
  /** How to reach him is told once he has joined. */
  driver: z.object({ name: text, email: text, phone: text }),
  profile: z.object({
    /** Where he wants to drive. */
    preferredCity: text,
    city: text,
    postalCode: text,
    country: text,
    distanceKm: z.nullish(z.number()),
  }),
  screening: z.object({
    employmentTypes: z.array(employmentType),
    licenseClasses: z.array(z.string()),
    licenseSince: z.nullish(z.number()),
    trainingCompleted: z.boolean(),
  }),
  /** The fleet that talks to him or that he has joined; another one than the own has no real id. */
  fleetId: text,
  /** What the own fleet has offered. */
  offer: z.nullish(offerSchema),
});

const searchOriginSchema = z.object({ postalCode: z.string(), locality: z.nullable(z.string()), located: z.boolean() });

const listSchema = z.object({
  joinRequests: z.array(joinRequestSchema),
  searchOrigin: z.nullable(searchOriginSchema),
  success,
});

const messageSchema = z.object({
  id: z.string(),
  author: z.enum(["fleet", "driver", "system"]),
  message: z.string(),
  createdAt: z.string(),
});

/** A driver who looks for a fleet, as one fleet may see him. */
export type DriverJoinRequest = z.output<typeof joinRequestSchema>;
export type DriverJoinOffer = z.output<typeof offerSchema>;
/** The fleet's own address, from which distances are measured. */
export type JoinRequestSearchOrigin = z.output<typeof searchOriginSchema>;
export type JoinRequestMessage = z.output<typeof messageSchema>;

const ROOT = "/api/fleet/drivers/join-requests";
const pathOf = (id: string) => `${ROOT}/${encodePathSegment(id, "join request identifier")}`;

export async function listFleetJoinRequests(signal?: AbortSignal) {
  const answer = await requestDashboardJson({ method: "GET", path: ROOT, responseSchema: listSchema, signal });
  return { joinRequests: answer.joinRequests, searchOrigin: answer.searchOrigin };
}

/** Makes the driver an offer. */
export async function acceptFleetJoinRequest(id: string, body: DriverJoinOffer, signal?: AbortSignal): Promise<void> {
  await requestDashboardJson({
    method: "PATCH",
    path: `${pathOf(id)}/accept`,
    body,
    requestSchema: fleetJoinOfferSchema,
    responseSchema: z.object({ success }),
    signal,
  });
}

/** Gives the driver back to all fleets. */
export async function releaseFleetJoinRequest(id: string, signal?: AbortSignal): Promise<void> {
  const path = `${pathOf(id)}/release`;
  await requestDashboardJson({ method: "PATCH", path, body: {}, responseSchema: z.object({ success }), signal });
}

export async function listFleetJoinRequestMessages(id: string, signal?: AbortSignal): Promise<JoinRequestMessage[]> {
  const { messages } = await requestDashboardJson({
    method: "GET",
    path: `${pathOf(id)}/messages`,
    responseSchema: z.object({ messages: z.array(messageSchema), success }),
    signal,
  });
  return messages;
}

export async function sendFleetJoinRequestMessage(
  id: string,
  text: string,
  signal?: AbortSignal,
): Promise<JoinRequestMessage> {
  const { message } = await requestDashboardJson({
    method: "POST",
    path: `${pathOf(id)}/messages`,
    body: { message: text },
    requestSchema: REST_BODY_SCHEMAS.fleetJoinRequestMessage,
    responseSchema: z.object({ message: messageSchema, success }),
    signal,
  });
  return message;
}
