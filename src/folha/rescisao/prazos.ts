import { type Dia, diaDaSemana, diasEntre, ehDiaIso, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { ehDiaUtil, fechaOAno, ultimoDiaDePagarAte, ultimoDiaUtilAte } from '@/data/calendario/diasUteis'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'
import { REGRAS_DOS_TIPOS_DE_DESLIGAMENTO, type TipoDeDesligamento } from './tiposDeDesligamento'

const soODia = (valor: unknown): Dia => String(valor ?? '').slice(0, 10)
const emOrdem = (de: Dia, ate: Dia): boolean => ehDiaIso(de) && ehDiaIso(ate) && de <= ate

function mesesCompletos(inicio: Dia, fim: Dia): number {
  const de = soODia(inicio)
  const ate = soODia(fim)
  if (!emOrdem(de, ate)) return 0
  const emMeses = (dia: Dia) => Number(dia.slice(0, 4)) * 12 + Number(dia.slice(5, 7))
  return emMeses(ate) - emMeses(de) - Number(ate.slice(8) < de.slice(8))
}

export function avosPorFracaoDe15Dias(inicio: Dia, fim: Dia): number {
  const de = soODia(inicio)
  const ate = soODia(fim)
  if (!emOrdem(de, ate)) return 0
  const meses = mesesCompletos(de, ate)
  return meses + Number((diasEntre(somarMeses(de, meses), ate) ?? 0) + 1 >= 15)
}

export const avosAteOMesAnterior = (de: Dia, data: Dia): number =>
  ehDiaIso(data) ? avosPorFracaoDe15Dias(de, somarDias(`${data.slice(0, 7)}-01`, -1)) : 0

export const AVISO_MINIMO = 30
export const AVISO_MAXIMO = 90

/** Lei 12.506: três dias por ano completo, só em favor do empregado. */
export function diasDeAvisoPrevio(admissao: Dia, desligamento: Dia, tipo: TipoDeDesligamento): number {
  if (!Object.hasOwn(REGRAS_DOS_TIPOS_DE_DESLIGAMENTO, tipo)) return 0
  if (![admissao, desligamento].every(dia => ehDiaIso(soODia(dia)))) return 0
  const { aviso, fracaoAviso } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[tipo]
  if (aviso === 'empregado') return AVISO_MINIMO
  const anos = Math.floor(mesesCompletos(admissao, desligamento) / 12)
  return Math.ceil(Math.min(AVISO_MAXIMO, AVISO_MINIMO + 3 * anos) * fracaoAviso)
}

/** Dos 30 dias que se podem exigir em trabalho, os que faltavam a quem saiu antes; sem o dia do aviso, contam como cumpridos. */
export function diasPorCumprir(dataDoAviso: Dia | null | undefined, desligamento: Dia): number {
  const cumpridos = dataDoAviso ? (diasEntre(dataDoAviso, desligamento) ?? 0) : AVISO_MINIMO
  return Math.min(AVISO_MINIMO, Math.max(0, AVISO_MINIMO - cumpridos))
}

export interface PrazoDaRescisao {
  legalISO: Dia
  pagarAteISO: Dia
  antecipadoPor: string | null
  frase: string
}

const SEM_ATENDIMENTO = 'sem atendimento bancário ao público'

function porQueAntecipa(legal: Dia): string | null {
  const noUltimoDoAno = fechaOAno(ultimoDiaUtilAte(legal))
  if (ehDiaUtil(legal)) return noUltimoDoAno ? `o último dia útil do ano, ${SEM_ATENDIMENTO}` : null
  const feriado = feriadosDoAno(Number(legal.slice(0, 4))).get(legal) ?? 'sem expediente bancário'
  const motivo = { 0: 'domingo', 6: 'sábado' }[diaDaSemana(legal)] ?? `feriado (${feriado})`
  return noUltimoDoAno ? `${motivo}, e o dia útil antes dele é o último do ano, ${SEM_ATENDIMENTO}` : motivo
}

/** O imposto é do mês em que o acerto se paga: sem o dia, o do prazo legal. */
export const mesDoPagamentoDaRescisao = (desligamento: Dia, pagamentoEm?: Dia | null): Mes =>
  (pagamentoEm || prazoDePagamentoDaRescisao(desligamento).pagarAteISO).slice(0, 7)

export function prazoDePagamentoDaRescisao(desligamento: Dia): PrazoDaRescisao {
  const legalISO = somarDias(soODia(desligamento), 10)
  if (!legalISO) {
    const frase = 'O prazo do art. 477 §6º não pôde ser calculado: a data do desligamento está ilegível.'
    return { legalISO, pagarAteISO: '', antecipadoPor: null, frase }
  }
  const pagarAteISO = ultimoDiaDePagarAte(legalISO)
  const antecipadoPor = porQueAntecipa(legalISO)
  const antecipa = antecipadoPor
    ? `; o 10º dia, ${diaBr(legalISO)}, é ${antecipadoPor}, e sem expediente bancário o pagamento antecipa para o último dia útil antes dele`
    : ''
  const frase = `Pagar até ${diaBr(pagarAteISO)} — 10 dias corridos do término (art. 477 §6º)${antecipa}. O atraso gera multa de um salário em favor do empregado (§8º).`
  return { legalISO, pagarAteISO, antecipadoPor, frase }
}
