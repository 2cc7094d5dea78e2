/*
 * Offers the saved replies of an organization in a popover and inserts the chosen one into the
 * message field. ReplyChoice loads and filters the list and hands the chosen reply to pick, which
 * edits the textarea directly, reports the new text and closes the popover. The hasPicked ref
 * carries the outcome over to the moment of closing, where it decides which element gets the
 * focus. Those who may manage replies can go on from the popover to the dialog, which is mounted
 * only while isManaging is true.
 */
import { MessageSquareText } from "lucide-react";
import { type RefObject, useRef, useState } from "react";
import { createLazyClientComponent, hasFailedToLoad } from "#app/runtime";
import type { CannedReply } from "#sdk/gen/communications/v1/canned_replies_pb";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { LateTrigger, loadPopover } from "#ui/overlays";
import { LoadFailure, SearchField } from "#ui/tables";
import { useSavedReplies, useSavedReplyRights } from "../data/use-saved-replies";

const SavedRepliesDialog = createLazyClientComponent(() => import("./saved-replies-dialog"));

type SavedRepliesButtonProps = {
  organizationId: string;
  disabled: boolean;
  /** Where the message is being written. */
  field: RefObject<HTMLTextAreaElement | null>;
  /**
   * Gets the whole message after the insertion, not just the inserted reply.
   */
  onChange: (text: string) => void;
};

/** Puts an answer that is given often into the message, where the cursor stands. */
export function SavedRepliesButton({ organizationId, disabled, field, onChange }: SavedRepliesButtonProps) {
  const t = useTranslations("dashboardInbox.thread.cannedReplies");
  const { canUse, canManage } = useSavedReplyRights(organizationId);
  const [isOpen, setOpen] = useState(false);
  const [isManaging, setManaging] = useState(false);
  // A ref, because it is read only when the popover closes and must not cause a render of its own.
  const hasPicked = useRef(false);
  // Comes after all hooks, so that a change of rights does not change their order.
  if (!canUse) return null;

  const pick = ({ text }: CannedReply) => {
    const { current: message } = field;
    if (message) {
      // Start and end of the replaced range are both selectionEnd, so selected text is kept. With
      // "Hello" and "ell" selected, selectionEnd is 4: inserting "X" gives "HellXo" and leaves the
      // cursor at 5, right after it.
      const { selectionEnd } = message;
      message.setRangeText(text, selectionEnd, selectionEnd, "end");
      // setRangeText fires no input event, so the owner of the text has to be told here.
      onChange(message.value);
    }
    // Set before closing, because finalFocus reads it then: after a pick the focus goes to the
    // message field, otherwise the popover's default applies.
    hasPicked.current = true;
    setOpen(false);
  };
  const button = {
    disabled,
    "aria-label": t("trigger"),
    title: t("trigger"),
    className: cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 shrink-0 px-0"),
    children: <MessageSquareText aria-hidden="true" />,
  };
  return (
    <>
      <LateTrigger load={loadPopover} popup="dialog" button={button}>
        {({ Popover, PopoverContent, PopoverTrigger }, trigger) => (
          <Popover
            open={isOpen}
            onOpenChange={(next) => {
              // Clears the mark of an earlier pick whenever the popover itself opens or closes.
              // pick calls setOpen directly and does not pass through here, so its mark survives
              // until the focus is placed.
              hasPicked.current = false;
              setOpen(next);
            }}
          >
            <PopoverTrigger {...trigger} />
            <PopoverContent
              side="top"
              align="start"
              aria-label={t("trigger")}
              className="flex max-h-96 w-88 flex-col gap-2 p-2"
              finalFocus={() => (hasPicked.current && field.current) || true}
            >
              <ReplyChoice organizationId={organizationId} onPick={pick} />
              {canManage && (
                <Button
                  variant="outline"
                  size="chat"
                  onClick={() => {
                    // Closes the popover first, so that it does not stay open beneath the dialog.
                    setOpen(false);
                    setManaging(true);
                  }}
                >
                  {t("manage")}
                </Button>
              )}
            </PopoverContent>
          </Popover>
        )}
      </LateTrigger>
      {isManaging && <SavedRepliesDialog organizationId={organizationId} onClose={() => setManaging(false)} />}
    </>
  );
}

/**
 * Filters in the browser on each keystroke; the search text is not sent anywhere.
 */
function ReplyChoice({ organizationId, onPick }: { organizationId: string; onPick: (reply: CannedReply) => void }) {
  const t = useTranslations("dashboardInbox.thread.cannedReplies");
  const tCommon = useTranslations("common");
  const replies = useSavedReplies(organizationId);
  const [search, setSearch] = useState("");
  const wanted = search.trim().toLowerCase();
  // Stays undefined until the list is loaded, which is how "loading" is told from "empty" below.
  // The line break keeps a search from matching across the two fields: "ed" does not find the
  // title "Late" with the text "driver". A blank search keeps every reply.
  const found = replies.data?.filter(({ title, text }) => `${title}\n${text}`.toLowerCase().includes(wanted));
  if (hasFailedToLoad(replies)) return <LoadFailure inline message={tCommon("error")} onRetry={replies.refetch} />;
  return (
    <>
      <SearchField label={t("searchPlaceholder")} value={search} onChange={setSearch} />
      {found?.length ? (
        <ul className="thin-scrollbar min-h-0 flex-1 overflow-y-auto">
          {found.map((reply) => (
            <li key={reply.id}>
              <button
                type="button"
                onClick={() => onPick(reply)}
                className="w-full rounded-md px-3 py-2 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
              >
                <span className="block truncate font-medium">{reply.title}</span>
                <span className="line-clamp-2 text-trovela-grey">{reply.text}</span>
              </button>
            </li>
          ))}
        </ul>
      ) : (
        <p role="status" className="px-3 py-4 text-sm text-trovela-grey">
          {t(found ? "empty" : "loading")}
        </p>
      )}
    </>
  );
}
