/**
 * The editor's compiler knows no types of packages. What a class or an interface inherits from one is, to it,
 * not there, and it would mark every use. It has no setting for that, so the build changes its text here.
 */
const CHANGES = [
  {
    // The value after `extends` of a class.
    found: "const baseConstructorType = checkExpression(baseTypeNode.expression);",
    wanted: `const baseValueType = checkExpression(baseTypeNode.expression);
      const baseConstructorType =
        (baseValueType.flags & anyType.flags && getGlobalType("UnknownClass", 0, false)) || baseValueType;`,
  },
  {
    // What the class itself inherits, beside its instances.
    found: "addInheritedMembers(members, getPropertiesOfType(baseConstructorType));",
    wanted: `addInheritedMembers(members, getPropertiesOfType(baseConstructorType));
      baseConstructorIndexInfo = getIndexInfoOfType(baseConstructorType, stringType);`,
  },
  {
    // The type after `extends` of an interface.
    found: "const baseType = getReducedType(getTypeFromTypeNode(node));",
    wanted: `const namedType = getReducedType(getTypeFromTypeNode(node));
      const baseType = isErrorType(namedType) ? anyType : namedType;`,
  },
];

/** What such a class is. The compiler finds it by its name. */
export const UNKNOWN_CLASS_TYPE = `
interface UnknownClass {
  new <A = any, B = any, C = any, D = any>(...args: any[]): any;
  [name: string]: any;
}
`;

/** Lets a base that isn't known have everything. Refuses a compiler that reads otherwise. */
export function allowUnknownBases(compiler: string): string {
  return CHANGES.reduce((text, { found, wanted }) => {
    if (text.split(found).length !== 2) {
      throw new Error(`The editor's compiler is another one: "${found}" must be in it once.`);
    }
    return text.replace(found, wanted);
  }, compiler);
}
