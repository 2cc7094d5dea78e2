/*
 * Holds what belongs to one partition and hands out the sessions by name, so that equal names
 * share one object. Proxy settings and permission handlers are only stored when set;
 * `resolveProxy`, `agentFor` and `grantPermissions` read them at the time of the call. Handlers
 * must therefore be set before a page's permissions are granted, since nothing here asks again
 * later.
 */
import { EventEmitter } from "node:events";
import { Agent, type AgentOptions } from "node:http";
import { Agent as SecureAgent } from "node:https";
import { toBrowserAddress } from "../addresses";
import { userDataPath } from "../application/paths";
import { startChromium } from "../chromium";
import { settings } from "../settings";
import { Protocol } from "./protocol";
import { WebRequest } from "./web-request";

type CheckHandler = Parameters<Electron.Session["setPermissionCheckHandler"]>[0];
type RequestHandler = Parameters<Electron.Session["setPermissionRequestHandler"]>[0];
type DeviceHandler = Parameters<Electron.Session["setDevicePermissionHandler"]>[0];
type Permission = Parameters<NonNullable<RequestHandler>>[1];

/** Electron's names of what a page may be allowed, and Chromium's. */
const PERMISSIONS: Record<string, string[]> = {
  "clipboard-read": ["clipboard-read"],
  "clipboard-sanitized-write": ["clipboard-write"],
  geolocation: ["geolocation"],
  "local-network-access": ["local-network-access"],
  media: ["camera", "microphone"],
  notifications: ["notifications"],
};

const KEEP_OPEN: AgentOptions = { keepAlive: true };

/** One session: its connections, proxy route, request filters, schemes and permissions. */
export class Session
  extends EventEmitter
  implements
    Pick<Electron.Session, "closeAllConnections" | "isPersistent" | "resolveProxy" | "setProxy" | "getStoragePath">
{
  readonly protocol = new Protocol();
  readonly webRequest = new WebRequest();
  readonly availableSpellCheckerLanguages = ["de", "en-GB", "en-US", "es", "fr", "it", "nl", "pl"];
  readonly spellCheckerWords: string[] = [];
  #spellCheckerLanguages: string[] = [];
  #agents = { http: new Agent(KEEP_OPEN), https: new SecureAgent(KEEP_OPEN) };
  #proxy: Electron.ProxyConfig = { mode: "system" };
  #checkPermission: CheckHandler = null;
  #requestPermission: RequestHandler = null;

  constructor(private readonly partition: string) {
    super();
  }

  get storagePath(): string | null {
    return this.isPersistent() ? userDataPath() : null;
  }

  getStoragePath(): string | null {
    return this.storagePath;
  }

  /**
   * The empty name is the default session. `persist:mail` is kept on disk too, while plain `mail`
   * is not and has a storage path of null.
   */
  isPersistent(): boolean {
    return this.partition === "" || this.partition.startsWith("persist:");
  }

  async resolveProxy(_url: string): Promise<string> {
    // A configuration without a mode gets one from its rules: `{ proxyRules: "proxy:3128" }`
    // counts as `fixed_servers` and is answered with `PROXY proxy:3128`, while an empty
    // configuration falls back to the system's answer.
    const { mode = this.#proxy.proxyRules ? "fixed_servers" : "system", proxyRules = "" } = this.#proxy;
    if (mode === "system") return settings.systemProxy;
    if (mode !== "fixed_servers") return "DIRECT";
    return proxyRules.split(",").map(asProxyAnswer).join(";");
  }

  async setProxy(config: Electron.ProxyConfig): Promise<void> {
    this.#proxy = config;
  }

  async closeAllConnections(): Promise<void> {
    this.#agents.http.destroy();
    this.#agents.https.destroy();
    // A destroyed agent has dropped its sockets, those in use included. New agents take over, so
    // later requests start on fresh connections.
    this.#agents = { http: new Agent(KEEP_OPEN), https: new SecureAgent(KEEP_OPEN) };
  }

  /** The connections for one request. They are always direct, so a session bound to a proxy sends nothing. */
  agentFor(url: string): Agent {
    if (this.#proxy.proxyRules) throw new Error("net::ERR_PROXY_CONNECTION_FAILED");
    return url.startsWith("https:") ? this.#agents.https : this.#agents.http;
  }

  setPermissionCheckHandler(handler: CheckHandler): void {
    this.#checkPermission = handler;
  }

  setPermissionRequestHandler(handler: RequestHandler): void {
    this.#requestPermission = handler;
  }

  /** Chromium lets no page near a device here, so nobody is ever asked. */
  setDevicePermissionHandler(_handler: DeviceHandler): void {}

  /** Asks the host once for each permission, before a window shows an address, and tells the browser. */
  async grantPermissions(contents: object, address: string): Promise<void> {
    if (!/^https?:/.test(toBrowserAddress(address))) return;
    // The grant is for the origin of what `toBrowserAddress` returns, whereas the handlers below
    // are asked about the address as it was given.
    const { origin } = new URL(toBrowserAddress(address));
    const names = Object.keys(PERMISSIONS);
    // All questions are put at the same time, and a handler that never calls back to one of them
    // holds up the whole grant.
    const answers = await Promise.all(names.map((name) => this.#allows(contents, name as Permission, address)));
    // The answers stand in the order of the names, so the index joins the two. One name can stand
    // for several of Chromium's: a yes to `media` grants `camera` and `microphone`.
    const allowed = names.filter((_, index) => answers[index]).flatMap((name) => PERMISSIONS[name] ?? []);
    const context = await startChromium(userDataPath());
    await context.grantPermissions(allowed, { origin });
  }

  #allows(contents: object, permission: Permission, address: string): Promise<boolean> {
    const details = {
      requestingUrl: address,
      securityOrigin: address,
      isMainFrame: true,
      mediaTypes: ["video" as const],
    };
    const asker = contents as Electron.WebContents;
    const request = this.#requestPermission;
    // The request handler goes first and answers through its callback, `resolve`. The check
    // handler is consulted only when there is no request handler, and with neither the permission
    // is granted.
    if (request) return new Promise((resolve) => request(asker, permission, resolve, details));
    const check = this.#checkPermission;
    return Promise.resolve(check ? check(asker, permission as never, address, details as never) : true);
  }

  setSpellCheckerLanguages(languages: string[]): void {
    this.#spellCheckerLanguages = languages;
  }

  getSpellCheckerLanguages(): string[] {
    return this.#spellCheckerLanguages;
  }

  setSpellCheckerEnabled(_enabled: boolean): void {}

  addWordToSpellCheckerDictionary(word: string): boolean {
    this.spellCheckerWords.push(word);
    return true;
  }

  async clearCache(): Promise<void> {}
}

function asProxyAnswer(rule: string): string {
  const [, scheme = "http", place = rule] = /^(\w+):\/\/(.*)$/.exec(rule.trim()) ?? [];
  const keyword = { http: "PROXY", https: "HTTPS", socks: "SOCKS", socks4: "SOCKS", socks5: "SOCKS5" }[scheme];
  return `${keyword ?? "PROXY"} ${place}`;
}

const partitions = new Map<string, Session>();

export const defaultSession = new Session("");

export function sessionOf(partition: string): Session {
  // The default session is not in the map, so its name is caught here; otherwise a second session
  // with the empty name would come into being.
  if (partition === "") return defaultSession;
  const known = partitions.get(partition) ?? new Session(partition);
  partitions.set(partition, known);
  return known;
}

export const session = {
  defaultSession,
  fromPartition: (partition: string, _options?: Electron.FromPartitionOptions) => sessionOf(partition),
};
