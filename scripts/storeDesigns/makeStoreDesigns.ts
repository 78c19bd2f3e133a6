// Makes what the local preset store hands out. It is committed, so this runs only when the designs change: a package is
// made when it is missing, and every preview is drawn anew. Given a folder, it also puts a picture of every layout there.
import { mkdirSync } from 'node:fs';
import { buildProgram } from '../build/buildProgram';
import { drawPreviews } from './drawPreviews';
import { makePackages } from './makePackages';

const [sheetFolder] = process.argv.slice(2);
if (sheetFolder) mkdirSync(sheetFolder, { recursive: true });

await makePackages();
await buildProgram();
await drawPreviews(sheetFolder);
