import { type DescMessage, fromJson, type JsonValue, type MessageShape, toJson } from "@bufbuild/protobuf";

type Row<Desc extends DescMessage> = { record: MessageShape<Desc>; owner: string };

/** Records of one kind by id, each under the organization (or person) to whom it belongs. */
export class Table<Desc extends DescMessage = DescMessage> {
  readonly #rows = new Map<string, Row<Desc>>();

  constructor(readonly schema: Desc) {}

  get size(): number {
    return this.#rows.size;
  }

  get(id: string): MessageShape<Desc> | undefined {
    return this.#rows.get(id)?.record;
  }

  ownerOf(id: string): string | undefined {
    return this.#rows.get(id)?.owner;
  }

  /** Adds a record or replaces it. Without an owner it stays with the one it has. */
  put(id: string, record: MessageShape<Desc>, owner = this.ownerOf(id) ?? ""): MessageShape<Desc> {
    this.#rows.set(id, { record, owner });
    return record;
  }

  delete(id: string): boolean {
    return this.#rows.delete(id);
  }

  /** All records, or those of one owner, oldest first. */
  list(owner?: string): MessageShape<Desc>[] {
    const rows = [...this.#rows.values()];
    return (owner === undefined ? rows : rows.filter((row) => row.owner === owner)).map((row) => row.record);
  }

  save(): JsonValue {
    return [...this.#rows].map(([id, { record, owner }]) => [id, owner, toJson(this.schema, record)]);
  }

  load(saved: JsonValue): void {
    for (const [id, owner, record] of saved as [string, string, JsonValue][]) {
      this.put(id, fromJson(this.schema, record, { ignoreUnknownFields: true }), owner);
    }
  }
}
