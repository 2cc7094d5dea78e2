/*
 * Reads pages of shop orders and asks for another attempt at a delivery whose import was given up.
 * Both calls run through one wrapper, which turns whatever they throw into a single error type
 * with a message and the original error as its cause.
 */
import { z } from "zod";
import { encodePathSegment, requestDashboardJson } from "#app/runtime";
import {
  type CommerceFilters,
  type CommerceOperationsPage,
  commerceOperationsPageSchema,
  commerceOperationsQuery,
} from "../rules/commerce-operations";

/** Shop orders could not be read or changed. */
export class CommerceOperationsRequestError extends Error {
  override readonly name = "CommerceOperationsRequestError";
}

async function request<Answer>(fallback: string, work: () => Promise<Answer>): Promise<Answer> {
  try {
    // The await has to stand inside the try: a bare returned promise would reject past the catch.
    return await work();
  } catch (error) {
    // A blank message, or a thrown value that is no Error, leaves this empty, and the fallback
    // text is used instead.
    const message = error instanceof Error ? error.message.trim() : "";
    throw new CommerceOperationsRequestError(message || fallback, { cause: error });
  }
}

/** One page of the shops' orders, the latest first. */
export const fetchCommerceOperations = (
  filters: CommerceFilters,
  cursor?: string | null,
  signal?: AbortSignal,
): Promise<CommerceOperationsPage> =>
  request("Commerce operations are temporarily unavailable.", () =>
    requestDashboardJson({
      method: "GET",
      path: `/api/commerce-operations/?${commerceOperationsQuery(filters, cursor)}`,
      responseSchema: commerceOperationsPageSchema,
      signal,
    }),
  );

const reason = z.object({ reason: z.string().min(1).max(256) });
/**
 * Further fields are let through, but a success other than true fails the check and ends as a
 * request error.
 */
const done = z.looseObject({ success: z.literal(true) });

/** Tries once more to make a delivery of an order whose import had been given up. */
export const redriveCommerceImportActivation = (activationId: string, idempotencyKey: string) =>
  request("The activation could not be retried.", () =>
    requestDashboardJson({
      method: "POST",
      path: `/api/commerce-import-activations/${encodePathSegment(activationId, "activation ID")}/redrive`,
      body: { reason: "Merchant requested retry from commerce operations" },
      requestSchema: reason,
      responseSchema: done,
      idempotencyKey,
    }),
  );
