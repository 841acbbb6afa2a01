/*
 * Holds the controls of one table cell with their vertical alignment and style classes, all of
 * which the MatrixLayout renderer reads.
 */
import { declareClass, published } from "../../../base/classes";
import CustomStyleClassSupport, { type StyleClassMethods } from "../../../core/CustomStyleClassSupport";
import Element from "../../../core/Element";

/**
 * Merges with the class below, so that the compiler knows the methods mixed into its prototype.
 */
export default interface MatrixLayoutCell extends StyleClassMethods {}

@published
export default class MatrixLayoutCell extends declareClass(Element, "qel.ui.brallow.layout.MatrixLayoutCell", {
  properties: {
    /** The vertical alignment: "Top", "Middle" or "Bottom". */
    vAlign: { type: "string", defaultValue: "Middle" },
  },
  defaultAggregation: "content",
  aggregations: { content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" } },
}) {}

CustomStyleClassSupport.call(MatrixLayoutCell.prototype);
