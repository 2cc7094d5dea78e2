/*
 * Reads and changes the signed-in user's profile, and obtains addresses to which pictures can be
 * uploaded. Requests and answers pass through schemas, from which the exported types are derived
 * as well. For a picture the caller states its length and type and gets an uploadUrl back; the
 * file itself is not sent here.
 */
import { z } from "zod";
import { getDashboardPlatform, invalidateDashboardAuthSession, requestDashboardJson } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { userProfileUpdateSchema } from "#sdk/forms";

/**
 * This is 5 * 1024 * 1024 bytes. The limit is inclusive, so a picture of exactly this size passes.
 */
const MAX_PICTURE_BYTES = 5_242_880;

const dateTimeField = z.iso.datetime({ offset: true });
const text = z.string().nullish();

/**
 * Loose, so fields that are not listed pass through instead of failing the whole profile. Only id,
 * email and accountType must be there.
 */
const userProfileSchema = z.looseObject({
  id: z.string(),
  email: z.email(),
  accountType: z.string(),
  activeOrganizationId: text,
  avatar_url: text,
  first_name: text,
  last_name: text,
  name: text,
  language: text,
  phone_number: text,
  e_receipt_email: text,
  e_receipt_enabled: z.boolean().nullish(),
  proof_of_delivery_enabled: z.boolean().nullish(),
  created_at: dateTimeField.nullish(),
  updated_at: dateTimeField.nullish(),
  organizations: z
    .array(z.looseObject({ id: text, name: text, role: text, slug: text, metadata: z.unknown().optional() }))
    .nullish(),
  profileData: z.unknown().optional(),
});

const pictureRequestSchema = z.strictObject({
  contentLength: z.int().min(0).max(MAX_PICTURE_BYTES),
  contentType: z.string().trim().min(4).max(255),
});

/**
 * Strict, unlike the profile: an unknown key or a success other than true makes the answer
 * invalid. The avatar's schema extends this one and needs a second, larger picture address.
 */
const logoAnswerSchema = z.strictObject({
  uploadUrl: z.url(),
  imageUrl: z.url(),
  expiresAt: dateTimeField,
  success: z.literal(true),
});

const avatarAnswerSchema = logoAnswerSchema.extend({ imageUrlLarge: z.url() });

export type UserProfile = z.output<typeof userProfileSchema>;
export type PictureRequest = z.input<typeof pictureRequestSchema>;

/**
 * Without a signal this gives undefined, and spreading that adds nothing, so the request has no
 * signal key at all.
 */
const optional = (signal: AbortSignal | undefined) => signal && { signal };

/** What the platform keeps about the signed-in user. */
export const getUserProfile = (signal?: AbortSignal): Promise<UserProfile> =>
  requestDashboardJson({
    method: "GET",
    path: "/api/users/profile",
    responseSchema: userProfileSchema,
    ...optional(signal),
  });

type UserProfileUpdate = z.input<typeof userProfileUpdateSchema>;

/** Changes what the platform keeps about the signed-in user, and lets every screen know. */
export const useUserProfileChange = () =>
  useChange({
    send: (change: UserProfileUpdate) =>
      requestDashboardJson({
        method: "PUT",
        path: "/api/users/profile",
        body: change,
        requestSchema: userProfileUpdateSchema,
        responseSchema: userProfileSchema,
      }),
    // A lost answer does not tell whether the change was stored. The profile is read again: if it
    // shows the change, it serves as the answer, otherwise undefined reports that nothing confirms
    // it.
    async ifUnanswered(change) {
      const profile = await getUserProfile();
      return shows(profile, change) ? profile : undefined;
    },
    // The session is invalidated too, as it may still hold what the user had before.
    onSuccess: () => invalidateDashboardAuthSession("session"),
  });

/** Where a new photo of the user can be sent. */
export async function requestAvatarUploadUrl(picture: PictureRequest, signal?: AbortSignal) {
  getDashboardPlatform();
  return requestDashboardJson({
    method: "POST",
    path: "/api/users/avatar/upload-url",
    body: picture,
    requestSchema: pictureRequestSchema,
    responseSchema: avatarAnswerSchema,
    ...optional(signal),
  });
}

/** Where the logo of an organization can be sent. */
export async function requestOrganizationLogoUploadUrl(picture: PictureRequest, signal?: AbortSignal) {
  getDashboardPlatform();
  return requestDashboardJson({
    method: "POST",
    path: "/api/users/organization-logo/upload-url",
    body: picture,
    requestSchema: pictureRequestSchema,
    responseSchema: logoAnswerSchema,
    ...optional(signal),
  });
}
