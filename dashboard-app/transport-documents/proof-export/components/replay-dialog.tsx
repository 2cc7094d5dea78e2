import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useState } from "react";
import { useTranslations } from "#ui/environment";
import { DateTimeField, StandardTextarea } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { replayPodEvents } from "../data/pod-destinations";
import type { PodDestination } from "../rules/destination";
import { isReplayLimit, podReplayRequest } from "../rules/replay";

const EMPTY = { from: "", to: "", limit: "", eventIds: "" };

/** Sends proofs once more to one destination. */
export function ReplayDialog({ destination, onClose }: { destination: PodDestination; onClose: () => void }) {
  const t = useTranslations("podDestinations");
  const [form, setForm] = useState(EMPTY);
  const change = (changes: Partial<typeof EMPTY>) => setForm((known) => ({ ...known, ...changes }));
  const isLimitWrong = !isReplayLimit(form.limit);
  const replay = useMutation({
    mutationFn: () => replayPodEvents({ id: destination.id, replay: podReplayRequest(form) }),
    onSuccess({ queued }) {
      toast.success(t("replay.done", { count: queued }));
      onClose();
    },
    meta: { silent: true },
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (!isLimitWrong) replay.mutate();
  }

  return (
    <Dialog open onOpenChange={(next) => next || replay.isPending || onClose()}>
      <DialogContent className="max-w-lg" showCloseButton={!replay.isPending}>
        <DialogHeader>
          <DialogTitle>{t("replay.title")}</DialogTitle>
          <DialogDescription>{t("replay.text")}</DialogDescription>
        </DialogHeader>
        <form noValidate onSubmit={submit} className="flex flex-col gap-4">
          {(["from", "to"] as const).map((end) => (
            <div key={end} className="flex flex-col gap-1.5">
              <span aria-hidden="true" className="font-medium text-label">
                {t(`replay.${end}`)}
              </span>
              <DateTimeField
                size="sm"
                label={t(`replay.${end}`)}
                value={form[end]}
                disabled={replay.isPending}
                onChange={(time) => change({ [end]: time })}
              />
            </div>
          ))}
          <Input
            size="sm"
            inputMode="numeric"
            label={t("replay.limit")}
            errorText={isLimitWrong ? t("replay.limitInvalid") : undefined}
            disabled={replay.isPending}
            value={form.limit}
            onChange={({ target }) => change({ limit: target.value })}
          />
          <StandardTextarea
            label={t("replay.eventIds")}
            minRows={3}
            disabled={replay.isPending}
            value={form.eventIds}
            onChange={({ target }) => change({ eventIds: target.value })}
          />
          {replay.isError && (
            <p role="alert" className="text-destructive text-sm">
              {t("editor.failed")}
            </p>
          )}
          <DialogFooter>
            <Button variant="secondary" size="sm" className="px-4" disabled={replay.isPending} onClick={onClose}>
              {t("editor.cancel")}
            </Button>
            <Button type="submit" size="sm" className="px-4" disabled={replay.isPending}>
              {replay.isPending && <Spinner className="size-4" />}
              {t("replay.run")}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
