/*
 * Sets up a better-auth server over in-memory tables and adds the platform's rules through the
 * library's hooks. What the library wants to send goes to deliver as a message, so codes and links
 * can be read from there. The hooks read and change the same tables object as the library; the
 * memberships in it decide where a session starts, who may found or invite, and who is told of a
 * departure. A session's active organization becomes the reference of the consent and from there
 * the organization_id claim of the access token, which caller.ts reads back.
 */
import { oauthProvider } from "@better-auth/oauth-provider";
import { passkey } from "@better-auth/passkey";
import { betterAuth } from "better-auth";
import { memoryAdapter } from "better-auth/adapters/memory";
import { APIError, createAuthMiddleware } from "better-auth/api";
import { emailOTP, jwt, organization, phoneNumber } from "better-auth/plugins";
import {
  API_ACCESS_SCOPE,
  accessControl,
  canGrantFleetRole,
  normalizeRoleList,
  ORGANIZATION_ROLES,
  primaryFleetRole,
} from "#auth-config";
import type { Clock } from "../clock";
import type { AuthTables } from "./auth-tables";
import { desktopSignIn } from "./desktop-sign-in";
import { phoneChallenge } from "./phone-challenge";
import { languageOf, type Words } from "./user-language";

export type AuthServerOptions = {
  /** The platform's origin: sign-in, API and tokens live on one. */
  origin: string;
  /**
   * The library and the hooks below share this one object. The hook afterDelete puts new arrays
   * under member and organization, so other code must read tables.member afresh instead of keeping
   * the array.
   */
  tables: AuthTables;
  clock: Clock;
  /** Takes what the platform would send by e-mail or to a phone. */
  deliver: (message: OutgoingMessage) => void;
  /** What the deletion of an account would do now: its workspaces may have changed since the mail. */
  deletionPlan: (userId: string) => { canDelete: boolean; deleteOrganizationIds: string[] };
  /** Somebody has accepted the invitation of a mail. */
  onMemberJoined: (userId: string, organizationId: string) => void;
  /** Somebody belongs to an organization no longer. */
  onMemberLeft: (userId: string, organizationId: string) => void;
};

export type OutgoingMessage = { to: string; kind: "email" | "phone"; subject: string; text: string };

/**
 * The script in new-password-page.ts posts to this path as a literal, so both must change
 * together. The token issuer is the origin plus /auth and doesn't follow from this value.
 */
export const AUTH_BASE_PATH = "/auth/api";

/**
 * Lifetimes below are in seconds: a session gets 30 * 86,400 = 2,592,000 and an invitation 14 *
 * 86,400 = 1,209,600.
 */
const DAY_SECONDS = 24 * 60 * 60;

export type AuthServer = {
  handler: (request: Request) => Promise<Response>;
  api: {
    getOAuthServerConfig: () => Promise<unknown>;
    getSession: (request: {
      headers: Headers;
    }) => Promise<{ user: { id: string }; session: { activeOrganizationId?: string | null } } | null>;
  };
};

/** The platform's authentication service: the real server with its tables in memory. */
export function createAuthServer(options: AuthServerOptions): AuthServer {
  const { origin, tables, clock, deliver, deletionPlan, onMemberJoined, onMemberLeft } = options;
  function mail(to: string, subject: Words, text: string): void {
    // The address must equal the stored one exactly; without an account the subject is English.
    // Only the subject is translated, since the text is a bare link or code.
    const user = tables.user.find(({ email }) => email === to);
    deliver({ to, kind: "email", subject: subject[user ? languageOf(user) : "en"], text });
  }
  return betterAuth({
    appName: "Trovela",
    baseURL: origin,
    basePath: AUTH_BASE_PATH,
    // The emulator only ever serves the machine it runs on.
    secret: "a-secret-for-the-platform-emulator-on-this-machine",
    database: memoryAdapter(tables),
    telemetry: { enabled: false },
    rateLimit: { enabled: false },
    logger: { level: "error" },
    trustedOrigins: [origin],
    session: { expiresIn: 30 * DAY_SECONDS },
    emailAndPassword: {
      enabled: true,
      sendResetPassword: async ({ user, url }) =>
        mail(user.email, { en: "Reset your password", de: "Passwort zurücksetzen" }, url),
    },
    emailVerification: {
      sendOnSignUp: true,
      sendVerificationEmail: async ({ user, url }) =>
        mail(user.email, { en: "Confirm your email address", de: "E-Mail-Adresse bestätigen" }, url),
    },
    user: {
      additionalFields: {
        locale: { type: "string", required: false },
        firstName: { type: "string", required: false },
        lastName: { type: "string", required: false },
      },
      deleteUser: {
        enabled: true,
        sendDeleteAccountVerification: async ({ user, url }) =>
          mail(
            user.email,
            { en: "Confirm your Trovela account deletion", de: "Löschung des Trovela-Accounts bestätigen" },
            url,
          ),
        beforeDelete: async ({ id }) => {
          // Throwing here stops the library before it removes the account, and the request is
          // answered with status 409. Two owners may both hold a mailed link: once the first is
          // gone, the plan refuses the second.
          if (deletionPlan(id).canDelete) return;
          throw new APIError("CONFLICT", {
            code: "DELETION_PLAN_CHANGED",
            message: "The account can't be deleted now",
          });
        },
        afterDelete: async ({ id }) => {
          // Noted before the memberships are removed: afterwards this filter would find none and
          // onMemberLeft would not be called. The plan in the next step is asked for at this point
          // too, while the member rows still stand.
          const own = tables.member.filter(({ userId }) => userId === id).map((row) => String(row.organizationId));
          const { deleteOrganizationIds } = deletionPlan(id);
          tables.member = tables.member.filter(({ userId }) => userId !== id);
          tables.organization = tables.organization.filter((row) => !deleteOrganizationIds.includes(String(row.id)));
          // Called last, so that whoever listens finds the tables already without the member and
          // the deleted organizations. Organizations that were just deleted are reported too.
          for (const organizationId of own) onMemberLeft(id, organizationId);
        },
      },
      changeEmail: { enabled: true },
    },
    hooks: {
      before: createAuthMiddleware(async ({ path, body }) => {
        // The library takes an object alone; on the platform null empties an organization's free data.
        if (path !== "/organization/update" || body?.data?.metadata !== null) return undefined;
        // The request goes on with this body instead: data { name: "A", metadata: null } becomes {
        // name: "A", metadata: {} }. Absent metadata is undefined, not null, and is left alone.
        return { context: { body: { ...body, data: { ...body.data, metadata: {} } } } };
      }),
    },
    databaseHooks: {
      session: {
        create: {
          // Silent authorization needs an organization, so a session begins in the first one of its user.
          before: async (session, context) => {
            // Notices and mails speak the language in which somebody has signed in.
            const [language] = /^(de|en)/.exec(context?.headers?.get("accept-language") ?? "") ?? [];
            const user = tables.user.find(({ id }) => id === session.userId);
            // Only the start of the header counts: "de-AT,en;q=0.8" gives "de", while "fr,de"
            // gives nothing and leaves the stored locale as it is.
            if (user && language && languageOf(user) !== language) user.locale = language;
            // First means the earliest row in tables.member, so the order of the rows decides
            // where somebody with several memberships starts. Without a membership the value is
            // null, and postLogin below then doesn't send him to the organization page.
            const first = tables.member.find((member) => member.userId === session.userId);
            return { data: { ...session, activeOrganizationId: first?.organizationId ?? null } };
          },
        },
      },
    },
    plugins: [
      jwt({ jwt: { issuer: `${origin}/auth` } }),
      organization({
        ac: accessControl,
        roles: ORGANIZATION_ROLES,
        creatorRole: "owner",
        invitationExpiresIn: 14 * DAY_SECONDS,
        schema: { organization: { additionalFields: { type: { type: "string", required: false, input: true } } } },
        sendInvitationEmail: async ({ email, organization: { name }, id, inviter }) => {
          // The inviter's locale decides, not that of the invited address, which may have no
          // account yet. Any value but "de", or none, gives English, for the subject and the path
          // alike.
          const isGerman = (inviter.user as { locale?: string }).locale === "de";
          const subject = isGerman ? `Einladung zu ${name}` : `Join ${name}`;
          const text = `${origin}/${isGerman ? "de" : "en"}/accept-invitation/${id}`;
          deliver({ to: email, kind: "email", subject, text });
        },
        organizationHooks: {
          // A customer has one workspace of each kind.
          beforeCreateOrganization: async ({ organization: { type }, user }) => {
            const isOwn = (organizationId: unknown) =>
              tables.member.some((row) => row.userId === user.id && row.organizationId === organizationId);
            // Membership in any role counts for business and personal workspaces, while the fleet
            // rule below counts owners only: a plain member of one fleet may still found his own.
            const exists = tables.organization.some((row) => row.type === type && isOwn(row.id));
            if (exists && (type === "business" || type === "personal")) {
              throw new APIError("CONFLICT", { message: `You already have a ${type} workspace` });
            }
            const ownsFleet = tables.member.some(
              ({ userId, role, organizationId }) =>
                userId === user.id &&
                normalizeRoleList(role).includes("owner") &&
                tables.organization.some((row) => row.id === organizationId && row.type === "fleet"),
            );
            if (type === "fleet" && ownsFleet) {
              throw new APIError("CONFLICT", { code: "FLEET_ALREADY_OWNED", message: "You already own a fleet" });
            }
          },
          afterAcceptInvitation: async ({ member }) => onMemberJoined(member.userId, member.organizationId),
          afterRemoveMember: async ({ member }) => onMemberLeft(member.userId, member.organizationId),
          beforeCreateInvitation: async ({ invitation: { role, organizationId }, inviter, organization: { type } }) => {
            const member = tables.member.find(
              (row) => row.userId === inviter.id && row.organizationId === organizationId,
            );
            const position = primaryFleetRole(role);
            // Only fleets are checked here. A role without a fleet position is refused outright;
            // otherwise the inviter's own role in this same organization must be able to grant it.
            if (type === "fleet" && !(position && canGrantFleetRole(member?.role, position))) {
              throw new APIError("FORBIDDEN", { message: "You are not allowed to invite a member with this role" });
            }
          },
        },
      }),
      phoneNumber({
        sendOTP: async ({ phoneNumber: to, code }) =>
          deliver({ to, kind: "phone", subject: "Verification code", text: code }),
      }),
      emailOTP({
        changeEmail: { enabled: true },
        sendVerificationOnSignUp: true,
        sendVerificationOTP: async ({ email, otp }) =>
          mail(email, { en: "Verification code", de: "Bestätigungscode" }, otp),
      }),
      passkey(),
      phoneChallenge(),
      desktopSignIn(clock),
      oauthProvider({
        loginPage: "/en/login",
        consentPage: "/consent",
        scopes: ["openid", "offline_access", API_ACCESS_SCOPE],
        grantTypes: ["authorization_code", "refresh_token"],
        resources: [{ identifier: origin }],
        enforcePerClientResources: false,
        advertisedMetadata: { token_endpoint_auth_methods_supported: ["none"] },
        silenceWarnings: { oauthAuthServerConfig: true, openidConfig: true },
        postLogin: {
          page: "/organization",
          // Whoever has no organization yet gets a token too: with it he founds one or joins one.
          shouldRedirect: ({ session, user }) =>
            !session.activeOrganizationId && tables.member.some(({ userId }) => userId === user.id),
          // What is returned here comes back below as referenceId, so a token stays with the
          // organization it was made for; after a switch a new token is needed.
          consentReferenceId: ({ session }) => session.activeOrganizationId as string | undefined,
        },
        // Tokens are verified in caller.ts as of 1970, so the machine's time can't make them
        // expire there; the claims then go to isTokenExpired with the platform's clock. Advancing
        // that clock therefore ages a token without waiting.
        customAccessTokenClaims: ({ referenceId }) => ({
          organization_id: referenceId,
          issued_at_ms: clock.now().getTime(),
        }),
      }),
    ],
  });
}
