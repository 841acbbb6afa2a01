/*
 * Runs the JSON and XML provider against a service whose query sets the body or status of its
 * answer.
 */
import { expect, it, vi } from "vitest";
import { logged, owned } from "../../../test/support/stage";
import OpenSearchProvider from "./OpenSearchProvider";

function suggest(query: string, suggestType = "json") {
  const callback = vi.fn();
  // The term holds a space and an ampersand, so it arrives whole only if it is encoded.
  owned(new OpenSearchProvider({ suggestType })).setSuggestUrl(`/services/mirror?${query}`).suggest("a &b", callback);
  return callback;
}

// An unknown type is read as JSON. Only the first placeholder in the URL is replaced, so the
// second comes back as it stands.
it.each([
  ["other", 'body=["",["{searchTerms}","{searchTerms}"]]', ["a &b", "{searchTerms}"]],
  ["json", "body=[]", undefined],
  ["XML", "body=<a><Text>1</Text><b><Text>2</Text></b></a>", ["1", "2"]],
])("reads suggestions of the type %s from %s", async (type, query, suggestions) => {
  const callback = suggest(query, type);
  await expect.poll(() => callback.mock.calls).toEqual([["a &b", suggestions]]);
});

it.each([
  ["status=500", "error"],
  ["body=nonsense", "parsererror"],
])("only logs the failure of %s", async (query, status) => {
  const messages = logged("fatal");
  const callback = suggest(query);
  // Waiting for the message first ensures that the request has ended before the callback is
  // checked.
  await expect.poll(() => messages).toEqual([`The following problem occurred: ${status}`]);
  expect(callback).not.toHaveBeenCalled();
});
