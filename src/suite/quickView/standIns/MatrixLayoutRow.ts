/*
 * Groups cells into one table row; it has no renderer, as MatrixLayout writes the row's tags.
 */
import { declareClass, published } from "../../../base/classes";
import Element from "../../../core/Element";

@published
export default class MatrixLayoutRow extends declareClass(Element, "qel.ui.brallow.layout.MatrixLayoutRow", {
  defaultAggregation: "cells",
  aggregations: { cells: { type: "qel.ui.brallow.layout.MatrixLayoutCell", multiple: true } },
}) {}
