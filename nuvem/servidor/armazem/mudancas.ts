import { caminhoDaColecao, colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '../../comum/caminhos'
import { ErroDaNuvem, erroDoDocumento } from '../../comum/erros'
import { aplicarEscrita, type Gravacao } from '../../comum/escrita'
import { type DadosCrus, TAMANHO_MAXIMO_DO_DOCUMENTO } from '../../comum/valores'
import type { Abertos } from './abertos'
import { textoOrdenavel } from './chaves'
import type {
  Commit,
  DocumentoGuardado,
  Mudanca,
  MudancasDoAmbiente,
  OpcoesDaGravacao,
  Pergunta,
  Perguntas,
  RespostaLida,
} from './porta'

/** Aplicadas de um fôlego, as de um mês de milhares de pessoas prenderiam o servidor. */
const ESCRITAS_POR_VEZ = 100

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
  readonly texto: string | null
}

export function lugarDoDocumento(caminho: string): Lugar {
  return { ...lugarDaColecao(colecaoDoDocumento(caminho)), id: textoOrdenavel(idDoCaminho(caminho)) }
}

/** Os documentos que a gravação precisa de ver antes de entrar. */
export const caminhosDaGravacao = ({ escritas, leituras = [] }: Gravacao): string[] => [
  ...new Set([...escritas.map(e => e.caminho), ...leituras.map(([caminho]) => caminho)]),
]

export const ambientesDaGravacao = (gravacao: Gravacao, { respostas = [] }: OpcoesDaGravacao): string[] => {
  const colecoes = [...caminhosDaGravacao(gravacao).map(colecaoDoDocumento), ...respostas.map(r => r.consulta.colecao)]
  return [...new Set(colecoes.map(colecao => lugarDaColecao(colecao).ambiente))].sort()
}

/** O ambiente que guarda a lembrança da gravação: o mesmo sempre que ela é reenviada. */
export const ambienteDaLembranca = ({ escritas }: Gravacao): string =>
  escritas[0] ? lugarDoDocumento(escritas[0].caminho).ambiente : ''

function porAmbiente<T extends { ambiente: string }>(itens: readonly T[]): Map<string, T[]> {
  const grupos = new Map<string, T[]>()
  for (const item of itens) {
    const grupo = grupos.get(item.ambiente)
    if (grupo) grupo.push(item)
    else grupos.set(item.ambiente, [item])
  }
  return grupos
}

const mudancasPorAmbiente = (itens: readonly { ambiente: string; mudanca: Mudanca }[]): MudancasDoAmbiente[] =>
  [...porAmbiente(itens)].map(([ambiente, dele]) => ({ ambiente, mudancas: dele.map(a => a.mudanca) }))

/** O que a gravação muda em cada documento, conferidas as versões que ela leu. A cada nulo pode atender-se outros. */
function* calcularMudancas(
  { escritas, leituras = [] }: Pick<Gravacao, 'escritas' | 'leituras'>,
  atuais: ReadonlyMap<string, Atual>,
  agora: number,
  abertos?: Abertos,
): Generator<null, MudancasDoAmbiente[]> {
  for (const [caminho, versao] of leituras)
    if ((atuais.get(caminho)?.versao ?? 0) !== versao)
      throw erroDoDocumento('aborted', 'O documento mudou depois de lido', caminho)

  const depois = new Map<string, DadosCrus | null>()
  for (const [i, escrita] of escritas.entries()) {
    if (i % ESCRITAS_POR_VEZ === ESCRITAS_POR_VEZ - 1) yield null
    const { caminho } = escrita
    const antes = depois.has(caminho) ? depois.get(caminho)! : (atuais.get(caminho)?.dados ?? null)
    depois.set(caminho, aplicarEscrita(antes, escrita, agora, abertos?.percorrer))
  }
  return mudancasPorAmbiente(
    [...depois].map(([caminho, dados]) => {
      const { ambiente, colecao } = lugarDoDocumento(caminho)
      const antes = atuais.get(caminho)?.dados ?? null
      return { ambiente, mudanca: { colecao, id: idDoCaminho(caminho), antes, depois: dados } }
    }),
  )
}

function textoDoDocumento(ambiente: string, { colecao, id, depois }: Mudanca): string | null {
  if (!depois) return null
  const texto = JSON.stringify(depois)
  // Cada letra tem até três bytes: quase todos se sabe que cabem sem os contar.
  if (texto.length * 3 > TAMANHO_MAXIMO_DO_DOCUMENTO && Buffer.byteLength(texto) > TAMANHO_MAXIMO_DO_DOCUMENTO) {
    const caminho = `${caminhoDaColecao(ambiente, colecao)}/${id}`
    throw erroDoDocumento('invalid-argument', 'O documento passa de 1 MB', caminho)
  }
  return texto
}

const alteracoesDoAmbiente = ({ ambiente, mudancas }: MudancasDoAmbiente): Alteracao[] =>
  mudancas.map(mudanca => {
    const { colecao, id } = mudanca
    return {
      ambiente,
      colecao,
      id: textoOrdenavel(id),
      mudanca,
      // À medida que se grava: o de milhares de documentos, feito de uma vez, prenderia o servidor.
      get texto() {
        return textoDoDocumento(ambiente, mudanca)
      },
    }
  })

function* conferirRespostas(respostas: readonly RespostaLida[]): Perguntas<void> {
  for (const { consulta, docs } of respostas) {
    const atuais = yield consulta
    const igual =
      atuais.length === docs.length &&
      atuais.every(({ id, versao }, i) => id === docs[i]!.id && versao === docs[i]!.versao)
    if (!igual) throw new ErroDaNuvem('aborted', 'Os registros mudaram depois de lidos.')
  }
}

interface ArmazemAoGravar {
  atuais: ReadonlyMap<string, Atual>
  agora: number
  seqAtual: (ambiente: string) => number
  abertos?: Abertos
}

/** Tudo o que entra com a gravação, já completado e conferido. Um nulo não pergunta nada: é uma pausa. */
export function* prepararAlteracoes(
  gravacao: Gravacao,
  { completar, conferir, juntar, respostas = [] }: OpcoesDaGravacao,
  { atuais, agora, seqAtual, abertos }: ArmazemAoGravar,
): Generator<Pergunta | null, Alteracao[], DocumentoGuardado[]> {
  yield* conferirRespostas(respostas)
  const pedidas = yield* calcularMudancas(gravacao, atuais, agora, abertos)
  const mudancas = completar ? yield* completar(pedidas) : pedidas
  yield* conferir?.(mudancas) ?? []
  const commits = mudancas.map(doAmbiente => ({ ...doAmbiente, seq: seqAtual(doAmbiente.ambiente) + 1 }))
  const escritas = juntar?.(commits, agora) ?? []
  const juntas = yield* calcularMudancas({ escritas }, new Map(), agora)
  return [...mudancas, ...juntas].flatMap(alteracoesDoAmbiente)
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
