/*
 * Describes, almost wholly in types, what a page can ask of the host and what it gets back.
 * Requests answer through promises, while changes of session, update status and navigation reach
 * the page through listeners it registers. The two constant lists also exist at run time, and
 * their types are derived from them.
 */
import type { DesktopAuthOperation, DesktopAuthResult } from "../auth";
import type {
  FileTransferRequest,
  GatewayHandle,
  GatewayOpenRequest,
  HostStreamFrame,
  NetworkRequest,
  StreamHandle,
} from "./port-streams";
import type { DesktopAuthUser, SessionChangedEvent, SessionIdentity } from "./session";

/**
 * The navigation check searches this same list, so a section added here is accepted there too.
 */
export const DESKTOP_SECTIONS = ["inbox", "new-order", "orders", "settings"] as const;
export type DesktopSection = (typeof DESKTOP_SECTIONS)[number];

/** A place in the dashboard that links, menus and notifications lead to. */
export type DesktopNavigationTarget =
  | { type: "mission"; campaignId: string; participationId?: string }
  | { type: "order"; orderId: string }
  | { type: "conversation"; conversationId: string }
  | { type: "section"; section: DesktopSection };

/**
 * The type sets no limits on the texts. validateDesktopNotification does, and it refuses empty
 * ones.
 */
export type DesktopNotification = { id: string; title: string; body: string; target?: DesktopNavigationTarget };

export const UPDATE_PHASES = ["idle", "checking", "downloading", "ready", "failed"] as const;
export type UpdatePhase = (typeof UPDATE_PHASES)[number];

export type UpdateStatus = {
  currentVersion: string;
  phase: UpdatePhase;
  /** The running version is too old to go on with. */
  required: boolean;
};

/** The one object by which a page reaches the host: `window.trovela`. */
export type DesktopBridge = {
  auth: {
    /**
     * A refusal by the auth service can arrive as a resolved result with `ok: false`, so handling
     * rejections alone is not enough.
     */
    executeOperation(operation: DesktopAuthOperation): Promise<DesktopAuthResult>;
    getUser(): Promise<DesktopAuthUser | null>;
    getSessionIdentity(): Promise<SessionIdentity | null>;
    /**
     * May be absent, so a page has to cope without it.
     */
    phoneOtpChallengeOrigin?: string;
    onSessionChanged(listener: (event: SessionChangedEvent) => void): () => void;
    /** Begins sign-in in the system browser; the argument is the page's language. */
    request(locale: string): Promise<unknown>;
    signOut(): Promise<void>;
    switchOrganization(organizationId: string): Promise<void>;
  };
  clipboard: { writeText(text: string): Promise<void> };
  files: { open(request: FileTransferRequest): Promise<StreamHandle<HostStreamFrame>> };
  gateway: { open(request: GatewayOpenRequest): Promise<GatewayHandle> };
  network: { open(request: NetworkRequest): Promise<StreamHandle<HostStreamFrame>> };
  native: {
    /**
     * The returned function comes through a promise, whereas onSessionChanged and onStatusChanged
     * return theirs at once.
     */
    navigationReady(listener: (target: DesktopNavigationTarget) => void): Promise<() => void>;
    setBadgeCount(count: number): Promise<void>;
    showNotification(notification: DesktopNotification): Promise<void>;
  };
  platform: "darwin" | "win32" | "linux";
  shell: { openExternal(url: string): Promise<void> };
  storage: {
    /**
     * Comes first: reading, writing and removing each require an epoch number.
     */
    captureSessionEpoch(): Promise<number>;
    get(key: string, expectedEpoch: number): Promise<string | null>;
    remove(key: string, expectedEpoch: number): Promise<void>;
    set(key: string, value: string, expectedEpoch: number): Promise<void>;
  };
  updates: {
    checkForUpdates(): Promise<void>;
    getStatus(): Promise<UpdateStatus>;
    install(): Promise<void>;
    onStatusChanged(listener: (status: UpdateStatus) => void): () => void;
  };
};
