import { createContext, useContext } from 'react'

/** O que o cabeçalho sabe de uma empresa; a ficha inteira é do cadastro. */
export interface EmpresaDoCabecalho {
  id: string
  nome: string
  ativo?: boolean
}

export interface FiltroDeEmpresa {
  /** Também as desativadas que ainda têm o que fazer: quem começa algo novo oferece só as `empresasAtivas`. */
  empresasVisiveis: EmpresaDoCabecalho[]
  /** Vazia: todas. */
  empresaSelecionada: string
  setEmpresaSelecionada: (empresaId: string) => void
  /** Onde nasce o que agora começa (uma pessoa, um contrato): a escolhida, se ainda trabalha, ou a única que trabalha. */
  empresaDoQueComeca: string
  /** De quem é o que se lança: também de uma desativada, se é ela a escolhida. */
  empresaDoQueSeLanca: string
  podeVerTodas: boolean
  pertenceEmpresa: (empresaId: string | null | undefined) => boolean
  usaFiltroDeEmpresa: boolean
  haEmpresas: boolean
  /** Ainda não se sabe se há empresas. */
  carregando: boolean
}

/** Fora do escritório não há escolha de empresa, e nada é filtrado. */
const SEM_FILTRO: FiltroDeEmpresa = {
  empresasVisiveis: [],
  empresaSelecionada: '',
  setEmpresaSelecionada: () => {},
  empresaDoQueComeca: '',
  empresaDoQueSeLanca: '',
  podeVerTodas: false,
  pertenceEmpresa: () => true,
  usaFiltroDeEmpresa: false,
  haEmpresas: false,
  carregando: false,
}

export const ContextoDaEmpresa = createContext<FiltroDeEmpresa>(SEM_FILTRO)

export const useEmpresa = (): FiltroDeEmpresa => useContext(ContextoDaEmpresa)
