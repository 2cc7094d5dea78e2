import type { Row } from "../auth/auth-tables";
import type { Backend } from "../backend";
import { listPhoneInvites } from "./phone-invites";

/** Somebody's open invitation into an organization, however it reached him. */
export type Invitation = {
  source: "email" | "phone";
  id: string;
  organizationId: string;
  role: string;
  answer: (status: "accepted" | "rejected") => void;
};

type Sent = {
  id: unknown;
  organizationId: unknown;
  role?: unknown;
  status: unknown;
  expiresAt: unknown;
  acceptedBy?: unknown;
};

/**
 * The open invitations that went to a user's own address or number. Before he has confirmed them, the code in the link that he
 * was sent is enough.
 */
export function invitationsTo(backend: Backend, userId: string, code = ""): Invitation[] {
  const { accounts, clock } = backend;
  const { email, emailVerified, phoneNumber, phoneNumberVerified }: Row =
    accounts.user.find((row) => row.id === userId) ?? {};
  const byMail = accounts.invitation.filter(
    (row) => (emailVerified || row.id === code) && String(row.email).toLowerCase() === String(email).toLowerCase(),
  );
  const byPhone = listPhoneInvites(backend).filter(
    (invite) => invite.code === code || (phoneNumberVerified && invite.phoneNumber === phoneNumber),
  );

  const open = (source: Invitation["source"], sent: Sent, id = String(sent.id)): Invitation[] =>
    sent.status === "pending" && new Date(sent.expiresAt as Date | string) > clock.now()
      ? [
          {
            source,
            id,
            organizationId: String(sent.organizationId),
            role: String(sent.role ?? "member"),
            answer: (status) => {
              sent.status = status;
              if (source === "phone" && status === "accepted") sent.acceptedBy = userId;
            },
          },
        ]
      : [];
  return [
    ...byMail.flatMap((row) => open("email", row as Sent)),
    ...byPhone.flatMap((invite) => open("phone", invite, invite.code)),
  ];
}
