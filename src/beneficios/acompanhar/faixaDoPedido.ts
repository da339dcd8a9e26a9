/*
 * Turns an order and the viewer's situation into one sentence with a tone. faixaDoPedido chooses
 * by the order's state and passes rascunho and conferencia to their own functions, where the first
 * guard that matches wins, so the order of the guards is their priority. The current day arrives
 * in the Momento rather than being read here, which lets a test fix it.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { marcosDaTrilha, nadaACarregar } from '../pedidos/estados'
import { situacaoDoPrazo } from '../pedidos/prazos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { faltaParaAAprovacao } from '../pedidos/travasEAvisos'

export interface Faixa {
  texto: string
  tom: 'neutro' | 'atencao' | 'ok'
}

export interface Momento {
  uid: string
  hoje: Dia
  prepara: boolean
  gravando: boolean
  conferido: boolean
  temValor: boolean
  travas: number
  semCiente: number
  aprovacao: { pode: boolean; motivo: string }
}

const faixa = (texto: string, tom: Faixa['tom'] = 'neutro'): Faixa => ({ texto, tom })

/**
 * Someone who does not prepare orders gets the first sentence whatever is loading or being saved.
 * For a preparer, the lack of any value is reported only after conferido, since before that the
 * amounts may still change.
 */
function doRascunho({ prepara, gravando, conferido, temValor }: Momento): Faixa {
  if (!prepara) return faixa('Quem prepara o pedido (DP/RH) confere as linhas e congela.')
  if (gravando) return faixa('Gravando…')
  if (!conferido)
    return faixa('Lendo a conta corrente de benefícios para o acerto… (se demorar, recarregue a página).', 'atencao')
  return temValor
    ? faixa('Confira as pessoas abaixo e congele: as linhas ficam guardadas e o pedido passa para a conferência.')
    : faixa(
        'Hoje ninguém deste pedido tem valor a carregar — o motivo de cada pessoa está nas linhas abaixo.',
        'atencao',
      )
}

function daConferencia({ emAprovacao, preparadores }: CabecalhoDoPedido, momento: Momento): Faixa {
  const { uid, prepara, conferido, travas, semCiente, aprovacao } = momento
  // Applies only before the order goes to approval; after that, a viewer who does not prepare may
  // be the one to approve and must reach aprovacao below.
  if (!emAprovacao && !prepara)
    return faixa('Quem preparou o pedido resolve as travas, dá ciente nos avisos e manda para a aprovação.')
  // Comes before the approval and the counts, so neither is announced while today's checks are
  // still loading.
  if (!conferido) return faixa('Conferindo as travas e os avisos de hoje…')
  if (emAprovacao) return faixa(aprovacao.motivo, aprovacao.pode ? 'ok' : 'neutro')
  // Runs before the check on who prepared, so 2 travas yield 'resolva 2 trava(s)' even for a
  // viewer who could not send the order.
  const falta = faltaParaAAprovacao(travas, semCiente)
  if (falta) return faixa(falta, 'atencao')
  // Having prepara is not enough: the viewer's uid must be among those who prepared this very
  // order.
  return preparadores.includes(uid)
    ? faixa('Tudo conferido: mande para a aprovação de outra pessoa.', 'ok')
    : faixa('Só quem preparou o pedido pode mandá-lo para a aprovação.')
}

/** Em uma frase, o que falta ao pedido e de quem é a vez. */
export function faixaDoPedido(pedido: CabecalhoDoPedido, momento: Momento): Faixa {
  const { datas } = pedido
  switch (pedido.estado) {
    case 'rascunho':
      return doRascunho(momento)
    case 'conferencia':
      return daConferencia(pedido, momento)
    case 'aprovado':
      // Tested first because an order with nothing to load skips the operator and goes straight to
      // closing.
      if (nadaACarregar(pedido))
        return faixa(
          'O saldo dos cartões cobre o pedido inteiro: não há o que mandar à operadora. Encerre o pedido.',
          'ok',
        )
      return faixa(
        `Gere o arquivo em "Enviar à fornecedora", mande no portal da operadora${datas ? ` até ${diaBr(datas.enviarAte)}` : ''} e marque como enviado.`,
      )
    case 'enviado':
      // Without datas the deadline is left out of the sentence. The tone turns to 'atencao' once
      // the deadline counts as 'vencido' on momento.hoje.
      return faixa(
        `Quando o crédito cair nos cartões${datas ? ` (tem de cair até ${diaBr(datas.creditoEfetivo)})` : ''}, marque como creditado.`,
        situacaoDoPrazo(pedido, momento.hoje).situacao === 'vencido' ? 'atencao' : 'neutro',
      )
    case 'creditado':
    case 'conciliado':
      return faixa('O crédito caiu. Encerre o pedido para fechar o ciclo.', 'ok')
    case 'encerrado':
      return faixa('Pedido fechado — nada a fazer.', 'ok')
    // Reached by a cancelled order and by any state not listed above. The trail may lack the
    // cancellation, in which case the plain sentence is used; the reason is quoted only if there
    // is one.
    default: {
      const { cancelado: fim } = marcosDaTrilha(pedido.trilha)
      if (!fim) return faixa('Pedido cancelado.')
      return faixa(`Cancelado por ${fim.porNome} em ${diaBr(fim.em)}${fim.motivo ? `: “${fim.motivo}”` : ''}.`)
    }
  }
}
