/*
 * Turns the storage keys of e-mail files into short-lived download links, and draws the files as
 * chips. The two halves don't call each other: the chips report the index of a clicked file, and
 * the parent fetches its link, opens it and passes the new state back down. Names and storage keys
 * are parallel lists, while states are looked up by storage key.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { FileText } from "lucide-react";
import { toIsoTimestamp } from "#app/runtime";
import { OrderIntakeService } from "#sdk/gen/communications/v1/chat_services_pb";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";

/**
 * "opening" and "blocked" disable the chip. "scanning" and "unavailable" leave it clickable, so
 * the user can try again later.
 */
export type IntakeAttachmentState = "idle" | "opening" | "scanning" | "blocked" | "unavailable";
export type IntakeAttachmentLink = { storageKey: string; downloadUrl: string; expiresAt: string | null };

/** Addresses under which the files of an order e-mail can be opened for some minutes. */
export async function presignIntakeAttachmentLinks(
  transport: Transport,
  conversationId: string,
  storageKeys: readonly string[],
): Promise<IntakeAttachmentLink[]> {
  // Blank keys are dropped, so [" a ", ""] asks for "a" alone and the answer can be shorter than
  // the input. Match links by storageKey, not by position.
  const keys = storageKeys.map((key) => key.trim()).filter(Boolean);
  // With nothing left to ask for, no request is sent.
  if (keys.length === 0) return [];
  const { attachments } = await createClient(OrderIntakeService, transport).presignEmailIntakeAttachments({
    conversationId: conversationId.trim(),
    storageKeys: keys,
  });
  return attachments.map(({ storageKey, downloadUrl, downloadUrlExpiresAt }) => ({
    storageKey,
    downloadUrl,
    expiresAt: toIsoTimestamp(downloadUrlExpiresAt),
  }));
}

type EmailIntakeAttachmentChipsProps = {
  names: readonly string[];
  /** In the order of the names. */
  storageKeys: readonly string[];
  /**
   * By storage key, not by name. A file without an entry counts as idle.
   */
  states: Readonly<Record<string, IntakeAttachmentState>>;
  canOpen: boolean;
  onOpen: (index: number) => void;
  /**
   * Files that can't be opened at all. They come without keys and are drawn as plain text, not as
   * buttons.
   */
  blockedNames?: readonly string[];
};

/** The files of an order e-mail. */
export function EmailIntakeAttachmentChips({
  names,
  storageKeys,
  states,
  canOpen,
  onOpen,
  blockedNames = [],
}: EmailIntakeAttachmentChipsProps) {
  const t = useTranslations("dashboardInbox.thread.emailIntake");
  // Returns nothing when both lists are empty, so no empty row takes up space in the card.
  if (names.length + blockedNames.length === 0) return null;
  const chip = "inline-flex max-w-full items-center gap-1.5 rounded-md border px-2 py-1 text-xs";
  // An empty text means no note is drawn. The unavailable state shows the retry text, because
  // another click on the same chip is the retry.
  const note = { scanning: t("scanning"), blocked: t("blocked"), unavailable: t("retry"), idle: "", opening: "" };
  return (
    <div className="flex flex-wrap gap-2">
      {names.map((name, index) => {
        // The key list may be shorter than the names. Such a file is still listed, with its name
        // as the React key.
        const key = storageKeys[index] ?? "";
        const state = states[key] ?? "idle";
        return (
          <button
            key={key || name}
            type="button"
            disabled={!canOpen || state === "opening" || state === "blocked"}
            onClick={() => onOpen(index)}
            className={cn(chip, "hover:bg-trovela-surface disabled:opacity-60")}
          >
            {state === "opening" ? (
              <Spinner className="size-3.5" />
            ) : (
              <FileText aria-hidden="true" className="size-3.5" />
            )}
            <span className="max-w-64 truncate">{name}</span>
            {note[state] && <span className="text-trovela-grey">{note[state]}</span>}
          </button>
        );
      })}
      {blockedNames.map((name) => (
        <span key={name} className={cn(chip, "border-red-border bg-red-bg text-red-text")}>
          <FileText aria-hidden="true" className="size-3.5" />
          <span className="max-w-64 truncate">{name}</span>
          {t("blocked")}
        </span>
      ))}
    </div>
  );
}
