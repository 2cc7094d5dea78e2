/*
 * Checks that a request sent before there is a server is answered once one is given, that later
 * requests work too, and that closing ends the listening.
 */
import { createServer } from "node:http";
import { text } from "node:stream/consumers";
import { expect, it } from "vitest";
import { openFrontDoor } from "./front-door";

it("lets early visitors wait for the server", async () => {
  const door = await openFrontDoor();
  const early = fetch(`${door.origin}/early`, { method: "POST", body: "hello" });
  // The request has arrived before anybody can answer it.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Sending the body back shows that it survives the wait too.
  door.leadTo(createServer(async (message, response) => response.end(`${message.url} ${await text(message)}`)));
  expect(await (await early).text()).toBe("/early hello");
  expect(await (await fetch(`${door.origin}/late`)).text()).toBe("/late ");
  await door.close();
  await expect(fetch(door.origin)).rejects.toThrow();
});
