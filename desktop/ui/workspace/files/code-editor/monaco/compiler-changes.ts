/**
 * The editor's compiler knows no types of packages. It would mark every use of what a class or an interface
 * inherits from one, and of what a call makes of their values. And it looks for files by what an import says,
 * though the editor names them by their address. It has no setting for either, so the build changes its text here.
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
  {
    // The members of `new Set(rows)` and the like, where the rows don't tell what they are.
    found: "inferredType || getDefaultTypeArgumentType(!!(context.flags & 2))",
    wanted: "inferredType || (context.signature ? anyType : unknownType)",
  },
  {
    // An address has "%C3%B6" for "ö". An import may have either, and both find the file when it runs.
    found: "normalizePathForCJSResolution(containingDirectory, moduleName);",
    wanted: `normalizePathForCJSResolution(
      containingDirectory,
      moduleName.replace(/[^\\w.~/%?#-]+/g, encodeURIComponent).replace(/[!'()]/g, escape),
    );`,
  },
];

/** What such a class is. The compiler finds it by its name. */
export const UNKNOWN_CLASS_TYPE = `
interface UnknownClass {
  new <A = any, B = any, C = any, D = any>(...args: any[]): any;
  [name: string]: any;
}
`;

/** Refuses a compiler that reads otherwise. */
export function changeCompiler(compiler: string): string {
  return CHANGES.reduce((text, { found, wanted }) => {
    if (text.split(found).length !== 2) {
      throw new Error(`The editor's compiler is another one: "${found}" must be in it once.`);
    }
    return text.replace(found, wanted);
  }, compiler);
}
