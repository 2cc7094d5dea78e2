/*
 * Lists the saved replies of an organization and lets them be created, edited and deleted. The
 * main dialog holds what is being edited and the id of what is being deleted; ReplyEditor and
 * DeleteReply act on these and clear them through their onClose. Both refetch the list once a
 * request has settled, whether it worked or not. Both can also read the list anew to find out what
 * became of a change, since the stored list is what decides.
 */
import { create } from "@bufbuild/protobuf";
import { Pencil, Plus, Trash2 } from "lucide-react";
import { useId, useState } from "react";
import { hasFailedToLoad, refusalText } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { EditorDialog, readAnew, useRecordForm } from "#app/runtime/records";
import { deleteSavedReply, storeSavedReply } from "#app/support-chat/client";
import { type CannedReply, CannedReplySchema } from "#sdk/gen/communications/v1/canned_replies_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Input, Label, Spinner, Textarea } from "#ui/foundation";
import {
  ConfirmDialog,
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useSavedReplies } from "../data/use-saved-replies";

/**
 * Both limits are given to the fields as maxLength, which browsers count in UTF-16 units: an emoji
 * such as 😀 takes two of the 120. They restrict what is typed, not a longer value that is already
 * stored.
 */
const MAX_TITLE = 120;
const MAX_TEXT = 8000;

/**
 * The dialog is rendered open at all times, so the parent has to unmount it when onClose is
 * called.
 */
type SavedRepliesDialogProps = { organizationId: string; onClose: () => void };

/** All saved replies of an organization, to be written, changed and deleted. */
export default function SavedRepliesDialog({ organizationId, onClose }: SavedRepliesDialogProps) {
  const t = useTranslations("dashboardInbox.thread.cannedReplies");
  const tCommon = useTranslations("common");
  const replies = useSavedReplies(organizationId);
  const { data } = replies;
  // A failure takes the place of the loading and empty texts, but replies that are already there
  // remain listed below it.
  const hasFailed = hasFailedToLoad(replies);
  // Holds the reply itself, so the editor keeps its starting record even if a refetch changes the
  // list. The create button puts a blank message here, whose missing id marks it as new.
  const [edited, setEdited] = useState<CannedReply>();
  // Only the id is kept and the reply is looked up in the current list. Once a refetch no longer
  // brings it, the lookup gives undefined and the confirmation closes by itself.
  const [deletedId, setDeletedId] = useState<string>();
  return (
    <Dialog open onOpenChange={(next) => next || onClose()}>
      <DialogContent className="max-w-xl">
        <DialogHeader>
          <DialogTitle>{t("manageTitle")}</DialogTitle>
          <DialogDescription>{t("manageDescription")}</DialogDescription>
        </DialogHeader>
        {hasFailed && <LoadFailure inline message={tCommon("error")} onRetry={replies.refetch} />}
        {!hasFailed && !data?.length && (
          <p role="status" className="text-sm text-trovela-grey">
            {t(data ? "empty" : "loading")}
          </p>
        )}
        <ul className="divide-y">
          {data?.map((reply) => (
            <li key={reply.id} className="flex items-center gap-2 py-2 text-sm">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{reply.title}</p>
                <p className="truncate text-trovela-grey">{reply.text}</p>
              </div>
              <Button
                variant="ghost"
                size="chat"
                className="size-9 px-0"
                aria-label={`${t("edit")}: ${reply.title}`}
                title={t("edit")}
                onClick={() => setEdited(reply)}
              >
                <Pencil aria-hidden="true" />
              </Button>
              <Button
                variant="ghost"
                size="chat"
                className="size-9 px-0"
                aria-label={`${t("delete")}: ${reply.title}`}
                title={t("delete")}
                onClick={() => setDeletedId(reply.id)}
              >
                <Trash2 aria-hidden="true" />
              </Button>
            </li>
          ))}
        </ul>
        <Button
          variant="outline"
          size="sm"
          className="self-start px-4"
          onClick={() => setEdited(create(CannedReplySchema))}
        >
          <Plus aria-hidden="true" />
          {t("create")}
        </Button>
        {edited && <ReplyEditor organizationId={organizationId} reply={edited} onClose={() => setEdited(undefined)} />}
        <DeleteReply
          organizationId={organizationId}
          reply={data?.find(({ id }) => id === deletedId)}
          onClose={() => setDeletedId(undefined)}
        />
      </DialogContent>
    </Dialog>
  );
}

type ReplyEditorProps = { organizationId: string; reply: CannedReply; onClose: () => void };

/**
 * Edits one reply, new or stored. The parent mounts it only while something is being edited, so
 * the form and the remembered list start afresh each time.
 */
function ReplyEditor({ organizationId, reply, onClose }: ReplyEditorProps) {
  const t = useTranslations("dashboardInbox.thread.cannedReplies");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const id = useId();
  const replies = useSavedReplies(organizationId);
  // The list as it was when the editor opened; state without a setter keeps that first value
  // through later refetches. read() compares against it: if it held a and b and the list now holds
  // a, b and c, then c is taken for the new reply.
  const [earlier] = useState(replies.data);
  const form = useRecordForm({
    record: reply,
    // Only these two fields are edited; the rest of the record is carried along unchanged by save,
    // apart from the locale.
    valuesOf: ({ title, text }) => ({ title, text }),
    async read() {
      // A new one has no id yet: it is what the list did not hold before.
      const isIt = ({ id: storedId }: CannedReply) =>
        reply.id ? storedId === reply.id : !earlier?.some((known) => known.id === storedId);
      // Falls back to the reply the editor was opened with when the fresh list holds no match.
      return (await readAnew(replies)).find(isIt) ?? reply;
    },
    // Later spreads win: the edited values replace those of the record, and the locale becomes
    // that of the current interface, also for a reply stored under another one.
    save: ({ record, values }, requestId) =>
      storeSavedReply(organizationId, { ...record, ...values, locale }, requestId),
  });
  // Both must hold more than blanks before the save button is enabled. A title of two spaces trims
  // to nothing and keeps it disabled, which also stops the Enter key from submitting the form.
  const { title, text } = form.values;
  const isSaving = form.save.isPending;
  const problem = form.problem(t("error"));
  const submit = () =>
    form.save.mutate(undefined, {
      // Closes on success only; after a failure the editor stays open with what was typed, and the
      // problem is shown above the buttons.
      onSuccess: () => {
        toast.success(t("saved"));
        onClose();
      },
      onSettled: () => replies.refetch(),
    });
  return (
    <EditorDialog open onClose={onClose} isSaving={isSaving} isChanged={form.isChanged} className="max-w-lg">
      <DialogHeader>
        <DialogTitle>{t(reply.id ? "edit" : "create")}</DialogTitle>
      </DialogHeader>
      <form
        className="flex flex-col gap-4 [--st-border-radius:8px] [--st-font-size:14px]"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a page.
          event.preventDefault();
          // React events bubble along the component tree even out of a portal, so the submit would
          // otherwise also reach a form further up.
          event.stopPropagation();
          submit();
        }}
      >
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={`${id}-title`}>{t("titleLabel")}</Label>
          <Input
            id={`${id}-title`}
            value={title}
            maxLength={MAX_TITLE}
            readOnly={isSaving}
            onChange={({ target }) => form.change({ title: target.value })}
          />
        </div>
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={`${id}-text`}>{t("bodyLabel")}</Label>
          <Textarea
            id={`${id}-text`}
            value={text}
            rows={6}
            maxLength={MAX_TEXT}
            readOnly={isSaving}
            onChange={({ target }) => form.change({ text: target.value })}
          />
        </div>
        {problem && (
          <p role="alert" className="text-destructive text-sm">
            {problem}
          </p>
        )}
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" className="px-4" disabled={isSaving} />}>
            {tCommon("cancel")}
          </DialogClose>
          <Button
            type="submit"
            size="sm"
            className="px-4"
            disabled={isSaving || !form.isChanged || !title.trim() || !text.trim()}
          >
            {isSaving && <Spinner className="size-4" />}
            {t(isSaving ? "saving" : "save")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}

type DeleteReplyProps = { organizationId: string; reply: CannedReply | undefined; onClose: () => void };

/**
 * Stays mounted between deletions, and the confirmation is open exactly while there is a reply.
 * That is why the state of an earlier attempt has to be cleared by hand.
 */
function DeleteReply({ organizationId, reply, onClose }: DeleteReplyProps) {
  const t = useTranslations("dashboardInbox.thread.cannedReplies");
  const tCommon = useTranslations("common");
  const replies = useSavedReplies(organizationId);
  const deletion = useChange({
    send: (deleted: CannedReply, requestId) => deleteSavedReply(organizationId, deleted, requestId),
    // Reads the list anew and gives true if the reply is gone from it, else undefined and never
    // false. An empty list counts as gone, since every() holds for no elements.
    ifUnanswered: async (deleted) => (await readAnew(replies)).every(({ id }) => id !== deleted.id) || undefined,
    onSuccess: () => {
      toast.success(t("deleted"));
      onClose();
    },
    // A lost answer shows as well: the reply is no longer in the list.
    onSettled: () => replies.refetch(),
  });
  return (
    <ConfirmDialog
      open={reply !== undefined}
      title={t("delete")}
      description={reply?.title}
      cancelLabel={tCommon("cancel")}
      confirmLabel={t("delete")}
      isDestructive
      isPending={deletion.isPending}
      error={deletion.isError && (refusalText(deletion.error) ?? tCommon("error"))}
      onConfirm={() => reply && deletion.mutate(reply)}
      onClose={() => {
        // Otherwise the error of a cancelled deletion would still show when the next reply is
        // chosen.
        deletion.reset();
        onClose();
      }}
    />
  );
}
