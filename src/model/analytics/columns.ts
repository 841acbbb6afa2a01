import type { Dimension, Measure, QueryResult } from "./QueryModel";

/** One column of the table that shows an analytical binding. */
export interface Column {
  /** A dimension, its text or one of its attributes, or a measure. Other columns take no part in the query. */
  name: string;
  /** Whether the dimension forms a level of the tree. The levels follow the order of the columns. */
  grouped?: boolean;
  /** A hidden column is left out of the query, unless it is grouped or `inResult`. True by default. */
  visible?: boolean;
  inResult?: boolean;
  /** Whether the measure has a grand total. */
  total?: boolean;
}

export interface DimensionDetails extends Dimension {
  grouped: boolean;
  /** The text and the attributes that are read with the dimension. */
  attributes: string[];
  /** The first column that concerns the dimension. */
  analyticalInfo: Column;
}

export interface MeasureDetails extends Measure {
  analyticalInfo: Column;
}

/** Lists the dimensions and measures that the columns ask for, each once and in the order of the columns. */
export function describeColumns(result: QueryResult, columns: readonly Column[]) {
  const dimensions = new Map<string, DimensionDetails>();
  const measures = new Map<string, MeasureDetails>();

  for (const column of columns.filter(({ visible, grouped, inResult }) => visible !== false || grouped || inResult)) {
    const measure = result.findMeasureByName(column.name);
    if (measure) measures.set(measure.name, { ...measure, analyticalInfo: column });

    const dimension = result.findDimensionByPropertyName(column.name);
    if (!dimension) continue;
    const attributes = dimension.textProperty ? [dimension.textProperty] : [];
    const details = dimensions.get(dimension.name) ?? {
      ...dimension,
      grouped: false,
      attributes,
      analyticalInfo: column,
    };
    details.grouped ||= !!column.grouped;
    if (column.name !== dimension.name && !details.attributes.includes(column.name))
      details.attributes.push(column.name);
    dimensions.set(dimension.name, details);
  }
  return { dimensions: [...dimensions.values()], measures: [...measures.values()] };
}
