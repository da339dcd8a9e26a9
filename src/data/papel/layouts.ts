import { ehCorDaMarca } from '../ui/cor'
import { type DesenhoDoLayout, normalizarLayout } from './desenho'
import { tipoDePapel } from './tiposDePapel'

/** O registro do layout que vale para todo papel que não tem o seu. */
export const LAYOUT_GERAL = '_geral'
/** A cor de quem nunca escolheu uma: não conta como escolha do papel. */
export const corPadraoDaMarca = '#4f46e5'

export interface MarcaDoPapel {
  empresa: string
  cor?: string | null
  logoDataUrl?: string | null
  /** Uma ou mais linhas: o CNPJ, o endereço. */
  sublinha?: string | null
}

export interface IdentidadeDosPapeis {
  logoDataUrl: string | null
  cor: string | null
}

export interface LayoutDoTipoDePapel {
  id: string
  modo: 'sistema' | 'proprio'
  layout: unknown
}

type Aplicado = { modo: 'sistema'; layout: null } | { modo: 'proprio'; layout: DesenhoDoLayout }

let layouts = new Map<string, Aplicado>()
let identidade: IdentidadeDosPapeis | null = null

export function aplicarLayouts(registros: readonly Partial<LayoutDoTipoDePapel>[]): void {
  const novos = new Map<string, Aplicado>()
  for (const { id, modo, layout } of registros) {
    if (typeof id !== 'string' || !id) continue
    const normalizado = modo === 'sistema' ? null : normalizarLayout(layout)
    if (modo === 'sistema') novos.set(id, { modo, layout: null })
    else if (normalizado) novos.set(id, { modo: 'proprio', layout: normalizado })
  }
  layouts = novos
}

const doIrmao = (tipo: string): Aplicado | undefined => layouts.get(tipoDePapel(tipo)?.herdaDe ?? '')

/** O desenho com que o tipo sai; nulo é o cabeçalho do sistema. */
export const layoutDoPapel = (tipo: string): DesenhoDoLayout | null =>
  (layouts.get(tipo) ?? doIrmao(tipo) ?? layouts.get(LAYOUT_GERAL))?.layout ?? null

export function origemDoLayout(tipo: string): 'sistema' | 'proprio' | 'irmao' | 'geral' | 'padrao' {
  const proprio = layouts.get(tipo)
  if (proprio) return proprio.modo
  if (doIrmao(tipo)) return 'irmao'
  return layouts.get(LAYOUT_GERAL)?.modo === 'proprio' ? 'geral' : 'padrao'
}

export function definirIdentidadeDosPapeis(nova: IdentidadeDosPapeis | null): void {
  identidade = nova
}

/** O que o papel não traz da marca vem da identidade da empresa no sistema. */
export function marcaComIdentidade(marca: MarcaDoPapel): MarcaDoPapel {
  const escolhida = ehCorDaMarca(marca.cor) && marca.cor.toLowerCase() !== corPadraoDaMarca
  return {
    ...marca,
    logoDataUrl: marca.logoDataUrl || identidade?.logoDataUrl || null,
    cor: escolhida ? marca.cor : (identidade?.cor ?? marca.cor),
  }
}
