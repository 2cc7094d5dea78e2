/*
 * Sends a free text answer to the platform and checks the reply against a schema with one shape
 * per step. The step field selects the shape, so a caller that tests answer.step gets the matching
 * fields typed. A failed request is turned into a short key that the composer translates.
 */
import { z } from "zod";
import { DashboardApiError, requestDashboardJson } from "#app/runtime";
import { FLEET_SETUP_STEP_REQUEST, type FleetSetupStepRequest } from "#sdk/forms";

/**
 * Absent and null are both accepted here and in the next three, for what the text did not mention.
 */
const text = z.string().nullish();
const flag = z.boolean().nullish();
const scope = z.enum(["germany", "europe", "places"]).nullish();
const names = z.array(z.string()).nullish();
const reply = z.string();

const answerSchema = z.discriminatedUnion("step", [
  z.object({
    step: z.literal("company"),
    fields: z.object({ name: text, street: text, postalCode: text, city: text, country: text, vat: text }),
    reply,
  }),
  z.object({
    step: z.literal("usage"),
    fields: z.object({ platform: flag, own: z.enum(["disposition", "proof_only", "none"]).nullish() }),
    reply,
  }),
  z.object({
    step: z.literal("fleet_facts"),
    fields: z.object({ vehicleTypeIds: names, drivesSelf: flag }),
    reply,
  }),
  z.object({
    step: z.literal("platform_questions"),
    fields: z.object({
      pickupScope: scope,
      deliveryScope: scope,
      pickupPlaces: names,
      deliveryPlaces: names,
      whoAccepts: z.enum(["dispatchers", "drivers"]).nullish(),
    }),
    reply,
  }),
]);

/** What the platform has understood, as fields of the step. */
export type FleetSetupAnswer = z.output<typeof answerSchema>;
/**
 * Taken from the request type, so only steps that can be sent count as text steps.
 */
export type FleetSetupTextStep = FleetSetupStepRequest["step"];

/** Lets the platform read an answer that somebody gave in his own words. */
export const interpretFleetSetupText = (request: FleetSetupStepRequest, signal?: AbortSignal) =>
  requestDashboardJson({
    method: "POST",
    path: "/api/fleet/setup/interpret",
    body: request,
    requestSchema: FLEET_SETUP_STEP_REQUEST,
    responseSchema: answerSchema,
    signal,
  });

/** What to say when that fails. */
export function composerFailureKey(error: unknown) {
  // An error without an API status, such as a lost connection, ends as "unavailable", just like a
  // status of 500.
  const status = error instanceof DashboardApiError ? error.status : undefined;
  if (status === 422) return "notUnderstood";
  return status === 429 ? "limit" : "unavailable";
}
