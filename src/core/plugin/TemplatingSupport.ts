import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import type Core from "../Core";
import type { CorePlugin } from "../runtime/coreInterface";
import "../tmpl/Template";
import { createTemplate } from "../tmpl/templateFactory";

/** Creates the templates that the page defines. A page switches it on by naming it among its modules. */
export default class TemplatingSupport implements CorePlugin {
  oCore?: Core;

  startPlugin(core: Core): void {
    log.info("Starting TemplatingSupport plugin.");
    this.oCore = core;
    createTemplate();
  }

  /** Stops the plugin. The templates that it has created stay. */
  stopPlugin(): void {
    log.info("Stopping TemplatingSupport plugin.");
    this.oCore = undefined;
  }
}

getCore().registerPlugin(new TemplatingSupport());
