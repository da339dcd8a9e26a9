/*
 * Supplies the rules for covering someone's shift: who can be covered at a post on a day, with
 * which suggested reason, on which days, and whether the people marked to work fit that choice.
 * The list of people joins those in the day's cell with those posted there, and the reason comes
 * from words found in the absence text. The list of days starts from a period, is cut at a
 * maximum, and then loses the days that need no cover. These functions keep no state; limits and
 * conflicts come back as values for the caller to show.
 */
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import type { EstadoDoTurno, Lotacao, MotivoDaCobertura, TipoDaAusencia } from '../tipos'
import { periodoNaData } from './escalaZerada'
import { folgaNaData } from './jornadaPorData'

/**
 * Counts the first day too, and applies before days off are filtered out.
 */
export const MAXIMO_DIAS_A_COBRIR = 31

export const MOTIVOS_DA_COBERTURA: Readonly<Record<MotivoDaCobertura, string>> = {
  falta: 'Falta',
  atestado: 'Atestado',
  ferias: 'Férias',
  afastamento: 'Afastamento',
  suspensao: 'Suspensão',
  folga: 'Folga',
  outro: 'Outro',
  vaga: 'Vaga em aberto / reforço',
}

/** Vale o primeiro que o texto disser. */
const PALAVRAS_DA_AUSENCIA: readonly [TipoDaAusencia, RegExp][] = [
  ['ferias', /feria/],
  ['atestado', /atestado|licenca|medic/],
  ['afastamento', /acidente|inss|afast/],
  ['suspensao', /suspens/],
  ['folga', /folga|compens/],
  ['falta', /falta/],
]

/**
 * The text is normalised first, so the patterns need no accents or capitals: "Licença médica"
 * gives 'atestado'. Blank text means 'falta'; words that match nothing give 'outro', or 'falta' if
 * the person refused the shift.
 */
export function tipoDaAusencia(texto: string | null | undefined, recusou = false): TipoDaAusencia {
  const escrito = normalizarTexto(texto).trim()
  return PALAVRAS_DA_AUSENCIA.find(([, diz]) => diz.test(escrito))?.[0] ?? (recusou || !escrito ? 'falta' : 'outro')
}

const SEM_NOME = 'nome não encontrado'

export interface PessoaACobrir {
  funcionarioId: string
  nome: string
  ausente: boolean
  motivoSugerido: TipoDaAusencia
  porque: string | null
}

interface PostoNoDia {
  pessoasDaCelula: readonly {
    funcionarioId: string
    nome: string
    afastadaPor?: string | null
    estado?: EstadoDoTurno
  }[]
  lotadosDoPosto: readonly Lotacao[]
  nomeDe: (funcionarioId: string) => string | null | undefined
  dataISO: Dia
}

/** No lugar de quem se pode trabalhar neste posto e neste dia, com os ausentes na frente. */
export function pessoasDaCelula({ pessoasDaCelula, lotadosDoPosto, nomeDe, dataISO }: PostoNoDia): PessoaACobrir[] {
  // Keyed by person, and the first entry wins: whoever is in the cell keeps the reason found there
  // even when also posted to the place.
  const pessoas = new Map<string, PessoaACobrir>()
  for (const { funcionarioId, nome, afastadaPor, estado } of pessoasDaCelula) {
    if (pessoas.has(funcionarioId)) continue
    const recusou = estado === 'recusado'
    // A recorded absence comes before a refusal; an empty text counts as no absence.
    const porque = afastadaPor || (recusou ? 'avisou que não vem' : null)
    const motivoSugerido = tipoDaAusencia(afastadaPor, recusou)
    pessoas.set(funcionarioId, { funcionarioId, nome, ausente: !!porque, motivoSugerido, porque })
  }
  for (const { funcionarioId, funcionarioNome, escalaZerada } of lotadosDoPosto) {
    if (pessoas.has(funcionarioId)) continue
    // People posted here but not in the cell are absent if their schedule is zeroed on this day;
    // otherwise a day off is suggested.
    const ausente = !!periodoNaData(escalaZerada, dataISO)
    pessoas.set(funcionarioId, {
      funcionarioId,
      nome: funcionarioNome || nomeDe(funcionarioId) || SEM_NOME,
      ausente,
      motivoSugerido: ausente ? 'afastamento' : 'folga',
      porque: ausente ? 'escala zerada' : null,
    })
  }
  // Subtracting the flags puts absent people first; a tie gives zero and falls through to the
  // name.
  return [...pessoas.values()].sort((a, b) => Number(b.ausente) - Number(a.ausente) || compararTexto(a.nome, b.nome))
}

interface PeriodoACobrir {
  deISO: Dia
  ateISO?: Dia | null
  lotacaoDoCoberto?: Parameters<typeof folgaNaData>[0] | null
  /** Se o posto pede gente neste dia; sem ela, pede sempre. */
  pedeGente?: (dia: Dia) => boolean
}

/**
 * O primeiro dia e, dos seguintes, os que a pessoa coberta trabalharia se estivesse lá; sem ninguém a cobrir, ficam de fora os que o
 * posto não pede, a não ser que se comece por um deles.
 */
export function diasACobrir(periodo: PeriodoACobrir): { dias: Dia[]; cortado: boolean; naoPedidos?: Dia[] } {
  const { deISO, ateISO, lotacaoDoCoberto, pedeGente } = periodo
  if (!ehDiaIso(deISO)) return { dias: [], cortado: false }
  // Both ends count: the 1st to the 10th is 9 + 1 = 10 days. An end that is missing or earlier
  // than the start leaves just the first day.
  const pedidos = Math.max(0, diasEntre(deISO, ateISO) ?? 0) + 1
  const dias = Array.from({ length: Math.min(pedidos, MAXIMO_DIAS_A_COBRIR) }, (_, i) => somarDias(deISO, i))
  // Compares the days asked for, not those returned: a period of 40 days builds 31 and reports the
  // cut, even if days off then shorten the list.
  const cortado = pedidos > MAXIMO_DIAS_A_COBRIR
  if (lotacaoDoCoberto)
    return { dias: dias.filter(dia => dia === deISO || !folgaNaData(lotacaoDoCoberto, dia, false)), cortado }
  // If the first day is itself not asked for, someone chose it deliberately, so no day is dropped.
  // Otherwise the first day is asked for and stays, and the list cannot end up empty.
  const naoPedidos = pedeGente?.(deISO) ? dias.filter(dia => !pedeGente(dia)) : []
  return naoPedidos.length
    ? { dias: dias.filter(dia => !naoPedidos.includes(dia)), cortado, naoPedidos }
    : { dias, cortado }
}

/** `marcados` são os ids de quem vai trabalhar. */
export function conflitoNaMarcacao(
  marcados: readonly string[],
  coberto: { funcionarioId?: string | null; nome?: string | null } | null | undefined,
): string | null {
  // An open vacancy has no covered person, so any number of people may be marked.
  if (!coberto?.funcionarioId) return null
  const nome = coberto.nome?.trim().split(/\s+/)[0] || 'A pessoa coberta'
  // Tested before the head count, so that someone marked on both sides gets the more exact
  // message.
  if (marcados.includes(coberto.funcionarioId))
    return `${nome} está marcado(a) para trabalhar e também como quem está sendo coberto(a) — desmarque um dos dois.`
  return marcados.length > 1
    ? `Uma ausência é coberta por uma pessoa: deixe marcado só quem fica no lugar de ${nome}. Os outros, escale sem "cobrindo" ou como "Vaga em aberto / reforço".`
    : null
}
