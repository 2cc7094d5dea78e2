/** What a page's end of the bridge tells the host. Ports are numbered by the page or by the host, whoever made them. */
export type PageMessage =
  | { type: "hello"; url: string }
  | { type: "invoke"; id: number; channel: string; args: unknown[] }
  | { type: "send"; channel: string; args: unknown[]; ports: string[] }
  | { type: "port-message"; port: string; data: unknown }
  | { type: "port-close"; port: string }
  | { type: "outside-link"; url: string };

/** What the host tells the page's end. */
export type HostMessage =
  | { type: "result"; id: number; value: unknown }
  | { type: "failure"; id: number; message: string }
  | { type: "event"; channel: string; args: unknown[]; ports: string[] }
  | { type: "port-message"; port: string; data: unknown }
  | { type: "port-close"; port: string };
