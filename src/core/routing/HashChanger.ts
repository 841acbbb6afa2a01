import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import { log } from "../../kit/log";
import { type ChangeHandler, hashListener } from "../../platform/hash";

export interface HashChange {
  newHash: string;
  /** The hash before the change. Absent in the report at initialisation. */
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

  /** Replaces the global instance. The successor takes over its listeners, but is not initialised. */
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

  /** Fires "hashChanged". A subclass overrides this to change the hash that is reported. */
  fireHashChanged(newHash: string, oldHash?: string): void {
    this.fireEvent("hashChanged", { newHash, oldHash } satisfies HashChange);
  }

  /**
   * Sets the hash, adding an entry to the browser's history. Undefined, as from `getURL` of an unknown route, changes
   * nothing.
   */
  setHash(hash: string | undefined): void {
    this.fireEvent("hashSet", { sHash: hash });
    if (hash !== undefined) hashListener.setHash(hash);
  }

  /** Sets the hash without adding an entry to the browser's history. */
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
