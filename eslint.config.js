import eslint from '@eslint/js';
import { defineConfig, globalIgnores } from 'eslint/config';
import typescript from 'typescript-eslint';

// Not behaviours: what they give their members when built on trial becomes the elements' default.
const elementClasses = [
  'ClassDeclaration:has(> Decorator[expression.callee.name=/^(Asset|Collection)$/])',
  'ClassDeclaration[superClass.name=/^(KorvelElement|KorvelCollection|InterfaceAssetElement)$/]',
].join();
const undeclaredParameters = [
  'MethodDefinition:has(> Decorator[expression.callee.name=/^(Action|Trigger)$/])',
  // Two ways to declare all at once.
  ':not(:has(> Decorator[expression.callee.name="ParameterList"]))',
  ':not(:has(> Decorator[expression.name=/Parameters$/]))',
  ' > FunctionExpression[params.length>0]:not(:has(Decorator))',
].join('');
const faultySyntax = [
  {
    selector: 'MemberExpression[object.property.name="constructor"][property.name="name"]',
    message: 'Production builds rename classes: give the class a "static readonly className".',
  },
  {
    selector: `:matches(${elementClasses}) > ClassBody > PropertyDefinition[value]:has(> Decorator[expression.callee.name="Property"])`,
    message:
      'The initialiser would silently replace the declared default: write "name!: type", and the value as "defaultValue".',
  },
  {
    selector: undeclaredParameters,
    message:
      'Declare each parameter with "@Parameter({ name, type })". Without it, an action gets all that its author has set as one record, and production builds rename the arguments of a trigger.',
  },
];
const platformNames = [
  'MemberExpression[object.name="Platform"]',
  'MemberExpression[object.name="OS"][property.name=/^(BrightSign|Tizen)$/]',
  'Literal[value=/^(android|ios|tizen|brightsign|electron)$/i]',
].map((selector) => ({
  selector,
  message:
    'Ask for a trait of "core/platform/platform-traits.ts". Only a workaround of one web view may name it, and says so.',
}));

export default defineConfig(
  globalIgnores(['dist', '.angular', 'public']),
  eslint.configs.recommended,
  typescript.configs.recommended,
  {
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      // The type checker knows it better.
      'no-undef': 'off',
      // Vitest reads from this pattern what a fixture needs, also when that is nothing.
      'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }],
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      // A class takes the type of its behaviours from an interface of the same name, often an empty one.
      '@typescript-eslint/no-unsafe-declaration-merging': 'off',
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'always' }],
      'no-restricted-syntax': ['error', ...faultySyntax],
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['src/core/platform/**', 'src/app/platforms/**', 'src/testing/**', '**/*.spec.ts'],
    rules: { 'no-restricted-syntax': ['error', ...faultySyntax, ...platformNames] },
  },
);
