import { installCardProvider } from "../card-provider";
import { createEmulatedCardProvider } from "./emulated-card-provider";

/** Lets the emulated platform settle the payments of a dashboard in a browser. */
export const emulateCardProvider = (platformOrigin: string): void =>
  installCardProvider(async () => createEmulatedCardProvider(platformOrigin));
