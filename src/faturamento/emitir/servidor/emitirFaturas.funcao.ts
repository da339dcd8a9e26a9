/*
 * Server function that issues a batch of invoices for the signed-in actor. It reads the context
 * once, then takes the items in the order received, each in its own transaction, and turns a
 * rejection into that item's result, so the answer has one result per item.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import { falhaDoItem } from '../resultadoDaEmissao'
import type { PedidoDeEmissao, ResultadoDaEmissao } from '../tipos'
import { lerContextoDoFaturamento } from './contextoDoFaturamento'
import { emitirItem } from './emitirItem'
import { entrada } from './entrada'
import { abrirMesaDaEmissao } from './mesa'

export default funcao({
  entrada,
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  async executar({ itens }, { banco, ator, registro }) {
    const contexto = await lerContextoDoFaturamento(banco, ator.orgId)
    const emitir = (item: PedidoDeEmissao) =>
      banco.transacao(async t => emitirItem(await abrirMesaDaEmissao(t, ator, contexto), item))
    // The text of an ErroDaNuvem goes to the user as it is; anything else is logged with its trace
    // and answered with a fixed sentence.
    function motivoDe(erro: unknown): string {
      if (erro instanceof ErroDaNuvem) return erro.message
      registro.error({ erro: rastroDoErro(erro) }, 'emitirFaturas: um item falhou')
      return 'Não consegui emitir esta fatura.'
    }
    const resultados: ResultadoDaEmissao[] = []
    // One at a time, so an item sees what the earlier ones committed. The catch sits on each call:
    // without it, one refusal would end the batch and lose the results already gathered.
    for (const item of itens) resultados.push(await emitir(item).catch(erro => falhaDoItem(item, motivoDe(erro))))
    return { resultados }
  },
})
