/*
 * Works out what a batch of external presence would change before anything is saved. Each person
 * is either left out with a reason or has the attendance of the period computed twice, without and
 * with a trial external period, and comparing the two runs gives each day its situation. The data
 * is indexed once per request and reused for each person, and the results are then sorted and
 * counted. Nothing is written: the trial period exists only in copies of the postings.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia, Mes, Periodo } from '@/data/calendario/dias'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { daPessoa, porPessoa, type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { type ContratoDosPostos, type HorarioDoPosto, horarioDoPosto } from '@/escalas/jornada/horarioDoPosto'
import type { Tolerancias } from '@/escalas/jornada/jornadaParaFrequencia'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { competenciasDoPeriodo } from '../../folhaManual/periodo'
import { porNome } from '../../folhaManual/quemTemFolha'
import type { DiaApurado } from '../../frequencia/apurarMes'
import { frequenciaDaPessoa } from '../../frequencia/frequenciaDaPessoa'
import type { AjusteDeFrequencia, Batida } from '../../tipos'
import { instanteDoDia } from '../periodoDoLote'
import { type MotivoForaDoLote, motivoForaDoLote } from './foraDoLote'

export const TEXTO_DA_SITUACAO = {
  entra: 'vira registro externo',
  'ja-externo': 'já era registro externo (outro lote)',
  folga: 'folga da escala',
  feriado: 'feriado do posto',
  ausencia: 'férias, atestado ou afastamento lançado',
  'falta-lancada': 'falta já lançada (continua falta)',
  'ja-tem-batida': 'já tem batida no sistema (a batida vale)',
  abono: 'abono lançado',
  'fora-do-vinculo': 'antes da admissão ou depois da saída',
  futuro: 'ainda não aconteceu (vira registro externo quando passar)',
  'sem-jornada': 'sem jornada que o sistema apure',
  'escala-zerada': 'escala zerada (afastamento, licença ou rescisão) — não vira registro externo',
}
/**
 * Taken from the keys of the texts, so a new situation has to gain its text there before it can be
 * used.
 */
export type SituacaoNoLote = keyof typeof TEXTO_DA_SITUACAO

export interface DiaNoLote {
  data: Dia
  situacao: SituacaoNoLote
}

export interface PessoaNoLote {
  funcionarioId: string
  nome: string
  /**
   * Holds the active postings, while escalaId, postoId and horario come from the first of them
   * alone.
   */
  escalaIds: string[]
  /** A lotação pela qual os dias foram julgados. */
  escalaId: string
  postoId: string | undefined
  horario: HorarioDoPosto
  dias: DiaNoLote[]
  /**
   * Counts only days that are 'entra' now; future days are not in it, nor in minutosQueEntram.
   */
  entra: number
  minutosQueEntram: number
}

export interface ForaDoLote {
  funcionarioId: string
  nome: string
  motivo: MotivoForaDoLote
}

export interface PreviaDoLote {
  pessoas: PessoaNoLote[]
  fora: ForaDoLote[]
  diasQueEntram: number
  porSituacao: Partial<Record<SituacaoNoLote, number>>
}

/**
 * Without folhaFechada no month is taken as closed. The order of escalas matters, because a
 * person's first active posting supplies the escalaId, postoId and horario of the result.
 */
export interface PedidoDaPrevia extends Periodo {
  hoje: Dia
  funcionarios: readonly Funcionario[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  contratos?: readonly ContratoDosPostos[]
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ferias: Registros<Ferias>
  ajustes: Registros<AjusteDeFrequencia>
  config?: Tolerancias & Parameters<typeof calendariosDosPostos>[1]
  folhaFechada?: (competencia: Mes, pessoa: Funcionario) => boolean
}

/**
 * Statuses missing from this table fall through to the last checks of situacaoNoLote, so it is
 * partial on purpose.
 */
const FICA_COMO_ESTA: Partial<Record<SituacaoDoDia, SituacaoNoLote>> = {
  atestado: 'ausencia',
  falta: 'falta-lancada',
  abono: 'abono',
  presente: 'ja-tem-batida',
  atraso: 'ja-tem-batida',
  extra: 'ja-tem-batida',
}
const MEIO_DIA = 12 * 60

/**
 * The order decides. A day that is external with the trial period is new only if it was not
 * external before. A zeroed schedule wins over a day off, and being outside the employment wins
 * over being in the future. With hoje at 2025-05-09, a working day on 2025-05-12 that has no other
 * cause gives 'futuro'.
 */
function situacaoNoLote(antes: SituacaoDoDia | undefined, depois: DiaApurado, hoje: Dia): SituacaoNoLote {
  const { status, data, escalaZerada, feriado, foraDoVinculo } = depois
  if (status === 'externo') return antes === 'externo' ? 'ja-externo' : 'entra'
  if (escalaZerada) return 'escala-zerada'
  if (status === 'folga') return feriado ? 'feriado' : 'folga'
  return FICA_COMO_ESTA[status] ?? (foraDoVinculo ? 'fora-do-vinculo' : data > hoje ? 'futuro' : 'sem-jornada')
}

/** Apura cada mês duas vezes, sem o lote e com ele: a prévia é o que a frequência vai mesmo dizer. */
export function avaliadorDoLote(pedido: PedidoDaPrevia): (pessoa: Funcionario) => PessoaNoLote | ForaDoLote {
  const { de, ate, hoje, config, contratos = [], folhaFechada } = pedido
  const competencias = competenciasDoPeriodo(de, ate)
  const lotacoesDe = porPessoa(pedido.escalas)
  const postoDe = mapaPorId(pedido.postos)
  // The moment depends on hoje alone, so the preview does not change with the hour at which it is
  // run.
  const agora = instanteDoDia(hoje, MEIO_DIA)
  const comum = {
    pontos: separados(pedido.pontos),
    ocorrencias: separados(pedido.ocorrencias),
    ferias: separados(pedido.ferias),
    ajustes: separados(pedido.ajustes),
    calendarios: calendariosDosPostos(pedido.postos, config),
    tolerancias: { toleranciaAtrasoMin: config?.toleranciaAtrasoMin, minutosParaFalta: config?.minutosParaFalta },
    contratos,
  }

  return pessoa => {
    const { id: funcionarioId, nome, cargo } = pessoa
    const lotacoes = lotacoesDe.get(funcionarioId) ?? []
    const ativas = lotacoes.filter(({ status }) => status === 'Ativo')
    const ocorrencias = daPessoa(comum.ocorrencias, funcionarioId)
    const ferias = daPessoa(comum.ferias, funcionarioId)
    const motivo = motivoForaDoLote(pessoa, { ativas, ocorrencias, ferias }, pedido)
    // One closed month in the period is enough to leave the person out entirely, even if the other
    // months are open. A reason found by motivoForaDoLote takes precedence.
    if (motivo || competencias.some(mes => folhaFechada?.(mes, pessoa)))
      return { funcionarioId, nome, motivo: motivo ?? 'folha-fechada' }

    // The assertion relies on motivoForaDoLote having turned away whoever has no active posting.
    const lotacao = ativas[0]!
    // Closed postings count in both runs, since part of the period may have been worked under
    // them, but they never receive the trial period.
    const encerradas = lotacoes.filter(({ status }) => status === 'Inativo')
    // A posting whose posto is not in the request adds nothing to the list instead of an undefined
    // entry.
    const postos = lotacoesVividas([...ativas, ...encerradas]).flatMap(({ postoId }) => postoDe.get(postoId) ?? [])
    // Attendance is computed by whole months and only then cut to the period: for 28 April to 4
    // May, both months are computed and seven days remain.
    const apurar = (emVigor: readonly Lotacao[]) =>
      competencias
        .flatMap(mes => {
          const contexto = { ...comum, mes, postos, escalas: [...emVigor, ...encerradas] }
          return frequenciaDaPessoa(contexto, pessoa, agora).freq.dias
        })
        .filter(({ data }) => data >= de && data <= ate)
    const daPrevia = { inicio: de, fim: ate, loteId: 'previa' }
    const antes = apurar(ativas)
    // The trial period is added to copies and after the existing ones, so a day already covered by
    // another batch is external in both runs and becomes 'ja-externo'.
    const depois = apurar(
      ativas.map(ativa => ({ ...ativa, registroExterno: [...(ativa.registroExterno ?? []), daPrevia] })),
    )
    // The runs are matched by position, which requires both to return the same dates in the same
    // order.
    const dias = depois.map((dia, i) => ({ data: dia.data, situacao: situacaoNoLote(antes[i]?.status, dia, hoje) }))
    // The length is tested because every is true for an empty list; a person with no days stays in
    // the preview with zero to enter.
    if (dias.length && dias.every(({ situacao }) => situacao === 'escala-zerada'))
      return { funcionarioId, nome, motivo: 'escala-zerada-no-periodo' }
    // The minutes come from the run with the trial period, because that is where these days count
    // as worked.
    const entram = depois.filter((_, i) => dias[i]!.situacao === 'entra')
    return {
      funcionarioId,
      nome,
      dias,
      escalaIds: ativas.map(({ id }) => id),
      escalaId: lotacao.id,
      postoId: lotacao.postoId,
      horario: horarioDoPosto({ lotacao, cargo, postos, contratos }),
      entra: entram.length,
      minutosQueEntram: entram.reduce((soma, { trabalhadoMin }) => soma + trabalhadoMin, 0),
    }
  }
}

export function contarSituacoes(dias: readonly DiaNoLote[]): PreviaDoLote['porSituacao'] {
  const contagem: PreviaDoLote['porSituacao'] = {}
  for (const { situacao } of dias) contagem[situacao] = (contagem[situacao] ?? 0) + 1
  return contagem
}

export function juntarAvaliados(avaliados: readonly (PessoaNoLote | ForaDoLote)[]): PreviaDoLote {
  const emOrdem = avaliados.toSorted(porNome)
  // The two kinds of result are told apart by the field only one of them has, so ForaDoLote must
  // not gain dias, nor PessoaNoLote motivo.
  const pessoas = emOrdem.filter(avaliado => 'dias' in avaliado)
  const porSituacao = contarSituacoes(pessoas.flatMap(({ dias }) => dias))
  const fora = emOrdem.filter(avaliado => 'motivo' in avaliado)
  return { pessoas, fora, porSituacao, diasQueEntram: porSituacao.entra ?? 0 }
}

/**
 * The evaluator is built once, before map starts, so the indexes are not rebuilt for each person.
 */
export const previaDoLote = (pedido: PedidoDaPrevia): PreviaDoLote =>
  juntarAvaliados(pedido.funcionarios.map(avaliadorDoLote(pedido)))
