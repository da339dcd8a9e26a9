import type { GrupoDaParte, ParteId } from '../regras/partesDoVeiculo'
import type { PontoNoCarro } from '../tipos'

/** "nova" e "existente" só se sabem comparando com a vistoria anterior; sem ela, é "avaria". */
export type TomDaParte = 'nao' | 'ok' | 'avaria' | 'nova' | 'existente'

/** Por parte; a que falta ainda não se conferiu. */
export type TonsDasPartes = Readonly<Partial<Record<string, TomDaParte>>>

export interface AlfineteDeAvaria {
  parteId: string
  numero: number
  tom: TomDaParte
  /** Onde se tocou; sem ele, o alfinete fica no meio da parte. */
  ponto?: PontoNoCarro
}

export type VistaId = 'esquerda' | 'direita' | 'cima' | 'frente' | 'tras'
export type PontoNoDesenho = readonly [x: number, y: number]

export interface AreaDaParte {
  parteId: ParteId
  d: string
  /** Só as rodas têm aro. */
  dAro?: string
  /** O que ocupa na vista, `[x0, y0, x1, y1]`: é onde cabe o alfinete dela. */
  caixa: readonly [number, number, number, number]
  grupo: GrupoDaParte
}

export interface Enfeite {
  d: string
  tom: 'carroceria' | 'linha' | 'escuro' | 'claro'
}

/** Uma unidade do desenho é um centímetro do carro. */
export interface VistaDoCarro {
  id: VistaId
  titulo: string
  largura: number
  altura: number
  fundo: Enfeite[]
  areas: AreaDaParte[]
  frente: Enfeite[]
}

/** O que o desenho e o carro em três dimensões recebem de quem os mostra. */
export interface MarcasDoCarro {
  tons: TonsDasPartes
  alfinetes: readonly AlfineteDeAvaria[]
}

export interface CarroParaTocar extends MarcasDoCarro {
  escolhida: string | null
  /** Pelo teclado não há ponto. */
  aoEscolher: (parteId: string, ponto: PontoNoCarro | null) => void
  /** Sem a lista, todas as partes se podem tocar. */
  previstas?: readonly string[]
}
