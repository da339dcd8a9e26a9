import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import type { ExecucaoRonda, Ronda } from '../../tipos'

/** As que tocam as noites do período: a que começou na véspera, a que se abriu de madrugada e a que há dias não acaba. */
export async function lerExecucoesDaRonda(
  banco: Pick<Banco, 'buscar'>,
  raiz: string,
  rondaId: string,
  { de, ate }: Periodo,
): Promise<ExecucaoRonda[]> {
  const vespera = somarDias(de, -1)
  const buscar = (...filtros: Filtro[]) =>
    banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, { filtros: [['rondaId', '==', rondaId], ...filtros] })
  const antigas = (await buscar(['status', '==', 'em_andamento'])).filter(({ data }) => data < vespera)
  return [...antigas, ...(await buscar(['data', '>=', vespera], ['data', '<=', somarDias(ate, 1)]))]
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
