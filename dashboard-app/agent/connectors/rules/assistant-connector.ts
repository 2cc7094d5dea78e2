import { z } from "zod";

/** Where people have their mail and calendar, in the order in which screens list them. */
export const ASSISTANT_CONNECTOR_PROVIDERS = ["microsoft", "google"] as const;
export type AssistantConnectorProvider = (typeof ASSISTANT_CONNECTOR_PROVIDERS)[number];

const provider = z.enum(ASSISTANT_CONNECTOR_PROVIDERS);
const capabilities = z.object({
  mailRead: z.boolean(),
  mailDraft: z.boolean(),
  mailSend: z.boolean(),
  calendarRead: z.boolean(),
  calendarWrite: z.boolean(),
});
/** What the assistant may do with an account. */
export type AssistantConnectorCapabilities = z.infer<typeof capabilities>;

const connection = z.object({
  id: z.string(),
  accountEmail: z.string().nullable(),
  accountName: z.string().nullable(),
  capabilities,
  status: z.enum(["active", "reauth_required"]),
  createdAt: z.string(),
  /** Changes each time that somebody signs in at the provider. */
  connectedAt: z.string(),
  lastUsedAt: z.string().nullable(),
});
export type AssistantConnectorConnection = z.infer<typeof connection>;

const connector = z.object({
  provider,
  /** The provider cannot be connected yet. */
  available: z.boolean(),
  offers: capabilities,
  connection: connection.nullable(),
});
export type AssistantConnector = z.infer<typeof connector>;

export const connectorListSchema = z.object({ connectors: z.array(connector) });
export const connectorAuthorizationSchema = z.object({
  // A window of ours goes there: an address that holds a script would run with our rights.
  authorizationUrl: z.url({ protocol: /^https?$/ }),
});
export const connectorDisconnectionSchema = z.object({ disconnected: z.boolean() });

const connectorResult = z.object({
  type: z.literal("trovela:assistant-connector"),
  provider: provider.nullable(),
  success: z.boolean(),
  code: z.string().nullable(),
});
/** What the page tells us on which a sign-in at a provider ends. */
export type AssistantConnectorResult = z.infer<typeof connectorResult>;

export const parseAssistantConnectorResult = (value: unknown): AssistantConnectorResult | undefined =>
  connectorResult.safeParse(value).data;

/** The connectors in their order on screen. */
export const inProviderOrder = (connectors: readonly AssistantConnector[]): AssistantConnector[] =>
  ASSISTANT_CONNECTOR_PROVIDERS.flatMap((name) => connectors.find((entry) => entry.provider === name) ?? []);

export const activeConnectorProviders = (connectors: readonly AssistantConnector[]): AssistantConnectorProvider[] =>
  inProviderOrder(connectors).flatMap((entry) => (entry.connection?.status === "active" ? entry.provider : []));

export type ConnectorCapabilityKey = "mailRead" | "calendar" | "mailDraft" | "mailSend" | "calendarWrite";

/** What is said of a connector's abilities. Only accounts of Microsoft let the assistant write. */
export function connectorCapabilityKeys({ provider: name, offers, connection: held }: AssistantConnector) {
  const granted = held?.capabilities ?? offers;
  const writes = name === "microsoft";
  const keys: (ConnectorCapabilityKey | false)[] = [
    granted.mailRead && "mailRead",
    granted.calendarRead && "calendar",
    writes && granted.mailDraft && "mailDraft",
    writes && granted.mailSend && "mailSend",
    writes && granted.calendarWrite && "calendarWrite",
  ];
  return keys.filter((key) => key !== false);
}
