/** What the auth service tells of a user, as far as screens show it. */
type AuthUser = {
  id?: string | null;
  name?: string | null;
  firstName?: string | null;
  lastName?: string | null;
  email?: string | null;
  emailVerified?: boolean | null;
  phoneNumber?: string | null;
  phoneNumberVerified?: boolean | null;
  image?: string | null;
  role?: string | null;
};

/**
 * The form that screens read: what is missing is null, and the two verified flags are plain
 * booleans.
 */
export type SessionUser = {
  id: string;
  name: string | null;
  firstName: string | null;
  lastName: string | null;
  email: string | null;
  emailVerified: boolean;
  phoneNumber: string | null;
  phoneNumberVerified: boolean;
  image: string | null;
  role: string | null;
};

/**
 * No user without an id, and an empty id counts as none. For { id: "u1" } the name becomes null
 * and emailVerified false. An empty name stays "", since ?? replaces only null and undefined.
 */
export function toSessionUser(user: AuthUser | null | undefined): SessionUser | null {
  if (!user?.id) return null;
  return {
    id: user.id,
    name: user.name ?? null,
    firstName: user.firstName ?? null,
    lastName: user.lastName ?? null,
    email: user.email ?? null,
    emailVerified: Boolean(user.emailVerified),
    phoneNumber: user.phoneNumber ?? null,
    phoneNumberVerified: Boolean(user.phoneNumberVerified),
    image: user.image ?? null,
    role: user.role ?? null,
  };
}
