/*
 * Gathers in one state object what the Base Fiscal screens read: the collections in LISTAS, the
 * agent's situation and the clients that have the Central. carregar starts all the reads at once,
 * and each reader turns its own failure into a partial result with an entry in erros, so one
 * refused read does not take the others down. juntar then lays the parts over the previous state
 * in a single update. baseDaSecao takes the values and definitions from that state and builds the
 * base for the calculations.
 */
import {
  bancoDeDados,
  colecaoPorCaminho,
  consulta,
  lerConsulta,
  limitar,
  onde,
  ordenarPor,
  type Restricao,
} from '@nuvem/cliente/banco'
import type { Consulta } from '@nuvem/cliente/referencias'
import { useCallback, useEffect, useState } from 'react'
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import { baseComPublicadas, type LinhaPublicada, linhasGlobaisDaBase } from '@/data/base/fonte'
import type { BaseParaCalculo, DefinicaoDaChave } from '@/data/base/linhas'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { compararTexto } from '@/data/texto/basico'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { situacaoDoAgente } from '../chamadas'
import type { ExecucaoDoAgente, LeituraDaFonte } from '../leitura'
import {
  DEFINICOES,
  EXECUCOES,
  FONTES,
  LEITURAS,
  type OrigemDoMapa,
  PUBLICACOES,
  type PublicacaoNaBase,
  VALORES_GLOBAIS,
} from '../tipos'

/**
 * These keys are also the names used in LISTAS and in erros, so a list added here needs its
 * collection declared in LISTAS before the code compiles.
 */
interface Listas {
  execucoes: ExecucaoDoAgente[]
  leituras: LeituraDaFonte[]
  publicacoes: PublicacaoNaBase[]
  mapa: OrigemDoMapa[]
  definicoes: (DefinicaoDaChave & { id: string })[]
  valores: LinhaPublicada[]
}

type NomeDaLista = keyof Listas

/**
 * The descending order is what makes the limit keep the newest documents.
 */
const ULTIMAS = (campo: string, quantas: number) => [ordenarPor(campo, 'desc'), limitar(quantas)]

/**
 * oQueSeLia goes into the error phrase if the read fails. Lists without restricoes are read whole.
 * leituras brings only the 30 latest still 'a_conferir', so a 31st pending one appears only after
 * a newer one leaves that state.
 */
const LISTAS: Record<NomeDaLista, { colecao: string; oQueSeLia: string; restricoes?: Restricao[] }> = {
  execucoes: { colecao: EXECUCOES, oQueSeLia: 'ler as leituras das fontes', restricoes: ULTIMAS('criadaEm', 10) },
  leituras: {
    colecao: LEITURAS,
    oQueSeLia: 'ler as diferenças lidas',
    restricoes: [onde('situacao', '==', 'a_conferir'), ...ULTIMAS('lidaEm', 30)],
  },
  publicacoes: { colecao: PUBLICACOES, oQueSeLia: 'ler as publicações na Base', restricoes: ULTIMAS('em', 20) },
  mapa: { colecao: FONTES, oQueSeLia: 'ler o Mapa de Fontes' },
  definicoes: { colecao: DEFINICOES, oQueSeLia: 'ler as informações da Base' },
  valores: { colecao: VALORES_GLOBAIS, oQueSeLia: 'ler os valores da Base' },
}

export interface ClienteComCentral {
  id: string
  nome: string
}

export interface BaseFiscalLida extends Listas {
  /**
   * Turns true when the first round ends, even if some reads failed: an empty list means "nothing
   * there" only when erros has no entry for it.
   */
  carregada: boolean
  /** O que não se leu, pela lista: as outras continuam a servir. */
  erros: Partial<Record<NomeDaLista | 'agente' | 'clientes', string>>
  /**
   * Null both before the first read and after a failed one; erros.agente tells the two apart.
   */
  agente: Awaited<ReturnType<typeof situacaoDoAgente>> | null
  clientes: ClienteComCentral[]
}

const VAZIA: BaseFiscalLida = {
  execucoes: [],
  leituras: [],
  publicacoes: [],
  mapa: [],
  definicoes: [],
  valores: [],
  carregada: false,
  erros: {},
  agente: null,
  clientes: [],
}

/** Do servidor: a cópia do aparelho não teria o que se acaba de publicar. */
async function ler<T>(pedida: Consulta): Promise<(T & { id: string })[]> {
  const { docs } = await lerConsulta(pedida, { de: 'servidor' })
  // The id is written after the data, so the document's own id wins over a field of the same name
  // stored inside it.
  return docs.map(doc => ({ ...doc.data<T>(), id: doc.id }))
}

/**
 * On failure the part carries only erros, without the list's key, so juntar keeps what that list
 * had from the round before. lerAgente and lerClientes differ: they go back to null and to an
 * empty list.
 */
async function lerLista(nome: NomeDaLista): Promise<Partial<BaseFiscalLida>> {
  const { colecao, oQueSeLia, restricoes = [] } = LISTAS[nome]
  try {
    return { [nome]: await ler(consulta(colecaoPorCaminho(bancoDeDados, colecao), ...restricoes)) }
  } catch (erro) {
    console.error(`[BaseFiscal] ${nome}:`, erro)
    return { erros: { [nome]: mensagemDeErro(erro, oQueSeLia) } }
  }
}

async function lerAgente(): Promise<Partial<BaseFiscalLida>> {
  try {
    return { agente: await situacaoDoAgente({}) }
  } catch (erro) {
    return { agente: null, erros: { agente: mensagemDeErro(erro, 'ler a situação do agente') } }
  }
}

async function lerClientes(): Promise<Partial<BaseFiscalLida>> {
  try {
    const todos = await ler<Ambiente>(colecaoPorCaminho(bancoDeDados, 'orgs'))
    // The whole orgs collection is fetched and sieved here, on the client side.
    const comCentral = todos.filter(({ centralContador }) => lerMarcaDaCentral(centralContador).acesso)
    return {
      clientes: comCentral
        .map(({ id, nome }) => ({ id, nome: nome || id }))
        .sort((a, b) => compararTexto(a.nome, b.nome)),
    }
  } catch (erro) {
    console.error('[BaseFiscal] clientes com a Central', erro)
    return { clientes: [], erros: { clientes: mensagemDeErro(erro, 'ler a lista de clientes com a Central') } }
  }
}

/**
 * Each part brings its own key, so one Object.assign can join them; only erros repeats, and it is
 * merged apart, after the spread, or the last part's errors would replace the others. It starts
 * from {} and not from antes.erros: a list that failed before and is read now loses its message.
 * Parts without erros add nothing.
 */
const juntar = (antes: BaseFiscalLida, partes: readonly Partial<BaseFiscalLida>[]): BaseFiscalLida => ({
  ...antes,
  ...Object.assign({}, ...partes),
  carregada: true,
  erros: Object.assign({}, ...partes.map(({ erros }) => erros)),
})

export function useBaseFiscal() {
  const [lida, setLida] = useState(VAZIA)
  const carregar = useCallback(async () => {
    const nomes = Object.keys(LISTAS) as NomeDaLista[]
    // Promise.all would give up everything at the first rejection; it suits here because the
    // readers catch their failures and still return a part.
    const partes = await Promise.all([...nomes.map(lerLista), lerAgente(), lerClientes()])
    // Builds on the state at the moment of the update, since the lists that failed must keep their
    // latest contents.
    setLida(antes => juntar(antes, partes))
  }, [])
  // carregar has a stable identity, so this runs on mount and not at every render; later reloads
  // come from whoever calls the returned carregar.
  useEffect(() => void carregar(), [carregar])
  return { lida, carregar }
}

/** A Base como vale para todos, com as chaves que só o banco conhece. */
export function baseDaSecao({ valores, definicoes }: BaseFiscalLida): BaseParaCalculo {
  const base = baseComPublicadas(linhasGlobaisDaBase(valores, ''))
  const doBanco = Object.fromEntries(definicoes.map(({ id, ...definicao }) => [id, definicao]))
  // The embedded definitions are spread last and win over the database for a key present in both;
  // the database only adds keys they lack.
  return { ...base, definicoes: { ...doBanco, ...definicoesDasChaves } }
}
