import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { bemAntesDe, chegouAte } from '../noitesDaRonda'

/** As que tocam as noites do período: a que começou na véspera, a que se abriu de madrugada e a que durou dias. */
export async function lerExecucoesDaRonda(
  banco: Pick<Banco, 'buscar'>,
  raiz: string,
  rondaId: string,
  { de, ate }: Periodo,
): Promise<ExecucaoRonda[]> {
  const entre = (dias: Periodo): Filtro[] => [
    ['rondaId', '==', rondaId],
    ['data', '>=', dias.de],
    ['data', '<=', dias.ate],
  ]
  const antigas = await banco.buscar<RondaSemTrilha>(`${raiz}/rondas_sem_trilha`, { filtros: entre(bemAntesDe(de)) })
  const ids = antigas.filter(execucao => chegouAte(execucao, de)).map(({ id }) => id)
  const execucoes = (filtros: Filtro[]) => banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, { filtros })
  const longas = ids.length ? await execucoes([[CAMPO_ID, 'in', ids]]) : []
  return [...longas, ...(await execucoes(entre({ de: somarDias(de, -1), ate: somarDias(ate, 1) })))]
}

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
