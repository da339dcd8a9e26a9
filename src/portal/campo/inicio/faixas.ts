/*
 * Decides which banner a person gets for the day, and with what words, without reading data or
 * drawing. Both entry functions take lists and a day, and return null when there is nothing to
 * show. For routes, the day's runs are paired with the planned routes, closed posts are filtered
 * out, and the remaining situations go through an ordered list of tests in which the first match
 * wins.
 */
import { semPostosFechados } from '@/campo/visitar/rotasDoDia'
import {
  type ExecucaoVisita,
  type RotaDeVisita,
  rotaNoDia,
  type SituacaoDaExecucaoVisita,
  situacaoDaExecucaoVisita,
} from '@/campo/visitar/visitaEstado'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { Posto } from '@/escalas/tipos'
import type { Escolta } from '@/rondas/escolta/tipos'

export type TomDaFaixa = 'andamento' | 'atencao' | 'feito' | 'problema' | 'neutro'

export interface Faixa {
  tom: TomDaFaixa
  titulo: string
  apoio: string
  pulsa?: boolean
}

type MissaoDaFaixa = Pick<Escolta, 'status' | 'saidaPrevista' | 'codigo' | 'clienteNome'>

/**
 * This table is also the test for being out on the road: faixaDaEscolta looks for a status that
 * has a title here. Adding a status therefore changes which mission is chosen, not just its text.
 */
const TITULO_DA_ESCOLTA: Partial<Record<Escolta['status'], string>> = {
  em_rota: 'Escolta em andamento — continuar',
  entregue: 'Escolta entregue — fazer a volta',
}

export function faixaDaEscolta(missoes: readonly MissaoDaFaixa[], hoje: Dia): Faixa | null {
  // A mission already on the road wins over a planned one, even if the planned one comes first in
  // the list.
  const naRua = missoes.find(({ status }) => TITULO_DA_ESCOLTA[status])
  const missao =
    naRua ??
    missoes.find(({ status, saidaPrevista }) => {
      // An empty day would sort before hoje and pass the comparison, so it is ruled out first.
      // Past days count too: a mission due on 2026-12-01 and still planejada shows on 2026-12-02.
      const saida = diaNoFuso(saidaPrevista)
      return status === 'planejada' && saida !== '' && saida <= hoje
    })
  if (!missao) return null
  return {
    tom: naRua ? 'andamento' : 'atencao',
    titulo: TITULO_DA_ESCOLTA[missao.status] ?? 'Escolta hoje — preparar a missão',
    apoio: [missao.codigo, missao.clienteNome].filter(Boolean).join(' · '),
  }
}

const ENCERRADAS: readonly (SituacaoDaExecucaoVisita | undefined)[] = [
  'concluida',
  'encerrada_justificada',
  'concluida_sem_completar',
]

function comoVai(
  situacoes: readonly (SituacaoDaExecucaoVisita | undefined)[],
  emAndamento: boolean,
): Omit<Faixa, 'apoio'> {
  // The list must not be empty, because every() is true for an empty one and would announce a
  // finished route. faixaDaRota returns before calling when no route is left.
  if (situacoes.every(situacao => situacao === 'concluida')) return { tom: 'feito', titulo: 'Rota de hoje concluída ✓' }
  // A refusal is tested before work in progress, so it stays visible even while a run is open.
  if (situacoes.includes('recusada')) return { tom: 'problema', titulo: 'Encerramento recusado — continue a rota' }
  if (emAndamento) return { tom: 'andamento', titulo: 'Rota em andamento — continuar', pulsa: true }
  if (situacoes.includes('aguardando_aprovacao')) return { tom: 'neutro', titulo: 'Encerramento aguardando aprovação' }
  // Reached when not all are 'concluida'. One 'concluida' and one 'encerrada_justificada' end
  // here; one 'concluida' and one undefined, a route with no run yet, fall through to the call to
  // action.
  if (situacoes.every(situacao => ENCERRADAS.includes(situacao)))
    return { tom: 'neutro', titulo: 'Rota encerrada com justificativa' }
  return { tom: 'atencao', titulo: 'Você tem ROTA de visitas hoje!' }
}

/** `rotas` e `execucoes`: as deste supervisor. */
export function faixaDaRota(
  rotas: readonly RotaDeVisita[],
  execucoes: readonly ExecucaoVisita[],
  hoje: Dia,
  postos: readonly Posto[],
): Faixa | null {
  // Oldest first, so that findLast below takes the latest run of a route: with starts at 08:00 and
  // 14:00, the 14:00 one sets the situation.
  const feitasHoje = execucoes
    .filter(({ data }) => data === hoje)
    .toSorted((a, b) => a.iniciadaEm.localeCompare(b.iniciadaEm))
  const previstas = rotas
    .filter(rota => rotaNoDia(rota, hoje))
    .map(rota => ({ rota, execucao: feitasHoje.findLast(({ rotaId }) => rotaId === rota.id) ?? null }))
  const deHoje = semPostosFechados(previstas, postos, hoje)
  const [primeira] = deHoje
  if (!primeira) return null
  const situacoes = deHoje.map(({ execucao }) => (execucao ? situacaoDaExecucaoVisita(execucao) : undefined))
  return {
    ...comoVai(
      situacoes,
      feitasHoje.some(({ status }) => status === 'em_andamento'),
    ),
    apoio: [
      `${deHoje.length} rota(s)`,
      `${somaDe(deHoje, ({ rota }) => rota.paradas.length)} posto(s)`,
      primeira.rota.horaInicio && `início previsto ${primeira.rota.horaInicio}`,
    ]
      .filter(Boolean)
      .join(' · '),
  }
}
