import { createFileRoute } from "@tanstack/react-router";
import { leadTo } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/promotions")({
  beforeLoad({ params, location }) {
    // A notice names the one mission that it is about.
    const query = new URLSearchParams(location.searchStr);
    query.delete("section");
    query.set("tab", "missions");
    leadTo(`/${params.locale}/fleet/fleet?${query}`);
  },
});
