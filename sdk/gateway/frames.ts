/** Client to gateway. Each frame is one text message of JSON. */
export type GatewayCommand =
  | { type: "authenticate"; token: string }
  | { type: "ping"; id: string }
  | { type: "subscribe"; topic: string; id: string; auth_token?: string }
  | { type: "unsubscribe"; topic: string; id: string }
  | GatewayResume;

/** Asks for what was missed: by topic, the last sequence number that arrived. */
export type GatewayResume = {
  type: "resume";
  watermarks: Record<string, number>;
  /** The host of the desktop refuses a `resume` that names them; it adds the tokens itself. */
  stream_instances?: Record<string, string>;
  auth_tokens?: Record<string, string>;
};

/** Gateway to client. */
export type GatewayFrame =
  | { type: "hello_ack" }
  | GatewayEvent
  | { type: "ack"; id: string; topic: string }
  | { type: "error"; id?: string; error: { code: string; message: string } }
  | { type: "pong"; id: string }
  | GatewayResumeGap;

export type GatewayEvent = {
  type: "event";
  topic: string;
  /** Rises by one with each event of a topic, as long as the stream instance stays the same. */
  seq?: number;
  stream_instance_id?: string;
  payload?: unknown;
};

/** Events between the watermark and `earliest_seq` are lost to the client: it must read the data anew. */
export type GatewayResumeGap = {
  type: "resume_gap";
  topic?: string;
  earliest_seq?: number;
  stream_instance_id?: string;
};
