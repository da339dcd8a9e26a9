/*
 * Lists the absences that carry over in the transfers touching one company. Transfers still in
 * force are read first; the people in them then determine which records, occurrences, zeroed
 * schedules and holidays are fetched. Once joined by person, each transfer goes through
 * afastamentosQuePassam, and the results come out as one flat list beside the combined state of
 * the five reads.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Central } from '../../central/useCentral'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { afastamentosQuePassam } from './afastamentosQuePassam'
import type { TransferenciaEntreEmpresas } from './transferencia'

/** Os das transferências de que esta empresa é um dos lados, se alguma das duas manda o eSocial por aqui. */
export function useAfastamentosQuePassam({ empresa, ambienteDe }: Pick<Central, 'empresa' | 'ambienteDe'>) {
  const transferencias = useCollection<TransferenciaEntreEmpresas>(
    COLECOES_DO_ESOCIAL.transferencias,
    onde('situacao', '==', 'feita'),
  )
  const daqui = transferencias.data.filter(({ empresaOrigemId, empresaDestinoId }) => {
    const lados = [empresaOrigemId, empresaDestinoId]
    // The company may be on either side, and one side with eSocial on is enough: a transfer from a
    // 'desligado' company to one in 'producao' is kept.
    return lados.includes(empresa.id) && lados.some(id => ambienteDe(id) !== 'desligado')
  })
  // A person with two transfers is asked for once, and sorting makes the filter independent of the
  // order in which transfers arrive: b, a, b becomes a, b.
  const ids = [...new Set(daqui.map(({ funcionarioId }) => funcionarioId))].sort()
  const delas = onde('funcionarioId', 'in', ids)
  // With nobody to look up, semColecao takes the collection's place. The hooks themselves still
  // run on each render, as React requires their order not to change.
  const fichas = useCollection(ids.length ? 'funcionarios' : semColecao, onde(CAMPO_ID, 'in', ids))
  const ausencias = useOcorrencias(ids.length ? 'ocorrencias' : semColecao, delas)
  const zeradas = useCollection(ids.length ? 'escalas_zeradas' : semColecao, delas)
  const ferias = useCollection(ids.length ? 'ferias' : semColecao, delas)
  const leitura = juntarLeituras(transferencias, fichas, ausencias, zeradas, ferias)
  const porId = mapaPorId(fichas.data)
  return {
    ...leitura,
    passam: daqui.flatMap(transferencia => {
      const ficha = porId.get(transferencia.funcionarioId)
      const dela = <T extends { funcionarioId: string }>(todos: readonly T[]) =>
        todos.filter(({ funcionarioId }) => funcionarioId === ficha?.id)
      // A transfer whose person's record is not among those read contributes nothing to the list,
      // rather than failing.
      return ficha
        ? afastamentosQuePassam(
            transferencia,
            { ficha, daPessoa: dela(ausencias.data), inss: dela(zeradas.data), ferias: dela(ferias.data) },
            hoje(),
          )
        : []
    }),
  }
}
