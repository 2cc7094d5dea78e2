/*
 * Tests the connection to an SFTP server and walks the user through confirming its fingerprint. A
 * first test sends the fingerprint known so far, if there is one. When the answer asks for a
 * confirmation, the panel shows the fingerprint that came back and swaps the test button for one
 * that repeats the test with it. A successful test hands the resulting fingerprint to the parent
 * through onSuccess; the panel itself stores none.
 */
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { type PodConnectionFailure, testPodDestination } from "../data/pod-destinations";
import { CopyRow } from "./copy-row";

type SftpConnectionPanelProps = {
  destinationId: string;
  /** The key that the server has to know; empty for a sign-in with password. */
  publicKey: string;
  /** The fingerprint that somebody has confirmed before. */
  hostKeySha256: string;
  isPaused: boolean;
  /**
   * Covers the settings of the server; while it is true the buttons are locked and a hint asks the
   * user to save.
   */
  hasUnsavedChanges: boolean;
  onSuccess: (hostKeySha256: string) => void;
};

/**
 * Only these failures offer the returned fingerprint for confirmation. With others, such as
 * sign_in_rejected, the plain test button stays.
 */
const ASKS_FOR_FINGERPRINT: readonly PodConnectionFailure[] = ["host_key_confirmation_required", "host_key_changed"];

/** Finds out whether a server takes proofs. Nothing is sent to one whose fingerprint nobody has compared. */
export function SftpConnectionPanel({
  destinationId,
  publicKey,
  hostKeySha256,
  isPaused,
  hasUnsavedChanges,
  onSuccess,
}: SftpConnectionPanelProps) {
  const t = useTranslations("podDestinations.connection");
  // Remembers whether the destination was paused when the test began. The isPaused prop may turn
  // false after a success, and the message would then jump from "activated" to "works".
  const [wasPaused, setWasPaused] = useState(isPaused);
  const test = useChange({
    // An empty fingerprint becomes undefined, so the request goes out without one.
    send: (confirmed: string) => testPodDestination(destinationId, confirmed || undefined),
    ifUnanswered: "again",
    onMutate: () => setWasPaused(isPaused),
    onSuccess(result) {
      // An answer can arrive and still report a failure, so success of the request alone is not
      // enough to call the parent.
      if (result.success) onSuccess(result.hostKeySha256 ?? "");
    },
  });
  const result = test.data;
  // A request that failed altogether has no failure code of its own and is shown as "unreachable".
  // An answered test brings its own code.
  const failure = test.isError ? "unreachable" : result && !result.success ? result.failure : undefined;
  // Stays null when the answer carries no fingerprint, and the panel then keeps offering "test",
  // as there is nothing to confirm.
  const shown =
    result && !result.success && ASKS_FOR_FINGERPRINT.includes(result.failure) ? result.hostKeySha256 : null;
  // The test sends just the destination's id and a fingerprint, so the server works with the
  // stored settings. Testing with unsaved changes would judge values other than those on the
  // screen.
  const isLocked = test.isPending || hasUnsavedChanges;
  const button = (label: "test" | "confirm", confirmed: string) => (
    <Button
      variant={label === "confirm" ? "default" : "outline"}
      size="chat"
      className="self-start"
      disabled={isLocked}
      onClick={() => test.mutate(confirmed)}
    >
      {test.isPending && <Spinner className="size-4" />}
      {t(label)}
    </Button>
  );
  return (
    <section className="flex flex-col gap-3 rounded-xl border p-4 text-sm">
      <h3 className="font-semibold">{t("title")}</h3>
      {publicKey && (
        <>
          <p>{t("publicKeyHint")}</p>
          <CopyRow value={publicKey} label={t("publicKey")} />
        </>
      )}
      {isPaused && !result?.success && <p className="text-trovela-grey">{t("paused")}</p>}
      {hasUnsavedChanges && <p className="text-amber-text">{t("saveFirst")}</p>}
      {failure && (
        <p role="alert" className={failure === "host_key_confirmation_required" ? "" : "text-destructive"}>
          {t(`failures.${failure}`)}
        </p>
      )}
      {shown && (
        <>
          <p className="font-medium">{t("hostKey")}</p>
          <CopyRow value={shown} label={t("hostKey")} />
          <p className="text-trovela-grey">{t("hostKeyHint")}</p>
        </>
      )}
      {result?.success && (
        <p role="status" className="text-green-text">
          {t(wasPaused ? "activated" : "works")}
        </p>
      )}
      {shown ? button("confirm", shown) : button("test", hostKeySha256)}
    </section>
  );
}
