/*
 * Follows one browser through the end of a session and the start of the next. The steps share the
 * module's last id and the stubbed storage, so their order matters.
 */
import { afterEach, expect, it, vi } from "vitest";
import { noteSessionEnd, readUnlessEnded } from "./ended-session";

afterEach(() => vi.unstubAllGlobals());

it("takes a session that has ended here for nobody, whatever the service has heard of it", async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  // Rejects each time, which shows that a failed sign-out does not spoil the answer.
  const signOut = vi.fn(async () => Promise.reject(new Error("offline")));
  const read = async (answer: Response) => (await readUnlessEnded(async () => answer, signOut)).json();
  const session = (id: string) => ({ session: { id } });

  expect(await read(Response.json(session("jana-1")))).toEqual(session("jana-1"));
  noteSessionEnd();
  expect(await read(Response.json(session("jana-1")))).toBeNull();
  // A 503 names no session, so the id from the read before still counts and matches the stored
  // one.
  expect(await read(Response.json({}, { status: 503 }))).toBeNull();
  expect(signOut).toHaveBeenCalledTimes(2);
  expect(await read(Response.json(session("jana-2")))).toEqual(session("jana-2"));
});
