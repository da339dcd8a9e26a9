import { bancoDeDados, horaDoServidor, type Lote, novoLote } from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { temDocumentoChave } from '../chaves/catalogo'
import { docDoAmbiente } from '../leituras/referencias'
import { contarExclusoes, contarGravacoes } from '../medicao/lote'
import { confirmarComTrilha, type GravacaoFeita } from '../trilha/registrar'
import { AUSENCIAS, DETALHES_DAS_AUSENCIAS, separarAusencia } from './ausencias'
import { comoFica, semIndefinidos } from './dados'
import { lerVersoesAnteriores } from './leituraAnterior'
import { mudancasDaEdicao } from './mudancasDaEdicao'

export interface ItemDoLote {
  /** A coleção. */
  name: string
  id: string
  data: object
  /** O registro nasce agora: leva `criadoEm`. */
  criar?: boolean
  /** Troca o documento inteiro, em vez de juntar os campos. */
  substituir?: boolean
  /** Muda só estes campos; o documento tem de existir. */
  atualizar?: boolean
  /** O que um formulário gravaria ao abrir: do documento, que existe, só muda a diferença, como em `gravarEdicao`. */
  aoAbrir?: object
  /** O registro some; `data` não conta. */
  apagar?: boolean
  /** Não se lê a versão anterior nem se deixa entrada na trilha. */
  semLog?: boolean
}

function conferirColecoes(itens: readonly ItemDoLote[]): void {
  const comChave = itens.find(({ name }) => temDocumentoChave(name))
  if (comChave) throw new Error(`"${comChave.name}" tem documento-chave — grave com addItem/updateItem/setItem.`)
}

/** Como estava cada item que a trilha conta, lendo cada coleção uma vez. */
async function lerAnteriores(itens: readonly ItemDoLote[]): Promise<Map<ItemDoLote, Dados | null>> {
  const contados = itens.filter(({ semLog }) => !semLog)
  const porColecao = [...new Set(contados.map(({ name }) => name))].map(async colecao => {
    const daColecao = contados.filter(({ name }) => name === colecao)
    const anteriores = await lerVersoesAnteriores(
      colecao,
      daColecao.map(({ id }) => id),
    )
    return daColecao.map((item, i) => [item, anteriores[i] ?? null] as const)
  })
  return new Map((await Promise.all(porColecao)).flat())
}

function contarNaTrilha(item: ItemDoLote, antes: Dados | null): GravacaoFeita {
  const { name, id, data, substituir, atualizar } = item
  if (item.apagar) return ['exclusao', name, id, antes, null]
  const depois = substituir || atualizar ? data : comoFica(antes, data)
  return [antes ? 'alteracao' : 'criacao', name, id, antes, depois]
}

export function juntarItem(lote: Lote, { name, id, data, criar, substituir, atualizar, apagar }: ItemDoLote): void {
  const ref = docDoAmbiente(name, id)
  const agora = horaDoServidor()
  const dados = { ...semIndefinidos(data), ...(criar && { criadoEm: agora }), atualizadoEm: agora }
  if (apagar) lote.apagar(ref)
  else if (substituir) lote.gravar(ref, dados)
  else if (atualizar) lote.atualizar(ref, dados)
  else lote.gravar(ref, dados, { merge: true })
}

/** Trocada inteira, a ausência não fica com o motivo da que estava no lugar dela. */
function juntarAusencia(lote: Lote, item: ItemDoLote): void {
  const { fato, detalhe } = separarAusencia(item.data)
  const doDetalhe = docDoAmbiente(DETALHES_DAS_AUSENCIAS, item.id)
  juntarItem(lote, { ...item, data: fato })
  if (detalhe) lote.gravar(doDetalhe, detalhe, { merge: !item.substituir })
  else if (item.substituir || item.apagar) lote.apagar(doDetalhe)
}

const soAEdicao = (item: ItemDoLote, antes: Dados | null | undefined): ItemDoLote =>
  item.aoAbrir
    ? { ...item, data: mudancasDaEdicao(item.aoAbrir, item.data, antes ?? item.aoAbrir), atualizar: true }
    : item

/** Vários registros que entram juntos ou não entram. */
export async function gravarEmLote(itens: readonly ItemDoLote[]): Promise<void> {
  conferirColecoes(itens)
  if (!itens.length) return
  const anteriores = await lerAnteriores(itens)
  const lote = novoLote(bancoDeDados)
  const feitas: GravacaoFeita[] = []
  for (const pedido of itens) {
    const antes = anteriores.get(pedido)
    const item = soAEdicao(pedido, antes)
    ;(item.name === AUSENCIAS ? juntarAusencia : juntarItem)(lote, item)
    if (antes !== undefined) feitas.push(contarNaTrilha(item, antes))
  }
  await confirmarComTrilha(lote, ...feitas)
  contarGravacoes(itens.length)
}

const MAXIMO_DE_EXCLUSOES = 450
/** Quem apaga pode querer desfazer: vale esperar pela resposta do servidor. */
const ESPERA_DE_QUEM_APAGA_MS = 10_000

/** Apaga de uma vez e devolve como cada um estava, na ordem dos ids. O `motivo` fica na trilha, no primeiro deles. */
export async function apagarEmLote(
  colecao: string,
  ids: readonly string[],
  motivo?: string,
): Promise<(Dados | null)[]> {
  if (temDocumentoChave(colecao)) throw new Error(`"${colecao}" tem documento-chave — apague com deleteItem.`)
  if (ids.length > MAXIMO_DE_EXCLUSOES)
    throw new Error(`São ${ids.length} documentos — mais do que cabe numa gravação só (${MAXIMO_DE_EXCLUSOES}).`)
  if (!ids.length) return []
  const anteriores = await lerVersoesAnteriores(colecao, ids, ESPERA_DE_QUEM_APAGA_MS)
  const lote = novoLote(bancoDeDados)
  for (const id of ids) {
    lote.apagar(docDoAmbiente(colecao, id))
    if (colecao === AUSENCIAS) lote.apagar(docDoAmbiente(DETALHES_DAS_AUSENCIAS, id))
  }
  const feitas = ids.map((id, i): GravacaoFeita => ['exclusao', colecao, id, anteriores[i] ?? null, null])
  if (motivo) feitas.unshift(['alteracao', colecao, ids[0]!, anteriores[0] ?? null, { motivoDaExclusao: motivo }])
  await confirmarComTrilha(lote, ...feitas)
  contarExclusoes(ids.length)
  return anteriores
}
