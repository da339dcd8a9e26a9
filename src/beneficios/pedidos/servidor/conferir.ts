import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { mesAnterior } from '@/data/calendario/dias'
import { emFatias } from '@/data/trabalho/emFatias'
import { contaNoPedido } from '../../contaCorrente/servidor/contaNoPedido'
import { travaDoArquivo } from '../../operadoras/arquivos/travaDoArquivo'
import { compraDoPedido, proporCompraEmFatias, propostaDeHoje } from '../montar'
import { type AcertoDe, linhasACongelar } from '../preparo'
import { diferencasDesdeOCongelamento } from '../proposta'
import { avisosDoPedido, travasDoPedido } from '../travasEAvisos'
import { pedidosDoAmbiente } from './guarda'
import { lerBaseDoPedido } from './lerBaseDoPedido'
import type { PedidoAberto } from './mover'

interface Leitura {
  banco: Banco
  /** Numa transação, os pedidos se leem por ela: dois congelamentos ao mesmo tempo não compram a mesma pessoa. */
  de: Banco | Transacao
  ambiente: string
}

/** O que o pedido compraria hoje, com o acerto de cada pessoa. */
export async function calcularOPedidoDeHoje({ banco, de, ambiente }: Leitura, { pedido }: PedidoAberto) {
  const { competencia, beneficio } = pedido
  const base = await lerBaseDoPedido(banco, ambiente, competencia)
  const pedidos = await pedidosDoAmbiente(de, ambiente).pedidos([
    ['competencia', 'in', [mesAnterior(competencia), competencia]],
    ['beneficio', '==', beneficio],
  ])
  const conta = await contaNoPedido({ banco, de, ambiente }, pedido, base, pedidos)
  const compra = await proporCompraEmFatias(base, compraDoPedido(pedido))
  const proposta = propostaDeHoje(pedido, pedidos, compra)
  const acertos = new Map(
    await emFatias(linhasACongelar(pedido, proposta), linha => [linha.funcionarioId, conta.acertoDe(linha)] as const),
  )
  const acertoDe: AcertoDe = ({ funcionarioId }) => acertos.get(funcionarioId) ?? null
  return { base, pedidos, conta, acertoDe, proposta }
}

/** A mesma resposta para a tela, para o ciente e para a aprovação. No rascunho, confere as linhas de hoje. */
export async function conferirOPedido(leitura: Leitura, aberto: PedidoAberto) {
  const { pedido, linhas: congeladas } = aberto
  const { base, pedidos, conta, acertoDe, proposta } = await calcularOPedidoDeHoje(leitura, aberto)
  const deHoje = { linhas: linhasACongelar(pedido, proposta, acertoDe), foraDoPedido: proposta.foraDoPedido }
  const nomes = new Map(congeladas?.linhas.map(({ funcionarioId, nome }) => [funcionarioId, nome]))
  const diferencas = congeladas ? diferencasDesdeOCongelamento(pedido, nomes, deHoje.linhas) : []
  const conferido = { ...base, pedido, linhas: congeladas ?? deHoje, pedidos, diferencas }
  return {
    base,
    deHoje,
    diferencas,
    semAbatimento: conta.semAbatimento(deHoje.linhas),
    travas: [...travasDoPedido(conferido), ...conta.travas, ...travaDoArquivo(pedido, congeladas, base)],
    avisos: [...avisosDoPedido(conferido), ...conta.avisos(deHoje.linhas, congeladas?.linhas)],
  }
}
