import { measureDataTable } from "./data-table/run";

// npm run bench prints each figure beside its limit. No test depends on them: machines differ.
await measureDataTable();
