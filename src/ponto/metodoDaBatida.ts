/**
 * Gives a punch's method its label: an empty or absent one counts as 'manual', an unknown one
 * becomes 'Outra forma'.
 */
const ROTULOS: ReadonlyMap<string, string> = new Map([
  ['facial', 'Reconhecimento facial'],
  ['gps', 'Celular com localização'],
  ['manual', 'Inclusão manual'],
  ['importado', 'Importada do sistema anterior'],
])

export const rotuloDoMetodo = (metodo: string | null | undefined): string =>
  ROTULOS.get(metodo || 'manual') ?? 'Outra forma'
