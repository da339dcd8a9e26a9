/*
 * Checks a dismissal against the job guarantees of the person's convention. Each rule goes to the
 * check for its type, which finds nothing, a protection with an end date, or one that somebody
 * must verify; the last two feed separate lists. When there is nothing to examine, one sentence in
 * nada explains why and both lists stay empty.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { GarantiaDaConvencao, TipoDeGarantia } from '../instrumentos'

export const ROTULOS_DAS_GARANTIAS: Readonly<Record<TipoDeGarantia, string>> = {
  'pos-afastamento': 'Depois da volta de afastamento por doença',
  'pos-ferias': 'Depois da volta das férias',
  'pre-aposentadoria': 'Antes da aposentadoria',
  outra: 'Outra garantia da convenção',
}

export const MOTIVOS_DE_SAIDA_PROTEGIDOS: readonly string[] = ['sem-justa-causa', 'experiencia-antecipada-empregador']

interface TempoFora {
  inicio?: string | null
  fim?: string | null
  origem?: string
}

export interface SaidaAConferir {
  regras: readonly GarantiaDaConvencao[] | null | undefined
  instrumentoNome: string
  motivo: string
  desligamento: string
  admissao?: string | null
  afastamentos?: readonly TempoFora[]
  ferias?: readonly TempoFora[]
}

interface Garantia<Ate> {
  regraId: string
  titulo: string
  ateISO: Ate
  porque: string
}

export interface GarantiasNaSaida {
  confirmadas: Garantia<Dia>[]
  /** As que o sistema não tem como decidir. */
  aConferir: Garantia<null>[]
  nada: string | null
}

/**
 * Null means the rule does not protect. A null ateISO means it may, but no end date can be given,
 * which sends it to aConferir.
 */
type Achado = { ateISO: Dia | null; porque: string } | null
type Conferencia = (regra: GarantiaDaConvencao, saida: SaidaAConferir, fonte: string) => Achado

/**
 * Zero, negatives, fractions and text that is not a number give the default: '60' gives 60, while
 * 0 and 1.5 give padrao.
 */
const inteiroOu = (valor: unknown, padrao: number): number =>
  Number.isInteger(Number(valor)) && Number(valor) > 0 ? Number(valor) : padrao

/** Os que acabaram antes da saída, o mais recente primeiro. */
const terminados = (periodos: readonly TempoFora[] = [], saida: Dia) =>
  periodos
    .flatMap(periodo => {
      const inicio = lerDataIso(periodo.inicio)
      const fim = lerDataIso(periodo.fim)
      // Both ends count, hence the + 1: 1 to 15 March is 15 days and meets a minimum of 15. A
      // period with a missing date, or that ends on the leaving day or later, is dropped.
      return inicio && fim && fim < saida ? { ...periodo, inicio, fim, duracao: (diasEntre(inicio, fim) ?? 0) + 1 } : []
    })
    .sort((a, b) => b.fim.localeCompare(a.fim))

function depoisDaVolta(fim: Dia, dias: number, saida: Dia, porque: string): Achado {
  const ateISO = somarDias(fim, dias)
  // The last day is still protected: 30 days from 2026-03-31 cover a dismissal on 2026-04-30, and
  // one on 2026-05-01 gives null.
  return saida <= ateISO ? { ateISO, porque: `${porque} — garantia até ${diaBr(ateISO)}` } : null
}

const depoisDoAfastamento: Conferencia = (regra, { afastamentos, desligamento }, fonte) => {
  const dias = inteiroOu(regra.dias, 60)
  const minimo = inteiroOu(regra.afastamentoMinimoDias, 15)
  // Takes the newest leave that is long enough, so a later short one does not hide it. With 60
  // days, a 20-day leave that ended on 2026-03-01 protects until 2026-04-30, even if a 3-day one
  // ended on 2026-04-10.
  const ultimo = terminados(afastamentos, desligamento).find(({ duracao }) => duracao >= minimo)
  if (!ultimo) return null
  const { inicio, fim, duracao, origem } = ultimo
  const porque = `afastamento de ${diaBr(inicio)} a ${diaBr(fim)} (${duracao} dias${origem ? `, ${origem}` : ''}); a convenção garante ${dias} dias depois da volta a quem ficou afastado ${minimo} dias ou mais (${fonte})`
  return depoisDaVolta(fim, dias, desligamento, porque)
}

const depoisDasFerias: Conferencia = (regra, { ferias, desligamento }, fonte) => {
  const dias = inteiroOu(regra.dias, 30)
  const [ultimas] = terminados(ferias, desligamento)
  if (!ultimas) return null
  const porque = `férias de ${diaBr(ultimas.inicio)} a ${diaBr(ultimas.fim)}; a convenção garante ${dias} dias depois da volta (${fonte})`
  return depoisDaVolta(ultimas.fim, dias, desligamento, porque)
}

/**
 * Takes one year off while the anniversary has not come: from 2024-03-04, 2026-03-03 gives 1 and
 * 2026-03-04 gives 2.
 */
const anosCompletos = (de: Dia, ate: Dia): number =>
  Number(ate.slice(0, 4)) - Number(de.slice(0, 4)) - Number(ate.slice(5) < de.slice(5))

const antesDaAposentadoria: Conferencia = (regra, { admissao, desligamento }, fonte) => {
  const entrada = lerDataIso(admissao)
  const minimo = Number(regra.anosDeEmpresaMinimo) || 0
  const anos = entrada === null ? null : anosCompletos(entrada, desligamento)
  // An unknown admission date does not rule the guarantee out: it is still listed for checking,
  // with "?" for the years.
  if (anos !== null && minimo > 0 && anos < minimo) return null
  const deCasa =
    minimo > 0
      ? ` a quem tem ${minimo} ${minimo === 1 ? 'ano' : 'anos'} ou mais de empresa (esta pessoa tem ${anos ?? '?'})`
      : ''
  return {
    ateISO: null,
    porque: `a convenção garante o emprego nos ${inteiroOu(regra.meses, 12)} meses antes da aposentadoria${deCasa} (${fonte}). O sistema não sabe quando a pessoa se aposenta: confira o extrato do INSS (CNIS) antes de dispensar`,
  }
}

const semConta: Conferencia = ({ descricao }, _saida, fonte) => ({
  ateISO: null,
  porque: `${descricao?.trim() || 'a convenção tem uma garantia de emprego que o sistema não calcula'} (${fonte}). Confira se ela alcança esta pessoa antes de dispensar`,
})

const CONFERENCIAS: Partial<Record<TipoDeGarantia, Conferencia>> = {
  'pos-afastamento': depoisDoAfastamento,
  'pos-ferias': depoisDasFerias,
  'pre-aposentadoria': antesDaAposentadoria,
}

const nenhuma = (nada: string | null): GarantiasNaSaida => ({ confirmadas: [], aConferir: [], nada })

/** Quais das garantias de emprego da convenção protegem a pessoa no dia da saída. */
export function garantiasNaSaida(saida: SaidaAConferir): GarantiasNaSaida {
  const regras = (saida.regras ?? []).filter(({ tipo }) => tipo)
  if (!regras.length) return nenhuma('a convenção da pessoa não tem estabilidade cadastrada')
  if (!MOTIVOS_DE_SAIDA_PROTEGIDOS.includes(saida.motivo))
    return nenhuma(
      'a garantia da convenção protege da dispensa sem justa causa pela empresa — não se aplica a este motivo de saída',
    )
  const desligamento = lerDataIso(saida.desligamento)
  if (!desligamento) return nenhuma('a data da saída não é uma data')

  const garantias = nenhuma(null)
  for (const regra of regras) {
    const fonte = [regra.deInstrumento?.trim() || saida.instrumentoNome, regra.clausula].filter(Boolean).join(', ')
    // The parsed date replaces the raw one because the checks compare dates as text. Types without
    // a check of their own, such as outra, go to semConta.
    const achado = (CONFERENCIAS[regra.tipo] ?? semConta)(regra, { ...saida, desligamento }, fonte)
    if (!achado) continue
    const { ateISO, porque } = achado
    const garantia = { regraId: regra.id, titulo: ROTULOS_DAS_GARANTIAS[regra.tipo] ?? 'Garantia da convenção', porque }
    if (ateISO === null) garantias.aConferir.push({ ...garantia, ateISO })
    else garantias.confirmadas.push({ ...garantia, ateISO })
  }
  // nada is null here even if no rule protected: two empty lists then mean the rules were examined
  // and none applied.
  return garantias
}
