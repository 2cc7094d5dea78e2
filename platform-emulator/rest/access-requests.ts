/*
 * Keeps the open requests to join an organization in `store.values`, one entry per request, and
 * announces changes on the organization's join topic. A request exists from `requestAccess` until
 * `closeAccessRequest` removes it; no outcome is recorded here.
 */
import { randomUUID } from "node:crypto";
import { buildFleetJoinTopic } from "#sdk/gateway";
import type { Backend } from "../backend";

/** Somebody's wish to join an organization, by its id or through a fleet's link. */
export type AccessRequest = {
  id: string;
  userId: string;
  organizationId: string;
  source: "workspace_id" | "join_link";
  createdAt: string;
};

const KEY = "access-request/";

export const listAccessRequests = ({ store }: Pick<Backend, "store">): AccessRequest[] =>
  [...store.values].flatMap(([key, value]) => (key.startsWith(KEY) ? (value as AccessRequest) : []));

/** Files a request; the same one again changes nothing. */
export function requestAccess(backend: Backend, request: Omit<AccessRequest, "id" | "createdAt">): AccessRequest {
  const { store, clock, events } = backend;
  const { userId, organizationId } = request;
  // User and organization alone make a request the same one. Someone who asked by id and then
  // follows a join link gets the first request back, with its old `source` and without a new
  // event.
  const earlier = listAccessRequests(backend).find(
    (entry) => entry.userId === userId && entry.organizationId === organizationId,
  );
  if (earlier) return earlier;
  const filed = { id: randomUUID(), createdAt: clock.now().toISOString(), ...request };
  store.values.set(KEY + filed.id, filed);
  events.publish(buildFleetJoinTopic(organizationId), { requestId: filed.id });
  return filed;
}

/**
 * Publishes the same topic and payload as filing does, so a listener can't tell the two apart by
 * the event and has to look at the list.
 */
export function closeAccessRequest({ store, events }: Backend, { id, organizationId }: AccessRequest): void {
  store.values.delete(KEY + id);
  events.publish(buildFleetJoinTopic(organizationId), { requestId: id });
}
