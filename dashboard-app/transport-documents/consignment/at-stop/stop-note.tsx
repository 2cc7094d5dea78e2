import { useQuery } from "@tanstack/react-query";
import { Check, ScrollText } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/runtime";
import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { ConsignmentDialog } from "../components/consignment-dialog";
import { ConsignmentSummary } from "../components/consignment-summary";
import { createConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { noteDueAtStop } from "../rules/stop-note";

type Stop = { orderId: string; checkpoint: "pickup" | "dropoff"; waypointId: string };

export type StopNote = { note: Consignment; checkpoint: Stop["checkpoint"]; isShown: boolean; show: () => void };

/** The consignment note of the stop where a signed-in driver stands. It is signed with the stop's proof. */
export function useStopNote({ orderId, checkpoint, waypointId }: Stop, isDriver: boolean): StopNote | undefined {
  const session = useSession().data;
  const [client] = useState(() => createConsignmentClient());
  const [shownId, setShownId] = useState("");
  const queries = consignmentQueries(client, session?.session.activeOrganizationId ?? "", session?.user.id ?? "");
  const { data } = useQuery({ ...queries.list(orderId), enabled: isDriver && session !== null && orderId !== "" });
  const note = data && noteDueAtStop(data.consignments, checkpoint, waypointId);
  if (!note) return undefined;
  // A newer version has to be read anew.
  const version = note.currentRevision?.id ?? note.id;
  return { note, checkpoint, isShown: shownId === version, show: () => setShownId(version) };
}

/** Lets people read what they are about to sign. */
export function StopNoteCard({ note, checkpoint, isShown, show }: StopNote) {
  const t = useTranslations("consignments.atStop");
  const [isOpen, setOpen] = useState(false);
  const Mark = isShown ? Check : ScrollText;
  const contents = note.currentRevision?.contents;
  return (
    <section aria-label={t("title")} className="flex flex-col gap-3 rounded-xl border bg-white p-4">
      <div className="flex items-center gap-3">
        <span
          className={cn(
            "flex size-10 shrink-0 items-center justify-center rounded-full",
            isShown ? "bg-green-text text-white" : "bg-trovela-surface text-trovela-navy",
          )}
        >
          <Mark aria-hidden="true" className="size-5" />
        </span>
        <div className="min-w-0">
          <h3 className="font-semibold">{t("title")}</h3>
          <p className="text-sm text-trovela-grey">{t(checkpoint)}</p>
        </div>
      </div>
      <Button
        variant="outline"
        size="sm"
        className="self-start px-4"
        onClick={() => {
          setOpen(true);
          show();
        }}
      >
        {t("show")}
      </Button>
      {isOpen && contents && (
        <ConsignmentDialog wide title={t("title")} onClose={() => setOpen(false)}>
          <ConsignmentSummary contents={contents} />
        </ConsignmentDialog>
      )}
    </section>
  );
}
