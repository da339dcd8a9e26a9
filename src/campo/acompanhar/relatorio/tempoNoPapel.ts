/*
 * Writes the printed report's account of the time at a post, as HTML strings: a sentence, boxes of
 * figures, a proportional bar and warnings, with a separate block for the steps. `blocoDoTempo`
 * calls `ler` once and hands that one reading to the writers, so they agree on whether the exit
 * was measured or just noticed and on whether the agreed minimum was met. The markup depends on
 * the classes in `ESTILO_DO_TEMPO`, which the page has to include.
 */
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type DestaqueDoPapel, destaquesDoPapel, notaDoPapel } from '@/data/papel/blocos'
import { negrito } from '@/data/papel/html'
import { pluralizar } from '@/data/texto/basico'
import {
  duracaoEmTexto,
  ehInstanteValido,
  horaDaVisita,
  minutosAteConcluir,
  momentoDaConclusao,
  saidaPercebida,
  tempoNoLocal,
  type VisitaAoPosto,
} from '../../visitar/visitaEstado'
import { type PassoDaVisita, passosNoRelatorio } from './visitaPostoRelatorio'

/**
 * The strips are absolutely placed inside `.vp-barra`, so a later strip paints over an earlier
 * one. The page around it has to set `--vao`.
 */
export const ESTILO_DO_TEMPO = `
.vp-barra{position:relative;height:4mm;margin:0 0 1mm;border-radius:1mm;background:#f1f5f9;overflow:hidden;break-inside:avoid}
.vp-barra i{position:absolute;top:0;bottom:0}
.vp-local{background:#a7f3d0}.vp-passos{background:#059669}
.vp-sem-sinal{background:repeating-linear-gradient(45deg,#fbbf24 0 1mm,#fef3c7 1mm 2mm)}
.vp-legenda{margin:0 0 var(--vao);font-size:.85em;color:#475569}
.vp-legenda i{display:inline-block;width:2.4mm;height:2.4mm;margin:0 1mm 0 3mm;border-radius:.4mm}
.vp-legenda i:first-child{margin-left:0}
.vp-placar{font-weight:700;color:#b45309}.vp-placar.ok{color:#047857}
.vp-passo{display:inline-block;margin:0 1.5mm 1mm 0;padding:.5mm 2.4mm;border-radius:3mm;background:#fef2f2;color:#b91c1c}
.vp-passo.ok{background:#ecfdf5;color:#047857}
`

export interface EntradaDoTempo {
  visita: VisitaAoPosto
  /** O dia da rota. */
  data: string
  supervisorNome: string
  /**
   * Absent or null means that no minimum was agreed; `ler` turns both into 0.
   */
  permanenciaMinimaMin?: number | null
}

/**
 * What the writers need to know about time, derived once from the visit. A zero in `minimo` means
 * nothing was agreed, and a zero in `semSinalMin` means no gap was recorded.
 */
interface Leitura {
  tempo: ReturnType<typeof tempoNoLocal>
  percebida: ReturnType<typeof saidaPercebida>
  conclusao: string | null
  minimo: number
  semSinalMin: number
  /** Nula sem uma saída medida; incerta, quando só chega ao mínimo com os minutos que nenhuma posição prova. */
  permanencia: 'cumprida' | 'incerta' | 'curta' | null
}

/**
 * The stay is judged only when the time runs up to an exit that was measured. A visit still going
 * on, one timed to its conclusion or one with a noticed exit gets null, so no writer claims that
 * the minimum was met or missed.
 */
function ler({ visita, permanenciaMinimaMin }: EntradaDoTempo): Leitura {
  const tempo = tempoNoLocal(visita)
  const percebida = saidaPercebida(visita)
  const minimo = permanenciaMinimaMin ?? 0
  const semSinalMin = visita.semSinalMin ?? 0
  // With a minimum of 30 and 40 minutes on site, a gap of 10 leaves 30 proven minutes and the stay
  // is 'cumprida'; a gap of 20 leaves 20 and it is 'incerta'. A total of 25 is 'curta' whatever
  // the gap.
  const permanenciaDe = (minutos: number) => {
    if (minutos < minimo) return 'curta'
    return minutos - semSinalMin < minimo ? 'incerta' : 'cumprida'
  }
  return {
    tempo,
    percebida,
    minimo,
    semSinalMin,
    conclusao: momentoDaConclusao(visita),
    permanencia: tempo?.ate === 'saida' && !percebida ? permanenciaDe(tempo.minutos) : null,
  }
}

/**
 * The noticed exit is tested first because it also prints `saidaEm`; tested second, it would read
 * as an ordinary departure.
 */
function fraseDaSaida({ saidaEm }: VisitaAoPosto, { percebida }: Leitura): string {
  if (percebida)
    return `e a saída foi percebida pelo aparelho às ${negrito(horaDaVisita(saidaEm))} (sem sinal desde ${negrito(horaDaVisita(percebida.ultimoNoLocal))})`
  return saidaEm ? `e deixou o local às ${negrito(horaDaVisita(saidaEm))}` : 'e continua no local'
}

/**
 * Joins fragments into one paragraph, where a condition that fails leaves a falsy entry that the
 * filter drops. An uncertain stay gets no sentence about the minimum here; `alertas` reports the
 * unproven minutes instead.
 */
function frase(entrada: EntradaDoTempo, leitura: Leitura): string {
  const { visita, supervisorNome } = entrada
  const { tempo, percebida, conclusao, minimo, permanencia } = leitura
  // Leaves early because the fragments below take an arrival for granted.
  if (!visita.chegadaEm) return `${negrito(supervisorNome)} ainda não iniciou a visita a este posto.`
  const passos = passosNoRelatorio(visita)
  const distancia = visita.chegadaGeo?.distM
  // The finite check drops a missing distance but keeps 0, which a plain truth test would lose. It
  // is also what justifies the `!` on the same line.
  const aDistancia = Number.isFinite(distancia) ? `, a ${Math.round(distancia!)} m do posto` : ''
  const feitos = conclusao
    ? `concluiu os ${passos.length} passos às ${negrito(horaDaVisita(conclusao))}`
    : `fez ${passos.filter(({ feito }) => feito).length} de ${passos.length} passos`
  // The words must match what the minutes measure: up to a noticed exit, up to a measured one, or
  // up to the conclusion when there is no exit yet.
  const ate = percebida ? 'entre o início e a saída percebida' : tempo?.ate === 'saida' ? 'no local' : 'até a conclusão'
  const achados = visita.observacoes?.length ?? 0
  // The answer 'nao' wins over the recorded observations, so the paragraph cannot say both that
  // nothing happened and how many occurrences there were.
  return [
    `${negrito(supervisorNome)} iniciou a visita às ${negrito(horaDaVisita(visita.chegadaEm))}${aDistancia}, ${feitos} ${fraseDaSaida(visita, leitura)}`,
    tempo && ` — ${negrito(duracaoEmTexto(tempo.minutos))} ${ate}`,
    '.',
    visita.ocorrencia?.resposta === 'nao' && ' Nenhuma ocorrência no posto.',
    visita.ocorrencia?.resposta !== 'nao' &&
      achados > 0 &&
      ` ${pluralizar(achados, 'ocorrência registrada, descrita abaixo', 'ocorrências registradas, descritas abaixo')}.`,
    minimo > 0 && permanencia === 'cumprida' && ` O tempo mínimo combinado (${minimo} min) foi cumprido.`,
  ]
    .filter(Boolean)
    .join('')
}

/**
 * The order of the tests matters: time without an exit and time up to a noticed exit are dealt
 * with before the minimum is mentioned. An uncertain stay falls through to the neutral wording,
 * and its doubt shows in the box's highlight.
 */
function apoioDoTempo({ tempo, percebida, minimo, permanencia }: Leitura): string {
  if (!tempo) return ''
  if (tempo.ate === 'conclusao') return 'até a conclusão (ainda no local)'
  if (percebida) return 'até a saída percebida — pode ter sido menos'
  if (permanencia === 'curta') return `abaixo do mínimo combinado (${minimo} min)`
  return minimo && permanencia === 'cumprida' ? `mínimo combinado: ${minimo} min` : 'do início à saída'
}

/**
 * Fills the four boxes even for a visit that never began, where the values fall back to dashes or
 * words. For the conclusion, an exit without one reads 'não concluída', an arrival alone reads 'em
 * andamento', and neither gives a dash.
 */
function caixas({ visita, data }: EntradaDoTempo, leitura: Leitura): DestaqueDoPapel[] {
  const { tempo, percebida, conclusao, permanencia } = leitura
  const { chegadaEm, saidaEm, chegadaGeo } = visita
  // Compared with null further down, and not by truth, so steps finished in 0 minutes still show
  // their duration.
  const ateConcluir = minutosAteConcluir(visita)
  const onde = Number.isFinite(chegadaGeo?.distM) ? `a ${Math.round(chegadaGeo!.distM)} m do posto` : 'no aplicativo'
  return [
    {
      rotulo: 'Início',
      valor: horaDaVisita(chegadaEm),
      apoio: chegadaEm ? `${diaBr(data)} · ${onde}` : 'visita não iniciada',
    },
    {
      rotulo: 'Concluída',
      valor: conclusao ? horaDaVisita(conclusao) : saidaEm ? 'não concluída' : chegadaEm ? 'em andamento' : '—',
      apoio: ateConcluir !== null ? `passos feitos em ${duracaoEmTexto(ateConcluir)}` : 'ainda falta passo',
    },
    {
      rotulo: 'Saída',
      valor: horaDaVisita(saidaEm),
      apoio: percebida
        ? `percebida pelo aparelho; sem sinal desde ${horaDaVisita(percebida.ultimoNoLocal)}`
        : saidaEm
          ? 'registrada pelo GPS'
          : chegadaEm && 'ainda no local',
      ...(percebida && { realce: 'atencao' }),
    },
    {
      rotulo: 'Tempo no local',
      valor: tempo ? duracaoEmTexto(tempo.minutos) : chegadaEm ? 'em andamento' : '—',
      apoio: apoioDoTempo(leitura),
      ...(tempo && { realce: percebida || permanencia === 'curta' || permanencia === 'incerta' ? 'atencao' : 'ok' }),
    },
  ]
}

/**
 * Scales the visit to a width of 100%. For an arrival at 12:00, an exit at 12:40, a conclusion at
 * 12:20 and a last position at 12:25, the steps end at 50%, the proven presence at 62.5%, and the
 * hatched strip takes the rest.
 */
function barra({ chegadaEm, saidaEm }: VisitaAoPosto, { percebida, conclusao }: Leitura): string {
  const inicio = paraMs(chegadaEm)
  // Without an exit the bar ends at the conclusion, so the steps strip then fills it.
  const fim = paraMs(saidaEm ?? conclusao)
  // Keeps the division below from a zero or negative span, and leaves the bar out when either end
  // has no usable instant.
  if (inicio === null || fim === null || fim <= inicio) return ''
  // The clamp holds an instant from before the arrival or after the end at the edge of the bar.
  const lugar = (instante: string): number =>
    Math.min(100, Math.max(0, ((paraMs(instante)! - inicio) / (fim - inicio)) * 100))
  const faixa = (classe: string, de: number, ate: number) =>
    `<i class="${classe}" style="left:${de.toFixed(1)}%;width:${(ate - de).toFixed(1)}%"></i>`
  const noLocal = percebida ? lugar(percebida.ultimoNoLocal) : 100
  // The steps strip is cut where the proven presence ends, so it does not run under the strip
  // without signal. Zero means no strip is drawn.
  const concluida = conclusao ? Math.min(lugar(conclusao), noLocal) : 0
  const legenda = [
    '<i class="vp-passos"></i>passos da visita',
    '<i class="vp-local"></i>tempo no local',
    percebida && '<i class="vp-sem-sinal"></i>sem sinal do aparelho',
  ].filter(Boolean)
  // The presence strip is written first so that the steps strip, which also starts at 0, is
  // painted on top of it.
  return `<div class="vp-barra">${faixa('vp-local', 0, noLocal)}${concluida > 0 ? faixa('vp-passos', 0, concluida) : ''}${percebida ? faixa('vp-sem-sinal', noLocal, 100) : ''}</div><div class="vp-legenda">${legenda.join('')}</div>`
}

/**
 * The three warnings are independent and can appear together. The `!` on `tempo` holds because
 * `ler` gives 'curta' only from an existing `tempo.minutos`.
 */
function alertas({ tempo, percebida, minimo, semSinalMin, permanencia }: Leitura): string {
  const frases = [
    permanencia === 'curta' &&
      `Permanência abaixo do mínimo combinado (${minimo} min): ${duracaoEmTexto(tempo!.minutos)} no local.`,
    semSinalMin > 0 &&
      `Durante a visita o celular ficou ${duracaoEmTexto(semSinalMin)} sem mandar posição; esse tempo não está provado.`,
    percebida &&
      `O celular do supervisor ficou ${duracaoEmTexto(percebida.minutosSemSinal)} sem mandar posição depois da última confirmada no local (${horaDaVisita(percebida.ultimoNoLocal)}). A saída foi registrada quando ele voltou a mandar (${horaDaVisita(percebida.percebidaEm)}) — o tempo real no local está entre esses dois horários.`,
  ]
  return frases.map(frase => (frase ? notaDoPapel(frase, 'atencao') : '')).join('')
}

/** Quanto tempo o supervisor ficou no posto, em palavras, em números e numa barra. */
export function blocoDoTempo(entrada: EntradaDoTempo): string {
  const leitura = ler(entrada)
  return `<p>${frase(entrada, leitura)}</p>${destaquesDoPapel(caixas(entrada, leitura))}${barra(entrada.visita, leitura)}${alertas(leitura)}`
}

/**
 * Keyed by the step's id type, so a new step needs a short name here before it compiles.
 */
const CURTOS: Record<PassoDaVisita['id'], string> = {
  checklist: 'Checklist',
  fotos: 'Fotos',
  ocorrencia: 'Ocorrência',
  resumo: 'Resumo',
  assinatura: 'Assinatura',
}

/** Os passos, com o que faltou; vazio antes da chegada. */
export function blocoDosPassos(visita: VisitaAoPosto): string {
  if (!ehInstanteValido(visita.chegadaEm)) return ''
  // The total is the length of this list and not a fixed five, since `passosNoRelatorio` can leave
  // a step out: a complete visit with no answer about occurrences scores 4 of 4.
  const passos = passosNoRelatorio(visita)
  const faltam = passos.filter(({ feito }) => !feito).map(({ id }) => CURTOS[id])
  const placar = `${passos.length - faltam.length} de ${passos.length} passos feitos${faltam.length ? ` — faltou: ${faltam.join(', ')}` : ' — visita completa'}`
  const etiquetas = passos.map(
    ({ id, feito }) => `<span class="vp-passo${feito ? ' ok' : ''}">${feito ? '✓' : '✗'} ${CURTOS[id]}</span>`,
  )
  return `<p class="vp-placar${faltam.length ? '' : ' ok'}">${placar}</p><div>${etiquetas.join('')}</div>`
}
