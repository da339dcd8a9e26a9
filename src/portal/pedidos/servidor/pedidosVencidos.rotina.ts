/*
 * On weekday mornings, warns someone else by e-mail about open orders whose deadline passed
 * without an answer. For each late order it chooses the recipients, sends the notice and only then
 * records a `prazo` step in the history. That step keeps the next runs quiet until the order gets
 * a new deadline.
 */
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { atorPode } from '@/sessao/permissoes/ator'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import { comPasso, somarDiasUteis, subiuNestePrazo } from '../andamento'
import { decideOTipo } from '../configuracao'
import { resumoDosDados } from '../dadosDoPedido'
import { nomeDoTipo } from '../especies'
import {
  COLECAO_PORTAL_PEDIDOS,
  type ConfigDosPedidosDoPortal,
  type ConfigDoTipoDePedido,
  type PedidoDoPortal,
} from '../tipos'
import { gravarPedido, lerConfigDosPedidos, lerPedido } from './naMesa'

/** Um aviso por prazo: o pedido reaberto ganha outro, e outro aviso. */
export function passouDoPrazo(
  pedido: PedidoDoPortal,
  { diasParaSubir }: ConfigDosPedidosDoPortal,
  hoje: string,
): boolean {
  const { aberto, estado, prazoEm } = pedido
  // ISO dates compare correctly as text. With a deadline on Thursday 2026-03-05 and one day of
  // grace the limit is Friday 06, so the order goes up from Monday 09 on.
  if (!aberto || estado === 'devolvido' || !prazoEm || somarDiasUteis(prazoEm, diasParaSubir) >= hoje) return false
  return !subiuNestePrazo(pedido)
}

/** A quem o pode decidir e ainda não o devia ter feito: onde se escolheu quem decide, são os administradores. */
async function aQuemSubir(meios: Meios, ambiente: string, pedido: PedidoDoPortal, config: ConfigDoTipoDePedido) {
  const decidem = await quemAlcanca(
    meios,
    ambiente,
    COLECAO_PORTAL_PEDIDOS,
    pedido,
    quem => atorPode(quem, 'portalPedidosResponder') && decideOTipo(quem, config),
  )
  // Leaves out the chosen deciders and whoever is responsible for the order. If nobody remains,
  // the notice goes to the administrators among those who can decide.
  const outros = decidem.filter(({ uid }) => !config.decidem.includes(uid) && uid !== pedido.responsavelUid)
  const quem = outros.length ? outros : decidem.filter(({ role }) => role === 'Admin')
  return quem.flatMap(({ perfil }) => perfil?.email || [])
}

export default rotinaPorAmbiente({
  quando: '0 8 * * 1-5',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    // The day comes from the scheduled time, not from the clock, so a late run still judges the
    // day it was meant for.
    const hoje = diaNoFuso(marcada)
    const [config, abertos] = await Promise.all([
      lerConfigDosPedidos(banco, ambiente),
      banco.buscar<PedidoDoPortal>(`orgs/${ambiente}/${COLECAO_PORTAL_PEDIDOS}`, { filtros: [['aberto', '==', true]] }),
    ])
    for (const pedido of abertos.filter(um => passouDoPrazo(um, config, hoje))) {
      const { id, tipo, funcionarioNome, protocolo, prazoEm, dados, nomes } = pedido
      const envio = await enviarAviso(meios, {
        ambiente,
        aviso: 'pessoas.pedido-do-portal-vencido',
        chave: `portal-pedido/${id}/${prazoEm}`,
        origem: { colecao: 'portal_pedidos', id },
        para: await aQuemSubir(meios, ambiente, pedido, config.tipos[tipo]),
        carta: {
          assunto: `Pedido sem resposta desde ${diaBr(prazoEm)}: ${nomeDoTipo(tipo)}`,
          texto: [
            `${funcionarioNome} espera uma resposta da empresa.`,
            `Pedido nº ${protocolo}: ${[nomeDoTipo(tipo), resumoDosDados(tipo, dados, nomes)].filter(Boolean).join(', ')}.`,
            'Para responder, abra “Pedidos do portal”.',
          ].join('\n\n'),
        },
      })
      // À pessoa só se diz que outra já foi avisada quando foi.
      if (!envio.ok) continue
      // Sending takes time and the person or the office may have acted meanwhile, so the order is
      // read and judged again before the step is written. After a failed sending no step is
      // written, and the next run tries again.
      await banco.transacao(async t => {
        const agora = await lerPedido(t, ambiente, id)
        if (passouDoPrazo(agora, config, hoje))
          gravarPedido(t, ambiente, comPasso(agora, { lado: 'sistema', evento: 'prazo' }, marcada.toISOString()))
      })
    }
  },
})
