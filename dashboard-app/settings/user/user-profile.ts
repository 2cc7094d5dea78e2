import { z } from "zod";
import { invalidateDashboardAuthSession, requestDashboardJson } from "#app/runtime";
import { userProfileUpdateSchema } from "#sdk/forms";

const userProfile = z.looseObject({ first_name: z.string().nullish(), last_name: z.string().nullish() });

/** Changes what the platform keeps about the signed-in user, and lets every screen know. */
export async function updateUserProfile(change: z.input<typeof userProfileUpdateSchema>, signal?: AbortSignal) {
  const profile = await requestDashboardJson({
    method: "PUT",
    path: "/api/users/profile",
    body: change,
    requestSchema: userProfileUpdateSchema,
    responseSchema: userProfile,
    ...(signal && { signal }),
  });
  invalidateDashboardAuthSession("session");
  return profile;
}
