/** A copy that shares nothing with its original, of a record as JSON holds it. */
export function deepCopy<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value));
}
