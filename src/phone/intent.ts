import type { OnError, OnSuccess, PhoneBridge, Service } from "./bridge";

/** Tells what another app shared when it started this one. */
export interface IntentPlugin {
  EXTRA_TEXT: string;
  EXTRA_SUBJECT: string;
  hasExtra(name: string, onSuccess: OnSuccess<boolean>, onError: OnError): void;
  getExtra(name: string, onSuccess: OnSuccess<string>, onError: OnError): void;
}

export const INTENT_SERVICE = "Intent";

const EXTRAS = { EXTRA_TEXT: "text", EXTRA_SUBJECT: "subject" };

/** Takes the extras out of the page's address, so that a reload does not share them again. */
function takeExtras(): Map<unknown, string> {
  const address = new URL(location.href);
  const extras = new Map<unknown, string>();
  for (const name of Object.values(EXTRAS)) {
    const value = address.searchParams.get(name);
    if (value === null) continue;
    extras.set(name, value);
    address.searchParams.delete(name);
  }
  if (extras.size > 0) history.replaceState(history.state, "", address);
  return extras;
}

/** Creates the phone's intent service, fed by the query parameters `text` and `subject`. */
export function createIntentService(): Service {
  const extras = takeExtras();
  return {
    hasExtra([name]) {
      return () => extras.has(name);
    },
    getExtra([name]) {
      return () => {
        if (!extras.has(name)) throw new Error(`There is no extra ${JSON.stringify(name)}`);
        return extras.get(name);
      };
    },
  };
}

export function createIntentPlugin(bridge: PhoneBridge): IntentPlugin {
  return {
    ...EXTRAS,
    hasExtra: (name, onSuccess, onError) => bridge.exec(onSuccess, onError, INTENT_SERVICE, "hasExtra", [name]),
    getExtra: (name, onSuccess, onError) => bridge.exec(onSuccess, onError, INTENT_SERVICE, "getExtra", [name]),
  };
}
