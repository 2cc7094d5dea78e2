import { type DescMessage, fromJson, type JsonValue, type MessageShape, toJson } from "@bufbuild/protobuf";

type Row<Desc extends DescMessage> = { record: MessageShape<Desc>; owner: string };

/** Records of one kind by id. Each belongs to somebody: an organization, a person, or the record that it is a part of. */
export class Table<Desc extends DescMessage = DescMessage> {
  readonly #rows = new Map<string, Row<Desc>>();
  readonly #idsByOwner = new Map<string, Set<string>>();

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
    const former = this.ownerOf(id);
    if (former !== undefined && former !== owner) this.#idsByOwner.get(former)?.delete(id);
    this.#rows.set(id, { record, owner });
    const ids = this.#idsByOwner.get(owner) ?? new Set();
    this.#idsByOwner.set(owner, ids.add(id));
    return record;
  }

  delete(id: string): boolean {
    this.#idsByOwner.get(this.ownerOf(id) ?? "")?.delete(id);
    return this.#rows.delete(id);
  }

  /** All records, or those of one owner, in the order in which they were added. */
  list(owner?: string): MessageShape<Desc>[] {
    if (owner === undefined) return [...this.#rows.values()].map((row) => row.record);
    return [...(this.#idsByOwner.get(owner) ?? [])].flatMap((id) => this.get(id) ?? []);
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
