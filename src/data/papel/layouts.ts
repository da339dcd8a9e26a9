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
let provisorio: { tipo: string; layout: DesenhoDoLayout | null } | null = null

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

/** O desenho com que o tipo sairia se não tivesse o seu: o do irmão, o tema geral ou, nulo, o cabeçalho do sistema. */
export const layoutQueSegue = (tipo: string): DesenhoDoLayout | null =>
  (doIrmao(tipo) ?? layouts.get(LAYOUT_GERAL))?.layout ?? null

/** O desenho com que o tipo sai; nulo é o cabeçalho do sistema. */
export function layoutDoPapel(tipo: string): DesenhoDoLayout | null {
  if (provisorio?.tipo === tipo) return provisorio.layout
  const proprio = layouts.get(tipo)
  return proprio ? proprio.layout : layoutQueSegue(tipo)
}

/** Para ver um papel com um desenho que ainda não foi salvo. */
export function comLayoutProvisorio<T>(tipo: string, layout: DesenhoDoLayout | null, montar: () => T): T {
  const anterior = provisorio
  provisorio = { tipo, layout: normalizarLayout(layout) }
  try {
    return montar()
  } finally {
    provisorio = anterior
  }
}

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
