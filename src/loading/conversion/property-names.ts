import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type { RestParameterConfiguration } from '../../core/element-json/records';
import { StringUtils } from '../../core/utils/string-utils';
import type { NamedConfiguration } from './conversion';

/** The player's name of a stored property. The parameters of a request are called as the service calls them. */
export function convertPropertyName(
  storedName: string,
  element: NamedConfiguration & { parameters?: readonly RestParameterConfiguration[] },
): string {
  return (
    findParameter(storedName, element.parameters) ??
    PTADictionaryService.convertProperty(storedName, element.type, hasContainer(element))
  );
}

/** Stored names may differ from those of parameters in their first letter. */
function findParameter(
  storedName: string,
  parameters: readonly RestParameterConfiguration[] | undefined,
): string | undefined {
  return parameters?.find(
    ({ name }) => name === storedName || name === StringUtils.toUpperCaseFirstChar(storedName),
  )?.name;
}

/** Interface assets have none, so the names of containers are not theirs. */
export function hasContainer({ container }: NamedConfiguration): boolean {
  return container !== undefined;
}
