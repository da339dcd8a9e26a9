import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import type { ExecucaoRonda, Ronda } from '../../tipos'

/** As que tocam as noites do período: a que começou na véspera e a que se abriu de madrugada também são dele. */
export const lerExecucoesDaRonda = (banco: Banco, raiz: string, rondaId: string, { de, ate }: Periodo) =>
  banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
    filtros: [
      ['rondaId', '==', rondaId],
      ['data', '>=', somarDias(de, -1)],
      ['data', '<=', somarDias(ate, 1)],
    ],
  })

/**
 * As que já não estão no cadastro e deixaram registros. Procuram-se nos vãos entre as que estão, pelo índice: ler todas as
 * execuções só para saber de quem são custaria mais do que a conta.
 */
export async function rondasApagadas(banco: Banco, raiz: string, rondas: readonly Pick<Ronda, 'id'>[]) {
  const apagadas: string[] = []
  let depoisDe = ''
  for (const antesDe of [...rondas.map(({ id }) => id).sort(), null]) {
    const antes: Filtro[] = antesDe === null ? [] : [['rondaId', '<', antesDe]]
    for (;;) {
      const [achada] = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
        filtros: [['rondaId', '>', depoisDe], ...antes],
        ordem: [
          ['rondaId', 'asc'],
          ['data', 'asc'],
        ],
        limite: 1,
      })
      if (!achada) break
      apagadas.push(achada.rondaId)
      depoisDe = achada.rondaId
    }
    depoisDe = antesDe ?? depoisDe
  }
  return apagadas
}
