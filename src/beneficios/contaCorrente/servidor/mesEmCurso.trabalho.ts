/*
 * Works out the month in progress for the people of one part of the base, as a job apart from the
 * thread that serves requests. It opens the part, rebuilds the punches and groups the adjustments
 * once, then counts person by person and delivers the pairs in batches.
 */
import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { Dia, Mes } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { BatidasGuardadas } from '@/ponto/frequencia/servidor/batidasPorAbrir'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { abrirParte, type ParteDaBase } from '../../pedidos/partesDaBase'
import type { ContaEmCurso } from '../abatimentoDaPessoa'
import { contarOMes, type MesContado, mesEmCurso } from '../abatimentosDoPedido'
import { frequenciaDeQuemBate } from '../mesNaConta'

/**
 * Punches and clock travel as plain values, and the job turns them back into BatidasGuardadas and
 * Date.
 */
export interface MesDaParte {
  parte: ParteDaBase
  batidas: Pick<BatidasGuardadas, 'periodo' | 'guardadas'>
  ajustes: AjusteDeFrequencia[]
  mes: Mes
  agoraMs: number
  ate: Dia
  contas: ReadonlyMap<string, ContaEmCurso>
}

/** Receber muitas de uma vez prenderia a linha que atende a todos. */
const PESSOAS_POR_ENTREGA = 200

export default trabalho(
  async (
    { parte, batidas, ajustes, mes, agoraMs, ate, contas }: MesDaParte,
    { entregar }: Bancada<[funcionarioId: string, contado: MesContado][]>,
  ) => {
    const base = abrirParte(parte)
    const pontos = new BatidasGuardadas(batidas.periodo, batidas.guardadas)
    const ponto = { pontos, ajustes: porPessoa(ajustes) }
    const agora = new Date(agoraMs)
    // Each delivery is awaited before the next is computed: 450 people go out as 200, 200 and 50.
    for (const delas of fatiar(base.funcionarios, PESSOAS_POR_ENTREGA))
      await entregar(
        delas.map(func => {
          const frequencia = frequenciaDeQuemBate(base, ponto, func, mes, agora)
          // Someone without an account is still counted and delivered, with undefined in its
          // place.
          return [func.id, contarOMes(mesEmCurso(base, func, mes, { ate, frequencia }), contas.get(func.id))]
        }),
      )
    // The results have already left through entregar.
    return null
  },
)
