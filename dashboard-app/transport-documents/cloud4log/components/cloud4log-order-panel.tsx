/*
 * Lists the delivery notes linked to an order and offers their PDF, a refresh, a removal and the
 * linking of another. The host supplies a client and a way to open downloads; the panel reads
 * notes and connection through two queries and sends the actions on a note through one shared
 * change. Each action is followed by a new read of the notes, as is a link made in the dialog.
 * Managing needs both a fleet organization and a suitable role, while other viewers get the list
 * and the PDFs.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@tanstack/react-query";
import { Link2, RotateCw } from "lucide-react";
import { useState } from "react";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useOpened } from "#app/runtime/records";
import { canAccessFleetControlCenter, type Roles } from "#app/session";
import { openDocumentDownload } from "#app/transport-documents";
import type { Cloud4LogDeliveryNote } from "#sdk/gen/documents/v1/cloud4log_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { type Cloud4LogClient, cloud4logQueries, createCloud4LogClient } from "../data/cloud4log-queries";
import {
  cloud4logEnvironment,
  cloud4logErrorKind,
  cloud4logLeg,
  cloud4logNoteStatus,
  listCloud4LogStops,
} from "../rules/cloud4log";
import { Cloud4LogLinkDialog } from "./cloud4log-link-dialog";

type OrderOfMember = {
  order: Order;
  organizationId: string;
  organizationType: string;
  /**
   * Not sent with the requests made here. It goes into the query keys and the panel's key, which
   * keeps one user's cached answers apart from another's.
   */
  userId: string;
  roles: Roles;
};

/** An order's delivery notes from Cloud4Log, where there are any or somebody can link one. */
export function Cloud4LogOrderPanelHost(props: OrderOfMember) {
  // One client for as long as the host is mounted. The key below remounts the panel for another
  // order, user or organization, so an open dialog or an old error does not move on to the next
  // order.
  const [client] = useState(createCloud4LogClient);
  const { organizationId, userId, order } = props;
  return (
    <Cloud4LogOrderPanel
      key={`${organizationId}/${userId}/${order.id}`}
      {...props}
      client={client}
      onDownload={(url, noteId) => openDocumentDownload(url, `Cloud4Log-${noteId}.pdf`)}
    />
  );
}

type Cloud4LogOrderPanelProps = OrderOfMember & {
  client: Cloud4LogClient;
  /**
   * Gets the address that the server gave for the file and the id of the note, from which the host
   * builds the file name.
   */
  onDownload: (url: string, noteId: string) => void;
};

/**
 * The three kinds share one change, so a single pending state covers all notes and buttons.
 */
type NoteAction = { kind: "pdf" | "refresh" | "remove"; note: Cloud4LogDeliveryNote };

const NO_NOTES: Cloud4LogDeliveryNote[] = [];

export function Cloud4LogOrderPanel({ client, order, onDownload, ...member }: Cloud4LogOrderPanelProps) {
  const { organizationId, organizationType, userId, roles } = member;
  const t = useTranslations("cloud4log");
  const locale = useLocale();
  // Built anew on each render, which costs no extra request: the query cache goes by the key, not
  // by the object.
  const queries = cloud4logQueries(client, organizationId, userId);
  // The role alone is not enough: a member with fleet control access in another type of
  // organization only gets to look.
  const isManaging = organizationType === "fleet" && canAccessFleetControlCenter(roles);
  // This `enabled` replaces the one that comes with the options, so the panel does not ask for the
  // connection on behalf of those who can't manage it.
  const connection = useQuery({ ...queries.connection(), enabled: isManaging });
  const notes = useQuery(queries.notes(order.id));
  const linking = useOpened<true>();
  const action = useChange({
    send: async ({ kind, note }: NoteAction): Promise<unknown> => {
      const request = { organizationId, orderId: order.id, noteId: note.id };
      if (kind === "refresh") return client.refreshCloud4LogDeliveryNote(request);
      if (kind === "remove") return client.removeCloud4LogDeliveryNote(request);
      // A download takes two steps: the server first returns a URL for the revision that the list
      // shows, then the caller opens it. Naming the revision ties the file to the row that was
      // clicked.
      const { url } = await client.downloadCloud4LogDeliveryNote({ ...request, revisionId: note.revisionId });
      return onDownload(url, note.id);
    },
    // All but the removal may be done again.
    ifUnanswered: async ({ kind, note }) => {
      if (kind !== "remove") return undefined;
      const { notes: left } = await client.listCloud4LogDeliveryNotes({ organizationId, orderId: order.id });
      // A removal counts as done once the note is missing from the fresh list. If it is still
      // there, `false` becomes undefined, the same result as for the kinds that have nothing to
      // look up. An empty list gives true.
      return left.every(({ id }) => id !== note.id) || undefined;
    },
    // Runs after failures as well, since a refused action may mean that the list on screen is out
    // of date.
    onSettled: () => notes.refetch(),
  });

  const isConfigured = isManaging && !connection.isError && connection.data?.configured === true;
  const list = notes.isError ? NO_NOTES : (notes.data ?? NO_NOTES);
  // Somebody may be typing in the dialog while the connection can't be read for a moment.
  if (!isConfigured && list.length === 0 && !linking.isOpen) return null;

  // Taken from the order as it is now, while a note keeps the waypoint ids it was linked with.
  // That difference is how a changed route is noticed.
  const stops = listCloud4LogStops(order);
  // What is known stays, and needs no word while it can't be read anew.
  const unread = [notes, ...(isManaging ? [connection] : [])].find(({ data }) => !data);
  // While a first read is still running, its error is null and the last action's error can show.
  // Once that read has failed, its error comes first.
  const failure = unread?.error ?? action.error;
  const describe = (note: Cloud4LogDeliveryNote) => {
    // On an order with two stops in between, a note from "pickup" to "dropoff" has positions 0 and
    // 3 and reads "1 → 4". If either id is no longer among the stops, the leg is null and the text
    // says that the route has changed.
    const leg = cloud4logLeg(note, stops);
    return joinFacts([
      leg ? t("leg", { route: leg }) : t("routeChanged"),
      t(`status.${cloud4logNoteStatus(note)}`),
      t(cloud4logEnvironment(note.environment)),
    ]);
  };
  // The zone is fixed, so everybody reads the same clock time wherever their browser runs; the
  // locale only changes how it is written. A note without a time gives undefined.
  const importedAt = ({ importedAt: time }: Cloud4LogDeliveryNote) =>
    time &&
    timestampDate(time).toLocaleString(locale, {
      timeZone: DISPLAY_TIME_ZONE,
      dateStyle: "short",
      timeStyle: "short",
    });
  const isBusy = action.isPending;
  // Returns the click handler, so calling it while rendering sends nothing yet.
  const run = (kind: NoteAction["kind"], note: Cloud4LogDeliveryNote) => () => action.mutate({ kind, note });
  // `isBusy` has to come first, because there are no variables before the first action. Kind and
  // id are both compared, so just the pressed button spins while the others are merely disabled.
  const isRunning = (kind: NoteAction["kind"], { id }: Cloud4LogDeliveryNote) =>
    isBusy && action.variables.kind === kind && action.variables.note.id === id;

  // The PDF button waits for the note's status to be "ready", for managers too. A refresh needs a
  // working connection, but a removal doesn't, so notes can still be taken off after the
  // connection is gone. The dialog is mounted only while open and therefore starts empty each
  // time.
  return (
    <section aria-label={t("title")} data-dd-privacy="mask" className="flex flex-col gap-3 border-t px-6 py-4 text-sm">
      <div className="flex flex-wrap items-center gap-2">
        <h4 className="me-auto font-semibold">{t("title")}</h4>
        <Button
          variant="ghost"
          size="icon"
          aria-label={t("reload")}
          title={t("reload")}
          disabled={notes.isFetching}
          onClick={() => notes.refetch()}
          className="size-8"
        >
          <RotateCw aria-hidden="true" className="size-4" />
        </Button>
        {isManaging && (
          <Button variant="outline" size="chat" disabled={!isConfigured} onClick={() => linking.open(true)}>
            <Link2 aria-hidden="true" />
            {t("link")}
          </Button>
        )}
      </div>
      {isManaging && connection.data?.configured === false && <p className="text-trovela-grey">{t("setup")}</p>}
      {list.length > 0 && <p className="text-trovela-grey text-xs">{t("original")}</p>}
      {list.length > 0 && (
        <ul className="flex flex-col gap-3">
          {list.map((note) => (
            <li key={note.id} className="flex flex-col gap-1.5 rounded-lg border border-trovela-creme-dark p-3">
              <p className="font-medium">{joinFacts([note.number, note.orderNumber])}</p>
              <p className="text-trovela-grey">{describe(note)}</p>
              {note.importedAt && (
                <p className="text-trovela-grey text-xs">{t("imported", { date: importedAt(note) ?? "" })}</p>
              )}
              <div className="flex flex-wrap gap-2">
                <Button
                  variant="outline"
                  size="chat"
                  disabled={isBusy || cloud4logNoteStatus(note) !== "ready"}
                  onClick={run("pdf", note)}
                >
                  {isRunning("pdf", note) && <Spinner className="size-4" />}
                  {t("pdf")}
                </Button>
                {isManaging && (
                  <>
                    <Button
                      variant="ghost"
                      size="chat"
                      disabled={isBusy || !isConfigured}
                      onClick={run("refresh", note)}
                    >
                      {isRunning("refresh", note) && <Spinner className="size-4" />}
                      {t("refresh")}
                    </Button>
                    <Button
                      variant="ghost"
                      size="chat"
                      title={t("removeHint")}
                      disabled={isBusy}
                      onClick={run("remove", note)}
                    >
                      {isRunning("remove", note) && <Spinner className="size-4" />}
                      {t("remove")}
                    </Button>
                  </>
                )}
              </div>
            </li>
          ))}
        </ul>
      )}
      {failure && (
        <p role="alert" className="text-destructive">
          {t(`errors.${cloud4logErrorKind(failure)}`)}
        </p>
      )}
      {linking.isOpen && (
        <Cloud4LogLinkDialog
          client={client}
          organizationId={organizationId}
          order={order}
          onClose={linking.close}
          onLinked={() => notes.refetch()}
        />
      )}
    </section>
  );
}
