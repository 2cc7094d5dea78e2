const ENDED_KEY = "trovela-ended-session";

/** The session that the auth service named last. */
let currentId: string | undefined;

/** A browser remembers which session it ends: nobody can say whether the service hears of it. */
export function noteSessionEnd(): void {
  if (currentId) localStorage.setItem(ENDED_KEY, currentId);
}

/** Reads who is signed in. A session that has ended here counts as nobody, and the service is told of its end again. */
export async function readUnlessEnded(
  read: () => Promise<Response>,
  signOut: () => Promise<unknown>,
): Promise<Response> {
  const answer = await read();
  if (answer.ok) currentId = (await answer.clone().json())?.session?.id;
  if (!currentId || currentId !== localStorage.getItem(ENDED_KEY)) return answer;
  await signOut().catch(() => {});
  return Response.json(null);
}
