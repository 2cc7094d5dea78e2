import type { OutgoingMessage } from "./auth/auth-server";
import type { AuthTables } from "./auth/auth-tables";
import type { Identify } from "./auth/caller";
import type { Clock } from "./clock";
import type { EventBus } from "./events";
import type { Store } from "./store/store";

/** Keeps files: each is sent to an address of its own, which admits only what was announced. */
export type FileStorage = {
  prepareUpload: (file: { fileName: string; contentType: string }) => {
    uploadId: string;
    uploadUrl: string;
    /** Must be sent with the file. */
    headers: Record<string, string>;
    expiresAt: Date;
  };
  /** Where a file can be fetched for a while; nothing until it has arrived. */
  download: (uploadId: string) => { url: string; contentType: string; expiresAt: Date } | undefined;
};

/** What every part of the platform works with: RPC services, REST routes, gateway and storage. */
export type Backend = {
  origin: string;
  clock: Clock;
  store: Store;
  events: EventBus;
  /** People, organizations and members, as the auth service keeps them. */
  accounts: AuthTables;
  identify: Identify;
  /** Takes what the platform would send by e-mail or to a phone. */
  deliver: (message: OutgoingMessage) => void;
  storage?: FileStorage;
};
