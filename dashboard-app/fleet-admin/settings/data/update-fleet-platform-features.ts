import * as z from "zod/mini";
import { requestDashboardJson } from "#app/runtime";

const answerSchema = z.object({
  enabled: z.boolean(),
  lockedByPlatform: z.boolean(),
  entitlements: z.array(z.object({ module: z.string(), enabled: z.boolean() })),
});

/** Lets the open fleet take part in the platform's marketplace, or leave it. */
export const updateFleetPlatformFeatures = (enabled: boolean) =>
  requestDashboardJson({
    method: "PATCH",
    path: "/api/fleet/platform-features",
    body: { enabled },
    responseSchema: answerSchema,
  });
