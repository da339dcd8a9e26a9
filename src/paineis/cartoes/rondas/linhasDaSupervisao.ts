/*
 * Turns supervision routes and their executions into sorted, ready-to-show lines.
 * linhasDaSupervisao selects the day's routes, removes closed posts, marks who is away and keeps
 * what belongs to the company in view. Each remaining pair becomes a line in one of three ways:
 * execution started, nobody to do it, or yet to begin. The weight given there decides the final
 * order, with the supervisor's name breaking ties.
 */
import { comQuemEstaFora } from '@/campo/acompanhar/hoje/comQuemEstaFora'
import { comOsPostosDeHoje, rotasDoDia, semPostosFechados } from '@/campo/visitar/rotasDoDia'
import {
  type ExecucaoVisita,
  ehInstanteValido,
  ROTULO_DA_SITUACAO_DA_VISITA,
  type RotaDeVisita,
  resumoDasPendencias,
  type SituacaoDaExecucaoVisita,
  situacaoDaExecucaoVisita,
  situacaoEncerrada,
  visitaCompleta,
} from '@/campo/visitar/visitaEstado'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import type { Posto } from '@/escalas/tipos'

/**
 * id is the execution's once a route has started and the route's before that, so two executions of
 * the same route still give distinct lines.
 */
export interface LinhaDaSupervisao {
  id: string
  supervisor: string
  texto: string
  tom: TomDoGrafico
  /** O que pede alguém vem primeiro; o que acabou, por último. */
  peso: number
}

/**
 * Lower weights come first. A late route and a route with nobody to do it share this one.
 */
const NAO_INICIADA = 0
const POR_COMECAR = 3
/**
 * Exported because the card counts finished routes by this weight.
 */
export const TERMINADA = 4
const PESO_DA_SITUACAO: Readonly<Record<SituacaoDaExecucaoVisita, number>> = {
  aguardando_aprovacao: 1,
  recusada: 1,
  em_andamento: 2,
  concluida: TERMINADA,
  encerrada_justificada: TERMINADA,
  concluida_sem_completar: TERMINADA,
}
/**
 * "concluida_sem_completar" is here and also weighs TERMINADA: it sinks to the end of the list but
 * keeps its warning tone.
 */
const PEDEM_ATENCAO: readonly SituacaoDaExecucaoVisita[] = [
  'aguardando_aprovacao',
  'recusada',
  'concluida_sem_completar',
]
const MAXIMO_DE_PENDENCIAS = 2

/**
 * Dropping false, undefined and empty strings lets callers pass optional parts without leaving a
 * stray separator.
 */
const juntar = (partes: readonly (string | false | undefined)[]): string => partes.filter(Boolean).join(' · ')
const emPostos = (n: number): string => pluralizar(n, 'posto', 'postos')

/** Enquanto a rota corre, só se cobra o que falta nos postos a que ele já chegou. */
function pendenciasDaExecucao(
  { visitas }: Pick<ExecucaoVisita, 'visitas'>,
  situacao: SituacaoDaExecucaoVisita,
): string {
  // A route awaiting approval is treated as closed here, so posts never reached are charged as
  // well.
  const fechada = situacaoEncerrada(situacao) || situacao === 'aguardando_aprovacao'
  // With p1 reached and p2 not, a running route passes only p1 and can report at most one missing
  // signature; once closed, both visits are counted.
  const { semAssinatura, obrigacoesPendentes, semResumo, naoVisitados } = resumoDasPendencias({
    visitas: fechada ? visitas : visitas.filter(({ chegadaEm }) => ehInstanteValido(chegadaEm)),
  })
  // The order is a priority, since only the first MAXIMO_DE_PENDENCIAS survive: with signatures,
  // photos and summaries all missing, the summaries are not shown.
  return [
    semAssinatura > 0 && `${semAssinatura} sem assinatura`,
    obrigacoesPendentes > 0 &&
      pluralizar(obrigacoesPendentes, 'foto obrigatória faltando', 'fotos obrigatórias faltando'),
    semResumo > 0 && `${semResumo} sem resumo`,
    fechada && naoVisitados > 0 && pluralizar(naoVisitados, 'posto não visitado', 'postos não visitados'),
  ]
    .filter(Boolean)
    .slice(0, MAXIMO_DE_PENDENCIAS)
    .join(' · ')
}

function linhaDaExecucao(execucao: ExecucaoVisita, rota: RotaDeVisita, comecouOntem: boolean): LinhaDaSupervisao {
  const situacao = situacaoDaExecucaoVisita(execucao)
  const postos = postosDe(rota, execucao)
  // Counts over the route's posts, not over the visits, so the numerator cannot exceed the total
  // beside it. A post without a visit reaches visitaCompleta as undefined.
  const completos = postos.filter(id => visitaCompleta(execucao.visitas.find(({ postoId }) => postoId === id))).length
  const pendencias = pendenciasDaExecucao(execucao, situacao)
  return {
    id: execucao.id,
    supervisor: execucao.supervisorNome || rota.supervisorNome || 'supervisor',
    texto: juntar([
      ROTULO_DA_SITUACAO_DA_VISITA[situacao],
      `${completos}/${emPostos(postos.length)}`,
      pendencias,
      comecouOntem && 'começou ontem',
    ]),
    tom: pendencias || PEDEM_ATENCAO.includes(situacao) ? 'atencao' : 'neutro',
    peso: PESO_DA_SITUACAO[situacao],
  }
}

/**
 * The planned stops win; the visits serve only when the route has none, as when its plan was
 * deleted while it was running.
 */
const postosDe = (rota: RotaDeVisita, execucao: ExecucaoVisita | null): string[] =>
  (rota.paradas?.length ? rota.paradas : (execucao?.visitas ?? [])).map(({ postoId }) => postoId)

function linhaPorComecar({ id, supervisorNome, horaInicio, paradas }: RotaDeVisita, hora: string): LinhaDaSupervisao {
  // Compares the hours as text, which relies on both being zero-padded HH:MM. The test is strict:
  // a route planned for 08:00 is still on time at 08:00 and late at 08:01. Without a planned hour
  // it is never late.
  const atrasada = !!horaInicio && hora > horaInicio
  return {
    id,
    supervisor: supervisorNome || 'supervisor',
    texto: juntar([
      atrasada ? 'Não iniciada' : 'Ainda não começou',
      !!horaInicio && `prevista às ${horaInicio}`,
      emPostos(paradas?.length ?? 0),
    ]),
    tom: atrasada ? 'ruim' : 'neutro',
    peso: atrasada ? NAO_INICIADA : POR_COMECAR,
  }
}

const linhaSemNinguem = ({ id, supervisorNome, paradas }: RotaDeVisita): LinhaDaSupervisao => ({
  id,
  supervisor: supervisorNome || 'supervisor',
  texto: juntar(['Fora hoje: passe a rota a outra pessoa', emPostos(paradas?.length ?? 0)]),
  tom: 'atencao',
  peso: NAO_INICIADA,
})

interface ASupervisao {
  rotas: readonly RotaDeVisita[]
  /** De ontem em diante. */
  execucoes: readonly ExecucaoVisita[]
  postos: readonly Posto[]
  /**
   * Borrowed from the function that consumes it, so the two cannot drift apart.
   */
  ausencias: Parameters<typeof comQuemEstaFora>[1]
  hoje: Dia
  agora: number
  naEmpresa: (registro: { postoId: string }) => boolean
}

/** As rotas de hoje, e as de ontem que ainda não acabaram. */
export function linhasDaSupervisao({
  rotas,
  execucoes,
  postos,
  ausencias,
  hoje,
  agora,
  naEmpresa,
}: ASupervisao): LinhaDaSupervisao[] {
  const hora = horaDoInstante(agora)
  // A route with no posts passes, as there is nothing to tie it to another company; otherwise one
  // post in view is enough.
  const doRecorte = (postos: readonly string[]) => !postos.length || postos.some(postoId => naEmpresa({ postoId }))
  const doDia = comOsPostosDeHoje(semPostosFechados(rotasDoDia(rotas, execucoes, hoje), postos, hoje), postos)
  return comQuemEstaFora(doDia, ausencias, hoje)
    .filter(({ rota, execucao }) => doRecorte(postosDe(rota, execucao)))
    .map(({ rota, execucao, semQuemAFaca }) => {
      // The execution is checked first: once a route has started, its progress is shown even if
      // the supervisor is marked as away.
      if (execucao) return linhaDaExecucao(execucao, rota, execucao.data < hoje)
      return semQuemAFaca ? linhaSemNinguem(rota) : linhaPorComecar(rota, hora)
    })
    .sort((a, b) => a.peso - b.peso || compararTexto(a.supervisor, b.supervisor))
}
