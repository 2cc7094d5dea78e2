import * as z from "zod/mini";
import { requestDashboardJson } from "#app/runtime";

export const MEMBER_SETUP_STEPS = ["password", "profile", "email_add", "email_verify", "phone", "terms"] as const;

const step = z.enum(MEMBER_SETUP_STEPS);
const success = z.literal(true);

const entrySchema = z.object({
  memberId: z.string(),
  name: z.nullish(z.string()),
  /** One role, or several with commas. */
  role: z.string(),
  currentStep: step,
  /** A reminder may be sent now. */
  canRemind: z.boolean(),
});

const previewSchema = z.object({
  currentStep: step,
  channel: z.enum(["email", "sms"]),
  recipient: z.string(),
  message: z.string(),
  /** Names exactly what was shown: nothing else will be sent. */
  fingerprint: z.string(),
});

const listSchema = z.object({ members: z.array(entrySchema), success });
const previewAnswerSchema = z.object({ preview: z.nullable(previewSchema), success });
const sentSchema = z.object({ success });

/** Somebody who has joined but not finished his account. */
export type MemberSetupEntry = z.output<typeof entrySchema>;
export type MemberSetupPreview = z.output<typeof previewSchema>;

const ROOT = "/api/fleet/member-setup";

function memberSetupPath(memberId: string): string {
  const id = memberId.trim();
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not come in.
  if (!id || id.length > 200 || /[\u0000-\u001f\u007f]/.test(id)) throw new Error("Invalid member ID");
  return `${ROOT}/${encodeURIComponent(id)}`;
}

export async function listFleetMemberSetup(organizationId: string, signal?: AbortSignal): Promise<MemberSetupEntry[]> {
  const path = `${ROOT}?organizationId=${encodeURIComponent(organizationId)}`;
  return (await requestDashboardJson({ method: "GET", path, responseSchema: listSchema, signal })).members;
}

/** The reminder that would be sent; nothing for a member who has finished meanwhile. */
export async function previewFleetMemberSetup(
  organizationId: string,
  memberId: string,
  locale: string,
  signal?: AbortSignal,
): Promise<MemberSetupPreview | null> {
  const { preview } = await requestDashboardJson({
    method: "POST",
    path: `${memberSetupPath(memberId)}/preview`,
    body: { organizationId, locale },
    responseSchema: previewAnswerSchema,
    signal,
  });
  return preview;
}

type Reminder = {
  member: Pick<MemberSetupEntry, "memberId">;
  locale: string;
  fingerprint: string;
  /** The same for each try of one reminder. */
  requestId: string;
};

export async function sendFleetMemberSetupReminder(
  organizationId: string,
  { member, ...reminder }: Reminder,
): Promise<void> {
  await requestDashboardJson({
    method: "POST",
    path: `${memberSetupPath(member.memberId)}/remind`,
    body: { organizationId, ...reminder },
    responseSchema: sentSchema,
  });
}
