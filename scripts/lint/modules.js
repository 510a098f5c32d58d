import { readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path/posix';
import ts from 'typescript';
import { projectFolder } from '../tools.js';

/**
 * What a file asks of another file or of a package.
 * @typedef {object} Import
 * @property {string} from the path or name as it is written
 * @property {string} [file] the imported file's path within the project
 * @property {string} [packageName]
 * @property {string[] | 'all'} names none when the import is there for its effect
 * @property {boolean} isTypeOnly it is gone when the program runs
 * @property {boolean} isDeferred it loads when asked for, not with the importing file
 * @property {number} line
 */

/**
 * @typedef {object} Module
 * @property {Import[]} imports
 * @property {Map<string, { isType: boolean, isUsedInside: boolean, line: number }>} exports
 */

/**
 * All code of the project, by the files' paths within it.
 * @returns {Map<string, Module>}
 */
export function readModules() {
  const root = ts.sys.resolvePath(projectFolder);
  const files = ts.sys
    .readDirectory(root, ['.ts', '.js'], ['node_modules', 'dist', 'public', '.*'])
    .map((file) => relative(root, file));
  const known = new Set(files);
  return new Map(files.map((file) => [file, readModule(file, known)]));
}

/**
 * @param {string} file
 * @param {Set<string>} files
 * @returns {Module}
 */
function readModule(file, files) {
  const text = readFileSync(join(projectFolder, file), 'utf8');
  const source = ts.createSourceFile(file, text, ts.ScriptTarget.Latest);
  /** @param {ts.Node} node */
  const lineOf = (node) => source.getLineAndCharacterOfPosition(node.getStart(source)).line + 1;

  /** @type {Import[]} */
  const imports = [];
  /** @type {Map<string, number>} */
  const occurrences = new Map();
  /** @param {ts.Node} node */
  const visit = (node) => {
    if (ts.isIdentifier(node)) occurrences.set(node.text, (occurrences.get(node.text) ?? 0) + 1);
    const found = importIn(node);
    if (found) imports.push({ ...found, ...target(file, found.from, files), line: lineOf(node) });
    ts.forEachChild(node, visit);
  };
  visit(source);

  const declarations = source.statements.flatMap(exportsOf);
  const exports = new Map(
    declarations.map(({ name, node }) => {
      const places = declarations.filter((other) => other.name === name).length;
      const isUsedInside = (occurrences.get(name) ?? 0) > places;
      const isType = ts.isInterfaceDeclaration(node) || ts.isTypeAliasDeclaration(node);
      return [name, { isType, isUsedInside, line: lineOf(node) }];
    }),
  );
  return { imports, exports };
}

/**
 * @param {ts.Node} node
 * @returns {Pick<Import, 'from' | 'names' | 'isTypeOnly' | 'isDeferred'> | undefined}
 */
function importIn(node) {
  if (ts.isImportDeclaration(node) && ts.isStringLiteral(node.moduleSpecifier)) {
    const clause = node.importClause;
    const isTypeOnly = clause?.phaseModifier === ts.SyntaxKind.TypeKeyword;
    const bindings = clause?.namedBindings;
    const names = clause?.name ? ['default'] : [];
    if (bindings && ts.isNamedImports(bindings)) names.push(...bindings.elements.map(outerName));
    const isWhole = bindings !== undefined && ts.isNamespaceImport(bindings);
    return {
      from: node.moduleSpecifier.text,
      names: isWhole ? 'all' : names,
      isTypeOnly,
      isDeferred: false,
    };
  }
  if (
    ts.isExportDeclaration(node) &&
    node.moduleSpecifier &&
    ts.isStringLiteral(node.moduleSpecifier)
  ) {
    const clause = node.exportClause;
    return {
      from: node.moduleSpecifier.text,
      names: clause && ts.isNamedExports(clause) ? clause.elements.map(outerName) : 'all',
      isTypeOnly: node.isTypeOnly,
      isDeferred: false,
    };
  }
  if (ts.isCallExpression(node) && node.expression.kind === ts.SyntaxKind.ImportKeyword) {
    const [from] = node.arguments;
    if (!from || !ts.isStringLiteral(from)) return undefined;
    return { from: from.text, names: 'all', isTypeOnly: false, isDeferred: true };
  }
  if (
    ts.isImportTypeNode(node) &&
    ts.isLiteralTypeNode(node.argument) &&
    ts.isStringLiteral(node.argument.literal)
  ) {
    return { from: node.argument.literal.text, names: 'all', isTypeOnly: true, isDeferred: true };
  }
  return undefined;
}

/** @param {ts.ImportSpecifier | ts.ExportSpecifier} specifier */
function outerName({ propertyName, name }) {
  return (propertyName ?? name).text;
}

/**
 * @param {string} importer
 * @param {string} from
 * @param {Set<string>} files
 */
function target(importer, from, files) {
  if (from.startsWith('.')) {
    const path = join(dirname(importer), from);
    return { file: [path, `${path}.ts`, `${path}/index.ts`].find((file) => files.has(file)) };
  }
  // Plug-ins get the second from the player when they run.
  if (from.startsWith('node:') || from === '@korvel/core') return {};
  return { packageName: from.split('/', from.startsWith('@') ? 2 : 1).join('/') };
}

/**
 * @param {ts.Statement} node
 * @returns {{ name: string, node: ts.Node }[]}
 */
function exportsOf(node) {
  if (ts.isExportAssignment(node)) return [{ name: 'default', node }];
  if (ts.isExportDeclaration(node)) {
    const isLocal =
      !node.moduleSpecifier && node.exportClause && ts.isNamedExports(node.exportClause);
    return isLocal
      ? node.exportClause.elements.map((element) => ({ name: element.name.text, node }))
      : [];
  }
  const modifiers = ts.canHaveModifiers(node) ? (ts.getModifiers(node) ?? []) : [];
  const kinds = modifiers.map((modifier) => modifier.kind);
  if (!kinds.includes(ts.SyntaxKind.ExportKeyword)) return [];
  if (kinds.includes(ts.SyntaxKind.DefaultKeyword)) return [{ name: 'default', node }];
  const declarations = ts.isVariableStatement(node) ? node.declarationList.declarations : [node];
  return declarations.flatMap((declaration) => {
    const name = ts.getNameOfDeclaration(/** @type {ts.Declaration} */ (declaration));
    return name && ts.isIdentifier(name) ? [{ name: name.text, node: declaration }] : [];
  });
}
