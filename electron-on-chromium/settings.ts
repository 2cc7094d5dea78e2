/** What a computer brings along and a test may choose: at the start by the variable, later by its control. */
export type ComputerSettings = {
  /** The user's languages, best first. */
  preferredLanguages: string[];
  /** The work area of each display; the first is the primary one. */
  displays: { x: number; y: number; width: number; height: number }[];
  /** What the system answers when asked for the proxy of an address. */
  systemProxy: string;
  /** Whether secrets lie in a keyring, under a password that everyone knows, or nowhere. */
  secretStorage: "keyring" | "built-in-password" | "none";
};

export const SETTINGS_VARIABLE = "ELECTRON_ON_CHROMIUM_SETTINGS";

export const settings: ComputerSettings = {
  preferredLanguages: languagesOf(process.env.LANGUAGE || process.env.LANG || ""),
  displays: [{ x: 0, y: 0, width: 1920, height: 1040 }],
  systemProxy: "DIRECT",
  secretStorage: "keyring",
  ...JSON.parse(process.env[SETTINGS_VARIABLE] ?? "{}"),
};

function languagesOf(variable: string): string[] {
  const names = variable.split(":").map((name) => name.replace(/\..*$/, "").replace("_", "-"));
  const languages = names.filter((name) => /^[a-z]{2,3}(-|$)/.test(name));
  return languages.length > 0 ? languages : ["en-US"];
}
