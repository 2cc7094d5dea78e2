import { createServer } from "node:http";
import { sendWebResponse, toWebRequest } from "../http/node-http";
import { answerMapFrame } from "./map-frame-page";

/** Where dashboards that are being developed look for the map frame: an origin of its own keeps it out of their page. */
const MAP_FRAME_PORT = 3005;

/** Serves the map frame there. Returns the function that ends it. */
export async function serveMapFrame(port = MAP_FRAME_PORT): Promise<() => void> {
  const server = createServer(async (message, target) => {
    const answer = await answerMapFrame(toWebRequest(message, `http://localhost:${port}`)).catch(
      (error) => new Response(String(error), { status: 500 }),
    );
    await sendWebResponse(answer ?? new Response("Not found", { status: 404 }), target);
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "localhost", resolve);
  });
  return () => {
    server.close();
    server.closeAllConnections();
  };
}
