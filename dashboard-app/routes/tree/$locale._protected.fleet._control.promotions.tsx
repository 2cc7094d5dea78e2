import { createFileRoute } from "@tanstack/react-router";
import { leadTo } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/promotions")({
  beforeLoad: ({ params }) => leadTo(`/${params.locale}/fleet/fleet?tab=missions`),
});
