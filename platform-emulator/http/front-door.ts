import type { Server } from "node:http";
import { type AddressInfo, createServer, type Socket } from "node:net";

export type FrontDoor = {
  origin: string;
  /** Lets everybody in, those first who have waited. */
  leadTo(server: Server): void;
  close(): Promise<void>;
};

/** Takes visitors on this machine before there is a server for them: they wait instead of being turned away. */
export async function openFrontDoor(port = 0): Promise<FrontDoor> {
  const visitors = new Set<Socket>();
  let server: Server | undefined;
  const admit = (socket: Socket) => {
    server?.emit("connection", socket);
    socket.resume();
  };
  // Without `noDelay`, every second answer on a connection comes 40 ms late.
  const door = createServer({ pauseOnConnect: true, noDelay: true }, (socket) => {
    visitors.add(socket);
    socket.once("close", () => visitors.delete(socket));
    if (server) admit(socket);
  });
  await new Promise<void>((resolve, reject) => {
    door.once("error", reject);
    door.listen(port, "127.0.0.1", resolve);
  });
  return {
    origin: `http://127.0.0.1:${(door.address() as AddressInfo).port}`,
    leadTo(given) {
      server = given;
      visitors.forEach(admit);
    },
    close: () =>
      new Promise((resolve) => {
        door.close(() => resolve());
        for (const socket of visitors) socket.destroy();
      }),
  };
}
