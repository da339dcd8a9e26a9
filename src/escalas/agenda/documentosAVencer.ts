import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'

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

export function documentosAVencer(
  funcionarios: readonly Pick<Funcionario, 'id' | 'nome' | 'cargo' | Documento['campo']>[],
  hojeISO: Dia,
  dias = 60,
): { impedidos: Map<string, string>; avisos: AvisoDeDocumento[] } {
  const impedidos = new Map<string, string>()
  const avisos: AvisoDeDocumento[] = []
  for (const pessoa of funcionarios) {
    const vigilante = /^vigilante/i.test(pessoa.cargo?.trim() ?? '')
    for (const { doc, campo, impedeVigilante } of DOCUMENTOS) {
      const validade = pessoa[campo]?.slice(0, 10) ?? ''
      const diasParaVencer = diasEntre(hojeISO, validade)
      if (diasParaVencer === null || diasParaVencer > dias) continue
      const vencido = diasParaVencer < 0
      avisos.push({ funcionarioId: pessoa.id, nome: pessoa.nome, doc, validade, vencido, diasParaVencer })
      if (vencido && vigilante && impedeVigilante && !impedidos.has(pessoa.id))
        impedidos.set(pessoa.id, `${doc} vencida`)
    }
  }
  return { impedidos, avisos: avisos.sort((a, b) => a.diasParaVencer - b.diasParaVencer) }
}
