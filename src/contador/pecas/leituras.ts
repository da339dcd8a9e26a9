/*
 * Holds the reading hooks, stacked on one another. useLeituraDaCentral decides whether a read may
 * happen and turns errors into sentences; useDadosDaEmpresa adds the company condition, and
 * useListaPaginada adds order and a growing limit on top of that. useDocDaCentral goes straight to
 * the base to follow a single document.
 */
import {
  bancoDeDados,
  colecaoPorCaminho,
  consulta,
  idDoDocumento,
  limitar,
  onde,
  ordenarPor,
  type Restricao,
} from '@nuvem/cliente/banco'
import { chaveDaConsulta, type Ordem } from '@nuvem/comum/consulta'
import { useContext, useState } from 'react'
import type { Registro } from '@/data/leituras/colecoes'
import { useConsulta } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ContextoDaArea } from '../entrar/area'

export interface Leitura<T> {
  dados: T[]
  carregando: boolean
  erro: string | null
}

export interface ListaPaginada<T> extends Leitura<T> {
  temMais: boolean
  carregarMais: () => void
}

type Talvez = string | null | undefined

/** Ao vivo, e de novo a cada "Tentar de novo" da tela. Sem coleção, ou fora do cliente aberto, não lê. */
export function useLeituraDaCentral<T extends Registro>(
  orgId: string,
  colecao: Talvez,
  oQueSeLia: string,
  ...restricoes: Restricao[]
): Leitura<T> {
  const { ator } = useAuth()
  const sinalDeReler = useContext(ContextoDaArea)?.sinalDeReler ?? 0
  // A null target means no read: it happens without a colecao, before there is an ator, or when
  // the ator belongs to another org.
  const alvo = colecao && ator?.orgId === orgId ? consultaDaPessoa(ator, colecao, ...restricoes) : null
  const { data, carregando, erro } = useConsulta<T>(alvo, `[Central:${colecao}:${sinalDeReler}]`, { conferida: true })
  return { dados: data, carregando, erro: erro && mensagemDeErro(erro, oQueSeLia) }
}

/**
 * An empty empresaId makes colecao falsy, so the condition with '' is built but not queried.
 */
export const useDadosDaEmpresa = <T extends Registro>(
  colecao: Talvez,
  orgId: string,
  empresaId: Talvez,
  ...restricoes: Restricao[]
): Leitura<T> =>
  useLeituraDaCentral<T>(
    orgId,
    empresaId && colecao,
    'ler os dados desta empresa',
    onde('empresaId', '==', empresaId ?? ''),
    ...restricoes,
  )

interface Paginacao {
  pagina: number
  ordem: Ordem
  filtros?: Restricao[]
  chave?: string
}

export function useListaPaginada<T extends Registro>(
  colecao: Talvez,
  orgId: string,
  empresaId: Talvez,
  { pagina, ordem, filtros = [], chave = '' }: Paginacao,
): ListaPaginada<T> {
  const restricoes = [...filtros, ordenarPor(...ordem)]
  const pedida = colecao && consulta(colecaoPorCaminho(bancoDeDados, colecao), ...restricoes)
  // Identifies the question by its content, since the restriction objects are new on each render.
  // chave lets the caller force a return to the first page when nothing else here changes.
  const pergunta = JSON.stringify([orgId, empresaId, chave, pedida && chaveDaConsulta(pedida.crua)])
  const [pedido, setPedido] = useState({ pergunta, limite: pagina })
  // Set during render, so React repeats the render with the first page before showing anything.
  // The comparison is what stops this from looping.
  if (pedido.pergunta !== pergunta) setPedido({ pergunta, limite: pagina })
  const { limite } = pedido
  // Asks for one row more than it shows, to learn whether there are others: with pagina 2 it asks
  // for 3, and a third row sets temMais.
  const { dados, ...estado } = useDadosDaEmpresa<T>(colecao, orgId, empresaId, ...restricoes, limitar(limite + 1))
  return {
    ...estado,
    dados: dados.slice(0, limite),
    // Enquanto a página seguinte não chega, o botão continua onde estava.
    temMais: dados.length > limite || (estado.carregando && limite > pagina),
    // Grows the limit instead of fetching a separate page, so the rows already shown remain part
    // of the same query.
    carregarMais: () => setPedido({ pergunta, limite: limite + pagina }),
  }
}

export function useDocDaCentral<T extends Registro>(orgId: string, colecao: string, id: Talvez) {
  const peloId = onde(idDoDocumento(), '==', id || '-')
  const { dados, ...estado } = useLeituraDaCentral<T>(orgId, id && colecao, 'ler a situação', peloId)
  // Compares the id again, so a row belonging to another document is not returned; null covers
  // loading, absence and failure alike.
  return { ...estado, dado: dados.find(dado => dado.id === id) ?? null }
}
