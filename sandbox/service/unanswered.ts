/** The requests that nobody answers yet, with "{id}" where an address names a record. */
export class Unanswered {
  private readonly requests = new Set<string>();

  add(method: string, path: string): void {
    const address = path.replace(/\/(?!v\d+\/)[^/]*\d[^/]*/g, '/{id}');
    this.requests.add(`${method} ${address}`);
  }

  list(): string[] {
    return [...this.requests].sort();
  }
}
