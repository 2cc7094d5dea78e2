/*
 * Shows code with a button that copies it through the parent's onCopy. Success shows for a short
 * while as a tick and a changed label, which the live region announces.
 */
import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { Button } from "#ui/foundation";

const COPIED_MS = 2000;

type SnippetBlockProps = {
  value: string;
  languageLabel: string;
  copyLabel: string;
  copiedLabel: string;
  /** Answers whether the code is in the clipboard now. */
  onCopy: (value: string) => Promise<boolean>;
};

/** Code to take away. */
export function SnippetBlock({ value, languageLabel, copyLabel, copiedLabel, onCopy }: SnippetBlockProps) {
  // Set only when onCopy answers true. After false the button stays as it was, and telling the
  // user is up to the parent.
  const [isCopied, setCopied] = useState(false);
  // Takes the tick away after 2000 ms. The cleanup stops the timer if the block unmounts earlier.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <div className="overflow-hidden rounded-lg bg-trovela-navy text-white">
      <div className="flex items-center justify-between gap-4 border-white/15 border-b py-1 ps-4 pe-1">
        <span className="text-xs">{languageLabel}</span>
        <Button
          variant="ghost"
          size="chat"
          className="text-white hover:bg-white/10 hover:text-white"
          onClick={async () => (await onCopy(value)) && setCopied(true)}
        >
          {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
          <span aria-live="polite">{isCopied ? copiedLabel : copyLabel}</span>
        </Button>
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it sideways. */}
      <pre tabIndex={0} className="overflow-x-auto p-4 font-mono text-xs leading-5">
        {value}
      </pre>
    </div>
  );
}
