import { buildBench, serveBench } from "./bench-server";

// npx tsx tests/kit/serve.ts: the bench page by hand, under the host's policy.
await buildBench();
const bench = await serveBench(Number(process.env.PORT ?? 0));
console.log(`${bench.url}?locale=de`);
