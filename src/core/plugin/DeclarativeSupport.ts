import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import type Core from "../Core";
import Compiler from "../declarative/DeclarativeSupport";
import type { CorePlugin } from "../runtime/coreInterface";

/** Turns the control markup of the page's body into controls. A page switches it on by naming it among its modules. */
export default class DeclarativeSupport implements CorePlugin {
  oCore?: Core;

  startPlugin(core: Core): void {
    log.info("Starting DeclarativeSupport plugin.");
    this.oCore = core;
    Compiler.compile(document.body);
  }

  /** Stops the plugin. The controls that it has created stay. */
  stopPlugin(): void {
    log.info("Stopping DeclarativeSupport plugin.");
    this.oCore = undefined;
  }
}

getCore().registerPlugin(new DeclarativeSupport());
