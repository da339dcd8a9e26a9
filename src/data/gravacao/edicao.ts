import type { CamposDe, LugarDe, PartesDe } from '@nuvem/comum/colecoes'
import { setItem, updateItem } from './itens'
import { lerVersaoAnterior } from './leituraAnterior'
import type { ItemDoLote } from './lote'
import { mudancasDaEdicao } from './mudancasDaEdicao'
import { refazerSeMudou } from './refazerSeMudou'

interface OpcoesDaEdicao<Lugar extends string, Junto extends string> {
  /**
   * Como o formulário gravaria um registro sem o mudar. Só faz falta a quem põe em ordem ou completa uma lista sem `id`
   * nos itens: sem isto, passaria por mudança de um colega.
   */
  ler?: (guardado: never) => object
  /**
   * O documento pode ainda não existir: nasce com esta gravação, ou só com estes campos. Sem sinal não se sabe se um
   * colega já o criou, e o que se manda aqui se junta ao dele.
   */
  criar?: boolean | CamposDe<Lugar>
  /** O registro que a pessoa via ao dizer desde quando vale, se a tela já mostrava o que um colega mudou depois de ela abrir. */
  vistos?: object
  /** Vai em toda gravação, tenha mudado ou não: quem salvou, uma situação que volta ao começo. */
  sempre?: PartesDe<Lugar>
  /** O que entra no mesmo commit que a mudança, ou não entra. */
  junto?: readonly ItemDoLote<Junto>[]
}

/**
 * Como um formulário muda um registro que existe. `antes` é o que ele gravaria ao abrir (ou depois do último "Salvar") e
 * `agora`, o que gravaria neste momento: só a diferença vai ao servidor, e o que um colega gravou enquanto isso fica.
 * Uma lista cujos itens têm `id` se junta à dele; outra, que ele tenha mudado também, recusa a gravação inteira.
 */
export const gravarEdicao = <Nome extends string, Junto extends string = never, Id extends string = string>(
  colecao: Nome,
  id: Id,
  antes: object,
  agora: CamposDe<LugarDe<Nome, Id>>,
  { ler, criar, vistos = antes, sempre, junto = [] }: OpcoesDaEdicao<LugarDe<Nome, Id>, Junto> = {},
): Promise<void> =>
  refazerSeMudou(async () => {
    const guardado = await lerVersaoAnterior(colecao, id)
    if (!guardado && criar) return setItem<string>(colecao, id, { ...(criar === true ? agora : criar), ...sempre })
    const lido = guardado && ler ? ler(guardado as never) : undefined
    const mudancas = { ...mudancasDaEdicao(antes, agora, guardado ?? antes, lido), ...sempre }
    if (Object.keys(mudancas).length || junto.length)
      await updateItem<string, Junto>(colecao, id, mudancas, vistos, junto)
  })
