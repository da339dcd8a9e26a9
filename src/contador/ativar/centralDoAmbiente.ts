import { createContext, useContext } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import type { AcessoDoContador } from '../tipos'

export type ChaveDaAba = 'configuracao' | 'contadores' | 'pedidos' | 'valores' | 'agenda' | 'campos' | 'acessos'

const IR = { aba: 'configuracao', ir: 'ativar' } satisfies { aba: ChaveDaAba; ir: string }

/** O endereço, dentro da Central, do campo que a ativa. */
export const ATIVAR_A_CENTRAL = `?${new URLSearchParams(IR)}`

export const vemAtivar = (parametros: URLSearchParams): boolean => parametros.get('ir') === IR.ir

/** O que a página da Central entrega aos painéis das suas abas. */
export interface CentralDoAmbiente {
  orgId: string
  marca: MarcaDaCentral
  podeAgir: boolean
  /** Vazio para quem pode. */
  motivoDeNaoAgir: string
  empresas: Empresa[]
  erroEmpresas: string | null
  tentarEmpresas: () => void
  vinculos: AcessoDoContador[]
  /** A leitura dos contadores falhou, e a página já diz: vazia, a lista não quer dizer que não há nenhum. */
  semVinculos: boolean
  irPara: (aba: ChaveDaAba) => void
}

export const ContextoDaCentral = createContext<CentralDoAmbiente | null>(null)

export function useCentralDoAmbiente(): CentralDoAmbiente {
  const central = useContext(ContextoDaCentral)
  if (!central) throw new Error('useCentralDoAmbiente só vale dentro da página da Central')
  return central
}
