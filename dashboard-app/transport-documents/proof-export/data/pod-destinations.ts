/*
 * Holds the requests that the proof export screens send about destinations: listing, saving,
 * deleting, subscribing, replaying, testing, and connecting DocuWare. Each call goes through
 * requestDashboardJson with a schema for the answer, and most callers get just the useful part of
 * it. Failures normally reach the caller as a rejected promise. The connection test and the
 * mapping check differ, as they turn an expected refusal into a result that the screen can show.
 */
import { z } from "zod";
import { DashboardApiError, encodePathSegment, requestDashboardJson } from "#app/runtime";
import {
  type PodReplay,
  podDestinationUpdateSchema,
  podDestinationWebCreateSchema,
  podReplaySchema,
  podSubscriptionSchema,
} from "#sdk/forms";
import {
  POD_UPLOADED_EVENT,
  podConnectionAnswerSchema,
  podDestinationAnswerSchema,
  podDestinationListSchema,
  podReplayAnswerSchema,
  podSubscriptionAnswerSchema,
  podTestDeliveryAnswerSchema,
} from "../rules/destination";
import type { DocuwareMapping } from "../rules/docuware";

const path = "/api/pod/destinations";
/**
 * The id is encoded but rest is appended as it stands, so rest must be a fixed path that starts
 * with a slash. An id "7" with "/test" gives "/api/pod/destinations/7/test".
 */
const pathOf = (id: string, rest = "") => `${path}/${encodePathSegment(id, "POD destination identifier")}${rest}`;

/**
 * Accepts only success: true, so an answer that says false does not count as done.
 */
const doneSchema = z.object({ success: z.literal(true) });

export const listPodDestinations = async (signal?: AbortSignal) =>
  (
    await requestDashboardJson({
      method: "GET",
      path,
      responseSchema: podDestinationListSchema,
      ...(signal && { signal }),
    })
  ).destinations;

/** Saves a checked form; without an id it makes a new destination. */
export async function savePodDestination({ id, payload }: { id: string | undefined; payload: object }) {
  // An empty id counts as missing and leads to a POST. No request schema is passed here because
  // create and edit have different ones; isPodPayloadValid picks between them.
  const { destination } = await requestDashboardJson({
    ...(id ? { method: "PATCH", path: pathOf(id) } : { method: "POST", path }),
    body: payload,
    responseSchema: podDestinationAnswerSchema,
  });
  return destination;
}

/** Whether the platform would take a request at all. */
export const isPodPayloadValid = (payload: object, mode: "create" | "edit"): boolean =>
  (mode === "create" ? podDestinationWebCreateSchema : podDestinationUpdateSchema).safeParse(payload).success;

/**
 * Resolves with the parsed answer, which says no more than that the deletion succeeded.
 */
export const deletePodDestination = (id: string) =>
  requestDashboardJson({ method: "DELETE", path: pathOf(id), responseSchema: doneSchema });

/**
 * The same request turns the subscription on and off. It concerns the upload event alone.
 */
export const switchPodSubscription = ({ id, enabled }: { id: string; enabled: boolean }) =>
  requestDashboardJson({
    method: "POST",
    path: pathOf(id, "/subscriptions"),
    body: { eventType: POD_UPLOADED_EVENT, enabled },
    requestSchema: podSubscriptionSchema,
    responseSchema: podSubscriptionAnswerSchema,
  });

/**
 * The key is a separate argument because it belongs to the attempt, not to the content. Repeating
 * an attempt with the same key lets the server recognise it instead of queueing the proofs twice.
 */
export const replayPodEvents = ({ id, replay }: { id: string; replay: PodReplay }, idempotencyKey: string) =>
  requestDashboardJson({
    method: "POST",
    path: pathOf(id, "/replay"),
    body: replay,
    requestSchema: podReplaySchema,
    responseSchema: podReplayAnswerSchema,
    idempotencyKey,
  });

export const sendPodTestDelivery = async (id: string) =>
  (
    await requestDashboardJson({
      method: "POST",
      path: pathOf(id, "/test-delivery"),
      body: {},
      responseSchema: podTestDeliveryAnswerSchema,
    })
  ).result;

/**
 * The failures a screen has texts for. The type below is derived from this list, so a new code is
 * added here and needs a text as well.
 */
const FAILURES = [
  "host_key_confirmation_required",
  "host_key_changed",
  "sign_in_rejected",
  "permission_denied",
  "unreachable",
] as const;

export type PodConnectionFailure = (typeof FAILURES)[number];

/**
 * Checking success narrows the type, so failure can be read only from a failed test. The
 * fingerprint is present in both cases, since a refusal may be the very moment it has to be shown.
 */
export type PodConnectionTest =
  | { success: true; remoteRef: string | null; hostKeySha256: string | null }
  | { success: false; failure: PodConnectionFailure; hostKeySha256: string | null };

/** Tries to reach a server. The fingerprint is the one that the user has confirmed. */
export async function testPodDestination(
  id: string,
  hostKeySha256?: string,
  signal?: AbortSignal,
): Promise<PodConnectionTest> {
  // Without a confirmed fingerprint the body is an empty object; the key is left out rather than
  // sent empty.
  const answer = await requestDashboardJson({
    method: "POST",
    path: pathOf(id, "/test"),
    body: hostKeySha256 ? { hostKeySha256 } : {},
    responseSchema: podConnectionAnswerSchema,
    ...(signal && { signal }),
  });
  // A fingerprint missing from the answer becomes null, so callers need to handle just one form of
  // "none".
  const { remoteRef, hostKeySha256: shown = null } = answer.result;
  if (answer.success) return { success: true, remoteRef, hostKeySha256: shown };
  // A code that is not in the list, or no code at all, is reported as "unreachable", which keeps
  // the result within the declared type.
  const failure = FAILURES.find((code) => code === answer.code) ?? "unreachable";
  return { success: false, failure, hostKeySha256: shown };
}

/** Asks DocuWare whether it has the fields that a mapping names. */
export async function validateDocuwareMapping(
  id: string,
  fieldMappings: readonly DocuwareMapping[],
  signal?: AbortSignal,
): Promise<{ success: true; error: null } | { success: false; error: string }> {
  // The const assertion keeps the method as the literal "POST"; after the spread below it would
  // otherwise be a plain string.
  const request = { method: "POST", path: pathOf(id, "/docuware/validate-mapping"), body: { fieldMappings } } as const;
  try {
    await requestDashboardJson({ ...request, responseSchema: doneSchema, ...(signal && { signal }) });
    return { success: true, error: null };
  } catch (error) {
    // A cancelled check says nothing about the mapping, so it is thrown on and not shown as a
    // rejection. The signal is looked at first, as the error of an aborted request may bear
    // another name.
    if (signal?.aborted || (error instanceof Error && error.name === "AbortError")) throw error;
    // Only messages of the dashboard's API are shown to the user; other errors, such as a failed
    // connection, get the fixed text.
    const message = error instanceof DashboardApiError ? error.message : "DocuWare rejected the mapping";
    return { success: false, error: message };
  }
}

const fieldSchema = z.object({
  fieldName: z.string(),
  label: z.string(),
  type: z.string().nullable(),
  required: z.boolean(),
  readOnly: z.boolean(),
  visible: z.boolean(),
  selectListOnly: z.boolean(),
});
const dialogSchema = z.object({ id: z.string(), name: z.string(), fields: z.array(fieldSchema) });
/**
 * The selected ids may be null but must be present in the answer: nullable does not make a key
 * optional.
 */
const targetsSchema = z.object({
  success: z.literal(true),
  selectedFileCabinetId: z.string().nullable(),
  selectedStoreDialogId: z.string().nullable(),
  targets: z.array(
    z.object({ id: z.string(), name: z.string(), isBasket: z.boolean(), storeDialogs: z.array(dialogSchema) }),
  ),
});

/** The archives of a connected DocuWare. */
export const listDocuwareTargets = (id: string, signal?: AbortSignal) =>
  requestDashboardJson({
    method: "GET",
    path: pathOf(id, "/docuware/targets"),
    responseSchema: targetsSchema,
    ...(signal && { signal }),
  });

/** Where somebody lets the platform into his DocuWare. */
export const startDocuwareConnection = async (id: string) =>
  (
    await requestDashboardJson({
      method: "POST",
      path: pathOf(id, "/docuware/connect"),
      body: {},
      responseSchema: z.object({ success: z.literal(true), url: z.url() }),
    })
  ).url;
