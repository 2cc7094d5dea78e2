import type { SafeStorage } from "electron";

/** The operating system's secret storage, as far as files need it. */
export type SecretStorage = {
  isAvailable(): boolean;
  encrypt(text: string): Buffer;
  /** Fails for anything that this user on this machine did not encrypt. */
  decrypt(secret: Buffer): string;
};

export function createSecretStorage(safeStorage: SafeStorage, platform: NodeJS.Platform): SecretStorage {
  return {
    // Without a keyring, Linux encrypts with a password that everybody knows.
    isAvailable: () =>
      safeStorage.isEncryptionAvailable() &&
      (platform !== "linux" || safeStorage.getSelectedStorageBackend() !== "basic_text"),
    encrypt: (text) => safeStorage.encryptString(text),
    decrypt: (secret) => safeStorage.decryptString(secret),
  };
}
