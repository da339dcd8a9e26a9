/*
 * Builds demonstration documents: for each closed payroll, one batch record in 'folha_pedidos' and
 * one account in 'despesas' per bridge line. It starts from what earlier parts generated, so
 * `depoisDe` must keep the benefit orders and the closings ahead of it. The amounts come from
 * ponteDaFolha, with the benefit coverage worked out for each closing's month.
 */
import { coberturaDosPedidos } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { pedidosDoAcervo } from '@/beneficios/pedidos/demonstracao/pedidosDoAcervo'
import type { Dia } from '@/data/calendario/dias'
import { PADRAO_DOS_COMPROMISSOS } from '@/data/calendario/vencimentos'
import type { DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import { comAsLinhas } from '../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada } from '../folhaFechada'
import { ehProvisaoDaFolha } from './categoriasDaFolha'
import { diaDosEncargos } from './diasDaFolha'
import { novoPedidoDaFolha } from './pedidoDaFolha'
import { type LinhaDaPonte, type PonteDaFolha, ponteDaFolha } from './ponteDaFolha'

const DO_FINANCEIRO = 'Otávio Leal'

/** No dia em que vence sai tudo, menos o que só se provisiona. */
function conta({ id, ...linha }: LinhaDaPonte, hoje: Dia): DocumentoDeExemplo {
  const { dataVencimento: em, valorCentavos } = linha
  // Days compare as text, and strictly: a line due on the 7th is paid when `hoje` is the 8th and
  // still open on the 7th. Provisions stay unpaid however old they are.
  const paga = em < hoje && !ehProvisaoDaFolha(linha)
  const pagamento = {
    status: 'Pago',
    dataPagamento: em,
    valorPagoCentavos: valorCentavos,
    pagamentos: [{ em, valorCentavos }],
  }
  return { colecao: 'despesas', id, dados: { ...linha, previstoPara: em, ...(paga && pagamento) } }
}

/**
 * The batch takes the closing's own id. `lancado` is spread last so that its state prevails over
 * the one that comes with a new request.
 */
function lote(fechada: FolhaFechada, { despesas, totalCentavos }: PonteDaFolha): DocumentoDeExemplo {
  const { id, competencia, empresaId, fechadaPor: por, fechadaEm: em } = fechada
  const preparado = novoPedidoDaFolha({ competencia, quantos: despesas.length, totalCentavos, por, em })
  const lancado = { estado: 'lancado', lancados: despesas.length, lancadoPor: DO_FINANCEIRO, lancadoEm: em }
  return { colecao: 'folha_pedidos', id, dados: { ...preparado, empresaId, ...lancado } }
}

/** Fechada a folha, o Financeiro a lança no mesmo dia. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['beneficios/pedidos', 'folha/fechamento'],
  gerar(hoje, acervo) {
    const nomeDoPosto = new Map(acervo<Posto>('postos').map(({ id, nome }) => [id, nome]))
    // Headers and lines are kept in two collections and have to be joined before the bridge is
    // computed.
    const fechadas: FolhaFechada[] = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<never>(FOLHA_COM_LINHAS.linhas),
    )
    const pedidos = pedidosDoAcervo(acervo).map(({ pedido }) => pedido)
    return fechadas.flatMap(fechada => {
      const cobertos = coberturaDosPedidos(pedidos, fechada.competencia)
      const ponte = ponteDaFolha({
        fechada,
        nomeDoPosto,
        cobertos,
        vencimento: fechada.pagamentoEm,
        vencimentoDosEncargos: diaDosEncargos(fechada.competencia, PADRAO_DOS_COMPROMISSOS),
      })
      return [lote(fechada, ponte), ...ponte.despesas.map(linha => conta(linha, hoje))]
    })
  },
}
