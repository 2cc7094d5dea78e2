import { verifyJwsAccessToken } from "better-auth/oauth2";
import { API_ACCESS_SCOPE, normalizeRoleList, type OrganizationType } from "#auth-config";
import type { AuthServer } from "./auth-server";
import type { AuthTables } from "./auth-tables";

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

export type Identify = (headers: Headers) => Promise<Caller | undefined>;

/** Tells who sent a request: by service token (desktop) or by session cookie (web). Nobody when neither holds. */
export function createIdentify(origin: string, tables: AuthTables, auth: AuthServer): Identify {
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
        ? describeCaller(tables, session.user.id, session.session.activeOrganizationId ?? undefined)
        : undefined;
    }
    const [, token] = /^Bearer (\S+)$/i.exec(authorization) ?? [];
    if (!token) return undefined;
    try {
      const claims = await verifyJwsAccessToken(token, {
        jwksFetch,
        verifyOptions: { audience: origin, issuer: `${origin}/auth`, typ: "at+jwt" },
      });
      if (!String(claims.scope).split(" ").includes(API_ACCESS_SCOPE)) return undefined;
      return describeCaller(tables, claims.sub, claims.organization_id as string | undefined);
    } catch {
      return undefined;
    }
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
