/*
 * Writes and reads the address that opens the operator parameters at a given company, operator,
 * tab and field. The two functions mirror each other, so a parameter renamed in one must be
 * renamed in the other.
 */
import { CODIGOS_DAS_OPERADORAS, ORDEM_DAS_ABAS } from './operadoras'
import type { AbaDaOperadora, CodigoDaOperadora } from './tipos'

export interface DestinoNosParametros {
  empresaId: string
  operadora: CodigoDaOperadora | null
  aba: AbaDaOperadora | null
  campo?: string | null
  /** O nome do campo no arquivo da operadora: mostra-se ao lado do link, e não vai no endereço. */
  tecnico?: string
}

export function linkParaOsParametros({ empresaId, operadora, aba, campo }: DestinoNosParametros): string {
  // A null operator or tab travels as an empty value, which matches no known code and so reads
  // back as null.
  const consulta = new URLSearchParams({
    aba: 'beneficios',
    empresa: empresaId,
    operadora: operadora ?? '',
    assunto: aba ?? '',
  })
  if (campo) consulta.set('campo', campo)
  return `/app/beneficios?${consulta}`
}

export function lerDestinoNosParametros(consulta: Pick<URLSearchParams, 'get'>): DestinoNosParametros | null {
  const empresaId = consulta.get('empresa')?.trim()
  if (!empresaId) return null
  // Operator and tab must match a known code exactly; anything else becomes null instead of
  // failing. `campo` is merely trimmed, so whoever uses it must cope with an unknown name.
  return {
    empresaId,
    operadora: CODIGOS_DAS_OPERADORAS.find(codigo => codigo === consulta.get('operadora')) ?? null,
    aba: ORDEM_DAS_ABAS.find(aba => aba === consulta.get('assunto')) ?? null,
    campo: consulta.get('campo')?.trim() || null,
  }
}
