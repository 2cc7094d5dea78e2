/*
 * Renders a plus button whose menu opens a file dialog for photos or for documents, and passes the
 * chosen files to the caller. The allowed MIME types decide which of the two entries exist. Each
 * entry has a hidden file input of its own, since what it accepts differs; choosing the entry
 * clicks that input, and its change event hands over the files. The shortcut is only announced
 * here, and a parent that listens for it opens the menu through the ref.
 */
import { FileText, Image as ImageIcon, Plus } from "lucide-react";
import { type Ref, useImperativeHandle, useRef } from "react";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { LateTrigger, loadDropdownMenu } from "#ui/overlays";

/**
 * Two alternatives parted by a space, as aria-keyshortcuts expects them. This text binds no key.
 */
export const ATTACH_KEYS = "Meta+U Control+U";

/**
 * Worked out once when the module loads. Where there is no navigator it becomes false, and the
 * title names Ctrl+U.
 */
const isApple = /Mac|iPhone|iPad/.test(globalThis.navigator?.platform ?? "");

export type InboxAttachMenuProps = {
  allowedMimeTypes: readonly string[];
  disabled?: boolean;
  onQueueFiles: (files: FileList) => void;
  /** Opens the menu, for the shortcut. */
  ref?: Ref<{ open: () => void }>;
};

/**
 * The family is the start of a MIME type. A type outside both, such as "text/plain", appears in
 * neither entry.
 */
const PICKERS = [
  { label: "photos", icon: ImageIcon, family: "image/" },
  { label: "documents", icon: FileText, family: "application/" },
] as const;

/** Adds photos or documents to a message. */
export function InboxAttachMenu({ allowedMimeTypes, disabled, onQueueFiles, ref }: InboxAttachMenuProps) {
  const t = useTranslations("dashboardInbox.thread");
  const trigger = useRef<HTMLSpanElement>(null);
  // Keyed by the picker's label. The inputs stand outside the menu's content, so they do not
  // depend on the menu being open.
  const inputs = useRef<Partial<Record<string, HTMLInputElement | null>>>({});
  // Finds the button inside the span and clicks it, so the shortcut takes the same way as the
  // pointer.
  useImperativeHandle(ref, () => ({ open: () => trigger.current?.querySelector("button")?.click() }));
  // With "image/png", "image/jpeg" and "application/pdf" allowed, photos accept
  // "image/png,image/jpeg" and documents "application/pdf". A family without a match ends with an
  // empty accept and is dropped, as an empty accept would restrict nothing.
  const pickers = PICKERS.map((picker) => ({
    ...picker,
    accept: allowedMimeTypes.filter((type) => type.startsWith(picker.family)).join(","),
  })).filter(({ accept }) => accept);
  const button = {
    disabled,
    "aria-label": t("attach"),
    "aria-keyshortcuts": ATTACH_KEYS,
    title: `${t("attach")} (${isApple ? "⌘U" : "Ctrl+U"})`,
    className: cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0"),
    children: <Plus aria-hidden="true" />,
  };
  return (
    <span ref={trigger} className="shrink-0">
      <LateTrigger load={loadDropdownMenu} popup="menu" button={button}>
        {({ DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger }, props) => (
          <DropdownMenu>
            <DropdownMenuTrigger {...props} />
            <DropdownMenuContent align="start" side="top">
              {pickers.map(({ label, icon: Icon }) => (
                <DropdownMenuItem key={label} onClick={() => inputs.current[label]?.click()}>
                  <Icon aria-hidden="true" />
                  {t(`addMenu.${label}`)}
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </LateTrigger>
      {pickers.map(({ label, accept }) => (
        <input
          key={label}
          ref={(input) => {
            inputs.current[label] = input;
          }}
          type="file"
          multiple
          hidden
          accept={accept}
          data-picker={label}
          onChange={({ target }) => {
            // Must come before the value is cleared, because clearing empties the input's
            // selection.
            if (target.files?.length) onQueueFiles(target.files);
            // The same file can be chosen once more.
            target.value = "";
          }}
        />
      ))}
    </span>
  );
}
