import { z } from "zod";
import { requestDashboardJson } from "#app/runtime";

const text = z.string().nullish();

const joinRequestSchema = z.object({
  id: z.string(),
  status: z.string(),
  createdAt: z.string(),
  updatedAt: text,
  fleetId: text,
  driver: z.object({ name: text, email: text }),
  profile: z.object({ preferredCity: text, city: text, country: text, distanceKm: z.number().nullish() }),
  screening: z
    .object({ licenseClasses: z.array(z.string()).nullish(), trainingCompleted: z.boolean().nullish() })
    .nullish(),
});

/** A driver who looks for a fleet. */
export type DriverJoinRequest = z.output<typeof joinRequestSchema>;

const answerSchema = z.object({ joinRequests: z.array(joinRequestSchema) });

/** Those that the fleet can still win. */
export async function listOpenJoinRequests(organizationId: string, signal?: AbortSignal): Promise<DriverJoinRequest[]> {
  const { joinRequests } = await requestDashboardJson({
    method: "GET",
    path: "/api/fleet/drivers/join-requests",
    responseSchema: answerSchema,
    ...(signal && { signal }),
  });
  return joinRequests.filter(
    ({ status, fleetId }) =>
      status === "pending" || status === "reopened" || (status === "in_review" && fleetId === organizationId),
  );
}

/** Texts below `fleetDrivers.joinRequests.status`. */
export const joinRequestStatusKey = ({ status }: DriverJoinRequest) =>
  status === "in_review" ? "offerSent" : "available";
