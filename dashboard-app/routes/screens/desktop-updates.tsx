import { useEffect, useState } from "react";
import type { DashboardPlatform } from "#app/runtime";
import type { UpdateStatus } from "#sdk/bridge";
import { useLateCode } from "#ui/foundation";
import { loadDesktopUpdatePrompt } from "#ui/overlays";

type DesktopUpdatesProps = { updates: NonNullable<DashboardPlatform["updates"]> };

/** Tells of a new version of the application when there is one. */
export function DesktopUpdates({ updates }: DesktopUpdatesProps) {
  const [status, setStatus] = useState<UpdateStatus>();

  useEffect(() => {
    const stop = updates.onStatusChanged(setStatus);
    // A change that came in the meantime is newer. Without an answer, the next change tells.
    updates.getStatus().then(
      (answer) => setStatus((heard) => heard ?? answer),
      () => {},
    );
    return stop;
  }, [updates]);

  const late = useLateCode(loadDesktopUpdatePrompt, status?.required === true || status?.phase === "ready");
  if (!late) return null;
  const ignoreFailure = (work: Promise<void>) => work.catch(() => {});
  return (
    <late.DesktopUpdatePrompt
      status={status}
      onCheck={() => ignoreFailure(updates.checkForUpdates())}
      onInstall={() => ignoreFailure(updates.install())}
    />
  );
}
