import { proximaTarefa } from '@nuvem/cliente/tarefas'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { mesAnterior } from '@/data/calendario/dias'
import { emFatias } from '@/data/trabalho/emFatias'
import { contaNoPedido, lerParaAConta } from '../../contaCorrente/servidor/contaNoPedido'
import { travaDoArquivo } from '../../operadoras/arquivos/travaDoArquivo'
import { compraDoPedido, propostaDeHoje } from '../montar'
import { type AcertoDe, linhasACongelar } from '../preparo'
import { diferencasDesdeOCongelamento, identificacoesQueMudaram } from '../proposta'
import type { PedidoBeneficio } from '../tipos'
import { avisosDoPedido, travasDoPedido } from '../travasEAvisos'
import { pedidosDoAmbiente } from './guarda'
import { lerBaseDoPedido } from './lerBaseDoPedido'
import type { PedidoAberto } from './mover'
import { proporCompraEmLinhas } from './proporCompraEmLinhas'

interface Leitura {
  banco: Banco
  /** Numa transação, os pedidos se leem por ela: dois congelamentos ao mesmo tempo não compram a mesma pessoa. */
  de: Banco | Transacao
  ambiente: string
  trabalhos: Trabalhos
}

/** Quem se escolheu e ficou de fora ao congelar volta a tentar: o que lhe faltava pode já estar na ficha. */
function comTodosOsEscolhidos({ pedido, linhas }: PedidoAberto): PedidoBeneficio {
  if (pedido.recorte === 'todos' || !linhas) return pedido
  const deFora = linhas.foraDoPedido.map(({ funcionarioId }) => funcionarioId)
  return { ...pedido, pessoasIds: [...new Set([...pedido.pessoasIds, ...deFora])] }
}

/** O que o pedido compraria hoje, com o acerto de cada pessoa. */
export async function calcularOPedidoDeHoje(leitura: Leitura, aberto: PedidoAberto) {
  const { banco, de, ambiente, trabalhos } = leitura
  const pedido = comTodosOsEscolhidos(aberto)
  const { competencia, beneficio } = pedido
  const base = await lerBaseDoPedido(banco, ambiente, competencia)
  const pedidos = await pedidosDoAmbiente(de, ambiente).pedidos([
    ['competencia', 'in', [mesAnterior(competencia), competencia]],
    ['beneficio', '==', beneficio],
  ])
  const [compra, lido] = await Promise.all([
    proporCompraEmLinhas(base, compraDoPedido(pedido), trabalhos, ambiente),
    lerParaAConta(leitura, pedido, base),
  ])
  // Cada passo percorre todas as pessoas: entre um e outro, a vez é de quem espera pelo servidor.
  await proximaTarefa()
  const proposta = propostaDeHoje(pedido, pedidos, compra)
  await proximaTarefa()
  const linhas = linhasACongelar(pedido, proposta)
  const conta = await contaNoPedido(leitura, pedido, base, lido, { doBeneficio: pedidos, linhas })
  const acertos = new Map(await emFatias(linhas, linha => [linha.funcionarioId, conta.acertoDe(linha)] as const))
  const acertoDe: AcertoDe = ({ funcionarioId }) => acertos.get(funcionarioId) ?? null
  return { pedido, base, pedidos, conta, acertoDe, proposta }
}

/** A mesma resposta para a tela, para o ciente e para a aprovação. No rascunho, confere as linhas de hoje. */
export async function conferirOPedido(leitura: Leitura, aberto: PedidoAberto) {
  const { pedido, linhas: congeladas } = aberto
  const { pedido: inteiro, base, pedidos, conta, acertoDe, proposta } = await calcularOPedidoDeHoje(leitura, aberto)
  const deHoje = { linhas: linhasACongelar(inteiro, proposta, acertoDe), foraDoPedido: proposta.foraDoPedido }
  const nomes = new Map(congeladas?.linhas.map(({ funcionarioId, nome }) => [funcionarioId, nome]))
  const diferencas = congeladas
    ? [
        ...diferencasDesdeOCongelamento(pedido, nomes, deHoje.linhas),
        ...identificacoesQueMudaram(congeladas.linhas, deHoje.linhas),
      ]
    : []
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
