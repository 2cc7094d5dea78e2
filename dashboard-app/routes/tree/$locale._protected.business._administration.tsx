import { createFileRoute } from "@tanstack/react-router";

/** Around the pages that share the side navigation of the business's administration. */
export const Route = createFileRoute("/$locale/_protected/business/_administration")({});
