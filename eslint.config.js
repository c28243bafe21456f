/*
 * Sets the lint rules of the repository as a list of blocks, each bound to file patterns. A file
 * gets the rules of every block that matches it: one in core that is not a test takes the general
 * TypeScript rules, the promise rules and, outside the logging folder, the ban on console. Screens
 * add Angular's rules for code and for templates.
 */
import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import typescript from 'typescript-eslint';

/** The hosts come first: their program holds most of the core, which is then read only once. */
const TYPED_FOLDERS = ['hosts', 'screens', 'core', 'common', 'cloud', 'scripts'];

/**
 * The first block has only ignores, which makes them hold for all the others. Since noInlineConfig
 * disables lint comments inside TypeScript files, an exception has to be made here. The promise
 * rules need type information, hence the list of tsconfig files.
 */
export default defineConfig(
  { ignores: ['dist', 'release', '.angular', '.cache', 'test-results'] },
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, typescript.configs.recommended],
    linterOptions: { noInlineConfig: true },
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      // Printer languages and the log work with control characters on purpose.
      'no-control-regex': 'off',
    },
  },
  {
    files: TYPED_FOLDERS.map((folder) => `${folder}/**/*.ts`),
    ignores: ['**/*.test.ts'],
    languageOptions: { parserOptions: { project: TYPED_FOLDERS.map((folder) => `${folder}/tsconfig.json`) } },
    rules: {
      '@typescript-eslint/await-thenable': 'error',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': 'error',
    },
  },
  {
    files: ['core/**/*.ts', 'common/**/*.ts'],
    ignores: ['core/logging/**', '**/*.test.ts'],
    rules: { 'no-console': 'error' },
  },
  {
    files: ['screens/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
  },
  {
    files: ['screens/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      '@angular-eslint/template/eqeqeq': ['error', { allowNullOrUndefined: true }],
      '@angular-eslint/template/elements-content': ['error', { allowList: ['appIconButton'] }],
    },
  },
);
