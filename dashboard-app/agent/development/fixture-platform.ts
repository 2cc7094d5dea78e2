/*
 * Puts canned answers in front of a real platform object. A request goes through answer, which
 * splits the path and hands it to the connector or the chat branch; undefined means that the real
 * network takes it. Uploads, tables, connected accounts and the chat list live in the closure of
 * one createFixturePlatform call, so an upload or an edit shows up in later previews and
 * downloads, and a new call starts afresh.
 */
import { createRouterTransport } from "@connectrpc/connect";
import type { DashboardNetworkRequest, DashboardPlatform } from "#app/runtime";
import {
  type AgentCellEdit,
  type AgentFileRecord,
  type AgentThreadSummary,
  agentFileEditsSchema,
  agentThreadPatchSchema,
} from "#sdk/agent";
import { FleetVehicleService, VehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { pendingApprovalsOf } from "../approvals/approval-expiry";
import { ASSISTANT_CONNECTOR_PROVIDERS } from "../connectors/rules/assistant-connector";
import type { UploadAgentFile } from "../files/upload-agent-thread-file";
import { FIXTURE_VEHICLE_TYPES } from "./fixture-drafts";
import { type FixtureTable, fixtureTables, tableOf } from "./fixture-files";
import type { FixtureSetting } from "./fixture-setting";
import type { AgentFixture } from "./fixture-threads";

const THREADS = "/api/fleet/dispatch-agent/threads";
const CONNECTORS = "/api/fleet/connectors";
/**
 * Serves as the base for parsing relative paths and as the prefix of download addresses. The
 * download cuts it off by its length, slash included, which leaves the bare file id.
 */
const FILES_ORIGIN = "https://files.invalid/";
/** The record of a file that has come to a chat. */
const storedFile = (filename: string, mediaType: string, sizeBytes: number): AgentFileRecord => ({
  fileId: `file-${crypto.randomUUID()}`,
  filename,
  mediaType,
  sizeBytes,
  status: "ready",
});

const ALL_RIGHTS = { mailRead: true, mailDraft: true, mailSend: true, calendarRead: true, calendarWrite: true };

/** What the gallery's chats, files and mail accounts ask of the platform, answered on the page itself. */
export function createFixturePlatform({ messages, threads: list }: AgentFixture, setting: FixtureSetting) {
  // Tables by file id, shared by upload, edits, preview and download.
  const tables = fixtureTables(setting);
  const uploads = new Map<string, Blob>();
  const connectedAt = new Map<string, string>();
  // Reassigned when a chat is changed or removed; the list that was passed in stays as it was.
  let { threads } = list;

  const upload: UploadAgentFile = async ({ body, name, mediaType, size }) => {
    const record = storedFile(name, mediaType, size);
    uploads.set(record.fileId, body);
    if (mediaType === "text/csv") {
      // Blank lines are dropped, and both separators count alike: a;b,c gives three cells.
      const rows = (await body.text()).split(/\r?\n/).filter(Boolean);
      const cells = rows.map((row) => row.split(/[;,]/).map((text) => ({ text })));
      tables.set(record.fileId, tableOf(name, cells));
    }
    return record;
  };

  // Looks among the uploads first, then for a table, and draws a one-page PDF for an id that
  // neither knows. An uploaded CSV is in both maps and comes back byte for byte, while an edited
  // copy exists only as a table.
  async function bytesOf(fileId: string): Promise<Blob> {
    const uploaded = uploads.get(fileId);
    if (uploaded) return uploaded;
    const [sheet] = tables.get(fileId)?.sheets ?? [];
    // Writes the first sheet alone, with semicolons between cells and CRLF between rows.
    if (sheet) return new Blob([sheet.rows.map(({ cells }) => cells.map(({ text }) => text).join(";")).join("\r\n")]);
    const { PDFDocument } = await import("pdf-lib");
    const document = await PDFDocument.create();
    document.addPage([420, 595]).drawText("Lieferschein 77120\nKornblum Backwaren", { x: 40, y: 530, size: 14 });
    // The slice copies the bytes into a buffer of their own, so that buffer holds the document and
    // nothing around it.
    return new Blob([(await document.save()).slice().buffer]);
  }

  function edited(fileId: string, edits: readonly AgentCellEdit[]): AgentFileRecord | undefined {
    // The clone keeps the source table unchanged by the edits. An unknown id clones undefined and
    // ends in the return below.
    const table: FixtureTable | undefined = structuredClone(tables.get(fileId));
    if (!table) return undefined;
    for (const { sheet, row, column, value } of edits) {
      // Edits count rows and columns from 1: row 2, column 3 is rows[1].cells[2]. An edit that
      // hits no existing cell is skipped.
      const cell = table.sheets.find(({ name }) => name === sheet)?.rows[row - 1]?.cells[column - 1];
      if (cell) cell.text = value;
    }
    const copy = storedFile(setting.say("copy.csv", "kopie.csv"), "text/csv", 1024);
    tables.set(copy.fileId, table);
    return copy;
  }

  function answerThread(method: string, threadId: string, below: string[], body: unknown): unknown {
    // For files/f1/preview below the chat, what is files, id is f1 and part is preview. The
    // branches on what come before the method is looked at.
    const [what, id = "", part] = below;
    const thread = threads.find((entry) => entry.id === threadId);
    if (what === "feedback") return { feedback: [] };
    if (what === "messages") return {};
    if (what === "seen") return { seenAt: new Date().toISOString() };
    if (what === "files") {
      if (part === "edits") return { file: edited(id, agentFileEditsSchema.parse(body).edits) };
      return part === "preview" ? { table: tables.get(id) } : { url: FILES_ORIGIN + id };
    }
    if (method === "GET") return { id: threadId, messages: messages.get(threadId) ?? [] };
    const changed = thread && method === "PATCH" ? { ...thread, ...agentThreadPatchSchema.parse(body) } : undefined;
    // A patched chat is replaced in place. Without a change the matching chat drops out, which is
    // how a deletion works; an unknown chat matches no entry and leaves the list as it is.
    threads = threads.flatMap((entry) => (entry === thread ? (changed ?? []) : entry));
    return changed ? { thread: changed } : { success: true };
  }

  function answerConnectors(method: string, [provider = "", action]: string[]): unknown {
    // A second path segment starts a connection: microsoft/x notes microsoft as connected at once,
    // before the consent address is returned.
    if (action) connectedAt.set(provider, new Date().toISOString());
    // Stands in for the page on which the provider asks for the consent.
    if (action) return { authorizationUrl: `${location.origin}/favicon.ico` };
    if (method === "DELETE") return { disconnected: connectedAt.delete(provider) };
    const connectors = ASSISTANT_CONNECTOR_PROVIDERS.map((name) => {
      const since = connectedAt.get(name);
      const account = { id: name, accountEmail: "dispo@fleet.example", accountName: null, lastUsedAt: null };
      return {
        provider: name,
        available: true,
        offers: ALL_RIGHTS,
        connection: since
          ? { ...account, capabilities: ALL_RIGHTS, status: "active", createdAt: since, connectedAt: since }
          : null,
      };
    });
    return { connectors };
  }

  /** A chat of the list, which no longer waits once its approval has been answered. */
  function settled(thread: AgentThreadSummary): AgentThreadSummary {
    // Worked out from the messages at each listing, and not written back into the threads.
    const isWaiting = pendingApprovalsOf(messages.get(thread.id) ?? []).length > 0;
    return isWaiting ? thread : { ...thread, pendingApprovalCount: 0, attentionCount: 0 };
  }

  /** Nothing for what has no part in the agent. */
  function answer({ method, path, body }: DashboardNetworkRequest): unknown {
    const { pathname, searchParams } = new URL(path, FILES_ORIGIN);
    // The body arrives as bytes; a request without one leaves sent empty.
    const sent = body && JSON.parse(new TextDecoder().decode(body));
    if (pathname.startsWith(CONNECTORS)) {
      return answerConnectors(method, pathname.slice(CONNECTORS.length + 1).split("/"));
    }
    if (!pathname.startsWith(THREADS)) return undefined;
    // The bare path gives an empty threadId and so falls through to the list and the search.
    const [threadId, ...below] = pathname.slice(THREADS.length + 1).split("/");
    if (threadId) return answerThread(method, threadId, below, sent);
    // The search ignores case and looks at titles only. A missing or empty q returns the whole
    // list, with the attention count that the search leaves out.
    const sought = searchParams.get("q")?.toLowerCase();
    if (!sought) return { threads: threads.map(settled), attentionCount: list.attentionCount };
    return { threads: threads.filter(({ title }) => title.toLowerCase().includes(sought)).map(settled) };
  }

  // Calls are handled in memory by these functions. As this transport replaces the platform's own,
  // a method that is not given here fails as unimplemented instead of reaching a server.
  const services = createRouterTransport(({ service }) => {
    service(FleetVehicleService, { getFleetSettings: () => ({ settings: { internalOrderTimeWindowsEnabled: true } }) });
    service(VehicleService, {
      listVehicleTypes: () => ({ vehicles: FIXTURE_VEHICLE_TYPES.map((type) => ({ ...type, active: true })) }),
    });
  });

  return {
    upload,
    /** The platform object with these answers in front of it. */
    over: (platform: DashboardPlatform): DashboardPlatform => ({
      ...platform,
      services,
      network: {
        async request(request) {
          const found = answer(request);
          return found === undefined ? platform.network.request(request) : Response.json(found);
        },
      },
      files: { ...platform.files, download: ({ url }) => bytesOf(url.slice(FILES_ORIGIN.length)) },
      async openExternal() {
        connectedAt.set("microsoft", new Date().toISOString());
      },
    }),
  };
}
