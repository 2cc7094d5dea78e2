// The pages' content policy forbids code made at run time. This must run before the first schema is built.
globalThis.__zod_globalConfig = { jitless: true };
