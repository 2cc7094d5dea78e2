/*
 * Puts the facility arrival page at its path, outside the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FacilityArrivalPage } from "#app/customers/facility-arrival";

export const Route = createFileRoute("/$locale/facility-arrival")({ component: FacilityArrivalPage });
