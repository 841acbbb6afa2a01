import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import { log } from "../../kit/log";
import { type ChangeHandler, hashListener } from "../../platform/hash";

export interface HashChange {
  newHash: string;
  /** Absent for the hash that is reported at initialisation. */
  oldHash?: string;
}

let instance: HashChanger | undefined;

/**
 * The one place that reads and writes the hash of the page's URL. It fires "hashSet" or "hashReplaced" before a change
 * of its own, and "hashChanged" after every change.
 */
@published
export default class HashChanger extends declareClass(EventProvider, "qel.ui.core.routing.HashChanger") {
  static getInstance(): HashChanger {
    return (instance ??= new HashChanger());
  }

  /** The successor takes over the listeners of the global instance and its place, but is not initialised. */
  static replaceHashChanger(successor: HashChanger): void {
    if (instance && instance !== successor) {
      Object.assign(successor.mEventRegistry, instance.mEventRegistry);
      instance.destroy();
    }
    instance = successor;
  }

  _initialized = false;
  private readonly _fnReport: ChangeHandler = (newHash, oldHash) => this.fireHashChanged(newHash, oldHash);

  /** Starts listening, and reports the present hash. Returns false if that has been done before. */
  init(): boolean {
    if (this._initialized) {
      log.info("this HashChanger instance has already been initialized.");
      return false;
    }
    // Set early, since the first report may lead to a router that asks again.
    this._initialized = true;
    hashListener.subscribe(this._fnReport);
    if (hashListener.isActive()) {
      this.fireHashChanged(hashListener.getHash());
    } else {
      hashListener.onceStarted((hash) => this.fireHashChanged(hash));
      hashListener.start();
    }
    return true;
  }

  /** A subclass overrides this to change the hash before the event goes out. */
  fireHashChanged(newHash: string, oldHash?: string): void {
    this.fireEvent("hashChanged", { newHash, oldHash } satisfies HashChange);
  }

  /** Adds an entry to the browser's history. Without a hash, as from `getURL` of an unknown route, the page's stays. */
  setHash(hash: string | undefined): void {
    this.fireEvent("hashSet", { sHash: hash });
    if (hash !== undefined) hashListener.setHash(hash);
  }

  /** Changes the present entry of the browser's history. */
  replaceHash(hash: string | undefined): void {
    this.fireEvent("hashReplaced", { sHash: hash });
    if (hash !== undefined) hashListener.replaceHash(hash);
  }

  getHash(): string {
    return hashListener.getHash();
  }

  override destroy(): void {
    hashListener.unsubscribe(this._fnReport);
    super.destroy();
  }
}
