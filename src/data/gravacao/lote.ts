import { bancoDeDados, horaDoServidor, type Lote, novoLote } from '@nuvem/cliente/banco'
import type { PartesDe } from '@nuvem/comum/colecoes'
import type { Dados } from '@nuvem/comum/valores'
import { temDocumentoChave } from '../chaves/catalogo'
import { docDoAmbiente } from '../leituras/referencias'
import { contarNaGravacao } from '../trilha/registrar'
import type { Feita } from '../trilha/registro'
import { AUSENCIAS, DETALHES_DAS_AUSENCIAS, separarAusencia } from './ausencias'
import { CONTA, semIndefinidos } from './dados'
import { lerVersaoAnterior, lerVersoesAnteriores } from './leituraAnterior'
import { mudancasDaEdicao } from './mudancasDaEdicao'

interface ItemDe<Nome extends string> {
  /** A coleção. */
  name: Nome
  id: string
  data: PartesDe<Nome>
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
  /** Não pede entrada na trilha. O que muda só fica sem ela onde a linha da coleção diz `podeCalar`; o que some, nunca. */
  semLog?: boolean
}

/** De cada coleção, o que nela se pode gravar; sem nome, de qualquer uma. */
export type ItemDoLote<Nome extends string = string> = {
  // É daqui que o compilador tira o nome.
  name: Nome
} & (Nome extends unknown ? ItemDe<Nome> : never)

function conferirColecoes(itens: readonly ItemDoLote[]): void {
  const comChave = itens.find(({ name }) => temDocumentoChave(name))
  if (comChave) throw new Error(`"${comChave.name}" tem documento-chave — grave com addItem/updateItem/setItem.`)
}

export function juntarItem(lote: Lote, item: ItemDoLote): void {
  const { name, id, data, criar, substituir, atualizar, apagar, semLog } = item
  const ref = docDoAmbiente(name, id)
  const opcoes = semLog ? {} : CONTA
  const agora = horaDoServidor()
  const dados = { ...semIndefinidos(data), ...(criar && { criadoEm: agora }), atualizadoEm: agora }
  if (apagar) lote.apagar(ref, opcoes)
  else if (substituir) lote.gravar(ref, dados, opcoes)
  else if (atualizar) lote.atualizar(ref, dados, opcoes)
  else lote.gravar(ref, dados, { merge: true, ...opcoes })
}

/** Trocada inteira, a ausência não fica com o motivo da que estava no lugar dela. */
function juntarAusencia(lote: Lote, item: ItemDoLote): void {
  const { fato, detalhe } = separarAusencia(item.data)
  const doDetalhe = docDoAmbiente(DETALHES_DAS_AUSENCIAS, item.id)
  juntarItem(lote, { ...item, data: fato })
  if (detalhe) lote.gravar(doDetalhe, detalhe, { merge: !item.substituir, ...(!item.semLog && CONTA) })
  else if (item.substituir || item.apagar) lote.apagar(doDetalhe)
}

/** Do que um formulário abriu, só a diferença para o que está guardado. */
async function soAEdicao(item: ItemDoLote): Promise<ItemDoLote> {
  const { name, id, data, aoAbrir } = item
  if (!aoAbrir) return item
  const guardado = (await lerVersaoAnterior(name, id)) ?? aoAbrir
  return { ...item, data: mudancasDaEdicao(aoAbrir, data, guardado), atualizar: true }
}

/** Vários registros que entram juntos ou não entram. */
export async function gravarEmLote<Nome extends string>(itens: readonly ItemDoLote<Nome>[]): Promise<void> {
  conferirColecoes(itens)
  if (!itens.length) return
  const lote = novoLote(bancoDeDados)
  for (const item of await Promise.all(itens.map(soAEdicao)))
    (item.name === AUSENCIAS ? juntarAusencia : juntarItem)(lote, item)
  await lote.confirmar()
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
    lote.apagar(docDoAmbiente(colecao, id), CONTA)
    if (colecao === AUSENCIAS) lote.apagar(docDoAmbiente(DETALHES_DAS_AUSENCIAS, id))
  }
  if (motivo)
    contarNaGravacao(
      lote,
      {
        acao: 'alteracao',
        colecao,
        docId: ids[0]!,
        antes: anteriores[0] ?? null,
        depois: { motivoDaExclusao: motivo },
      },
      ...ids.map(
        (id, i): Feita => ({ acao: 'exclusao', colecao, docId: id, antes: anteriores[i] ?? null, depois: null }),
      ),
    )
  await lote.confirmar()
  return anteriores
}
