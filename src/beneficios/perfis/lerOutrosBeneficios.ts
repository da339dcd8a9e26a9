/*
 * Turns stored benefit data of uncertain shape into records that the calculations can use without
 * checking again. Profile benefits and employee enrolments follow the same path: a checker returns
 * the first problem as text, and the reader then drops the row and adds the reason to the caller's
 * avisos array, or keeps the row with its gaps filled. One bad row does not discard the others.
 * The table of types supplies default names, whether enrolment is needed, and the payroll item for
 * the discount.
 */
import type { AdesaoAOutroBeneficio } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import type { OutroBeneficio, TipoDeOutroBeneficio } from '../tipos'
import { valeComoNumero } from './perfis'

interface TipoDeBeneficio {
  nome: string
  porAdesao: boolean
  /** A verba da folha em que o desconto entra. */
  verba: string | null
  /** Quando o eSocial declara noutra natureza o desconto da empresa que não está no PAT. */
  verbaForaDoPat?: string
}

/**
 * The Record type demands an entry for each benefit type, so a new type does not compile until it
 * is described here. A null verba means that the type has no payroll item of its own.
 */
export const TIPOS_DE_OUTRO_BENEFICIO: Readonly<Record<TipoDeOutroBeneficio, TipoDeBeneficio>> = {
  cesta: { nome: 'Cesta básica', porAdesao: false, verba: 'descontoCesta', verbaForaDoPat: 'descontoCestaForaDoPat' },
  creche: { nome: 'Auxílio-creche', porAdesao: true, verba: null },
  combustivel: { nome: 'Auxílio-combustível', porAdesao: true, verba: null },
  saude: { nome: 'Plano de saúde', porAdesao: true, verba: 'descontoPlanoDeSaude' },
  odonto: { nome: 'Plano odontológico', porAdesao: true, verba: 'descontoPlanoOdontologico' },
  seguro: { nome: 'Seguro de vida', porAdesao: false, verba: 'descontoSeguroDeVida' },
  outro: { nome: 'Outro benefício', porAdesao: false, verba: null },
}

type Avisos = string[]

/**
 * Number.isInteger refuses numeric text, so "100" is reported as unreadable and not converted.
 */
const ehInteiro = (valor: unknown): valor is number => Number.isInteger(valor) && Number(valor) >= 0
/**
 * Zero is not empty: an amount of 0 is a real amount and must not fall back to a default.
 */
const vazio = (valor: unknown): boolean => valor === undefined || valor === null || valor === ''

/**
 * A missing discount is valid and means nothing is charged. A fixed amount is not compared with
 * the benefit's value here; descontoDoBeneficio limits it later.
 */
function problemaNoDesconto(desconto: OutroBeneficio['desconto'] | undefined): string | null {
  if (vazio(desconto)) return null
  if (typeof desconto !== 'object' || desconto === null) return 'desconto ilegível'
  if (desconto.modo === 'pct')
    return valeComoNumero(desconto.pct) && desconto.pct <= 100
      ? null
      : `percentual de desconto fora de 0 a 100 (${desconto.pct})`
  if (desconto.modo === 'fixo')
    return ehInteiro(desconto.centavos) ? null : `desconto fixo ilegível (${desconto.centavos})`
  return desconto.modo === 'nenhum' ? null : `modo de desconto desconhecido (${(desconto as { modo?: unknown }).modo})`
}

function problemaNoBeneficio(linha: Partial<OutroBeneficio>, vistos: ReadonlySet<string>): string | null {
  const { id, tipo, desde, ate, valorCentavos, desconto } = linha
  if (!id) return 'sem identificador'
  if (vistos.has(id)) return 'identificador repetido no mesmo perfil'
  // Object.hasOwn looks only at the table's own keys, so inherited names such as "toString" are
  // not taken for a type.
  if (!Object.hasOwn(TIPOS_DE_OUTRO_BENEFICIO, tipo ?? '')) return `tipo desconhecido (${tipo})`
  if (!ehMes(desde)) return `"desde" ilegível (${desde}) — o mês de início é obrigatório`
  if (!vazio(ate) && !ehMes(ate)) return `"até" ilegível (${ate})`
  // Months are compared as text, which follows the calendar for year-month strings such as 2025-12
  // and 2026-01. Equal months pass, giving a benefit that lasts one month.
  if (ehMes(ate) && ate < desde) return `"até" (${ate}) antes do "desde" (${desde})`
  if (!ehInteiro(valorCentavos)) return `valor ilegível (${valorCentavos}) — tem de ser centavos inteiros, zero ou mais`
  return problemaNoDesconto(desconto)
}

export function lerOutrosBeneficios(lista: unknown, avisos: Avisos): OutroBeneficio[] {
  if (vazio(lista)) return []
  if (!Array.isArray(lista)) {
    avisos.push('Os outros benefícios do perfil estão ilegíveis (não são uma lista) — nenhum entrou na conta.')
    return []
  }
  const vistos = new Set<string>()
  return lista.flatMap((linha: Partial<OutroBeneficio> | null) => {
    const registro = typeof linha === 'object' && linha !== null
    const motivo = registro ? problemaNoBeneficio(linha, vistos) : 'a linha não é um registro'
    if (motivo || !registro) {
      // Falls back to the id and then to "?", so the warning can point at the row even when the
      // row has no name.
      const nome = (registro && (linha.nome || linha.id)) || '?'
      avisos.push(`Benefício "${nome}" do perfil recusado: ${motivo} — não entra na conta até ser corrigido no perfil.`)
      return []
    }
    const lido = linha as OutroBeneficio
    const padrao = TIPOS_DE_OUTRO_BENEFICIO[lido.tipo]
    // Only accepted rows are remembered. A row refused for a bad amount does not block a later
    // valid row with the same id, while a second valid one is refused as a repeat.
    vistos.add(lido.id)
    return [
      {
        ...lido,
        nome: lido.nome || padrao.nome,
        ate: lido.ate || null,
        desconto: lido.desconto ?? null,
        porAdesao: typeof lido.porAdesao === 'boolean' ? lido.porAdesao : padrao.porAdesao,
        proporcional: lido.proporcional === true,
        origem: lido.origem ?? null,
        fornecedor: lido.fornecedor ?? null,
      },
    ]
  })
}

/**
 * An empty end month leaves the enrolment open, and an empty amount means the person has no value
 * of their own. Neither is a problem.
 */
function problemaNaAdesao({ beneficioId, de, ate, valorCentavos }: Partial<AdesaoAOutroBeneficio>): string | null {
  if (!beneficioId) return 'sem o benefício'
  if (!ehMes(de)) return `"de" ilegível: ${de}`
  if (!vazio(ate) && (!ehMes(ate) || ate < de)) return `"até" ilegível: ${ate}`
  return vazio(valorCentavos) || ehInteiro(valorCentavos) ? null : `valor próprio ilegível: ${valorCentavos}`
}

export function lerAdesoes(lista: unknown, avisos: Avisos): AdesaoAOutroBeneficio[] {
  if (vazio(lista)) return []
  if (!Array.isArray(lista)) {
    avisos.push('As adesões da ficha aos outros benefícios estão ilegíveis — nenhuma valeu.')
    return []
  }
  return lista.flatMap((adesao: AdesaoAOutroBeneficio | null) => {
    // A null row is checked as an empty object, so it is refused with an ordinary reason instead
    // of throwing.
    const motivo = problemaNaAdesao(adesao ?? {})
    if (!adesao || motivo) {
      avisos.push(`Adesão da ficha recusada (${motivo}) — confira na aba Benefícios.`)
      return []
    }
    // Keeps just the first ten characters, so a full timestamp is read as its day. An unreadable
    // date does not cancel the enrolment: it becomes null, which later counts as no authorisation.
    const autorizadoEm = adesao.autorizadoEm ? lerDataIso(String(adesao.autorizadoEm).slice(0, 10)) : null
    if (adesao.autorizadoEm && !autorizadoEm)
      avisos.push(`A data da autorização escrita (${adesao.autorizadoEm}) está ilegível — conta como SEM autorização.`)
    // An unknown type becomes 'outro' instead of refusing the row, so later lookups in the table
    // by this type find an entry.
    const tipo = Object.hasOwn(TIPOS_DE_OUTRO_BENEFICIO, adesao.tipo) ? adesao.tipo : 'outro'
    // Turns an empty string or undefined into null, so that "??" later falls through to the
    // benefit's own value. Spreading false adds no field.
    const semValor = vazio(adesao.valorCentavos) && { valorCentavos: null }
    return [{ ...adesao, ...semValor, tipo, ate: adesao.ate || null, autorizadoEm }]
  })
}
