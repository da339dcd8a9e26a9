import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import type { LinhaDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { abatimentosDoPedido, pedidosDoMesAnterior } from '../abatimentosDoPedido'
import { acertoParaOPedido, ultimaApuracaoDoPedido } from '../acertoParaOPedido'
import { avisoDeAcertoDivergente, avisoDeFaltaApurar, avisoDeSemBatida } from '../avisosDoPedido'
import { frequenciaNaConta } from '../mesNaConta'
import { lerContaDaEmpresa, lerLinhas } from './leituras'

interface Leitura {
  banco: Banco
  de: Banco | Transacao
  ambiente: string
}

async function abatimentoDoMesEmCurso(
  { banco, ambiente }: Leitura,
  pedido: PedidoBeneficio,
  base: BaseDoPedido,
  pedidos: readonly PedidoBeneficio[],
) {
  const [mes, agora] = [mesAnterior(pedido.competencia), new Date()]
  const queCompraram = pedidosDoMesAnterior(pedido, pedidos)
  const linhasDe = await lerLinhas(
    banco,
    ambiente,
    pedidos.filter(({ id }) => queCompraram.includes(id)),
  )
  const ponto = await lerRegistrosDoPonto(banco, ambiente, { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
  const fichas = mapaPorId(base.funcionarios)
  const frequencias = new Map<string, ReturnType<typeof frequenciaNaConta>['dias']>()
  function frequenciaDe(id: string) {
    // Quem não bate ponto pareceria ter faltado o mês inteiro.
    if (!ponto.pontos.has(id)) return null
    if (!frequencias.has(id)) frequencias.set(id, frequenciaNaConta(base, ponto, fichas.get(id)!, mes, agora).dias)
    return frequencias.get(id)
  }
  return abatimentosDoPedido({ pedido, pedidos, linhasDe, base, frequenciaDe, ate: base.hoje })
}

/** O que a conta corrente tem a dizer a um pedido em preparo. `doBeneficio` são os do mês dele e do anterior. */
export async function contaNoPedido(
  leitura: Leitura,
  pedido: PedidoBeneficio,
  base: BaseDoPedido,
  doBeneficio: readonly PedidoBeneficio[],
) {
  const conta = await lerContaDaEmpresa(leitura.de, leitura.ambiente, pedido)
  const { cabecalhos, retrato, estado, pedidos } = conta
  const ultima = ultimaApuracaoDoPedido({ pedido, ...conta })
  const emCurso = mesAnterior(pedido.competencia)
  const retratoAte = cabecalhos
    .map(({ competencia }) => competencia)
    .sort()
    .at(-1)
  const abatimentos =
    retratoAte && retratoAte >= emCurso ? null : await abatimentoDoMesEmCurso(leitura, pedido, base, doBeneficio)
  return {
    acertoDe: acertoParaOPedido({
      ...{ pedido, pedidos, retratoAte, desatualizadas: estado, abatimentoDe: abatimentos?.de },
      apuracoes: retrato ? [retrato] : [],
    }),
    travas: ultima?.trava ? [{ chave: 'apuracao', texto: ultima.trava }] : [],
    avisos: (deHoje: readonly LinhaDoPedido[], congeladas?: readonly LinhaDoPedido[]) => [
      ...avisoDeFaltaApurar(ultima),
      ...(abatimentos?.avisos ?? []).map((texto, i) => ({ chave: `abatimento-${i}`, texto })),
      ...(abatimentos ? avisoDeSemBatida(emCurso, congeladas ?? deHoje, abatimentos) : []),
      ...avisoDeAcertoDivergente(congeladas ?? [], deHoje),
    ],
  }
}
