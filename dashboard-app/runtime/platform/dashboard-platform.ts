import type { Transport } from "@connectrpc/connect";
import type { DesktopAuthOperation, DesktopAuthResult } from "#sdk/auth";
import type {
  DesktopAuthUser,
  DesktopBridge,
  DesktopNotification,
  NetworkRequest,
  SessionChangedEvent,
  SessionIdentity,
} from "#sdk/bridge";
import type { Surface } from "#ui/environment";
import type { DashboardCapabilities } from "./capabilities";

export type DashboardNetworkRequest = NetworkRequest & { signal?: AbortSignal };

export type DashboardNetwork = { request(request: DashboardNetworkRequest): Promise<Response> };

export type FileDownload = { url: string; maxBytes: number; signal?: AbortSignal };
export type FileUpload = { url: string; body: Blob; headers?: Record<string, string>; signal?: AbortSignal };

export type DashboardFiles = {
  download(download: FileDownload): Promise<Blob>;
  upload(upload: FileUpload): Promise<{ status: number }>;
};

/** A change of the session, as the pages hear of it. */
export type DashboardSessionEvent = Pick<SessionChangedEvent, "reason"> & {
  epoch?: number;
  fromAnotherTab?: boolean;
  /** Whoever signed out leads the user on. */
  navigationOwnedByCaller?: boolean;
};

export type SessionListener = (event: DashboardSessionEvent) => unknown;

export type TelemetryContext = {
  operation: string;
  failure?: string;
  componentStack?: string;
  [field: string]: unknown;
};

/** A connection that behaves like a browser's WebSocket, as far as the gateway client needs one. */
export type GatewaySocket = {
  readonly readyState: number;
  send(text: string): void;
  close(code?: number, reason?: string): void;
  addEventListener<Name extends keyof GatewaySocketEvents>(
    name: Name,
    listener: (event: GatewaySocketEvents[Name]) => void,
  ): void;
  removeEventListener<Name extends keyof GatewaySocketEvents>(
    name: Name,
    listener: (event: GatewaySocketEvents[Name]) => void,
  ): void;
};

export type GatewaySocketEvents = {
  open: object;
  message: { data: string };
  error: { message: string };
  close: { code: number; reason: string };
};

export type GatewaySocketTransport = {
  readonly id: string;
  open(protocols: string[], url: string): Promise<GatewaySocket>;
};

/** How pages reach whatever hosts them: the desktop application, or a browser. */
export type DashboardPlatform = {
  readonly surface: Surface;
  readonly auth: {
    /** One request to the auth service. Where the host does not carry them, the page sends them itself. */
    executeOperation?(operation: DesktopAuthOperation): Promise<DesktopAuthResult>;
    readonly phoneOtpChallengeOrigin?: string;
    getSessionIdentity(): Promise<SessionIdentity | null>;
    getUser(): Promise<DesktopAuthUser | null>;
    /** The sign-in page, where the surface has one that pages lead to. */
    hostedSignInUrl(returnTo: string, locale: string): string | null;
    /** Runs when the new session is ready. */
    onSessionChanged(listener: SessionListener): () => void;
    /**
     * Runs before anybody hears of the new session: the place to forget the old one. Whoever asks there who is signed in
     * would wait for itself.
     */
    onSessionRetiring(listener: SessionListener): () => void;
    requestSignIn(locale: string, returnTo?: string): Promise<void>;
    signOut(options?: { navigationOwnedByCaller?: boolean }): Promise<void>;
    switchOrganization(organizationId: string): Promise<void>;
    /** The service has opened a new or joined organization by itself. Where the host notices that, pages need not say so. */
    followOrganization?(): Promise<void>;
  };
  readonly capabilities: DashboardCapabilities;
  /** Runs before a key is made that works outside the dashboard. A host that allows none fails. */
  beforeCredentialIssuance?(): Promise<void>;
  readonly clipboard: { writeText(text: string): Promise<void> };
  readonly files: DashboardFiles;
  readonly gatewayUrl: string;
  readonly gatewaySocketTransport?: GatewaySocketTransport;
  readonly lifecycle: {
    onForeground(callback: () => void): () => void;
    onNetworkAvailable(callback: () => void): () => void;
  };
  readonly native: {
    setBadgeCount(count: number): Promise<void>;
    showNotification(notification: DesktopNotification): Promise<void>;
  };
  readonly network: DashboardNetwork;
  /** Answers all calls of services itself, on development pages that need no back end. */
  readonly services?: Transport;
  openExternal(url: URL): Promise<void>;
  readonly storage: {
    get(key: string, expectedSessionEpoch?: number): Promise<string | null>;
    set(key: string, value: string, expectedSessionEpoch?: number): Promise<void>;
    remove(key: string, expectedSessionEpoch?: number): Promise<void>;
    captureSessionEpoch?(): Promise<number>;
    observeSessionEpoch?(): Promise<number>;
  };
  readonly telemetry: {
    captureError(error: unknown, context: TelemetryContext): void;
    track(event: string, properties?: Record<string, unknown>): void;
  };
  readonly updates?: DesktopBridge["updates"];
};
