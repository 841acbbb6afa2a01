// The app's requests to the storage service, whose answers may come late, out of order, twice or never.
import type { OnError, OnSuccess } from "../phone/bridge";
import type { TodoItem } from "../phone/storageService";

type OnItems = OnSuccess<TodoItem[]>;
type Request = (onItems: OnItems, onError: OnError) => void;

/** Requests are numbered in the order in which they leave. */
let lastSent = 0;
let lastTaken = 0;
/** When each change left whose answer is due, the first one first. */
const changesDue = new Map<number, number>();

/**
 * For how many milliseconds the answer to a change has been due, if any is. Until it comes, nobody knows which item a
 * position will mean to the service.
 */
export function timeOfChanging(): number | undefined {
  const [first] = changesDue.values();
  return first === undefined ? undefined : Date.now() - first;
}

/** Sends a request and takes the first answer to it, unless that to a later request has overtaken it. */
function send(request: Request, changes: boolean, onItems: OnItems, onError: OnError): void {
  const number = ++lastSent;
  if (changes) changesDue.set(number, Date.now());

  let isDue = true;
  function once<Value>(take: (value: Value) => void) {
    return (value: Value) => {
      if (!isDue) return;
      isDue = false;
      changesDue.delete(number);
      take(value);
    };
  }
  function takeItems(items: TodoItem[]): void {
    if (number > lastTaken) {
      lastTaken = number;
      onItems(items);
    } else if (changes) {
      // Only the service can tell which of the two changes came last.
      change(todo.get, onItems, onError);
    }
  }
  request(once(takeItems), once(onError));
}

/** Reads the list. */
export const read = (onItems: OnItems, onError: OnError): void => send(todo.get, false, onItems, onError);

/** Sends a request that changes the list. */
export const change = (request: Request, onItems: OnItems, onError: OnError): void =>
  send(request, true, onItems, onError);
