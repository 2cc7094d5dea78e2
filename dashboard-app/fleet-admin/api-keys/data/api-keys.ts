import { DashboardApiError, encodePathSegment, getDashboardPlatform, requestDashboardJson } from "#app/runtime";
import {
  API_KEY_CREATE_REQUEST,
  API_KEY_CREATE_RESPONSE,
  API_KEY_EXPIRY_DAYS,
  API_KEY_LIST_RESPONSE,
  API_KEY_REVOKE_RESPONSE,
  API_KEY_SCOPES,
  type ApiKeyCreateRequest,
  type ApiKeyList,
  type ApiKeyScope,
  type CreatedApiKey,
} from "#sdk/forms";

const path = "/api/organizations/api-keys";

export const listApiKeys = (signal?: AbortSignal): Promise<ApiKeyList> =>
  requestDashboardJson({ method: "GET", path, responseSchema: API_KEY_LIST_RESPONSE, signal });

/** Makes a key. Its secret is in this answer and nowhere else. */
export async function createApiKey(body: ApiKeyCreateRequest, idempotencyKey: string): Promise<CreatedApiKey> {
  await getDashboardPlatform().beforeCredentialIssuance?.();
  const { key } = await requestDashboardJson({
    method: "POST",
    path,
    body,
    requestSchema: API_KEY_CREATE_REQUEST,
    responseSchema: API_KEY_CREATE_RESPONSE,
    idempotencyKey,
  });
  return key;
}

export async function revokeApiKey(id: string): Promise<void> {
  await requestDashboardJson({
    method: "DELETE",
    path: `${path}/${encodePathSegment(id, "API key identifier")}`,
    responseSchema: API_KEY_REVOKE_RESPONSE,
  });
}

/** The member may not manage keys. */
export const isApiKeyForbidden = (error: unknown): boolean =>
  error instanceof DashboardApiError && error.status === 403;

export const parseExpiryChoice = (text: string): ApiKeyCreateRequest["expiresInDays"] =>
  API_KEY_EXPIRY_DAYS.find((days) => String(days) === text) ?? null;

/** Whether a key can have this scope. For forms that take the scopes of a key as text. @public */
export const isKnownApiKeyScope = (text: string): text is ApiKeyScope =>
  (API_KEY_SCOPES as readonly string[]).includes(text);
