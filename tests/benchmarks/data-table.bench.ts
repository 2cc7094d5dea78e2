/*
 * Registers the data table's measurement as a benchmark of its own.
 */
import { it } from "vitest";
import { measureDataTable } from "./data-table/run";

it("shows a page of 100 rows", measureDataTable);
