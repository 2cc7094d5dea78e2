/*
 * Wraps the connector endpoints of the dashboard API: list, authorize and disconnect. Each request
 * names the schema for its answer, and the first two unwrap the one field that callers need. The
 * origin helper at the end serves the check of window messages.
 */
import { requestDashboardJson, resolveApiUrl } from "#app/runtime";
import {
  type AssistantConnectorProvider,
  connectorAuthorizationSchema,
  connectorDisconnectionSchema,
  connectorListSchema,
} from "../rules/assistant-connector";

const PATH = "/api/fleet/connectors";

export async function listAssistantConnectors(signal?: AbortSignal) {
  const answer = await requestDashboardJson({
    method: "GET",
    path: PATH,
    responseSchema: connectorListSchema,
    ...(signal && { signal }),
  });
  return answer.connectors;
}

/** Answers where the user signs in at the provider. */
export async function authorizeAssistantConnector(provider: AssistantConnectorProvider, locale: string) {
  // Anything but exactly "de" asks for English: "fr" and "de-AT" both give "en".
  const language = locale === "de" ? "de" : "en";
  const answer = await requestDashboardJson({
    method: "POST",
    path: `${PATH}/${provider}/authorize?language=${language}`,
    responseSchema: connectorAuthorizationSchema,
  });
  return answer.authorizationUrl;
}

/**
 * Hands back the whole answer, an object with the disconnected flag.
 */
export const disconnectAssistantConnector = (provider: AssistantConnectorProvider) =>
  requestDashboardJson({
    method: "DELETE",
    path: `${PATH}/${provider}`,
    responseSchema: connectorDisconnectionSchema,
  });

/** Only from there comes the word that a sign-in at a provider has ended. */
export const assistantConnectorOrigin = (): string => new URL(resolveApiUrl("/fleet/connectors")).origin;
