import { coberturaDosPedidos } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { pedidosDoAcervo } from '@/beneficios/pedidos/demonstracao/pedidosDoAcervo'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import { ehProvisaoDaFolha } from '@/financeiro/custoDaFolha/categorias'
import { novoPedidoDaFolha } from '@/financeiro/custoDaFolha/pedidoDaFolha'
import { type LinhaDaPonte, type PonteDaFolha, ponteDaFolha } from '@/financeiro/custoDaFolha/ponteDaFolha'
import { comAsLinhas } from '../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada } from '../folhaFechada'

const DO_FINANCEIRO = 'Otávio Leal'

function contaPaga({ id, ...conta }: LinhaDaPonte): DocumentoDeExemplo {
  const { dataVencimento: em, valorCentavos } = conta
  const paga = {
    status: 'Pago',
    dataPagamento: em,
    valorPagoCentavos: valorCentavos,
    pagamentos: [{ em, valorCentavos }],
  }
  return { colecao: 'despesas', id, dados: { ...conta, previstoPara: em, ...(!ehProvisaoDaFolha(conta) && paga) } }
}

function lote(fechada: FolhaFechada, { despesas, totalCentavos }: PonteDaFolha, lancado: boolean): DocumentoDeExemplo {
  const { id, competencia, empresaId, fechadaPor: por, fechadaEm: em } = fechada
  const preparado = novoPedidoDaFolha({ competencia, quantos: despesas.length, totalCentavos, por, em })
  const marca = { estado: 'lancado', lancados: despesas.length, lancadoPor: DO_FINANCEIRO, lancadoEm: em }
  return { colecao: 'folha_pedidos', id, dados: { ...preparado, empresaId, ...(lancado && marca) } }
}

/** Os meses antigos foram lançados e pagos; do último fechado, um lote espera o Financeiro e o outro, o DP. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['beneficios/pedidos', 'folha/fechamento'],
  gerar(_, acervo) {
    const nomeDoPosto = new Map(acervo<Posto>('postos').map(({ id, nome }) => [id, nome]))
    const fechadas: FolhaFechada[] = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<never>(FOLHA_COM_LINHAS.linhas),
    )
    const pedidos = pedidosDoAcervo(acervo).map(({ pedido }) => pedido)
    return fechadas.flatMap(fechada => {
      const cobertos = coberturaDosPedidos(pedidos, fechada.competencia)
      const ponte = ponteDaFolha({ fechada, nomeDoPosto, cobertos, vencimento: fechada.pagamentoEm })
      if (fechadas.some(({ competencia }) => competencia > fechada.competencia))
        return [lote(fechada, ponte, true), ...ponte.despesas.map(contaPaga)]
      return fechada.empresaId === SERVICOS ? lote(fechada, ponte, false) : []
    })
  },
}
