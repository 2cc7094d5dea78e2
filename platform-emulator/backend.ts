import type { OutgoingMessage } from "./auth/auth-server";
import type { AuthTables } from "./auth/auth-tables";
import type { Identify, IdentifyPerson } from "./auth/caller";
import type { Clock } from "./clock";
import type { EventBus } from "./events";
import type { FileStorage } from "./storage/file-storage";
import type { ImageStorage } from "./storage/image-storage";
import type { Store } from "./store/store";

/** What every part of the platform works with: RPC services, REST routes, gateway and storage. */
export type Backend = {
  origin: string;
  clock: Clock;
  store: Store;
  events: EventBus;
  /** People, organizations and members, as the auth service keeps them. */
  accounts: AuthTables;
  identify: Identify;
  identifyPerson: IdentifyPerson;
  /** Takes what the platform would send by e-mail or to a phone. */
  deliver: (message: OutgoingMessage) => void;
  storage: FileStorage;
  images: ImageStorage;
};
