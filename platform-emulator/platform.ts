import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { createAuthRoutes } from "./auth/auth-routes";
import { createAuthServer, type OutgoingMessage } from "./auth/auth-server";
import { emptyAuthTables } from "./auth/auth-tables";
import { type Clock, createClock } from "./clock";
import { createFaults, type Fault, type Faults } from "./faults";
import { sendWebResponse, toWebRequest } from "./http/node-http";
import { seedAccounts } from "./seed/seed-accounts";

export type Platform = {
  /** Where everything is served: sign-in, API, gateway, storage, and the dashboard for any browser. */
  origin: string;
  clock: Clock;
  faults: Faults;
  /** What would have been sent by e-mail or to phones. */
  outbox: OutgoingMessage[];
  stop: () => Promise<void>;
};

export type PlatformOptions = { port?: number };

/** Starts the platform's back end on this machine. */
export async function startPlatform({ port = 0 }: PlatformOptions = {}): Promise<Platform> {
  const server = createServer();
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", resolve);
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const clock = createClock();
  const faults = createFaults();
  const outbox: OutgoingMessage[] = [];
  const tables = emptyAuthTables();
  await seedAccounts(tables, origin, clock.now());
  const auth = createAuthServer({ origin, tables, deliver: (message) => outbox.push(message) });
  const answerAuth = createAuthRoutes(auth, outbox);

  async function answer(message: IncomingMessage, target: ServerResponse): Promise<void> {
    const request = toWebRequest(message, origin);
    const response = (await answerAuth(request)) ?? new Response("Not found", { status: 404 });
    await sendWebResponse(response, target);
  }

  server.on("request", (message, target) => {
    withFaults(faults.take(message.url ?? "/"), target, () => answer(message, target)).catch((error) => {
      console.error("[platform]", message.method, message.url, error);
      target.destroy();
    });
  });

  return {
    origin,
    clock,
    faults,
    outbox,
    stop: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

async function withFaults(fault: Fault | undefined, target: ServerResponse, work: () => Promise<void>): Promise<void> {
  if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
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
    target.write = () => true;
    target.end = (() => {
      socket?.destroy();
      return target;
    }) as typeof target.end;
  }
  await work();
}
