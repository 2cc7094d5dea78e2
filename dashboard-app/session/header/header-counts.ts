import { createContext } from "react";

/** What waits for the user, as far as the areas that know it say so. */
export type HeaderCounts = { inboxUnread?: number; agentAttention?: number };

export const HeaderCountsContext = createContext<HeaderCounts>({});
