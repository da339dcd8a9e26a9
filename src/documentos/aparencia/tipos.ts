import type { Instante } from '@nuvem/comum/valores'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import type { LayoutDoTipoDePapel } from '@/data/papel/layouts'
import type { TextosDoTipoDePapel } from '@/data/papel/textosDosPapeis'

export type ModoDoLayout = 'proprio' | 'sistema' | 'geral'

/** O que se está editando de um papel; o desenho fica também nos modos que não o usam, para quem volta atrás. */
export interface CopiaDeTrabalho {
  modo: ModoDoLayout
  layout: DesenhoDoLayout | null
}

export interface Autor {
  uid: string
  nome: string
  email: string | null
}

/** `layouts_documentos`; o id é o tipo do papel. Um papel que segue o tema geral não tem registro. */
export interface LayoutGuardado extends LayoutDoTipoDePapel {
  atualizadoPor?: string
  atualizadoEm?: Instante
}

/** `layouts_documentos_historico`: uma a cada "Salvar". */
export interface VersaoDoLayout {
  id: string
  relatorio: string
  modo: ModoDoLayout
  layout: unknown
  porUid: string
  porNome: string
  porEmail: string | null
  em: string
}

/** `textos_documentos`; o id é o tipo do papel. */
export interface TextosGuardados extends TextosDoTipoDePapel {
  atualizadoPorNome?: string
  atualizadoPorUid?: string
  atualizadoEm?: Instante
}

/** `textos_documentos_historico`. */
export interface VersaoDosTextos extends Omit<TextosDoTipoDePapel, 'id'> {
  id: string
  relatorio: string
  porUid: string
  porNome: string
}
