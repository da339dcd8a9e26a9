/*
 * Gathers the ids of the posts whose chosen contract is active.
 */
import type { Contrato } from '@/faturamento/tipos'
import type { Posto } from '../tipos'
import { contratoDoPosto } from './contratoDoPosto'

/** Os postos de um contrato em vigor. */
export function postosCobertosPorContrato(postos: readonly Posto[], contratos: readonly Contrato[]): Set<string> {
  // Contracts marked 'Encerrado' leave before the choice; a missing status counts as active, and
  // other statuses don't cover.
  const doPosto = contratoDoPosto(contratos, ({ status }) => status !== 'Encerrado')
  const coberto = (posto: Posto): boolean => {
    const contrato = doPosto(posto)
    return !!contrato && (contrato.status ?? 'Ativo') === 'Ativo'
  }
  return new Set(postos.filter(coberto).map(({ id }) => id))
}
