import { verifyJwsAccessToken } from "better-auth/oauth2";
import { API_ACCESS_SCOPE, normalizeRoleList, type OrganizationType } from "#auth-config";
import type { Clock } from "../clock";
import type { AuthServer } from "./auth-server";
import type { AuthTables } from "./auth-tables";
import { isTokenExpired } from "./token-age";

/** Who asks: a person, in the organization for which the token or session was made. */
export type Caller = {
  userId: string;
  name: string;
  email: string;
  organizationId: string;
  organizationName: string;
  organizationType: OrganizationType;
  memberId: string;
  roles: string[];
};

/** A signed-in person, who may not belong to any organization yet. */
export type Person = { userId: string; organizationId?: string };

export type IdentifyPerson = (headers: Headers) => Promise<Person | undefined>;

export type Identify = (headers: Headers) => Promise<Caller | undefined>;

/** Tells who sent a request: by service token (desktop) or by session cookie (web). Nobody when neither holds. */
export function createIdentifyPerson(
  origin: string,
  tables: AuthTables,
  auth: AuthServer,
  clock: Clock,
): IdentifyPerson {
  const jwksFetch = async () => ({
    keys: tables.jwks.map((row) => ({
      ...JSON.parse(String(row.publicKey)),
      kid: String(row.id),
      alg: String(row.alg ?? "EdDSA"),
    })),
  });

  return async (headers) => {
    const authorization = headers.get("authorization");
    if (authorization === null) {
      const session = headers.has("cookie") ? await auth.api.getSession({ headers }) : null;
      return session
        ? { userId: session.user.id, organizationId: session.session.activeOrganizationId ?? undefined }
        : undefined;
    }
    const [, token] = /^Bearer (\S+)$/i.exec(authorization) ?? [];
    if (!token) return undefined;
    try {
      const claims = await verifyJwsAccessToken(token, {
        jwksFetch,
        // How old the token may be is not this machine's clock to say.
        verifyOptions: { audience: origin, issuer: `${origin}/auth`, typ: "at+jwt", currentDate: new Date(0) },
      });
      if (isTokenExpired(claims, clock.now())) return undefined;
      if (!String(claims.scope).split(" ").includes(API_ACCESS_SCOPE)) return undefined;
      return { userId: String(claims.sub), organizationId: claims.organization_id as string | undefined };
    } catch {
      return undefined;
    }
  };
}

/** Tells for whom a request is done: the services know members only. */
export function createIdentify(tables: AuthTables, identifyPerson: IdentifyPerson): Identify {
  return async (headers) => {
    const person = await identifyPerson(headers);
    return describeCaller(tables, person?.userId, person?.organizationId);
  };
}

/** A member as the services see him; nothing once the person has left the organization. */
export function describeCaller(tables: AuthTables, userId?: string, organizationId?: string): Caller | undefined {
  const user = tables.user.find((row) => row.id === userId);
  const organization = tables.organization.find((row) => row.id === organizationId);
  const member = tables.member.find((row) => row.userId === userId && row.organizationId === organizationId);
  if (!user || !organization || !member) return undefined;
  return {
    userId: String(user.id),
    name: String(user.name),
    email: String(user.email),
    organizationId: String(organization.id),
    organizationName: String(organization.name),
    organizationType: organization.type as OrganizationType,
    memberId: String(member.id),
    roles: normalizeRoleList(member.role),
  };
}
