/** What only pages in a browser load: on the desktop the host asks for tokens. */
export { createServiceTokenClient, createServiceTokenSource } from "#sdk/oauth";
