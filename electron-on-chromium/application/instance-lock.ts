import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isRunning } from "../chromium";

export type SecondStart = { argv: string[]; workingDirectory: string; additionalData: unknown };

/** The longest path that every system takes for a socket. */
const MAX_SOCKET_PATH = 100;

/**
 * Runs in a short process of its own, because the lock is asked for in one call that must return the answer: hands a
 * start over to the first instance, which may still be opening its socket.
 */
const HAND_OVER = `
const [path, pid, start] = process.argv.slice(1);
const until = Date.now() + 5000;
const isRunning = () => { try { process.kill(Number(pid), 0); return true; } catch (error) { return error.code === "EPERM"; } };
(function connect() {
  const socket = require("node:net").connect(path, () => socket.end(start));
  socket.on("close", (failed) => { if (!failed) process.exit(0); });
  socket.on("error", () => isRunning() && Date.now() < until ? setTimeout(connect, 20) : process.exit(1));
})();`;

/**
 * Makes this process the only one on its user-data folder, or hands its start to the one that is. Returns the function
 * that gives the lock back, or null when another instance has it.
 */
export function takeInstanceLock(
  userDataPath: string,
  start: SecondStart,
  onSecondStart: (start: SecondStart) => void,
): (() => void) | null {
  const lockFile = join(userDataPath, "instance-lock");
  const socketPath = socketPathFor(userDataPath);
  while (!claim(lockFile)) {
    const holder = readFileSync(lockFile, { encoding: "utf8", flag: "a+" });
    const isTaken =
      isRunning(Number(holder) || -1) &&
      spawnSync(process.execPath, ["-e", HAND_OVER, socketPath, holder, JSON.stringify(start)]).status === 0;
    if (isTaken) return null;
    rmSync(lockFile, { force: true });
  }

  rmSync(socketPath, { force: true });
  const server = createServer({ allowHalfOpen: false }, (socket) => {
    const parts: Buffer[] = [];
    socket.on("error", () => {});
    socket.on("data", (part) => parts.push(part));
    socket.on("end", () => onSecondStart(JSON.parse(Buffer.concat(parts).toString())));
  });
  server.listen(socketPath);
  server.unref();
  return () => {
    server.close();
    rmSync(lockFile, { force: true });
  };
}

function claim(lockFile: string): boolean {
  try {
    writeFileSync(lockFile, String(process.pid), { flag: "wx" });
    return true;
  } catch {
    return false;
  }
}

function socketPathFor(userDataPath: string): string {
  const name = `trovela-${createHash("sha256").update(userDataPath).digest("hex").slice(0, 16)}`;
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`;
  const path = join(userDataPath, "instance-socket");
  return Buffer.byteLength(path) > MAX_SOCKET_PATH ? join(tmpdir(), name) : path;
}
