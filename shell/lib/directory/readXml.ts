import { XMLParser, XMLValidator } from 'fast-xml-parser';

/** An element's attributes and, by their name, its children in document order. */
export interface XmlElement {
  attributes?: Readonly<Record<string, string | undefined>>;
  children: Readonly<Record<string, XmlElement[] | undefined>>;
}

const parser = new XMLParser({
  ignoreAttributes: false,
  attributeNamePrefix: '',
  attributesGroupName: 'attributes',
  parseAttributeValue: false,
  trimValues: false,
  ignoreDeclaration: true,
  // Despite its name it stands for characters given by their number, which belong to XML.
  htmlEntities: true,
  alwaysCreateTextNode: true,
  isArray: (_name, _path, _isLeaf, isAttribute) => !isAttribute,
});

/** The document as the parent of its root element. */
export function readXml(text: string): XmlElement {
  const validity = XMLValidator.validate(text);
  // The validator's own message may quote the document, and with it a password.
  if (validity !== true) throw new Error(`${validity.err.code} in line ${validity.err.line}`);
  return toElement(parser.parse(text) as ParsedElement);
}

type ParsedElement = { attributes?: Record<string, string>; [name: string]: unknown };

function toElement({ attributes, ...members }: ParsedElement): XmlElement {
  const children = Object.entries(members).flatMap(([name, value]) =>
    Array.isArray(value) ? [[name, value.map((child: ParsedElement) => toElement(child))] as const] : [],
  );
  return { attributes, children: Object.fromEntries(children) };
}

/** The only child of that name. */
export function getOnlyChild({ children }: XmlElement, name: string): XmlElement {
  const [child, ...others] = children[name] ?? [];
  if (!child || others.length > 0) throw new Error(`${others.length > 0 ? 'More than one' : 'No'} ${name}`);
  return child;
}

export function getAttributes(element: XmlElement, name: string): Readonly<Record<string, string | undefined>> {
  const { attributes } = getOnlyChild(element, name);
  if (!attributes) throw new Error(`${name} has no attributes`);
  return attributes;
}
