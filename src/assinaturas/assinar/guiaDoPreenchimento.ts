import type { CampoDeAssinatura } from '../tipos'
import { falta, type Preenchimento } from './preenchimento'

export type PassoDoGuia = 'abrindo' | 'continuar' | 'preencher' | 'proximo' | 'falta'

export interface Guia {
  tipo: PassoDoGuia
  /** O lugar de que o texto fala. */
  indice: number
  texto: string
}

export interface SituacaoDoPreenchimento {
  todosAbertos: boolean
  lugares: readonly CampoDeAssinatura[]
  atual: number
  preenchimento: Preenchimento
  /** Os lugares por onde a pessoa já passou. */
  vistos?: ReadonlySet<number>
}

export const rotuloDoTexto = ({ rotulo }: Pick<CampoDeAssinatura, 'rotulo'>): string => rotulo?.trim() ?? ''

function textoDe(lugar: CampoDeAssinatura, { assinatura }: Preenchimento): string {
  if (lugar.tipo === 'texto') return `Preencher “${rotuloDoTexto(lugar) || 'texto'}”`
  return lugar.tipo === 'visto' && assinatura ? 'Fazer o visto aqui' : 'Assinar aqui'
}

function proximoDe({ lugares, vistos }: SituacaoDoPreenchimento, atual: number): number {
  if (!vistos) return atual + 1 < lugares.length ? atual + 1 : -1
  const porVer = lugares.flatMap((_, i) => (vistos.has(i) || i === atual ? [] : i))
  return porVer.find(i => i > atual) ?? porVer[0] ?? -1
}

/** O que diz, e a que leva, o botão que acompanha a pessoa pelo documento. */
export function guiaDoPreenchimento(situacao: SituacaoDoPreenchimento): Guia {
  const { todosAbertos, lugares, preenchimento } = situacao
  const ultimo = lugares.length - 1
  const atual = Number.isInteger(situacao.atual) ? Math.min(Math.max(situacao.atual, 0), Math.max(ultimo, 0)) : 0
  const lugar = lugares[atual]
  if (!todosAbertos) return { tipo: 'abrindo', indice: atual, texto: 'Abrindo o documento…' }
  if (!lugar) return { tipo: 'continuar', indice: 0, texto: 'Continuar' }
  if (falta(lugar, preenchimento)) return { tipo: 'preencher', indice: atual, texto: textoDe(lugar, preenchimento) }
  const proximo = proximoDe(situacao, atual)
  if (proximo >= 0)
    return { tipo: 'proximo', indice: proximo, texto: `Próximo lugar (${proximo + 1} de ${lugares.length})` }
  const vazio = lugares.findIndex(outro => falta(outro, preenchimento))
  if (vazio >= 0) return { tipo: 'falta', indice: vazio, texto: 'Ir ao que falta preencher' }
  return { tipo: 'continuar', indice: atual, texto: 'Continuar' }
}
