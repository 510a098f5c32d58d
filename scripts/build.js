import { readFileSync } from 'node:fs';
import { installMissingPackages, projectFolder, run } from './tools.js';

installMissingPackages();
const { version } = JSON.parse(readFileSync(`${projectFolder}/package.json`, 'utf8'));
const succeeded = run('ng', ['build', '--no-progress', '--define', `KORVEL_VERSION='${version}'`]);
if (!succeeded) process.exitCode = 1;
