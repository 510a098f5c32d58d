import '../../../core/dictionaries/interface-asset-dictionaries';
import { PTADictionaryService } from '../../../core/dictionaries/pta-dictionary-service';
import { assetTables } from './asset-tables';
import { collectionTables } from './collection-tables';
import { containerTable } from './container-table';
import { interfaceAssetTables } from './interface-asset-tables';

// Loading this file registers the names that stored experiences use for every type and its members.

const tables = [containerTable, ...assetTables, ...collectionTables, ...interfaceAssetTables];

for (const table of tables) {
  // Names fall back to the container's only where a type has a table of the kind, be it empty.
  PTADictionaryService.register({ actions: {}, properties: {}, triggers: {}, ...table });
}
