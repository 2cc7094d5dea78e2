import { useEffect, useState } from "react";
import type { DashboardPlatform } from "#app/runtime";
import type { UpdateStatus } from "#sdk/bridge";
import { DesktopUpdatePrompt } from "#ui/overlays";

type DesktopUpdatesProps = { updates: NonNullable<DashboardPlatform["updates"]> };

/** Tells of a new version of the application when there is one. */
export function DesktopUpdates({ updates }: DesktopUpdatesProps) {
  const [status, setStatus] = useState<UpdateStatus>();

  useEffect(() => {
    const stop = updates.onStatusChanged(setStatus);
    // A change that came meanwhile is newer than this answer.
    updates.getStatus().then(
      (first) => setStatus((known) => known ?? first),
      // The host tells of the next change anyway.
      () => {},
    );
    return stop;
  }, [updates]);

  const ignoreFailure = (work: Promise<void>) => work.catch(() => {});
  return (
    <DesktopUpdatePrompt
      status={status}
      onCheck={() => ignoreFailure(updates.checkForUpdates())}
      onInstall={() => ignoreFailure(updates.install())}
    />
  );
}
