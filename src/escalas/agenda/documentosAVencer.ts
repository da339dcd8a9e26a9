/*
 * Checks document expiry dates, both to warn about those running out and to tell which vigilantes
 * may not take a posto. One table drives both functions, so a new document is added there.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'

/**
 * Order matters: when several blocking documents have expired, the first one listed gives the
 * reason in `impedidos`.
 */
const DOCUMENTOS = [
  { doc: 'CNV', campo: 'cnvValidade', impedeVigilante: true },
  { doc: 'Reciclagem', campo: 'reciclagemValidade', impedeVigilante: true },
  { doc: 'ASO', campo: 'asoValidade', impedeVigilante: false },
] as const

type Documento = (typeof DOCUMENTOS)[number]

export interface AvisoDeDocumento {
  funcionarioId: string
  nome: string
  doc: Documento['doc']
  validade: Dia
  vencido: boolean
  diasParaVencer: number
}

type ComDocumentos = Pick<Funcionario, 'id' | 'nome' | 'cargo' | Documento['campo']>

/**
 * Matches the start of the cargo in either case, so "Vigilante Líder" counts and a missing cargo
 * does not.
 */
const ehVigilante = ({ cargo }: Pick<ComDocumentos, 'cargo'>): boolean => /^vigilante/i.test(cargo?.trim() ?? '')

/** O último dia em que os documentos ainda deixam o vigilante assumir o posto; nulo, se nenhum o diz. */
export function assumePostoAte(pessoa: Omit<ComDocumentos, 'nome'>): Dia | null {
  if (!ehVigilante(pessoa)) return null
  const validades = DOCUMENTOS.flatMap(({ campo, impedeVigilante }) => (impedeVigilante && pessoa[campo]) || [])
  // The earliest date wins, since one expired document is enough to block.
  return validades.map(validade => validade.slice(0, 10)).sort()[0] ?? null
}

export function documentosAVencer(
  funcionarios: readonly ComDocumentos[],
  hojeISO: Dia,
  dias = 60,
): { impedidos: Map<string, string>; avisos: AvisoDeDocumento[] } {
  const impedidos = new Map<string, string>()
  const avisos: AvisoDeDocumento[] = []
  for (const pessoa of funcionarios) {
    const vigilante = ehVigilante(pessoa)
    for (const { doc, campo, impedeVigilante } of DOCUMENTOS) {
      const validade = pessoa[campo]?.slice(0, 10) ?? ''
      const diasParaVencer = diasEntre(hojeISO, validade)
      // With 60 days, a document 60 days away is included and one at 61 is not. Expired ones have
      // negative distances and stay in, however old.
      if (diasParaVencer === null || diasParaVencer > dias) continue
      // A document expiring today has distance 0 and is still valid.
      const vencido = diasParaVencer < 0
      avisos.push({ funcionarioId: pessoa.id, nome: pessoa.nome, doc, validade, vencido, diasParaVencer })
      if (vencido && vigilante && impedeVigilante && !impedidos.has(pessoa.id))
        impedidos.set(pessoa.id, `${doc} vencida`)
    }
  }
  return { impedidos, avisos: avisos.sort((a, b) => a.diasParaVencer - b.diasParaVencer) }
}
