import type { NetworkDestination } from "#sdk/bridge";

export const DEFAULT_MAX_BODY_BYTES = 1_048_576;

/** What a request to one route, or to a group of like ones, may hold. What is not named here is refused. */
export type NetworkRouteRule = {
  destination: NetworkDestination;
  method: string;
  /** Matches the whole path, escapes kept. */
  path: RegExp;
  queryKeys?: readonly string[];
  requiredQueryKeys?: readonly string[];
  /** The only values of a key. */
  queryValues?: Readonly<Record<string, readonly string[]>>;
  /** One of these is then mandatory. */
  contentTypes?: readonly string[];
  /** Forbidden when absent. */
  bodyRequirement?: "required" | "forbidden";
  maxBodyBytes?: number;
  requiresIdempotencyKey?: boolean;
  /** Throws when the body is not what the route takes. */
  bodyValidator?: (body: ArrayBuffer) => void;
};
