import { type ComponentType, lazy } from 'react'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'

export type IdDaAba = 'painel' | 'itens' | 'saidas' | 'requisicoes' | 'movimentos' | 'inventario' | 'epi' | 'relatorios'

/** Troca o endereço inteiro: o que era da aba anterior não fica. */
export type IrParaAba = (aba: IdDaAba, parametros?: Readonly<Record<string, string | null | undefined>>) => void

export interface PropsDaAbaDoAlmox {
  cadastro: CadastroDoAlmox
  irPara: IrParaAba
  /** O documento que se acabou de gravar fora da aba que o mostra. */
  gravado?: string
}

export interface AbaDoAlmox {
  id: IdDaAba
  rotulo: string
  Conteudo: ComponentType<PropsDaAbaDoAlmox>
}

/** Na ordem da barra; cada uma só é baixada quando se abre. */
export const ABAS_DO_ALMOX: readonly AbaDoAlmox[] = [
  {
    id: 'painel',
    rotulo: 'Painel',
    Conteudo: lazy(async () => ({ default: (await import('../relatorios/painel/AbaPainel')).AbaPainel })),
  },
  {
    id: 'itens',
    rotulo: 'Itens',
    Conteudo: lazy(async () => ({ default: (await import('../cadastrar/AbaItens')).AbaItens })),
  },
  {
    id: 'saidas',
    rotulo: 'Saídas e entradas',
    Conteudo: lazy(async () => ({ default: (await import('../movimentar/AbaSaidas')).AbaSaidas })),
  },
  {
    id: 'requisicoes',
    rotulo: 'Requisições',
    Conteudo: lazy(async () => ({ default: (await import('../requisitar/AbaRequisicoes')).AbaRequisicoes })),
  },
  {
    id: 'movimentos',
    rotulo: 'Movimentos',
    Conteudo: lazy(async () => ({ default: (await import('../movimentar/AbaMovimentos')).AbaMovimentos })),
  },
  {
    id: 'inventario',
    rotulo: 'Inventário',
    Conteudo: lazy(async () => ({ default: (await import('../contar/AbaInventario')).AbaInventario })),
  },
  {
    id: 'epi',
    rotulo: 'EPI',
    Conteudo: lazy(async () => ({ default: (await import('../epi/AbaEpi')).AbaEpi })),
  },
  {
    id: 'relatorios',
    rotulo: 'Relatórios',
    Conteudo: lazy(async () => ({ default: (await import('../relatorios/AbaRelatorios')).AbaRelatorios })),
  },
]

/** A do endereço, se existe; senão a que a tela abre. */
export const abaDoEndereco = (pedida: string | null, inicial: IdDaAba, abas = ABAS_DO_ALMOX): AbaDoAlmox =>
  abas.find(({ id }) => id === pedida) ?? abas.find(({ id }) => id === inicial) ?? abas[0]!

/** O endereço de uma aba: só ela e o que se diz com ela. */
export const enderecoDaAba = (
  aba: IdDaAba,
  parametros: Readonly<Record<string, string | null | undefined>> = {},
): Record<string, string> => ({
  aba,
  ...Object.fromEntries(Object.entries(parametros).filter((par): par is [string, string] => !!par[1])),
})
