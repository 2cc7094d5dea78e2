import { describe, expect, it } from "vitest";
import { parseUpdateFeedUrl, readDesktopEndpointConfig } from "./endpoint-config";

const plainSecure = "must use https: (or http: on loopback) without credentials, query, or fragment";

describe("endpoints", () => {
  it("are the platform's own when the variables are empty", () => {
    const environment = { TROVELA_DESKTOP_API_URL: " " };
    const config = readDesktopEndpointConfig(environment, { development: false, updateFeedUrl: undefined });
    expect(config.apiBaseUrl.href).toBe("https://api.trovela.example/");
    expect(config.authSignInUrl.href).toBe("https://auth.trovela.example/login?app=dashboard");
    expect(config.gatewayUrl.href).toBe("wss://gateway.trovela.example/ws");
    expect([...config.rendererOrigins]).toEqual(["trovela-dashboard://app"]);
    expect(config.updateFeedUrl).toBeNull();
  });

  it.each([
    { name: "API", value: "http://127.0.0.1:4310", development: true, fails: null },
    {
      name: "API",
      value: "http://127.0.0.1:4310",
      development: false,
      fails: `TROVELA_DESKTOP_API_URL ${plainSecure}`,
    },
    { name: "API", value: "http://api.elsewhere.example", development: true, fails: plainSecure },
    { name: "API", value: "https://user:key@api.trovela.example", development: true, fails: plainSecure },
    { name: "API", value: "https://api.trovela.example/?key=1", development: true, fails: plainSecure },
    { name: "API", value: "https://elsewhere.example", development: false, fails: "must use the host" },
    { name: "AUTH", value: "api", development: true, fails: "Invalid URL" },
    { name: "GATEWAY", value: "ws://localhost:4310/ws", development: true, fails: null },
    { name: "GATEWAY", value: "https://gateway.trovela.example", development: true, fails: "must use wss: (or ws:" },
  ])("$name $value, development $development", ({ name, value, development, fails }) => {
    const environment = { [`TROVELA_DESKTOP_${name}_URL`]: value };
    const read = () => readDesktopEndpointConfig(environment, { development, updateFeedUrl: undefined });
    if (fails) expect(read).toThrow(fails);
    else expect(read).not.toThrow();
  });
});

describe("update feed", () => {
  it.each([
    { value: "", address: null },
    { value: "https://releases.trovela.example/desktop", address: "https://releases.trovela.example/desktop/" },
    { value: "http://localhost:9000/feed/", address: "http://localhost:9000/feed/" },
    { value: "https://elsewhere.example/desktop/", fails: "must use the pinned release host releases.trovela.example" },
    { value: "https://releases.trovela.example:444/", fails: "must not use a custom port" },
  ])("$value", ({ value, address, fails }) => {
    if (fails) expect(() => parseUpdateFeedUrl(value, true)).toThrow(fails);
    else expect(parseUpdateFeedUrl(value, true)?.href ?? null).toBe(address);
  });
});
