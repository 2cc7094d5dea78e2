/*
 * Imitates the desktop host behind the bridge, in memory. It keeps the session, an epoch that
 * rises with each session change, a key-value store and the network streams still running. The
 * callbacks a test passes in answer requests, and each `Response` is taken apart into a headers
 * frame, chunks paid for with the page's credit, and an end or error frame. A session change
 * closes the running network streams before its listeners are told, and from then on requests and
 * storage calls with the older epoch are rejected.
 */
import {
  type DesktopAuthUser,
  type DesktopBridge,
  type FileTransferRequest,
  HOST_STREAM_BUFFER_BYTES,
  type HostStreamFrame,
  type NetworkRequest,
  type SessionChangedEvent,
  type SessionIdentity,
  type StreamHandle,
} from "#sdk/bridge";

/**
 * Null means that nobody is signed in.
 */
export type FakeSession = { identity: SessionIdentity; user: DesktopAuthUser } | null;

type FakeHostOptions = {
  /** What the platform answers; the session is the one that the host sends the request for. */
  answer?: (request: NetworkRequest, session: FakeSession) => Promise<Response>;
  /**
   * Answers `files.open`, which checks no epoch, does not count towards `maxRequests` and is not
   * cut by a session change.
   */
  transfer?: (request: FileTransferRequest) => Promise<Response>;
  session?: FakeSession;
  /** Time between two steps of the host; a test can shuffle it. */
  pause?: () => Promise<void>;
  /**
   * How many network streams may be open at once; one more is refused with `request_limit`.
   */
  maxRequests?: number;
};

export type FakeHost = {
  bridge: DesktopBridge;
  /**
   * Includes refused requests, since each is noted before the checks.
   */
  requests: NetworkRequest[];
  /**
   * Not emptied by a session change; what a page leaves behind can be inspected here.
   */
  stored: Map<string, string>;
  /** Moves the session on, as a sign-in, sign-out or switch does. */
  changeSession(session: FakeSession, reason: SessionChangedEvent["reason"]): Promise<void>;
};

export function fakeSession(userId: string, organizationId: string): FakeSession {
  return {
    identity: { organizationId, subject: userId },
    user: {
      id: userId,
      email: `${userId}@trovela.example`,
      emailVerified: true,
      name: userId,
      phoneNumber: null,
      phoneNumberVerified: false,
    },
  };
}

/** The other side of the bridge for tests in plain Node: it speaks the real frames and counts the real credit. */
export function createFakeHost({
  answer = async () => Response.json(null),
  transfer = async () => new Response(null, { status: 200 }),
  session = fakeSession("user-1", "org-1"),
  pause = () => new Promise((resolve) => setTimeout(resolve, 0)),
  maxRequests = 16,
}: FakeHostOptions = {}): FakeHost {
  let epoch = 1;
  let running = 0;
  const streams = new Set<() => void>();
  const stored = new Map<string, string>();
  const requests: NetworkRequest[] = [];
  const sessionListeners = new Set<(event: SessionChangedEvent) => void>();

  async function changeSession(next: FakeSession, reason: SessionChangedEvent["reason"]): Promise<void> {
    // Session and epoch move together with no wait between them, so no other call can meet the new
    // session under the old epoch.
    session = next;
    epoch += 1;
    const event = { epoch, reason };
    // Each cut takes itself out of `streams` through `onDone`; a Set allows that while it is being
    // iterated.
    for (const cut of streams) cut();
    // The news travels to the page like everything else, but never later than the answer to whoever asked for the change.
    await pause();
    for (const listener of [...sessionListeners]) listener(event);
  }

  // Check and access happen without a wait between them, so a stale epoch throws before the store
  // is touched. The pause only delays the answer: a session change during it no longer affects the
  // result.
  async function withinEpoch<Result>(expected: number, use: () => Result): Promise<Result> {
    if (expected !== epoch) throw new Error("Desktop session scope changed");
    const result = use();
    await pause();
    return result;
  }

  const bridge = {
    platform: "linux",
    auth: {
      executeOperation: async () => ({ ok: true, data: null }),
      getUser: async () => session?.user ?? null,
      getSessionIdentity: async () => session?.identity ?? null,
      onSessionChanged(listener) {
        sessionListeners.add(listener);
        return () => sessionListeners.delete(listener);
      },
      request: async () => {},
      async signOut() {
        await changeSession(null, "signed-out");
      },
      async switchOrganization(organizationId) {
        // With nobody signed in the session stays null, yet the epoch still rises and listeners
        // are still told.
        await changeSession(session && fakeSession(session.user.id, organizationId), "organization-switched");
      },
    },
    clipboard: { writeText: async () => {} },
    files: { open: async (request) => streamAnswer(() => transfer(request), pause).handle },
    gateway: { open: () => Promise.reject(new Error("The fake host has no gateway")) },
    network: {
      async open(request) {
        // Comes before the epoch check, so a session change while the request is on its way gets
        // it refused.
        await pause();
        requests.push(request);
        if (request.expectedSessionEpoch !== epoch) {
          return refuse("session_changed", "The desktop session scope changed", pause);
        }
        if (running >= maxRequests) return refuse("request_limit", "Too many concurrent desktop requests", pause);
        running += 1;
        const asked = session;
        // `cut` is named inside its own callback. That works because `streamAnswer` calls `onDone`
        // only after a wait or from the handle, when `cut` has long been assigned.
        const { handle, cut } = streamAnswer(
          () => answer(request, asked),
          pause,
          () => {
            running -= 1;
            streams.delete(cut);
          },
        );
        streams.add(cut);
        return handle;
      },
    },
    native: {
      navigationReady: async () => () => {},
      setBadgeCount: async () => {},
      showNotification: async () => {},
    },
    shell: { openExternal: async () => {} },
    storage: {
      captureSessionEpoch: async () => epoch,
      get: (key, expected) => withinEpoch(expected, () => stored.get(key) ?? null),
      async remove(key, expected) {
        await withinEpoch(expected, () => stored.delete(key));
      },
      async set(key, value, expected) {
        await withinEpoch(expected, () => stored.set(key, value));
      },
    },
    updates: {
      checkForUpdates: async () => {},
      getStatus: async () => ({ currentVersion: "1.0.0", phase: "idle", required: false }),
      install: async () => {},
      onStatusChanged: () => () => {},
    },
  } satisfies DesktopBridge;
  return { bridge, requests, stored, changeSession };
}

/**
 * A refusal does not make `open` reject: the page gets a stream as usual and learns the code from
 * its error frame.
 */
async function refuse(code: string, message: string, pause: () => Promise<void>) {
  const refused = Object.assign(new Error(message), { code });
  return streamAnswer(() => Promise.reject(refused), pause).handle;
}

/**
 * Plays one `Response` to the page. Headers go out without credit, body bytes only against it. The
 * stream closes once, by its end, a failure or a cancel, and `onDone` runs at that moment; a
 * cancel posts no frame of its own.
 */
function streamAnswer(
  answer: () => Promise<Response>,
  pause: () => Promise<void>,
  onDone?: () => void,
): { handle: StreamHandle<HostStreamFrame>; cut: () => void } {
  const listeners = new Set<(frame: HostStreamFrame) => void>();
  let credit = 0;
  let isClosed = false;
  let hasHeaders = false;
  // Wakes the body loop while it waits for credit.
  let onCredit = () => {};
  const post = (frame: HostStreamFrame) => {
    for (const listener of [...listeners]) listener(frame);
  };

  function close(): void {
    if (isClosed) return;
    isClosed = true;
    // A loop waiting for credit has to wake and see `isClosed`, or it would hang for good.
    onCredit();
    onDone?.();
  }
  function fail(code: string, message: string): void {
    if (isClosed) return;
    close();
    // The stream is closed at once, but the frame follows a pause later, which gives the page time
    // to attach its listener.
    pause().then(() => post({ type: "error", code, message }));
  }
  async function run(): Promise<void> {
    const response = await answer();
    await pause();
    // The stream may have been cancelled or cut while the answer was being made.
    if (isClosed) return;
    // Set before the frame is posted, because a listener may grant credit from within it, and
    // credit before headers fails the stream.
    hasHeaders = true;
    const { status, statusText } = response;
    post({ type: "headers", status, statusText, headers: Object.fromEntries(response.headers) });
    for await (const piece of response.body ?? []) {
      for (let rest = piece as Uint8Array; rest.byteLength > 0; ) {
        // Checked again after each wake, since a grant of 0 bytes wakes the loop too.
        while (credit === 0 && !isClosed) {
          await new Promise<void>((resolve) => {
            onCredit = resolve;
          });
        }
        if (isClosed) return;
        // With a piece of 10 bytes and a credit of 4, 4 bytes go out, 6 remain and the credit is 0
        // until the page grants more.
        const data = rest.subarray(0, credit);
        rest = rest.subarray(data.byteLength);
        credit -= data.byteLength;
        post({ type: "chunk", data });
        await pause();
      }
    }
    if (isClosed) return;
    // Closed before the last frame, so a page that opens its next request on `end` already finds
    // the place free.
    close();
    post({ type: "end" });
  }
  // Also catches a body that breaks off midway. Only an error with a code keeps its own message;
  // others become `network_failed` with a fixed text.
  run().catch((error) =>
    fail(error.code ?? "network_failed", error.code ? error.message : "The authenticated request failed"),
  );

  const handle: StreamHandle<HostStreamFrame> = {
    cancel: close,
    credit(bytes) {
      if (!hasHeaders) fail("invalid_stream_control", "Stream control was rejected before headers");
      // Grants add up only to the buffer size; anything beyond it is dropped.
      credit = Math.min(HOST_STREAM_BUFFER_BYTES, credit + bytes);
      onCredit();
    },
    onMessage(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  return { handle, cut: () => fail("session_changed", "The desktop session scope changed") };
}
