import type { DesktopBridge } from "#sdk/bridge";

// Until the dashboard's own start is here, the page says whether the host answers.
const { trovela } = globalThis as { trovela?: DesktopBridge };
const root = document.getElementById("root");
if (root)
  root.textContent = trovela ? `Trovela Dashboard on ${trovela.platform}` : "Trovela Dashboard without its host";
