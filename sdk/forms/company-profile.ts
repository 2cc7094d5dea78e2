/*
 * Holds the shapes of a fleet's text about itself: the change that is sent, the current text and
 * its past versions. Only the change is held to the maximum length and refuses unknown fields;
 * stored texts are read whatever their length, so lowering the limit does not make old ones
 * unreadable.
 */
import { z } from "zod";
import { versionField } from "./fields";

export const COMPANY_PROFILE_MAX_LENGTH = 10_000;

/** What the fleet writes about itself, and the version it has changed. */
export const companyProfileWriteSchema = z.strictObject({
  profile: z.string().max(COMPANY_PROFILE_MAX_LENGTH),
  expectedVersion: versionField,
});

export const companyProfileSchema = z.object({
  profile: z.string(),
  version: versionField,
  updatedAt: z.string().nullable(),
});

export const companyProfileHistorySchema = z.object({
  versions: z.array(
    z.object({
      version: versionField,
      profile: z.string(),
      updatedAt: z.string(),
      updatedByName: z.string().nullable(),
    }),
  ),
});

export type CompanyProfile = z.infer<typeof companyProfileSchema>;
export type CompanyProfileVersion = z.infer<typeof companyProfileHistorySchema>["versions"][number];
