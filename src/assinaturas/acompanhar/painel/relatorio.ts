/*
 * Turns envelopes into the figures of a report over a chosen period. periodoDoRelatorio resolves
 * the choice into deIso and ateIso, a range that includes its start and excludes its end, and the
 * counting works by comparing ISO texts against those two. resumoParaRelatorio first reduces an
 * envelope to what the counting reads, then estatisticasDoPeriodo makes the totals. From those,
 * pontosDoGrafico fills in the empty days or months and linhasDoResumo lays out the rows of the
 * summary. linhasDosDocumentos goes another way, straight from the full envelopes to one row per
 * document.
 */
import {
  type Dia,
  diasEntre,
  ehDiaIso,
  mesAnterior,
  mesesEntre,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { LinhaDeCsv } from '@/data/csv/csv'
import { lembrando } from '@/data/texto/lembrando'
import {
  codigoParaLer,
  jaRespondeu,
  nomeDe,
  participantes,
  ROTULOS_DA_RESPOSTA,
  ROTULOS_DA_SITUACAO,
  ROTULOS_DO_MODO,
  situacaoAtual,
  tituloDo,
} from '../../envelope/situacao'
import { normalizarPasta } from '../../organizar/pastas'
import type { Envelope, ModoDoEnvelope, RespostaDoSignatario, Signatario, SituacaoDoEnvelope } from '../../tipos'
import { comecoDoDia } from '../lista/filtrarEnvelopes'

/**
 * It gives the length of the period, its key in PERIODOS and the number in its label, so the three
 * change together.
 */
const DIAS_DO_PERIODO = 90
/**
 * Counts both ends: 2024-01-01 to 2024-12-31 is 366 days and passes, one day more does not.
 */
const MAXIMO_DE_DIAS = 366

/**
 * Each valor except 'personalizado' needs its branch in diasDoPeriodo; a key without one is
 * treated as a period typed by hand.
 */
export const PERIODOS = [
  { valor: 'mes', rotulo: 'Este mês' },
  { valor: 'mes-passado', rotulo: 'Mês passado' },
  { valor: `${DIAS_DO_PERIODO}`, rotulo: `Últimos ${DIAS_DO_PERIODO} dias` },
  { valor: 'ano', rotulo: 'Este ano' },
  { valor: 'personalizado', rotulo: 'Outro período' },
] as const

/**
 * With a problema the other texts, except rotulo, are empty. No instant is less than an empty
 * ateIso, so a report made from such a period counts nothing.
 */
export interface PeriodoDoRelatorio {
  /** De quando começa o primeiro dia a quando começa o que vem depois do último. */
  deIso: string
  ateIso: string
  primeiroDia: Dia | ''
  ultimoDia: Dia | ''
  rotulo: string
  /** Por que o período escolhido não serve. */
  problema: string | null
}

/**
 * First and last day, both included, or null when the days must come from de and ate. With hoje at
 * 2025-03-15, 'mes' gives 2025-03-01 to 2025-03-15, 'mes-passado' gives 2025-02-01 to 2025-02-28,
 * and '90' goes back 89 days to 2024-12-16, since today is one of the 90.
 */
function diasDoPeriodo(chave: string, hoje: Dia): [de: Dia, ate: Dia] | null {
  const mes = hoje.slice(0, 7)
  if (chave === 'mes') return [`${mes}-01`, hoje]
  if (chave === 'mes-passado') return [`${mesAnterior(mes)}-01`, ultimoDiaDoMes(mesAnterior(mes))]
  if (chave === `${DIAS_DO_PERIODO}`) return [somarDias(hoje, 1 - DIAS_DO_PERIODO), hoje]
  return chave === 'ano' ? [`${hoje.slice(0, 4)}-01-01`, hoje] : null
}

function problemaDoPeriodo(de: string, ate: string): string | null {
  // Has to come first: the comparison below orders dates as text, which only works when both are
  // in ISO form.
  if (!ehDiaIso(de) || !ehDiaIso(ate)) return 'Escolha a data inicial e a final.'
  // Equal dates pass and make a period of one day.
  if (de > ate) return 'A data inicial é depois da final.'
  return (diasEntre(de, ate) ?? 0) >= MAXIMO_DE_DIAS ? `O período personalizado vai até ${MAXIMO_DE_DIAS} dias.` : null
}

/**
 * For a fixed period de and ate are ignored, even when they hold something invalid. Today is the
 * day that diaNoFuso gives for agoraMs, so the same instant always leads to the same period.
 */
export function periodoDoRelatorio(chave: string, agoraMs: number, de: string, ate: string): PeriodoDoRelatorio {
  const fixo = diasDoPeriodo(chave, diaNoFuso(agoraMs))
  const problema = fixo ? null : problemaDoPeriodo(de, ate)
  const rotulo = PERIODOS.find(({ valor }) => valor === chave)?.rotulo ?? ''
  if (problema) return { deIso: '', ateIso: '', primeiroDia: '', ultimoDia: '', rotulo, problema }
  // When fixo is null, de and ate have already passed problemaDoPeriodo, so both are real days
  // here.
  const [primeiroDia, ultimoDia] = fixo ?? [de, ate]
  // The end is the start of the following day, so the whole last day counts: a period up to
  // 2025-03-12 ends where 2025-03-13 begins.
  return {
    deIso: comecoDoDia(primeiroDia),
    ateIso: comecoDoDia(somarDias(ultimoDia, 1)),
    primeiroDia,
    ultimoDia,
    rotulo: fixo ? rotulo : `${diaBr(primeiroDia)} a ${diaBr(ultimoDia)}`,
    problema,
  }
}

/**
 * The part of an envelope that the statistics read. The Pick narrows only the type: signatarios is
 * the envelope's own array, with its objects whole, so it must not be changed here.
 */
export interface ResumoDoEnvelope {
  /** A de agora. */
  situacao: SituacaoDoEnvelope
  criadoEm: string
  concluidoEm: string | null
  criadoPorNome: string
  pasta: string
  modo: ModoDoEnvelope
  signatarios: Pick<Signatario, 'papel' | 'resposta' | 'respondeuEm' | 'enviadoEm' | 'motivo'>[]
}

/**
 * The situation is fixed at agora, so summaries that are counted together should share the same
 * instant. Missing fields get neutral values; an empty criadoEm sorts before any real deIso and so
 * stays out of the period.
 */
export function resumoParaRelatorio(envelope: Envelope, agora: string): ResumoDoEnvelope {
  const { criadoEm = '', concluidoEm = null, criadoPorNome = '', pasta = '', modo = 'assinatura' } = envelope
  const { signatarios = [] } = envelope
  return { situacao: situacaoAtual(envelope, agora), criadoEm, concluidoEm, criadoPorNome, pasta, modo, signatarios }
}

/**
 * The two counts speak of different documents: one sent on Monday and concluded on Wednesday adds
 * to enviados of Monday and to concluidos of Wednesday.
 */
export interface DiaDoRelatorio {
  dia: Dia
  enviados: number
  concluidos: number
}

/**
 * All but porDia describe the documents created in the period, whenever they ended. That is why
 * concluidos can differ from the sum of concluidos in porDia, which goes by the date of
 * conclusion.
 */
export interface EstatisticasDoPeriodo {
  enviados: number
  concluidos: number
  emCurso: number
  recusados: number
  expirados: number
  cancelados: number
  /** De 0 a 1, entre os que já acabaram. */
  taxaDeConclusao: number
  /**
   * Null when no concluded document has a usable duration, which is not the same as zero hours.
   */
  medianaHorasAteConcluir: number | null
  porRemetente: { nome: string; enviados: number; concluidos: number }[]
  porPasta: { pasta: string; enviados: number }[]
  motivosDeRecusa: { motivo: string; vezes: number }[]
  espelho: { concordo: number; ressalvas: number; naoConcordo: number; semResposta: number }
  porDia: DiaDoRelatorio[]
}

function mediana(valores: readonly number[]): number | null {
  if (!valores.length) return null
  // Sorts a copy, because the list is readonly, and compares as numbers, because the default order
  // is by text and would put 10 before 9.
  const emOrdem = valores.toSorted((a, b) => a - b)
  // With 3 values meio is 1.5 and both indexes below give 1, the middle one. With 4 it is 2 and
  // they give 1 and 2, whose average is the median.
  const meio = emOrdem.length / 2
  return (emOrdem[Math.ceil(meio) - 1]! + emOrdem[Math.floor(meio)]!) / 2
}

const UMA_HORA = 3_600_000

/**
 * NaN marks a missing conclusion, and an unreadable date gives NaN too. It fails the `horas >= 0`
 * test in estatisticasDoPeriodo, so it never reaches the median, where it would spoil the sort.
 */
const horasAteConcluir = ({ criadoEm, concluidoEm }: ResumoDoEnvelope): number =>
  concluidoEm ? (Date.parse(concluidoEm) - Date.parse(criadoEm)) / UMA_HORA : Number.NaN

/** Quantas vezes cada texto aparece, do mais frequente ao menos; empatados ficam na ordem em que apareceram. */
const maisFrequentes = (textos: readonly string[]): [texto: string, vezes: number][] => {
  // The Map keeps the order of first appearance and the sort is stable, which is what holds ties
  // in place.
  const vezes = new Map<string, number>()
  for (const texto of textos) vezes.set(texto, (vezes.get(texto) ?? 0) + 1)
  return [...vezes].sort(([, a], [, b]) => b - a)
}

/**
 * Two answers fall under naoConcordo. An answer that is not in this table is counted as
 * semResposta.
 */
const NO_ESPELHO: Partial<Record<RespostaDoSignatario, keyof EstatisticasDoPeriodo['espelho']>> = {
  concordo: 'concordo',
  'concordo-com-ressalvas': 'ressalvas',
  'nao-concordo': 'naoConcordo',
  recusou: 'naoConcordo',
}

/**
 * Each envelope in 'espelho' mode adds exactly one, so the four counts sum to the number of those
 * envelopes. Only the first signatory with the role 'assinar' is looked at.
 */
function contarEspelhos(resumos: readonly ResumoDoEnvelope[]): EstatisticasDoPeriodo['espelho'] {
  const espelho = { concordo: 0, ressalvas: 0, naoConcordo: 0, semResposta: 0 }
  for (const { modo, signatarios } of resumos) {
    if (modo !== 'espelho') continue
    const resposta = signatarios.find(({ papel }) => papel === 'assinar')?.resposta
    // The fallback covers three cases at once: nobody with that role, no answer yet, and an answer
    // outside NO_ESPELHO.
    espelho[(resposta && NO_ESPELHO[resposta]) || 'semResposta']++
  }
  return espelho
}

// São poucas horas para muitos milhares de documentos, e o dia não vira no meio de uma.
const diaDaHora = lembrando((hora): Dia => diaNoFuso(`${hora}:00:00.000Z`))

/** Os enviados contam no dia em que nasceram, e os concluídos no dia em que acabaram. */
function contarPorDia(
  resumos: readonly ResumoDoEnvelope[],
  noPeriodo: (instante: string) => boolean,
): DiaDoRelatorio[] {
  const dias = new Map<Dia, DiaDoRelatorio>()
  function contar(instante: string, oQue: 'enviados' | 'concluidos') {
    // The range is tested on the full instant, and only then is it cut to the hour, as in
    // '2025-03-10T14', the key that diaDaHora remembers. That function puts a Z back on the end,
    // so the instants must be UTC texts.
    const dia = noPeriodo(instante) ? diaDaHora(instante.slice(0, 13)) : ''
    if (!dia) return
    const doDia = dias.get(dia) ?? { dia, enviados: 0, concluidos: 0 }
    doDia[oQue]++
    dias.set(dia, doDia)
  }
  for (const { criadoEm, situacao, concluidoEm } of resumos) {
    contar(criadoEm, 'enviados')
    // A date of conclusion is not enough: the current situation must also be 'concluido'.
    if (situacao === 'concluido' && concluidoEm) contar(concluidoEm, 'concluidos')
  }
  // ISO days sort by date when sorted as text. Days without any count are absent, and
  // pontosDoGrafico puts them back.
  return [...dias.values()].sort((a, b) => a.dia.localeCompare(b.dia))
}

/**
 * Needs more than the documents created in the period: one created earlier but concluded inside it
 * still counts in porDia, so a list already filtered by criadoEm would lose those conclusions.
 */
export function estatisticasDoPeriodo(
  resumos: readonly ResumoDoEnvelope[],
  deIso: string,
  ateIso: string,
): EstatisticasDoPeriodo {
  // Compares text, not dates, so the instants and the limits must share the same ISO format. An
  // instant equal to ateIso belongs to the next period.
  const noPeriodo = (instante: string) => instante >= deIso && instante < ateIso
  const doPeriodo = resumos.filter(({ criadoEm }) => noPeriodo(criadoEm))
  const contar = (...situacoes: SituacaoDoEnvelope[]) =>
    doPeriodo.filter(({ situacao }) => situacoes.includes(situacao)).length
  const concluidos = doPeriodo.filter(({ situacao }) => situacao === 'concluido')
  // 'selando' still counts as in progress; every other situation counts as ended. With 10 sent, 4
  // in progress and 3 concluded, the rate is 3 / 6 = 0.5.
  const emCurso = contar('em_curso', 'selando')
  const acabaram = doPeriodo.length - emCurso
  // The same function names the sender in both counts, so the names match when concluidosDe is
  // looked up. Blank names share one row.
  const remetente = ({ criadoPorNome }: ResumoDoEnvelope) => criadoPorNome.trim() || '—'
  const concluidosDe = new Map(maisFrequentes(concluidos.map(remetente)))
  // Reasons for refusal are counted per signatory who refused, not per document, so their sum need
  // not equal recusados. Folders are normalised before counting, which brings different spellings
  // of the same normalised path into one row.
  return {
    enviados: doPeriodo.length,
    concluidos: concluidos.length,
    emCurso,
    recusados: contar('recusado'),
    expirados: contar('expirado'),
    cancelados: contar('cancelado'),
    taxaDeConclusao: acabaram ? concluidos.length / acabaram : 0,
    medianaHorasAteConcluir: mediana(concluidos.map(horasAteConcluir).filter(horas => horas >= 0)),
    porRemetente: maisFrequentes(doPeriodo.map(remetente)).map(([nome, enviados]) => ({
      nome,
      enviados,
      concluidos: concluidosDe.get(nome) ?? 0,
    })),
    porPasta: maisFrequentes(doPeriodo.map(({ pasta }) => normalizarPasta(pasta) || '(sem pasta)')).map(
      ([pasta, enviados]) => ({ pasta, enviados }),
    ),
    motivosDeRecusa: maisFrequentes(
      doPeriodo.flatMap(({ signatarios }) =>
        signatarios.flatMap(({ resposta, motivo }) => (resposta === 'recusou' ? motivo?.trim() || '(sem motivo)' : [])),
      ),
    ).map(([motivo, vezes]) => ({ motivo, vezes })),
    espelho: contarEspelhos(doPeriodo),
    porDia: contarPorDia(resumos, noPeriodo),
  }
}

/** Mais do que isto, as barras de cada dia já não se distinguem. */
const MAXIMO_DE_BARRAS = 92

/** Todos os dias do período, também os que não tiveram nada; num período longo, os meses. */
export function pontosDoGrafico(
  porDia: readonly DiaDoRelatorio[],
  primeiroDia: Dia,
  ultimoDia: Dia,
): { rotulo: string; enviados: number; concluidos: number }[] {
  // Both ends count, hence the 1. If the difference cannot be worked out, a single point remains.
  const quantos = (diasEntre(primeiroDia, ultimoDia) ?? 0) + 1
  // From 2025-01-01 to 2025-04-02 there are 92 days and each has its bar; one day more and the
  // chart goes by month.
  const porMes = quantos > MAXIMO_DE_BARRAS
  const rotulos = porMes
    ? mesesEntre(primeiroDia.slice(0, 7), ultimoDia.slice(0, 7))
    : Array.from({ length: quantos }, (_, i) => somarDias(primeiroDia, i))
  // Every point is created at zero and in order before the counting, so gaps show as zero and the
  // result needs no sorting.
  const pontos = new Map(rotulos.map(rotulo => [rotulo, { rotulo, enviados: 0, concluidos: 0 }]))
  for (const { dia, enviados, concluidos } of porDia) {
    // In months, '2025-03-10' is added to the point '2025-03'. Whatever falls outside the points
    // is skipped.
    const ponto = pontos.get(porMes ? dia.slice(0, 7) : dia)
    if (!ponto) continue
    ponto.enviados += enviados
    ponto.concluidos += concluidos
  }
  return [...pontos.values()]
}

/**
 * One row per document created in the period, oldest first. It chooses by criadoEm just as
 * estatisticasDoPeriodo does, so for the same envelopes and limits the number of rows matches
 * enviados.
 */
export function linhasDosDocumentos(
  envelopes: readonly Envelope[],
  deIso: string,
  ateIso: string,
  agoraMs: number,
  nomesDasEtiquetas: ReadonlyMap<string, string>,
): LinhaDeCsv[] {
  const agora = new Date(agoraMs).toISOString()
  // The filter returns a new array, so sorting it leaves the caller's list alone. It also drops
  // envelopes without criadoEm when deIso is filled, which is what the `!` in the sort relies on.
  return envelopes
    .filter(({ criadoEm = '' }) => criadoEm >= deIso && criadoEm < ateIso)
    .sort((a, b) => a.criadoEm!.localeCompare(b.criadoEm!))
    .map(envelope => {
      const pessoas = participantes(envelope)
      // A tag whose id has no name in the map is left out of the cell, not shown as an id.
      return {
        Título: tituloDo(envelope),
        Situação: ROTULOS_DA_SITUACAO[situacaoAtual(envelope, agora)],
        Tipo: ROTULOS_DO_MODO[envelope.modo ?? 'assinatura'],
        Pasta: envelope.pasta ?? '',
        Etiquetas: (envelope.etiquetas ?? []).flatMap(id => nomesDasEtiquetas.get(id) ?? []).join(', '),
        'Enviado por': envelope.criadoPorNome ?? '',
        'Enviado em': diaBr(envelope.criadoEm),
        'Concluído em': diaBr(envelope.concluidoEm),
        Prazo: diaBr(envelope.prazoEm),
        Pessoas: pessoas.length,
        Responderam: pessoas.filter(jaRespondeu).length,
        Respostas: pessoas
          .map(
            pessoa => `${nomeDe(pessoa)}: ${pessoa.resposta ? ROTULOS_DA_RESPOSTA[pessoa.resposta] : 'sem resposta'}`,
          )
          .join(' | '),
        'Código de verificação': codigoParaLer(envelope.codigoVerificacao),
      }
    })
}

/**
 * 12.345 becomes 123.45, rounds to 123 and comes back as 12.3.
 */
const comUmaCasa = (numero: number): number => Math.round(numero * 10) / 10

/**
 * Rows of different widths, with empty ones separating the blocks. The rate goes from a fraction
 * to a percentage, so 2 of 3 appears as 66.7, and a null median leaves the cell blank so that it
 * is not read as zero hours.
 */
export function linhasDoResumo(estatisticas: EstatisticasDoPeriodo, rotulo: string): (string | number)[][] {
  // Inside this function mediana is the value already calculated, and hides the function of the
  // same name.
  const { medianaHorasAteConcluir: mediana, porRemetente, porPasta, motivosDeRecusa, espelho } = estatisticas
  return [
    ['Relatório de assinaturas', rotulo],
    [],
    ['Enviados', estatisticas.enviados],
    ['Concluídos', estatisticas.concluidos],
    ['Em curso', estatisticas.emCurso],
    ['Recusados', estatisticas.recusados],
    ['Expirados', estatisticas.expirados],
    ['Cancelados', estatisticas.cancelados],
    ['Taxa de conclusão (%)', comUmaCasa(estatisticas.taxaDeConclusao * 100)],
    ['Mediana até concluir (horas)', mediana === null ? '' : comUmaCasa(mediana)],
    [],
    ['Por quem enviou', 'Enviados', 'Concluídos'],
    ...porRemetente.map(({ nome, enviados, concluidos }) => [nome, enviados, concluidos]),
    [],
    ['Por pasta', 'Enviados'],
    ...porPasta.map(({ pasta, enviados }) => [pasta, enviados]),
    [],
    ['Motivos de recusa', 'Vezes'],
    ...motivosDeRecusa.map(({ motivo, vezes }) => [motivo, vezes]),
    [],
    ['Espelho de ponto', 'Quantidade'],
    ['Concordou', espelho.concordo],
    ['Com ressalvas', espelho.ressalvas],
    ['Não concordou', espelho.naoConcordo],
    ['Sem resposta', espelho.semResposta],
  ]
}
