import type { FunctionComponent, LazyExoticComponent } from 'react'
import { COLECOES } from '@/sessao/permissoes/colecoes'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'
import { type IdDoCartao, LEITURAS_DOS_CARTOES } from '../cartoes/leituras'

/** Os assuntos do catálogo, na ordem em que se mostram. */
export const GrupoDeCartoes = {
  operacao: 'Operação',
  ponto: 'Ponto eletrônico',
  rondas: 'Rondas e visitas',
  dp: 'Departamento pessoal',
  financeiro: 'Financeiro',
  eventos: 'Eventos',
  patrimonio: 'Patrimônio',
  plataforma: 'Aparelhos e plataforma',
  frota: 'Frota',
} as const
export type AreaDoCartao = keyof typeof GrupoDeCartoes

/** "faixa" ocupa a linha inteira; "numero" é um número grande. */
export type FormatoDoCartao = 'numero' | 'medidor' | 'grafico' | 'lista' | 'faixa'

export interface LinhaDoCatalogo {
  /** Fica gravado nos painéis de cada cliente: não muda. */
  id: IdDoCartao
  titulo: string
  /** Uma frase, para quem monta o painel. */
  oQueResponde: string
  formato: FormatoDoCartao
  cartao: LazyExoticComponent<FunctionComponent>
  /** Sem isto, está ligado para quem ainda não escolheu. */
  padraoLigado?: boolean
  /** Sem isto, os papéis que leem todas as coleções dele. */
  padraoPapeis?: readonly PapelBase[]
  /** Sabe mostrar outro mês além do corrente. */
  aceitaPeriodo?: boolean
  /** Falso: não há como o prender a uma empresa. */
  separaPorEmpresa?: boolean
  /** A tela inicial já o mostra acima da grade. */
  soNaTv?: boolean
  idsAntigos?: readonly string[]
}

export interface CartaoDoPainel extends Omit<Required<LinhaDoCatalogo>, 'id'> {
  id: string
  area: AreaDoCartao
  colecoes: readonly ColecaoConhecida[]
}

export const papeisQueRecebem = (colecoes: readonly ColecaoConhecida[]): PapelBase[] =>
  papeisDaEquipe.filter(papel => colecoes.every(colecao => COLECOES[colecao].leem.includes(papel)))

export const cartoesDaArea = (area: AreaDoCartao, linhas: readonly LinhaDoCatalogo[]): CartaoDoPainel[] =>
  linhas.map(linha => {
    const colecoes = LEITURAS_DOS_CARTOES[linha.id]
    return {
      padraoLigado: true,
      padraoPapeis: papeisQueRecebem(colecoes),
      aceitaPeriodo: false,
      separaPorEmpresa: true,
      soNaTv: false,
      idsAntigos: [],
      ...linha,
      area,
      colecoes,
    }
  })
