/*
 * Offers a text box for a free answer and, above it, the latest exchange of text and reply. The
 * draft is kept here, while the exchange comes from the parent: sending hands over the trimmed
 * text, and an exchange without a reply counts as waiting and blocks the next sending.
 */
import { ArrowUp } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";

/**
 * Enforced by the text box while typing; trimming before sending can only make the text shorter.
 */
const MAX_TEXT_LENGTH = 1000;

/** What somebody wrote, and the answer once it is there. */
export type SetupExchange = { text: string; reply?: string };

type FleetSetupComposerProps = { exchange: SetupExchange | undefined; onSend: (text: string) => void };

/** Takes an answer in somebody's own words, and shows what was understood. */
export function FleetSetupComposer({ exchange, onSend }: FleetSetupComposerProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup.composer");
  const [draft, setDraft] = useState("");
  // Tests for undefined rather than for an empty text, in line with the ?? below that shows the
  // spinner, so both agree on when a reply is there.
  const isWaiting = exchange !== undefined && exchange.reply === undefined;
  // Spaces alone do not count: "  two vans " is sent as "two vans", and a draft of blanks cannot
  // be sent.
  const canSend = draft.trim() !== "" && !isWaiting;

  function send(): void {
    // The button is disabled in this case, but the Enter key calls this function directly.
    if (!canSend) return;
    onSend(draft.trim());
    // The box is free again at once, and the next text can be typed while the reply is pending.
    setDraft("");
  }

  return (
    <div className="mt-auto flex flex-col gap-3 pt-2 pb-4">
      {exchange && (
        <div role="log" className="flex flex-col gap-2 text-sm">
          <p className="max-w-[85%] self-end whitespace-pre-wrap rounded-2xl bg-trovela-navy px-4 py-2 text-white">
            {exchange.text}
          </p>
          <p className="max-w-[85%] self-start rounded-2xl bg-white px-4 py-2">
            {exchange.reply ?? (
              <>
                <Spinner className="size-4" />
                <span className="sr-only">{t("sending")}</span>
              </>
            )}
          </p>
        </div>
      )}
      <div className="flex items-end gap-2 rounded-2xl border border-trovela-creme bg-white p-2 ps-4 shadow-xs focus-within:border-trovela-navy">
        <textarea
          rows={1}
          value={draft}
          maxLength={MAX_TEXT_LENGTH}
          aria-label={t("label")}
          placeholder={t("placeholder")}
          onChange={({ target }) => setDraft(target.value)}
          onKeyDown={(event) => {
            // Enter also ends a word in Japanese or Chinese; that word is not finished yet.
            if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
            // Keeps the line break out of the draft, even when nothing can be sent; Shift+Enter
            // returned above and still adds one.
            event.preventDefault();
            send();
          }}
          className="field-sizing-content max-h-40 min-h-10 flex-1 resize-none bg-transparent py-2 outline-none placeholder:text-trovela-grey"
        />
        <button
          type="button"
          disabled={!canSend}
          aria-label={t(isWaiting ? "sending" : "send")}
          onClick={send}
          className="flex size-10 shrink-0 cursor-pointer items-center justify-center rounded-xl bg-trovela-navy text-white outline-none transition-colors focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2 disabled:cursor-default disabled:bg-trovela-creme disabled:text-trovela-grey"
        >
          <ArrowUp aria-hidden="true" className="size-5" />
        </button>
      </div>
    </div>
  );
}
