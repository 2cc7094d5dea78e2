/*
 * Draws one chat of the history, either as the field that renames it or as a button that opens it
 * with a menu of actions beside it. The row keeps no state: its form and its marks follow from the
 * props, and what the user does goes back through the callbacks. The menu is a sibling of the
 * opening button, since one button must not contain another.
 */
import { Ellipsis, Pin } from "lucide-react";
import type { AgentThreadSummary } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { AgentThreadRenameInput } from "./agent-thread-rename-input";

type AgentThreadRowProps = {
  thread: AgentThreadSummary;
  /**
   * Ready for display; when it is empty, no age is drawn.
   */
  age: string;
  isActive: boolean;
  /**
   * This chat is being fetched: the row fades and a spinner takes the place of the pin.
   */
  isLoading: boolean;
  /**
   * Some chat is being fetched, this one or another. It disables the opening button, as a second
   * selection would be skipped; the menu stays usable.
   */
  isAnyLoading: boolean;
  isRenaming: boolean;
  onSelect: () => void;
  onRenamingChange: (isRenaming: boolean) => void;
  onRename: (title: string) => void;
  onTogglePin: () => void;
  /**
   * Only asks for the deletion; the history opens its confirmation first.
   */
  onDelete: () => void;
};

export function AgentThreadRow(props: AgentThreadRowProps) {
  const { thread, age, isActive, isLoading, isAnyLoading, isRenaming, onSelect, onRenamingChange } = props;
  const { title, pinned, attentionCount } = thread;
  const t = useTranslations("fleetDispatch.aiAgent");
  // Takes the place of the whole row, so the chat can be neither opened nor deleted from here
  // while its title is edited.
  if (isRenaming) {
    return (
      <AgentThreadRenameInput
        title={title}
        label={t("history.renameLabel")}
        onCancel={() => onRenamingChange(false)}
        onSubmit={(chosen) => {
          // Leaves the renaming first, also when the title is unchanged. In that case nothing is
          // sent, so Enter on "Fleet" as it stands costs no request.
          onRenamingChange(false);
          if (chosen !== title) props.onRename(chosen);
        }}
      />
    );
  }
  // Where the menu button is hidden, it is only transparent, so the keyboard still reaches it. It
  // appears on hover, on visible focus, while its menu is open and on devices without hover; in
  // the active row it is always visible.
  return (
    <div
      className={cn(
        "group flex items-center rounded-md hover:bg-trovela-surface",
        isActive && "bg-trovela-creme hover:bg-trovela-creme",
        isLoading && "opacity-60",
      )}
    >
      <button
        type="button"
        aria-current={isActive ? "true" : undefined}
        aria-label={t("recent.openThread", { title })}
        title={title}
        disabled={isAnyLoading}
        onClick={onSelect}
        className="flex h-9 min-w-0 flex-1 items-center gap-2 rounded-md px-2 text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        {isLoading ? (
          <Spinner className="size-3.5" />
        ) : (
          pinned && <Pin aria-hidden="true" className="size-3.5 shrink-0 text-trovela-grey" />
        )}
        <span className="min-w-0 flex-1 truncate text-start">{title}</span>
        {attentionCount > 0 && (
          <span
            role="img"
            aria-label={t("recent.attention")}
            className="size-2 shrink-0 rounded-full bg-red-progress"
          />
        )}
        {age && <span className="shrink-0 text-trovela-grey text-xs">{age}</span>}
      </button>
      <DropdownMenu>
        <DropdownMenuTrigger
          type="button"
          aria-label={t("history.actions", { title })}
          className={cn(
            "flex size-8 shrink-0 items-center justify-center rounded-md text-trovela-grey outline-none",
            "hover:text-trovela-navy focus-visible:opacity-100 focus-visible:ring-2 focus-visible:ring-trovela-blue",
            !isActive &&
              "opacity-0 group-hover:opacity-100 data-popup-open:opacity-100 [@media(hover:none)]:opacity-100",
          )}
        >
          <Ellipsis aria-hidden="true" className="size-4" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onClick={props.onTogglePin}>{t(pinned ? "history.unpin" : "history.pin")}</DropdownMenuItem>
          <DropdownMenuItem onClick={() => onRenamingChange(true)}>{t("history.rename")}</DropdownMenuItem>
          <DropdownMenuItem className="text-destructive" onClick={props.onDelete}>
            {t("history.delete")}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}
