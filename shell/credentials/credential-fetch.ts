/** Sends one request that carries credentials, like the standard `fetch`, and without any of the browser's own. */
export type CredentialFetch = (input: string | URL | Request, init?: RequestInit) => Promise<Response>;

/** One way out for each kind of traffic, so that none can starve another. */
export type CredentialNetwork = {
  /** Auth service, service tokens and tokens of order streams. */
  readonly controlFetch: CredentialFetch;
  /** What pages ask of the platform. */
  readonly rendererFetch: CredentialFetch;
  /** Presigned uploads and downloads. */
  readonly transferFetch: CredentialFetch;
};
