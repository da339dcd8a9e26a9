import { colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '../../comum/caminhos'
import { erroDoDocumento } from '../../comum/erros'
import { aplicarEscrita, type Gravacao } from '../../comum/escrita'
import { type DadosCrus, TAMANHO_MAXIMO_DO_DOCUMENTO } from '../../comum/valores'
import { textoOrdenavel } from './chaves'
import type { Commit, Mudanca, MudancasDoAmbiente, OpcoesDaGravacao } from './porta'

/** Onde um documento está guardado; o id na forma ordenável, como em todo o banco. */
export interface Lugar {
  ambiente: string
  colecao: string
  id: string
}

export interface Atual {
  versao: number
  dados: DadosCrus
}

/** Uma mudança já na forma em que se grava. */
export interface Alteracao extends Lugar {
  mudanca: Mudanca
  texto: string | null
}

export function lugarDoDocumento(caminho: string): Lugar {
  return { ...lugarDaColecao(colecaoDoDocumento(caminho)), id: textoOrdenavel(idDoCaminho(caminho)) }
}

/** Os documentos que a gravação precisa de ver antes de entrar. */
export const caminhosDaGravacao = ({ escritas, leituras = [] }: Gravacao): string[] => [
  ...new Set([...escritas.map(e => e.caminho), ...leituras.map(([caminho]) => caminho)]),
]

export const ambientesDaGravacao = (gravacao: Gravacao): string[] =>
  [...new Set(caminhosDaGravacao(gravacao).map(c => lugarDoDocumento(c).ambiente))].sort()

/** O ambiente que guarda a lembrança da gravação: o mesmo sempre que ela é reenviada. */
export const ambienteDaLembranca = ({ escritas }: Gravacao): string =>
  escritas[0] ? lugarDoDocumento(escritas[0].caminho).ambiente : ''

function textoDoDocumento(dados: DadosCrus | null, caminho: string): string | null {
  if (!dados) return null
  const texto = JSON.stringify(dados)
  if (Buffer.byteLength(texto) > TAMANHO_MAXIMO_DO_DOCUMENTO)
    throw erroDoDocumento('invalid-argument', 'O documento passa de 1 MB', caminho)
  return texto
}

/** O que a gravação muda em cada documento, conferidas as versões que ela leu. Não toca no banco. */
export function calcularAlteracoes(
  { escritas, leituras = [] }: Gravacao,
  atuais: ReadonlyMap<string, Atual>,
  agora: number,
): Alteracao[] {
  for (const [caminho, versao] of leituras)
    if ((atuais.get(caminho)?.versao ?? 0) !== versao)
      throw erroDoDocumento('aborted', 'O documento mudou depois de lido', caminho)

  const depois = new Map<string, DadosCrus | null>()
  for (const escrita of escritas) {
    const { caminho } = escrita
    const antes = depois.has(caminho) ? depois.get(caminho)! : (atuais.get(caminho)?.dados ?? null)
    depois.set(caminho, aplicarEscrita(antes, escrita, agora))
  }
  return [...depois].map(([caminho, dados]) => {
    const lugar = lugarDoDocumento(caminho)
    const antes = atuais.get(caminho)?.dados ?? null
    const mudanca = { colecao: lugar.colecao, id: idDoCaminho(caminho), antes, depois: dados }
    return { ...lugar, mudanca, texto: textoDoDocumento(dados, caminho) }
  })
}

function porAmbiente<T extends { ambiente: string }>(itens: readonly T[]): Map<string, T[]> {
  const grupos = new Map<string, T[]>()
  for (const item of itens) {
    const grupo = grupos.get(item.ambiente)
    if (grupo) grupo.push(item)
    else grupos.set(item.ambiente, [item])
  }
  return grupos
}

const mudancasPorAmbiente = (alteracoes: Alteracao[]): MudancasDoAmbiente[] =>
  [...porAmbiente(alteracoes)].map(([ambiente, dele]) => ({ ambiente, mudancas: dele.map(a => a.mudanca) }))

/** As alterações conferidas, com os documentos que as acompanham. */
export function conferirEJuntar(
  alteracoes: Alteracao[],
  { conferir, juntar }: OpcoesDaGravacao,
  agora: number,
): Alteracao[] {
  if (!conferir && !juntar) return alteracoes
  const mudancas = mudancasPorAmbiente(alteracoes)
  conferir?.(mudancas)
  const escritas = juntar?.(mudancas, agora) ?? []
  return escritas.length ? [...alteracoes, ...calcularAlteracoes({ id: '', escritas }, new Map(), agora)] : alteracoes
}

/** A sequência que cada ambiente tocado recebe, e o que isso dá a ouvir. Quem não mudou nada fica na que tinha. */
export function numerar(alteracoes: Alteracao[], seqAtual: (ambiente: string) => number) {
  const seqs: Record<string, number> = {}
  const commits: Commit[] = []
  for (const { ambiente, mudancas } of mudancasPorAmbiente(alteracoes)) {
    const reais = mudancas.filter(mudaAlgo)
    const seq = seqAtual(ambiente) + (reais.length ? 1 : 0)
    seqs[ambiente] = seq
    if (reais.length) commits.push({ ambiente, seq, mudancas: reais })
  }
  return { seqs, commits }
}

/** Apagar quem já não existe passa pela conferência, mas não muda nada. */
export const mudaAlgo = ({ antes, depois }: Mudanca): boolean => Boolean(antes ?? depois)
