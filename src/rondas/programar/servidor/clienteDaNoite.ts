import type { Banco, Lote } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { janelasDoDia } from '../../baseamento/janelas'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { ehPontoBase, lugarDaVolta } from '../rondaProgramacao'

/** Uma volta, ou o motivo de uma que não se fez, que só diz o dia. */
export type FeitaOuExplicada = Pick<ExecucaoRonda, 'rondaId' | 'clienteId' | 'postoId' | 'data'> &
  Partial<Pick<ExecucaoRonda, 'iniciadaEm'>>

/** A noite que acaba de madrugada é do dia em que começou. */
export function noiteDe(ronda: Ronda, { data, iniciadaEm }: Pick<FeitaOuExplicada, 'data' | 'iniciadaEm'>): Dia {
  const vespera = somarDias(data, -1)
  const inicio = paraMs(iniciadaEm) ?? Number.NaN
  return ehPontoBase(ronda) && janelasDoDia(ronda, vespera).some(({ ateMs }) => inicio < ateMs) ? vespera : data
}

/** De quem a ronda era nessa noite. O que se fez noutro posto continua a ser do cliente dele. */
export function clienteDaNoite(ronda: Ronda, feita: FeitaOuExplicada): string | null {
  const { clienteId, postoId } = lugarDaVolta(ronda, noiteDe(ronda, feita))
  return postoId === (feita.postoId ?? null) ? clienteId : (feita.clienteId ?? null)
}

/** A volta leva com ela as fotos e o que se achou pelo caminho. */
export async function passarVolta(
  banco: Pick<Banco, 'buscar'>,
  lote: Lote,
  { raiz, id, clienteId }: { raiz: string; id: string; clienteId: string | null },
): Promise<void> {
  lote.atualizar(`${raiz}/rondas_execucoes/${id}`, { clienteId })
  for (const colecao of ['rondas_fotos', 'rondas_alteracoes'] as const)
    for (const dela of await banco.buscar(`${raiz}/${colecao}`, { filtros: [['execucaoId', '==', id]] }))
      lote.atualizar(`${raiz}/${colecao}/${dela.id}`, { clienteId })
}
