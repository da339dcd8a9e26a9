import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import type { Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { EventoEmLista } from '../tipos'

/** O que ainda muda o resultado de um mês que se vai fechar; cada uma diz a casa e o dia. */
export interface NoitesPorAcertar {
  abertas: string[]
  semFatura: string[]
  /** Diárias a zero que ninguém corrigiu: a pessoa trabalhou, e falta o preço. */
  semDiaria: string[]
}

export const NADA_POR_ACERTAR: NoitesPorAcertar = { abertas: [], semFatura: [], semDiaria: [] }

export const comoSeDizANoite = ({ localNome, data }: Pick<EventoEmLista, 'localNome' | 'data'>): string =>
  `${localNome}, ${diaBr(data)}`

/** O que se corrige numa noite de um mês fechado passa, e quem o entregou tem de o saber. */
export function avisoDoMesFechado(
  mes: Mes,
  fechadoAte: string | null | undefined,
  {
    oQue,
    diferencaCentavos,
    semValores,
  }: { oQue: 'o custo' | 'a receita'; diferencaCentavos: number; semValores?: boolean },
): string {
  if (!diferencaCentavos || !competenciaFechada(mes, fechadoAte)) return ''
  const verbo = diferencaCentavos > 0 ? 'aumenta' : 'diminui'
  const quanto = semValores ? '' : ` ${formatarCentavos(Math.abs(diferencaCentavos))}`
  return ` ${mesBr(mes)} já fechou: ${oQue} dele ${verbo}${quanto}.`
}
