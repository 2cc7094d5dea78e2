import { userDataPath } from "../application/paths";
import { settings } from "../settings";
import { decryptIn, encryptIn } from "./secrets";

/**
 * Encryption with a key of its own in the user-data folder. That keeps secrets out of sight in development; the packaged
 * application runs on Electron, whose key lies with the operating system.
 */
export const safeStorage = {
  isEncryptionAvailable: () => settings.secretStorage !== "none",
  getSelectedStorageBackend: () => (settings.secretStorage === "keyring" ? "gnome_libsecret" : "basic_text"),
  encryptString: (plainText: string): Buffer => encryptIn(keyFolder(), plainText),
  decryptString: (encrypted: Buffer): string => decryptIn(keyFolder(), encrypted),
};

function keyFolder(): string {
  if (settings.secretStorage === "none") throw new Error("Error while encrypting: encryption is not available.");
  return userDataPath();
}
