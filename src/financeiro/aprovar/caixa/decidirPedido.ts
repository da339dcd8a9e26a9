/*
 * Carries out decisions, one at a time or in a batch. decidirPedido does its local checks first
 * (the type's capability, a handler, the reason for refusing), then reads the request again to
 * compare versions, and only then calls the handler for that type. aprovarEmLote asks once and
 * sends each request down that same path, so a batch skips none of those checks.
 */
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { decidirEncerramento } from '@/campo/visitar/decidirEncerramento'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { validarMotivoDaRecusa } from '@/data/texto/motivoDaRecusa'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { decidirCompra, decidirPagamento, type Visto } from '../decidir'
import {
  capacidadesDaCaixa,
  conferirVersaoDoPedido,
  type Decisao,
  type PedidoNaCaixa,
  type TipoDeAprovacao,
  valorDoPedido,
} from './caixa'
import { totaisDosPedidos } from './listaDePedidos'

type Decidir = (pedido: Visto, decisao: Decisao, motivo: string) => Promise<unknown>

/**
 * Handlers get alvoId as their id, not the id of the queue document. An empty motivo goes as null
 * in the two calls written out here.
 */
const NO_SERVIDOR: Partial<Record<TipoDeAprovacao, Decidir>> = {
  pagamento: decidirPagamento,
  compra: decidirCompra,
  'rota-visita': ({ id }, decisao, motivo) => decidirEncerramento({ execId: id, decisao, motivo: motivo || null }),
  'requisicao-almox': ({ id }, decisao, motivo) =>
    chamarAlmoxarifado({ acao: 'requisicaoDecidir', requisicaoId: id, decisao, observacao: motivo || null }),
}

/** Nulo quando a decisão valeu; senão, a frase que diz por que não. */
export async function decidirPedido(pedido: PedidoNaCaixa, decisao: Decisao, motivo = ''): Promise<string | null> {
  const capacidade = capacidadesDaCaixa[pedido.tipo]
  const decidir = NO_SERVIDOR[pedido.tipo]
  if (!capacidade?.[decisao])
    return capacidade?.porQueAbrir ?? 'Este pedido se decide na tela da área — toque em "Abrir".'
  if (!decidir) return 'Este pedido se decide na tela da área.'
  const semMotivo = decisao === 'recusar' && validarMotivoDaRecusa(motivo)
  if (semMotivo) return semMotivo
  // A read that fails is treated like a missing document, so the decision stops instead of going
  // ahead unchecked.
  const deAgora = await lerDocumentoAtual('aprovacoes', pedido.id).catch(() => null)
  // The handler runs only when the version check gave null. Its rejection becomes a message
  // instead of an exception, which lets the batch loop carry on with the next request.
  return (
    conferirVersaoDoPedido(pedido, deAgora as PedidoNaCaixa | null) ??
    decidir({ id: pedido.alvoId, valorCentavos: pedido.valorCentavos }, decisao, motivo.trim()).then(
      () => null,
      erro => mensagemDeErro(erro, `${decisao} o pedido`),
    )
  )
}

const LINHAS_NA_PERGUNTA = 8
const FALHAS_NO_AVISO = 3

function confirmarLote(pedidos: readonly PedidoNaCaixa[]): Promise<boolean> {
  const n = pedidos.length
  // With 10 requests, 8 are listed and resto is 2; with 8 or fewer it is zero or negative and the
  // extra line is left out.
  const resto = pedidos.length - LINHAS_NA_PERGUNTA
  const { totalCentavos, comValor } = totaisDosPedidos(pedidos)
  const linhas = pedidos
    .slice(0, LINHAS_NA_PERGUNTA)
    .map(pedido => `• ${[pedido.titulo, valorDoPedido(pedido)].filter(Boolean).join(' — ')}`)
  return pedirConfirmacao({
    tom: 'info',
    titulo: n === 1 ? 'Aprovar 1 pedido?' : `Aprovar ${n} pedidos?`,
    mensagem: [
      linhas.join('\n'),
      ...(resto > 0 ? [`…e mais ${resto}.`] : []),
      'Cada pedido é conferido de novo na hora de aprovar; o que não passar continua na caixa, com o motivo.',
    ].join('\n\n'),
    detalhes: [
      { rotulo: 'Pedidos', valor: n },
      ...(comValor ? [{ rotulo: 'Soma dos valores', valor: formatarCentavos(totalCentavos) }] : []),
    ],
    confirmar: n === 1 ? 'Aprovar o pedido' : `Aprovar os ${n} pedidos`,
    cancelar: 'Voltar',
  })
}

/** Um de cada vez, na ordem da tela; devolve os avisos do que passou e do que não passou. */
export async function aprovarEmLote(
  escolhidos: readonly PedidoNaCaixa[],
  aoDecidir: (pedido: PedidoNaCaixa, falha: string | null) => void,
): Promise<{ feito?: string; falhou?: string }> {
  // Drops types that cannot go in a batch, even if they were ticked, before the question counts
  // them.
  const pedidos = escolhidos.filter(({ tipo }) => capacidadesDaCaixa[tipo]?.emLote)
  if (!pedidos.length || !(await confirmarLote(pedidos))) return {}
  const falhas: string[] = []
  // Awaited one by one, so aoDecidir reports each result before the next request starts.
  for (const pedido of pedidos) {
    const falha = await decidirPedido(pedido, 'aprovar')
    if (falha) falhas.push(`${pedido.titulo}: ${falha}`)
    aoDecidir(pedido, falha)
  }
  const aprovados = pedidos.length - falhas.length
  const primeiras = `${falhas.slice(0, FALHAS_NO_AVISO).join(' · ')}${falhas.length > FALHAS_NO_AVISO ? ' …' : ''}`
  // Spreading 0 adds no key: 5 requests with 2 failures give both texts, while 5 with none give
  // just feito.
  return {
    ...(aprovados && { feito: `${aprovados} pedido(s) aprovado(s).` }),
    ...(falhas.length && { falhou: `${falhas.length} não passou(aram): ${primeiras}` }),
  }
}
