import { isRecord } from "./checks";
import { UPDATE_PHASES, type UpdateStatus } from "./desktop-bridge";

const versionForm = /^\d{1,6}\.\d{1,6}\.\d{1,6}(?:[-+][0-9A-Za-z.+-]{1,64})?$/;

/** The update status as a page may see it: these three fields and nothing else. */
export function assertUpdateStatus(value: unknown): UpdateStatus {
  if (isRecord(value) && Object.keys(value).length === 3) {
    const { currentVersion, required } = value;
    const phase = UPDATE_PHASES.find((name) => name === value.phase);
    const isVersion = typeof currentVersion === "string" && versionForm.test(currentVersion);
    if (isVersion && phase && typeof required === "boolean") return { currentVersion, phase, required };
  }
  throw new Error("Desktop update status is invalid");
}
