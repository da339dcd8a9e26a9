import type { Dia } from '@/data/calendario/dias'
import { diaEmQueFoiCriada } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'

/**
 * Desde que dia se sabe que a pessoa era esperada; nada, se já o era em `de`. A primeira lotação também fala dos dias de antes dela,
 * porque muitas vezes só se registra com a pessoa já no posto: que já lá estava, dizem-no as batidas, ou uma mudança com data de antes.
 */
export function esperadaDesde(
  lotacoes: readonly Lotacao[],
  de: Dia,
  diasBatidos: () => readonly Dia[],
): Dia | undefined {
  const comEscala = lotacoes.filter(({ tipoJornada }) => tipoJornada)
  const [criada = ''] = comEscala.map(diaEmQueFoiCriada).sort()
  if (criada <= de) return undefined
  const mudancas = comEscala.flatMap(({ anteriores = [], jornadasAnteriores = [] }) => [
    ...anteriores,
    ...jornadasAnteriores,
  ])
  return mudancas.some(({ ate }) => ate < criada) ? undefined : [criada, ...diasBatidos()].sort()[0]
}
