import type { z } from "zod";
import type { Permission } from "#auth-config";
import type { Caller, Person } from "../auth/caller";
import { hasPermission } from "../rpc/caller-context";

export type RestRequest<Body = undefined> = {
  /** The segments that the path's template names, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  body: Body;
  /** What the caller reads. */
  language: "de" | "en";
  person: Person;
  /** The person as a member; nobody without an active organization. */
  caller: Caller | undefined;
};

export type RestRoute = {
  method: string;
  path: RegExp;
  bodySchema?: z.ZodType;
  /** Answers strangers too; they have no user id. */
  isPublic?: boolean;
  /** Answers the JSON that is sent back, or a response of another kind. */
  answer: (request: RestRequest<never>) => unknown;
};

/** A route without a body. A name in braces stands for one segment of the path. */
export function route(method: string, template: string, answer: (request: RestRequest) => unknown): RestRoute {
  return { method, path: pathPattern(template), answer };
}

/** A route with a JSON body. */
export function routeWithBody<Schema extends z.ZodType>(
  method: string,
  template: string,
  bodySchema: Schema,
  answer: (request: RestRequest<z.output<Schema>>) => unknown,
): RestRoute {
  return { method, path: pathPattern(template), bodySchema, answer };
}

const pathPattern = (template: string) => new RegExp(`^${template.replace(/\{(\w+)\}/g, "(?<$1>[^/]+)")}$`);

/** Why a request is refused. Screens map the code to a text. */
export class RestRefusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const notFound = (what: string) => new RestRefusal(404, "not_found", `${what} not found`);

export const forbidden = (message = "your role does not allow this") => new RestRefusal(403, "forbidden", message);

/** The caller as a member of the active organization. */
export function memberOf({ caller }: Pick<RestRequest, "caller">): Caller {
  if (!caller) throw new RestRefusal(412, "organization_required", "choose a workspace first");
  return caller;
}

export function memberWith(request: Pick<RestRequest, "caller">, permission: Permission): Caller {
  const caller = memberOf(request);
  if (!hasPermission(caller, permission)) throw forbidden();
  return caller;
}
