/** The XML namespace of the attributes by which a service's metadata gives labels, formats and hierarchies. */
export const EXTENSION_NAMESPACE = "urn:qel:odata";
