/*
 * Puts the emulated back end together and serves all of it from one HTTP server. startPlatform
 * restores or seeds the accounts and the store, gathers the shared services in one Backend object,
 * and builds the handlers around it. A request first meets any fault set for it; RPC paths then go
 * to their own handler, and other requests pass along a chain until something answers. WebSocket
 * upgrades go to the gateway. Stopping closes the door and then writes the state down.
 */
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { createAuthHosts } from "./auth/auth-hosts";
import { createAuthRoutes } from "./auth/auth-routes";
import { createAuthServer, type OutgoingMessage } from "./auth/auth-server";
import { emptyAuthTables } from "./auth/auth-tables";
import { createIdentify, createIdentifyPerson, type IdentifyPerson } from "./auth/caller";
import type { Backend } from "./backend";
import { handOverChats } from "./chat/leaving-members";
import { createClock } from "./clock";
import { answerConnectorPage } from "./connectors/connector-page";
import { goOffline } from "./dispatch/driver-positions";
import { answerPhonePhoto } from "./drivers/phone-photo";
import { createEndings } from "./endings";
import { createEventBus } from "./events";
import { createFaults, type Fault, type Faults } from "./faults";
import { createGateway, type Gateway } from "./gateway/gateway";
import { type FrontDoor, openFrontDoor } from "./http/front-door";
import { sendWebResponse, toWebRequest } from "./http/node-http";
import { answerIdentityPage } from "./identity/identity-page";
import { answerMapFrame } from "./maps/map-frame-page";
import { giveOrdersBack } from "./orders/leaving-drivers";
import { answerTrackingPage } from "./orders/tracking-page";
import { answerCardSetup } from "./payments/card-setups";
import { answerBankTransfer } from "./payments/debt-transfers";
import { answerSubscriptionPage } from "./payments/fleet-plans";
import { answerCardScript, answerPaymentPage } from "./payments/payment-page";
import { accountDeletionPlan } from "./rest/account-deletion";
import { createRestHandler } from "./rest/rest-handler";
import { closeWaysIn } from "./rest/ways-in";
import { createRpcHandler, isRpcPath } from "./rpc/rpc-handler";
import { admitDesktop, seedAccounts } from "./seed/seed-accounts";
import { type SeedSize, seedStore } from "./seed/seed-store";
import { createFileStorage } from "./storage/file-storage";
import { createImageStorage } from "./storage/image-storage";
import { readContents, writeContents } from "./storage/stored-contents";
import { readState, writeState } from "./store/state-file";
import { createStore } from "./store/store";
import { answerSupportToken, createIdentifyVisitor } from "./support/support-tokens";
import { answerTmsPayment } from "./tms/tms-invoices";
import { planToursAgain } from "./tours/leaving-drivers";
import { answerWebPage } from "./web/web-pages";

/** What must not depend on somebody who has left. Tours come first: one that is planned again keeps its orders. */
const WHEN_SOMEBODY_LEAVES = [closeWaysIn, handOverChats, planToursAgain, goOffline, giveOrdersBack];

/** So that open boards follow when nobody asks for anything. */
const ENDINGS_MS = 30_000;

/**
 * The slash at the end is required, so /auth/session matches and /authors does not.
 */
const AUTH_PATH = /^\/(?:auth|\.well-known)\//;

/**
 * What the caller of startPlatform holds: the live accounts, clock and store, not copies, so a
 * change made here is seen by the next request.
 */
export type Platform = Pick<Backend, "accounts" | "clock" | "store" | "events"> & {
  /** Where everything is served: sign-in, API, gateway, storage, and the dashboard for any browser. */
  origin: string;
  /**
   * Asked once for each HTTP request, by its URL and method, before any work is done.
   */
  faults: Faults;
  /** What would have been sent by e-mail or to phones. */
  outbox: OutgoingMessage[];
  /** The connections of the realtime gateway, at `/ws`. */
  gateway: Pick<Gateway, "drop" | "size" | "topics">;
  /**
   * Has to be awaited, because the state is written only after the door has closed.
   */
  stop: () => Promise<void>;
};

export type PlatformOptions = {
  /** Where visitors may already be waiting; by default a free port. */
  door?: FrontDoor;
  /** How much the platform begins with. */
  seed?: SeedSize;
  /** Where its state is kept from one start to the next; without it, every start begins from the seed. */
  stateFile?: string;
};

/** Starts the platform's back end on this machine. */
export async function startPlatform(options: PlatformOptions = {}): Promise<Platform> {
  const { door = await openFrontDoor(), seed = "usual", stateFile } = options;
  const { origin } = door;
  const clock = createClock();
  const faults = createFaults();
  const outbox: OutgoingMessage[] = [];
  const tables = emptyAuthTables();
  const store = createStore();
  // Tables and store are created empty and filled in place. If nothing could be read back,
  // accounts are seeded first, because seeding the store needs them.
  if (!readState(stateFile, tables, store)) {
    await seedAccounts(tables, clock.now(), seed);
    seedStore(store, tables, clock.now(), seed);
  }
  // Runs after a restore as well as after seeding, since the origin belongs to the door of this
  // start.
  admitDesktop(tables, origin, clock.now());
  const deliver = (message: OutgoingMessage) => void outbox.push(message);
  // Each host name gets an auth server with its own origin, but all of them work on the same
  // tables, clock and outbox. The callbacks use backend, which is declared further down; that
  // works only because they run later, once it has been assigned.
  const hostNamed = createAuthHosts(origin, (ownOrigin) => {
    const auth = createAuthServer({
      origin: ownOrigin,
      tables,
      clock,
      deliver,
      deletionPlan: (userId) => accountDeletionPlan(backend, userId),
      onMemberJoined: (userId, organizationId) => closeWaysIn(backend, userId, organizationId),
      onMemberLeft: (userId, organizationId) => {
        // Runs the steps one after the other in the order of the list, which the tours rely on.
        for (const follow of WHEN_SOMEBODY_LEAVES) follow(backend, userId, organizationId);
      },
    });
    return { auth, identifyPerson: createIdentifyPerson(ownOrigin, tables, auth, clock) };
  });
  // The storage works on this same object, and stop writes it out, so it must not be replaced by a
  // copy in between.
  const contents = readContents(stateFile);
  const storage = createFileStorage({ origin, clock, store, contents });
  const images = createImageStorage({ origin, clock, storage });
  // The host header decides which auth server checks the sign-in.
  const identifyPerson: IdentifyPerson = (headers) => hostNamed(headers.get("host")).identifyPerson(headers);
  const identifyMember = createIdentify(tables, identifyPerson);
  const identifyVisitor = createIdentifyVisitor({ store, clock, accounts: tables });
  const backend: Backend = {
    origin,
    clock,
    store,
    events: createEventBus(),
    accounts: tables,
    // A visitor's token is tried first; the member lookup runs only when it yields nobody.
    identify: async (headers) => identifyVisitor(headers) ?? identifyMember(headers),
    identifyPerson,
    deliver,
    storage,
    images,
  };
  const gateway = createGateway(backend, faults);
  const endWhatIsOver = createEndings(backend);
  const endingsTimer = setInterval(endWhatIsOver, ENDINGS_MS);
  const answerRest = createRestHandler(backend);
  const answerRpc = createRpcHandler(backend);

  async function answer(message: IncomingMessage, target: ServerResponse): Promise<void> {
    // The timer ticks every 30 seconds of real time. Sweeping here too keeps a request in between
    // from seeing what is already over.
    endWhatIsOver();
    // RPC calls keep Node's own message and response, so they branch off before the conversion to
    // a web request. This function returns without waiting for their answer.
    if (isRpcPath(message.url ?? "")) {
      answerRpc(message, target);
      return;
    }
    const host = hostNamed(message.headers.host);
    const request = toWebRequest(message, host.origin);
    // The first answer that is not null or undefined wins, and whatever stands after it is not
    // called. A new page must therefore stand before any entry that would claim its path.
    const response =
      (await answerSupportToken(backend, request)) ??
      (await createAuthRoutes(host.auth, outbox, tables)(request)) ??
      (await answerRest(request)) ??
      (await storage.answer(request)) ??
      (await images.answer(request)) ??
      (await answerPaymentPage(backend, request)) ??
      (await answerTmsPayment(backend, request)) ??
      (await answerCardSetup(backend, request)) ??
      (await answerSubscriptionPage(backend, request)) ??
      answerIdentityPage(backend, request) ??
      answerConnectorPage(backend, request) ??
      (await answerPhonePhoto(backend, request)) ??
      (await answerBankTransfer(backend, request)) ??
      (await answerMapFrame(request)) ??
      answerTrackingPage(backend, request) ??
      (await answerCardScript(request)) ??
      (await answerWebPage(request)) ??
      new Response("Not found", { status: 404 });
    await sendWebResponse(response, target);
  }

  // A busy machine lets connections rest longer than the usual five seconds, and whoever goes on with one would find it closed.
  const server = createServer({ keepAliveTimeout: 60_000 }, (message, target) => {
    // Sessions and sign-ins go by this machine's clock, and say so.
    if (!AUTH_PATH.test(message.url ?? "")) target.setHeader("date", clock.now().toUTCString());
    // If the work fails, the connection is cut, so the client gets an error instead of waiting for
    // an answer that will not come.
    withFaults(faults.take(message.url ?? "/", message.method), target, () => answer(message, target)).catch(
      (error) => {
        console.error("[platform]", message.method, message.url, error);
        target.destroy();
      },
    );
  });

  // Node raises this event in place of a request, so withFaults and answer do not see upgrades.
  // The gateway is given the faults for itself.
  server.on("upgrade", (message, socket, head) => {
    gateway.upgrade(message, socket, head).catch((error) => {
      console.error("[platform]", message.url, error);
      socket.destroy();
    });
  });
  // Comes last because visitors may already be waiting at the door, and the handlers have to be in
  // place for them.
  door.leadTo(server);

  return {
    origin,
    accounts: tables,
    clock,
    store: backend.store,
    events: backend.events,
    faults,
    outbox,
    gateway,
    // Timer and gateway end first, then the door closes, and only then are the files written, so
    // that they hold what the last requests changed.
    async stop() {
      clearInterval(endingsTimer);
      gateway.stop();
      await door.close();
      writeState(stateFile, tables, store);
      writeContents(stateFile, contents);
    },
  };
}

/**
 * Applies the parts of a fault in a fixed order: delay, then until, then one outcome. Dropping
 * before the work wins over a status, and a status wins over dropping after it. In the first two
 * cases the work is never done.
 */
async function withFaults(fault: Fault | undefined, target: ServerResponse, work: () => Promise<void>): Promise<void> {
  // Waits in real time; advancing the platform's clock does not shorten it.
  if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
  // Holds the request until the promise settles. Without a fault it passes straight on.
  await fault?.until;
  if (fault?.drop === "before") {
    target.destroy();
    return;
  }
  if (fault?.status) {
    target.writeHead(fault.status, { "content-type": "application/json" });
    target.end(JSON.stringify(fault.body ?? {}));
    return;
  }
  if (fault?.drop === "after") {
    // The work is done, but its answer goes nowhere.
    const socket = target.socket;
    // Reports success, so that a writer does not stop to wait for a drain event.
    target.write = () => true;
    // Cuts the connection at the moment the answer would be finished. Replacing the methods on the
    // response, rather than waiting for the work, also covers RPC calls, which go on after answer
    // has returned.
    target.end = (() => {
      socket?.destroy();
      return target;
    }) as typeof target.end;
  }
  await work();
}
