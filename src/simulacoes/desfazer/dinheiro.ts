import { atualizarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { OPERADORAS_VR_VA } from '@/beneficios/operadoras/fornecedoras'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { compraAcao } from '@/financeiro/comprar/compraAcao'
import { servicoDeConciliacao } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { pagoDaDespesa, saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { COLECAO_DECIMOS_FECHADOS, idDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { gravarCancelamento, gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { pagarAdiantamento } from '../familias/escritorio'
import { abrirTesouraria } from '../salarios/pagamentos'
import { faturaDeOutubro } from './clientes'
import { type Atos, type Gemeo, HOJE, MES, MOTIVO, type Mundo } from './gemeos'

/* O que se paga, a quem vende e a quem trabalha, e o que o banco diz disso. */

const transferir =
  noServidor<typeof import('@/financeiro/servidor/transferirEntreContas.funcao')>('transferirEntreContas')
const desfazerFerias =
  noServidor<typeof import('@/afastamentos/ferias/servidor/desfazerPagamentoDasFerias.funcao')>(
    'desfazerPagamentoDasFerias',
  )
const adiantamento =
  noServidor<typeof import('@/folha/adiantamento/servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')
const montarPedido =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoMontar.funcao')>('beneficioPedidoMontar')
const noPedido =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoAcao.funcao')>('beneficioPedidoAcao')

export function atosDasContas(mundo: Mundo): Atos {
  const { lerUm } = mundo
  const lerConta = ({ conta }: Gemeo) => lerUm<Despesa>('despesas', conta)

  async function pagar(gemeo: Gemeo) {
    const { conta: despesaId, banco: contaBancariaId } = gemeo
    const valorCentavos = saldoAPagar(await lerConta(gemeo))
    const pagamento = { em: HOJE, contaBancariaId, valorCentavos, saldoVistoCentavos: valorCentavos }
    await despesaAcao({ acao: 'pagar', despesaId, ...pagamento })
    return async () => {
      const pagoVistoCentavos = pagoDaDespesa(await lerConta(gemeo))
      await despesaAcao({ acao: 'estornar', despesaId, motivo: MOTIVO, pagoVistoCentavos })
    }
  }

  type Linha = Parameters<typeof servicoDeConciliacao.desfazer>[0]['linha']

  /** Uma linha do extrato, e o que se faz com ela. */
  async function naLinha(
    { marca, banco: contaId }: Gemeo,
    valorCentavos: number,
    resolver: (linha: Linha) => Promise<unknown>,
  ) {
    const tipo = valorCentavos > 0 ? 'CREDIT' : 'DEBIT'
    const linha = {
      contaId,
      transacao: { fitid: `${marca}${valorCentavos}`, data: HOJE, valorCentavos, memo: 'PIX', tipo },
    }
    await resolver(linha)
    return () => servicoDeConciliacao.desfazer({ linha })
  }

  return {
    'lançar uma conta, e excluí-la': {
      async fazer({ marca, empresa: empresaId }) {
        const id = `outra-${marca}`
        const campos = { descricao: 'Chaveiro', valorCentavos: 90_00, categoriaId: 'des-outras', empresaId }
        const datas = { dataCompetencia: HOJE, dataVencimento: `${MES}-20` }
        await gravarOuFalhar([{ op: 'criar', id, campos: { ...campos, ...datas } }])
        return () => despesaAcao({ acao: 'excluir', despesaId: id, motivo: MOTIVO })
      },
    },
    'excluir uma conta, e restaurá-la': {
      async fazer({ conta: despesaId }) {
        await despesaAcao({ acao: 'excluir', despesaId, motivo: MOTIVO })
        return () => despesaAcao({ acao: 'restaurar', despesaId, motivo: MOTIVO })
      },
    },
    pagar: { fazer: pagar },
    'mudar o valor de uma conta': {
      async fazer({ conta: id }) {
        const mudar = (valorCentavos: number) => gravarOuFalhar([{ op: 'mudar', id, campos: { valorCentavos } }])
        await mudar(1_100_00)
        return () => mudar(1_000_00)
      },
    },
    'conciliar um pagamento': {
      fazer: gemeo =>
        naLinha(gemeo, -1_000_00, linha =>
          servicoDeConciliacao.conciliarPar({ linha, colecao: 'despesas', tituloId: gemeo.conta }),
        ),
    },
    'conciliar o que se pagou à mão': {
      antes: pagar,
      fazer: gemeo =>
        naLinha(gemeo, -1_000_00, linha =>
          servicoDeConciliacao.confirmarBaixas({ linha, baixas: [{ colecao: 'despesas', tituloId: gemeo.conta }] }),
        ),
    },
    'conciliar um recebimento': {
      async fazer(gemeo) {
        const fatura = await faturaDeOutubro(mundo, gemeo)
        return naLinha(gemeo, saldoDaFatura(fatura), linha =>
          servicoDeConciliacao.conciliarPar({ linha, colecao: 'faturas', tituloId: fatura.id }),
        )
      },
    },
    'conciliar o recebimento de uma parte': {
      async fazer(gemeo) {
        const { id } = await faturaDeOutubro(mundo, gemeo)
        const escolhidos = [{ lado: 'fatura' as const, id, descricao: 'A fatura de outubro' }]
        return naLinha(gemeo, 4_000_00, linha => servicoDeConciliacao.conciliarConjunto({ linha, escolhidos }))
      },
    },
    'criar uma despesa da linha do extrato': {
      fazer: gemeo =>
        naLinha(gemeo, -77_00, linha => {
          const dados = {
            colecao: 'despesas',
            categoriaId: 'des-outras',
            descricao: 'Café',
            fornecedorNome: 'Bar',
          } as const
          return servicoDeConciliacao.criarTitulo({ linha, dados })
        }),
    },
    'ignorar uma linha do extrato': {
      fazer: gemeo =>
        naLinha(gemeo, -5_00, linha => servicoDeConciliacao.ignorar({ linha, motivo: 'Tarifa já lançada' })),
    },
    'transferência que veio no extrato': {
      fazer: gemeo =>
        naLinha(gemeo, -800_00, linha => servicoDeConciliacao.transferir({ linha, outraContaId: gemeo.outroBanco })),
    },
    'transferir, e devolver': {
      async fazer({ banco, outroBanco }) {
        const mandar = (deContaId: string, paraContaId: string) =>
          transferir({ deContaId, paraContaId, valorCentavos: 500_00, em: HOJE })
        await mandar(banco, outroBanco)
        return () => mandar(outroBanco, banco)
      },
    },
    'pedir uma compra, e cancelá-la': {
      async fazer({ empresa: empresaId }) {
        const itens = [{ id: 'i', descricao: 'Sabão', quantidade: 2 }]
        const { id: compraId } = await compraAcao({
          acao: 'criar',
          empresaId,
          requisicao: { itens, justificativa: 'Acabou' },
        } as Parameters<typeof compraAcao>[0])
        return () => compraAcao({ acao: 'mudar', compraId: compraId!, estado: 'cancelado' })
      },
    },
  }
}

export function atosDaFolha(mundo: Mundo): Atos {
  const { gravar, fecharFolha, lerOnde, banco } = mundo
  const tesouraria = abrirTesouraria(mundo)
  const ferias = { inicio: `${MES}-16`, dias: 20, vendidos: 0, adianta13: false }

  return {
    'dar um prêmio': {
      async fazer({ marca, ana: funcionarioId, empresa: empresaId }) {
        const id = `premio-${marca}`
        const premio = { natureza: 'gratificacao', valorCentavos: 200_00, descricao: 'Prêmio', origem: 'avulso' }
        const deQuem = { funcionarioId, funcionarioNome: funcionarioId, empresaId, competencia: MES }
        const { recusas } = await gravarLancamentos([{ id, ...deQuem, ...premio }])
        if (recusas.length) throw new Error(recusas[0]!.erro)
        return () => gravarCancelamento(id, MOTIVO)
      },
    },
    'fechar a folha de outubro': {
      async fazer({ empresa }) {
        const id = await fecharFolha('2026-10', empresa, `${MES}-12`, ['empresa-do-grupo'])
        return () => mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
      },
    },
    'pagar as férias': {
      antes: ({ ana }) => tesouraria.marcarFerias(ana, ferias),
      async fazer({ ana }) {
        const [marcadas] = await lerOnde('ferias', 'funcionarioId', ana)
        await tesouraria.pagarFerias(ana, marcadas!.id)
        return () => desfazerFerias({ feriasId: marcadas!.id, motivo: MOTIVO })
      },
    },
    'pagar o adiantamento': {
      antes: ({ ana }) => gravar(`funcionarios/${ana}`, { adiantamentoQuinzenalPct: 40 }),
      async fazer({ empresa: empresaId }) {
        await pagarAdiantamento(MES, empresaId)
        return () => adiantamento({ acao: 'reabrir', competencia: MES, empresaId, motivo: MOTIVO })
      },
    },
    'fechar a 1ª parcela do 13º': {
      async fazer({ empresa }) {
        await abrirTesouraria(mundo, { empresaId: empresa }).fecharParcela(2026, 'primeira', `${MES}-30`)
        const fechada = docDoAmbiente(COLECAO_DECIMOS_FECHADOS, idDoDecimoFechado(2026, 'primeira', empresa))
        const reabertura = { reabertaPor: 'Marta', motivoReabertura: MOTIVO }
        return () => atualizarDocumento(fechada, { situacao: 'reaberta', reabertaEm: agoraEmISO(), ...reabertura })
      },
    },
    'pedir o vale-refeição, e cancelá-lo': {
      async fazer({ empresa: empresaId }) {
        const operadora = OPERADORAS_VR_VA[0]!.id
        const compra = { competencia: '2026-12', beneficio: 'VR', empresaId, operadora, forma: 'boleto' } as const
        const { ids } = await montarPedido({ chave: novoId(), ...compra })
        return async () => {
          const { linhasVersao } = (await pedidosDoAmbiente(banco, AMBIENTE_DE_TESTE).pedido(ids[0]!))!
          await noPedido({ pedidoId: ids[0]!, linhasVersao, acao: 'cancelar', motivo: MOTIVO })
        }
      },
    },
  }
}
