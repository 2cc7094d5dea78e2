import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";

/** Whoever joined by phone alone has an address of this form until he adds a real one. */
const PHONE_ONLY_ADDRESS = new RegExp(`^sms-(\\d+)@invites\\.${PUBLIC_BASE_DOMAIN.replaceAll(".", "\\.")}$`, "i");

/** How an invited person is named in lists: by his address, or by the number behind a stand-in for one. */
export function formatInviteContact(contact: string): string {
  const [, digits] = PHONE_ONLY_ADDRESS.exec(contact.trim()) ?? [];
  return digits ? `+${digits}` : contact;
}

/** An address that people can write to; nothing for a stand-in. */
export function displayableEmail(email: string | null | undefined): string {
  const text = email?.trim() ?? "";
  return PHONE_ONLY_ADDRESS.test(text) ? "" : text;
}

/** Accounts that began with a phone number carry that number, or the stand-in address, as their name. */
export function isPlaceholderUserName(name: string | null | undefined): boolean {
  const text = name?.trim() ?? "";
  return PHONE_ONLY_ADDRESS.test(text) || /^\+?\d[\d\s]{5,}$/.test(text);
}

export type MemberRecord = {
  id: string;
  userId?: string | null | undefined;
  role?: unknown;
  user?:
    | {
        name?: string | null | undefined;
        email?: string | null | undefined;
        phone?: string | null | undefined;
        image?: string | null | undefined;
      }
    | null
    | undefined;
};

export type MemberDisplay = {
  id: string;
  userId: string;
  email: string;
  label: string;
  phone: string;
  role: string;
};

/** A member as lists name him: by name, else by phone, else by e-mail address. */
export function toMemberDisplay({ id, userId, role, user }: MemberRecord): MemberDisplay {
  const name = user?.name?.trim() ?? "";
  const email = displayableEmail(user?.email);
  const phone = user?.phone?.trim() ?? "";
  const label = (isPlaceholderUserName(name) ? "" : name) || phone || email;
  return {
    id,
    userId: userId ?? "",
    email,
    label,
    phone,
    role: Array.isArray(role) ? role.join(",") : String(role ?? ""),
  };
}
