/*
 * Finds the consignment note due at a driver's stop and lets the driver open it before signing.
 * The hook reads the order's notes, picks one by checkpoint and waypoint, and returns the very
 * props the card takes, or undefined when no card belongs there. It also remembers which version
 * was opened: the card's button calls show, and isShown then holds for that version alone. Its
 * owner can read isShown too, since the state lives in the hook and not in the card.
 */
import { useQuery } from "@tanstack/react-query";
import { Check, ScrollText } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/runtime";
import { NotRead, type Reading, useOrNone } from "#app/runtime/reading";
import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { ConsignmentDialog } from "../components/consignment-dialog";
import { ConsignmentSummary } from "../components/consignment-summary";
import { createConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { noteDueAtStop } from "../rules/stop-note";

type Stop = { orderId: string; checkpoint: "pickup" | "dropoff"; waypointId: string };

export type StopNote = {
  /** Whether there is one may not be known yet. */
  reading: Reading;
  /**
   * Undefined while the list has not been read; the card then shows the state of the reading
   * instead.
   */
  note: Consignment | undefined;
  checkpoint: Stop["checkpoint"];
  isShown: boolean;
  show: () => void;
};

/** The consignment note of the stop where a signed-in driver stands. It is signed with the stop's proof. */
export function useStopNote({ orderId, checkpoint, waypointId }: Stop, isDriver: boolean): StopNote | undefined {
  const session = useSession().data;
  // The initializer function runs on mount only, so later renders keep using the same client.
  const [client] = useState(() => createConsignmentClient());
  // Holds the id of the version that was opened, not a yes or no, so it stops matching by itself
  // when the note changes.
  const [shownId, setShownId] = useState("");
  const queries = consignmentQueries(client, session?.session.activeOrganizationId ?? "", session?.user.id ?? "");
  // Without a driver, a session and an order no request goes out, and the hook returns undefined.
  const isAsked = isDriver && session !== null && orderId !== "";
  const reading = useOrNone(useQuery({ ...queries.list(orderId), enabled: isAsked }), null);
  const note = reading.data ? noteDueAtStop(reading.data.consignments, checkpoint, waypointId) : undefined;
  // A list that was read and holds no due note ends here. A list not yet read goes on with note
  // undefined, so that the card can say that it is unknown whether there is a note.
  if (!isAsked || (reading.data !== undefined && !note)) return undefined;
  // A newer version has to be read anew.
  const version = note && (note.currentRevision?.id ?? note.id);
  // Opening revision "r1" stores "r1"; when "r2" becomes current, the comparison fails and the
  // note counts as not shown again. The check for undefined keeps a missing note from ever
  // counting as shown.
  const isShown = version !== undefined && shownId === version;
  return { reading, note, checkpoint, isShown, show: () => setShownId(version ?? "") };
}

/** Lets people read what they are about to sign. */
export function StopNoteCard({ reading, note, checkpoint, isShown, show }: StopNote) {
  const t = useTranslations("consignments.atStop");
  const [isOpen, setOpen] = useState(false);
  const Mark = isShown ? Check : ScrollText;
  const contents = note?.currentRevision?.contents;
  // Must stay below the hooks above, as React needs them called in the same order whether or not
  // there is a note.
  if (!note) return <NotRead of={reading} panel failed={t("unread")} waiting={null} />;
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
          // Closing the dialog later resets isOpen only; the note stays marked as shown.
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
