/*
 * Offers the REST routes for the files of a dispatch agent chat. A file is announced and gets an
 * upload link, is confirmed once its bytes are in storage, and can then be linked, previewed as a
 * table or edited. The thread record holds the list of files while storage holds the bytes, joined
 * by fileId. Edits leave the original alone and add a CSV copy to the thread. Routes that name a
 * file find it through findFile, which also knows files that answers have produced.
 */
import { randomUUID } from "node:crypto";
import {
  AGENT_FILE_MEDIA_TYPES,
  type AgentCellEdit,
  type AgentFilePreview,
  agentFileEditsSchema,
  agentFileUploadRequestSchema,
} from "#sdk/agent";
import type { Backend } from "../backend";
import { readListText, readSheetRows, readTextRows } from "../fleet-setup/read-list";
import { memberWith, RestRefusal, type RestRequest, type RestRoute, route, routeWithBody } from "../rest/rest-route";
import type { AgentFile, AgentRecords, AgentThread } from "./agent-records";

const FILES_PER_THREAD = 20;
const PREVIEWED_ROWS = 200;
const THREADS = "/api/fleet/dispatch-agent/threads";

/**
 * Replaces the internal isReady flag with the status text that clients get.
 */
const describe = ({ isReady, ...file }: AgentFile) => ({ ...file, status: isReady ? "ready" : "pending" });

/** The rows of a table file that has arrived. */
export function readRows({ storage }: Pick<Backend, "storage">, { fileId, mediaType }: AgentFile): string[][] {
  const bytes = storage.read(fileId);
  // Missing bytes give no rows rather than an error. The preview then answers that the file is no
  // table, and an edit that the cell does not exist.
  if (!bytes) return [];
  return mediaType === "text/csv" ? readTextRows(readListText(bytes)) : readSheetRows(bytes);
}

/** The files of a chat: announced, confirmed, looked at, and saved as edited copies. */
export function agentFileRoutes(backend: Backend, records: AgentRecords): RestRoute[] {
  const { storage } = backend;

  function findFile(request: RestRequest<unknown>): { thread: AgentThread; file: AgentFile } {
    const thread = records.get(memberWith(request, "fleetControl"), request.params.thread ?? "");
    const { file: fileId = "" } = request.params;
    // Files produced by an answer aren't in thread.files; they are listed in the output of the
    // message parts. They are brought into the same shape here and count as ready.
    const made = thread.messages
      .flatMap(({ parts }) => parts)
      .flatMap(
        ({ output }) =>
          (output as { files?: { fileId: string; name: string; mediaType: string; sizeBytes: number }[] })?.files ?? [],
      )
      .map(({ name, ...file }): AgentFile => ({ ...file, filename: name, isReady: true }));
    // For an uploaded file this returns the object inside the thread, not a copy. The complete
    // route relies on that: it sets isReady on the file and saves the thread.
    const file = [...thread.files, ...made].find((entry) => entry.fileId === fileId);
    if (!file) throw new RestRefusal(404, "dispatch_agent_file_not_found", "the file does not exist");
    return { thread, file };
  }

  function previewOf(file: AgentFile): AgentFilePreview {
    // Picks the second and third entries of the shared media type list as the table types, so this
    // depends on the order of that list.
    const isTable = AGENT_FILE_MEDIA_TYPES.slice(1, 3).includes(file.mediaType as "text/csv");
    let rows: string[][] = [];
    try {
      rows = isTable ? readRows(backend, file) : [];
    } catch {
      // Refused below.
    }
    // A file of another type, an unreadable one and an empty one all end here. It also ensures
    // that Math.max below gets at least one row.
    if (rows.length === 0) throw new RestRefusal(422, "dispatch_agent_file_invalid", "the file is no table");
    // Width and truncation are taken from the whole file, not from the rows shown: 250 rows give
    // 200 in the preview with truncated set, exactly 200 leave it unset. Row numbers start at 1,
    // as applyEdit expects them.
    const sheet = {
      name: file.filename.replace(/\.\w+$/, ""),
      columnCount: Math.max(...rows.map((cells) => cells.length)),
      rows: rows
        .slice(0, PREVIEWED_ROWS)
        .map((cells, index) => ({ row: index + 1, cells: cells.map((text) => ({ text })) })),
      truncated: rows.length > PREVIEWED_ROWS,
    };
    return { table: { sheets: [sheet], dropsOnSave: file.mediaType !== "text/csv" } };
  }

  return [
    routeWithBody("POST", `${THREADS}/{thread}/files`, agentFileUploadRequestSchema, (request) => {
      const caller = memberWith(request, "fleetControl");
      const { thread: threadId = "" } = request.params;
      // A file may come before the first message, so the chat is begun here if need be. It isn't
      // stored until the save below, and the chat list leaves it out while it has no messages.
      const thread = records.find(caller, threadId) ?? records.begin(caller, threadId);
      // Files still waiting for their upload count as well, and so do edited copies.
      if (thread.files.length >= FILES_PER_THREAD) {
        throw new RestRefusal(409, "dispatch_agent_file_limit", "the chat holds too many files");
      }
      const { filename, mediaType, sizeBytes } = request.body;
      const { uploadUrl, headers, expiresAt, uploadId } = storage.prepareUpload({
        id: randomUUID(),
        fileName: filename,
        contentType: mediaType,
        sizeBytes,
      });
      // Until the complete route sets isReady, a message that refers to this file is refused.
      const file: AgentFile = { fileId: uploadId, filename, mediaType, sizeBytes, isReady: false };
      records.save({ ...thread, files: [...thread.files, file] });
      return { file: describe(file), upload: { url: uploadUrl, headers, expiresAt: expiresAt.toISOString() } };
    }),

    route("POST", `${THREADS}/{thread}/files/{file}/complete`, (request) => {
      const { thread, file } = findFile(request);
      if (!storage.read(file.fileId)) throw new RestRefusal(409, "dispatch_agent_file_invalid", "the file is missing");
      // The scan goes by the file name: one that contains "virus", in upper or lower case, is
      // refused and stays pending.
      if (/virus/i.test(file.filename)) {
        throw new RestRefusal(422, "dispatch_agent_file_blocked", "the file did not pass the scan");
      }
      file.isReady = true;
      records.save(thread);
      return { file: describe(file) };
    }),

    route("GET", `${THREADS}/{thread}/files/{file}`, (request) => {
      const { file } = findFile(request);
      const link = storage.download(file.fileId);
      if (!link) throw new RestRefusal(404, "dispatch_agent_file_not_found", "the file does not exist");
      return { url: link.url };
    }),

    route("GET", `${THREADS}/{thread}/files/{file}/preview`, (request) => previewOf(findFile(request).file)),

    routeWithBody("POST", `${THREADS}/{thread}/files/{file}/edits`, agentFileEditsSchema, (request) => {
      const { thread, file } = findFile(request);
      const rows = readRows(backend, file);
      // Edits are applied in order to rows in memory, so a later one wins on the same cell. If one
      // fails, the request ends before anything has been written.
      for (const edit of request.body.edits) applyEdit(rows, edit);
      // Cells are quoted throughout and inner quotes doubled, so separators and line breaks inside
      // a cell survive: a"b becomes "a""b".
      const text = rows.map((cells) => cells.map((cell) => `"${cell.replaceAll('"', '""')}"`).join(";")).join("\r\n");
      // The byte order mark tells spreadsheet programs that the text is UTF-8; without it umlauts
      // may come out garbled.
      const bytes = new TextEncoder().encode(`\uFEFF${text}`);
      // An earlier number is dropped with the extension, so numbers don't pile up. In a chat with
      // one file plan.xlsx becomes plan-2.csv, and editing that copy next gives plan-3.csv.
      const filename = file.filename.replace(/(?:-\d+)?\.\w+$/, `-${thread.files.length + 1}.csv`);
      const fileId = storage.write({ fileName: filename, contentType: "text/csv" }, bytes);
      const copy: AgentFile = { fileId, filename, mediaType: "text/csv", sizeBytes: bytes.length, isReady: true };
      records.save({ ...thread, files: [...thread.files, copy] });
      return { file: describe(copy) };
    }),
  ];
}

/**
 * Changes the rows in place. Row and column count from 1, so row 1, column 1 is rows[0][0]. The
 * limit is the length of that very row: a row of three cells refuses column 4 even if other rows
 * are wider.
 */
function applyEdit(rows: string[][], { row, column, value }: AgentCellEdit): void {
  const cells = rows[row - 1];
  if (!cells || column > cells.length) {
    throw new RestRefusal(422, "dispatch_agent_file_edit_invalid", "the cell does not exist");
  }
  cells[column - 1] = value;
}
