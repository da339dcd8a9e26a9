import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import type { AvisoDoPedido, LinhaDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { abatimentosDoPedido, pedidosDoMesAnterior } from '../abatimentosDoPedido'
import { acertoParaOPedido, ultimaApuracaoDoPedido } from '../acertoParaOPedido'
import { avisoDeAcertoDivergente, avisoDeFaltaApurar, avisoDePontoNaoLido, avisoDeSemBatida } from '../avisosDoPedido'
import type { DiaDaFrequencia } from '../diasRealizados'
import { frequenciaNaConta } from '../mesNaConta'
import { batidasReunidas, lerContaDaEmpresa, lerLinhas, percorrerOPonto } from './leituras'

interface Leitura {
  banco: Banco
  de: Banco | Transacao
  ambiente: string
}

/** Sem o ponto o pedido ainda sai, e o fechamento acerta; com metade dele, só uns seriam descontados. */
async function lerFrequencias({ banco, ambiente }: Leitura, pedido: PedidoBeneficio, base: BaseDoPedido) {
  const mes = mesAnterior(pedido.competencia)
  const agora = new Date()
  const noPedido = new Set(pedido.pessoasIds)
  const fichas = mapaPorId(
    base.funcionarios.filter(
      ({ id, empresaId }) => noPedido.has(id) || (pedido.recorte === 'todos' && (empresaId ?? '') === pedido.empresaId),
    ),
  )
  const frequencias = new Map<string, DiaDaFrequencia[] | undefined>()
  try {
    await percorrerOPonto(
      banco,
      ambiente,
      { mes, pessoasIds: [...fichas.keys()], fonte: batidasReunidas },
      (id, ponto) => {
        // Quem não bate ponto pareceria ter faltado o mês inteiro; a margem lida é de outros meses.
        const { dias, batidas } = ponto.pontos.has(id)
          ? frequenciaNaConta(base, ponto, fichas.get(id)!, mes, agora)
          : {}
        if (batidas?.some(({ desconsiderada }) => !desconsiderada))
          frequencias.set(
            id,
            dias?.map(({ data, status, trabalhadoMin }) => ({ data, status, trabalhadoMin })),
          )
      },
    )
    return { frequencias, falha: null }
  } catch (erro) {
    if (!(erro instanceof ErroDaNuvem)) throw erro
    frequencias.clear()
    return { frequencias, falha: mensagemDeErro(erro, 'ler o ponto') }
  }
}

async function abatimentoDoMesEmCurso(
  leitura: Leitura,
  pedido: PedidoBeneficio,
  base: BaseDoPedido,
  pedidos: readonly PedidoBeneficio[],
) {
  const queCompraram = pedidosDoMesAnterior(pedido, pedidos)
  const linhasDe = await lerLinhas(
    leitura.banco,
    leitura.ambiente,
    pedidos.filter(({ id }) => queCompraram.includes(id)),
  )
  const { frequencias, falha } = await lerFrequencias(leitura, pedido, base)
  const frequenciaDe = (id: string) => frequencias.get(id)
  return { falha, ...abatimentosDoPedido({ pedido, pedidos, linhasDe, base, frequenciaDe, ate: base.hoje }) }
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
      pedido,
      pedidos,
      retratoAte,
      desatualizadas: estado,
      abatimentoDe: abatimentos?.de,
      apuracoes: retrato ? [retrato] : [],
    }),
    /** Por que nada do mês em curso saiu da linha de cada pessoa; só sabe das que passaram por `acertoDe`. */
    semAbatimento: (linhas: readonly LinhaDoPedido[]): Record<string, string> =>
      Object.fromEntries(
        linhas.flatMap(({ funcionarioId }) => {
          const porque = abatimentos?.porque(funcionarioId)
          return porque ? [[funcionarioId, porque]] : []
        }),
      ),
    travas: ultima?.trava ? [{ chave: 'apuracao', texto: ultima.trava }] : [],
    avisos: (deHoje: readonly LinhaDoPedido[], congeladas?: readonly LinhaDoPedido[]): AvisoDoPedido[] => [
      ...avisoDeFaltaApurar(ultima),
      ...(abatimentos?.avisos ?? []).map((texto, i) => ({ chave: `mes-corrente-leitura-${i}`, texto })),
      ...(abatimentos?.falha ? [avisoDePontoNaoLido(emCurso, abatimentos.falha, abatimentos.faltaDoPonto)] : []),
      ...(abatimentos ? avisoDeSemBatida(emCurso, congeladas ?? deHoje, abatimentos) : []),
      ...avisoDeAcertoDivergente(congeladas ?? [], deHoje),
    ],
  }
}
