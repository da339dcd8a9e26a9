import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { mesesEmVolta } from '@/financeiro/conciliacao/casar/carimbos'
import { ofxDeExemplo } from '@/financeiro/conciliacao/casar/demonstracao/ofx'
import { naOrdemDoExtrato } from '@/financeiro/conciliacao/casar/lerOfx'
import { servicoDeConciliacao } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import type { LoteDaConciliacao, SessaoDeConciliacao, TransacaoDoExtrato } from '@/financeiro/conciliacao/casar/tipos'
import { guardarNoHistorico, lerArquivoDoExtrato } from '@/financeiro/conciliacao/extratos/arquivoDoExtrato'
import { quemSeConhece } from '@/financeiro/conciliacao/linhas/donoDoDocumento'
import { ehSalarioDaFolha, JANELA_DA_FOLHA } from '@/financeiro/conciliacao/linhas/folha'
import { montarLinhasNaTela, type PedidoDasLinhas } from '@/financeiro/conciliacao/linhas/montarLinhasNaTela'
import type { LinhaNaTela } from '@/financeiro/conciliacao/linhas/tipos'
import type { ContaFinanceira, Transferencia } from '@/financeiro/contas/tipos'
import type { Fornecedor } from '@/financeiro/fornecedores/tipos'
import { contasQueAindaSeLancam } from '@/financeiro/recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '@/financeiro/recorrentes/tipos'
import { lerAtorAtual } from '@/sessao/atual'
import type { Vida } from './paraTestes'

interface DaPagina extends Partial<Pick<PedidoDasLinhas, 'funcionarios' | 'categorias' | 'aprendizado'>> {
  lerDevidos?: (periodo: Periodo) => Promise<PedidoDasLinhas['devidos']>
}
export type Tela = NonNullable<Awaited<ReturnType<ReturnType<typeof abrirConciliacao>['verTela']>>>

/** O extrato que se importa, e o que a tela da conciliação mostra dele. */
export function abrirConciliacao({ banco, raiz, ler }: Vida['casa']) {
  const lerConta = async (id: string) => ({
    ...(await banco.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${id}`))!,
    id,
  })

  async function importar(contaId: string, linhas: readonly Omit<TransacaoDoExtrato, 'tipo'>[], periodo: Periodo) {
    const conta = await lerConta(contaId)
    const texto = ofxDeExemplo({ transacoes: linhas, ...periodo, conta: conta.conta }).join('\n')
    const arquivo = new File([texto], `${contaId}-${periodo.ate}.ofx`, { type: 'application/x-ofx' })
    for (const lido of await lerArquivoDoExtrato(arquivo)) {
      const { extratoId } = await guardarNoHistorico(lido, conta, lerAtorAtual()!)
      await servicoDeConciliacao.importar({ extratoId })
    }
  }

  /** A fila da conta, com os títulos que a página lê; nula quando não há fila. */
  async function verTela(contaId: string, { lerDevidos, ...daPagina }: DaPagina = {}) {
    const contas = await ler<ContaFinanceira>('contas_financeiras')
    const conta = contas.find(({ id }) => id === contaId)!
    const sessaoId = conta.conciliacaoAbertaId
    if (!sessaoId) return null
    const { de, ate } = (await banco.ler<SessaoDeConciliacao>(`${raiz}/conciliacoes/${sessaoId}`))!
    const lotes = await banco.buscar<LoteDaConciliacao>(`${raiz}/conciliacoes_lotes`, {
      filtros: [['sessaoId', '==', sessaoId]],
    })
    const [antes, depois] = [somarDias(de!, -JANELA_DA_FOLHA), somarDias(ate!, JANELA_DA_FOLHA)]
    const meses = new Set(mesesEmVolta(de!, ate!))
    const aVista = ({ status, dataPagamento, mesesConciliados = [] }: Fatura | Despesa) =>
      ['Prevista', 'Emitida', 'Pendente'].includes(status) ||
      (!!dataPagamento && dataPagamento >= antes && dataPagamento <= depois) ||
      mesesConciliados.some(mes => meses.has(mes))
    const [faturas, despesas] = [
      (await ler<Fatura>('faturas')).filter(aVista),
      (await ler<Despesa>('despesas')).filter(aVista),
    ]
    const [clientes, fornecedores] = [await ler<Cliente>('clientes'), await ler<Fornecedor>('fornecedores')]
    const [faturaDe, despesaDe, clienteDe, fornecedorDe] = [
      mapaPorId(faturas),
      mapaPorId(despesas),
      mapaPorId(clientes),
      mapaPorId(fornecedores),
    ]
    const sobreOTitulo: PedidoDasLinhas['sobreOTitulo'] = ({ lado, id }) => {
      if (lado === 'fatura') {
        const fatura = faturaDe.get(id)
        const cliente = clienteDe.get(fatura?.clienteId ?? '')
        return { nome: cliente?.nome, documento: cliente?.cnpj, empresaId: fatura?.empresaId }
      }
      const despesa = despesaDe.get(id)
      if (!despesa) return {}
      const documento = despesa.fornecedorDocumento || fornecedorDe.get(despesa.fornecedorId ?? '')?.cnpj
      const { fornecedorNome: nome, empresaId } = despesa
      return { nome, documento, empresaId, deFolha: ehSalarioDaFolha(despesa) }
    }
    const cadastrados = quemSeConhece(clientes, fornecedores)
    const [transferencias, empresas] = [await ler<Transferencia>('transferencias'), await ler<Empresa>('empresas')]
    const porLancar = contasQueAindaSeLancam({
      ...{ contas: await ler<ContaFixa>('contas_fixas'), lancadas: await ler<Despesa>('despesas') },
      ...{ hoje: hoje(), ate: ate! },
    })
    const { linhas } = montarLinhasNaTela({
      porLancar,
      devidos: await lerDevidos?.({ de: de!, ate: ate! }),
      ...{ faturas, despesas, contaId, transferencias, empresas, de, ate, sobreOTitulo, cadastrados, clientes },
      ...{ funcionarios: new Map(), categorias: new Map(), resolvidas: new Map(), ...daPagina },
      linhas: lotes.flatMap(lote => lote.linhas.map(linha => ({ ...linha, loteId: lote.id }))).sort(naOrdemDoExtrato),
      contas: contas.filter(({ ativo }) => ativo !== false),
      contratos: await ler<Contrato>('contratos'),
      nomesDeClientes: new Map(clientes.map(({ id, nome }) => [id, nome])),
    })
    const alvo = ({ fitid, transacao }: LinhaNaTela) => ({ sessaoId, loteId: transacao.loteId!, fitid })
    return {
      conta,
      contas,
      linhas,
      faturas,
      despesas,
      faturaDe,
      clientes,
      cadastrados,
      transferencias,
      sobreOTitulo,
      alvo,
    }
  }

  return { importar, verTela }
}
