import { declareClass, published } from "../../base/classes";
import Tile from "./Tile";

/** A tile that shows one control of the application's choice. */
@published
export default class CustomTile extends declareClass(Tile, "qel.m.CustomTile", {
  library: "qel.m",
  defaultAggregation: "content",
  aggregations: { content: { type: "qel.ui.core.Control", multiple: false } },
}) {}
