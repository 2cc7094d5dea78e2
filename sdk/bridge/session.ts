/** Why the host moved the session on. */
export type SessionTransitionReason = "authenticated" | "signed-out" | "organization-switched";

/** Sent to the page after every committed change of who is signed in, or for which organization. */
export type SessionChangedEvent = { epoch: number; reason: SessionTransitionReason };

/** Whose data a request belongs to, as the API service token says. */
export type SessionIdentity = { organizationId: string; subject: string; supportContextOrganizationId?: string };

/** The signed-in person as pages may see them. */
export type DesktopAuthUser = {
  id: string;
  email: string;
  emailVerified: boolean;
  locale?: "de" | "en";
  name: string;
  firstName?: string;
  lastName?: string;
  phoneNumber: string | null;
  phoneNumberVerified: boolean;
};
