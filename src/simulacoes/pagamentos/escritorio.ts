import { noServidor } from '@nuvem/cliente/funcoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Dia } from '@/data/calendario/dias'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { decidirPagamento } from '@/financeiro/aprovar/decidir'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { gerarRemessaDeDespesas } from '@/financeiro/remessa/gerarRemessa'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import type { Vida } from '../paraTestes'
import { AS_CONTAS, CONTAS, contaDe, DAS_DUAS, EMPRESAS, type EmpresaId, type Mundo, POSTOS } from './mundo'

/* Quem lança, aprova e paga. */

const noCaixa =
  noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')
const entreContas =
  noServidor<typeof import('@/financeiro/servidor/transferirEntreContas.funcao')>('transferirEntreContas')

/** Uma recusa é uma resposta, e segue-se em frente; o resto é um defeito. */
export async function obedecer(ato: Promise<unknown>): Promise<boolean> {
  try {
    await ato
    return true
  } catch (erro) {
    if (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition') return false
    throw erro
  }
}

export async function abrirEscritorio({ banco, raiz, gravar, ler }: Vida['casa'], mundo: Mundo) {
  const lerConta = async (id: string) => ({ ...(await banco.ler<Despesa>(`${raiz}/despesas/${id}`))!, id })
  const pagadoras = Object.fromEntries(
    DAS_DUAS.map(id => {
      const conta = CONTAS[contaDe(id)].conta.slice(0, 5)
      const daEmpresa = { nomeEmpresa: EMPRESAS[id].slice(0, 28), cnpj: mundo.cnpjs[id] }
      return [id, { ...daEmpresa, bancoCodigo: '341', agencia: '1', conta } as const]
    }),
  ) as Record<EmpresaId, Parameters<typeof chaveDaContaQuePaga>[0]>

  await gravar('config/dp', { compras: { alcadas: [{ ateCentavos: 900_000_00, papel: 'Financeiro' }] } })
  await gravar('config/remessa', { contas: Object.values(pagadoras) })
  for (const id of DAS_DUAS) await gravar(`empresas/${id}`, { nome: EMPRESAS[id], cnpj: mundo.cnpjs[id] })
  const saldo = { valorCentavos: 3_000_000_00, em: `${mundo.meses[0]}-01`, origem: 'digitado' }
  for (const id of AS_CONTAS) await gravar(`contas_financeiras/${id}`, { tipo: 'corrente', ...CONTAS[id], saldo })
  await gravar('contas_financeiras/cartao', { apelido: 'Cartao da empresa', tipo: 'cartao', empresaId: 'e1' })
  await gravar('contas_financeiras/caixa', { apelido: 'Caixa da sede', tipo: 'caixinha', empresaId: 'e1' })
  for (const { id, nome, empresaId } of POSTOS) {
    const [clienteId, contratoId] = [id.replace('p', 'c'), id.replace('p', 'k')]
    await gravar(`clientes/${clienteId}`, { nome: `Condominio ${nome}` })
    await gravar(`contratos/${contratoId}`, { numero: contratoId, clienteId, empresaId, vigenciaInicio: '2025-01-01' })
    await gravar(`postos/${id}`, { nome, clienteId, contratoId })
  }
  for (const { id, nome, documento, pix } of mundo.fornecedores)
    await gravar(`fornecedores/${id}`, { nome, cnpj: documento, ...(pix && { chavePix: documento }) })
  for (const { id, nome, documento: cpf, empresaId, freelancer, salarioCentavos } of mundo.pessoas) {
    const vinculo = freelancer ? 'Freelancer' : 'CLT - Prazo Indeterminado'
    const ficha = { nome, cpf, empresaId, vinculo, salarioCentavos, status: 'Ativo', admissao: '2024-01-10' }
    await gravar(`funcionarios/${id}`, ficha)
  }

  async function aprovar(id: string): Promise<Despesa> {
    const conta = await lerConta(id)
    if (conta.status !== 'Pendente' || conta.aprovadoPor) return conta
    await obedecer(decidirPagamento(conta, 'aprovar'))
    return lerConta(id)
  }

  return {
    lancar: (id: string, campos: EscritaDeDespesa['campos']) => gravarOuFalhar([{ op: 'criar', id, campos }]),
    corrigirValor: (id: string, valorCentavos: number) =>
      gravarOuFalhar([{ op: 'mudar', id, campos: { valorCentavos } }]),

    /** "Pagar", com o saldo que a tela mostra, ou com os juros que vieram no boleto. */
    async pagarAMao(id: string, em: Dia, contaBancariaId: string, jurosCentavos = 0) {
      const saldoVistoCentavos = saldoAPagar(await aprovar(id))
      if (!saldoVistoCentavos) return
      const valorCentavos = saldoVistoCentavos + jurosCentavos
      const pagamento = { valorCentavos, saldoVistoCentavos, ...(jurosCentavos && { encargosCentavos: jurosCentavos }) }
      const daConta = { em, contaBancariaId, entreEmpresas: true }
      await obedecer(despesaAcao({ acao: 'pagar', despesaId: id, ...daConta, ...pagamento }))
    },

    desfazerPagamento: (despesaId: string) =>
      obedecer(despesaAcao({ acao: 'estornar', despesaId, motivo: 'Pagou-se outro valor' })),

    async mandarRemessa(empresaId: EmpresaId, dataPagamento: Dia, ids: string[]) {
      let totalVistoCentavos = 0
      for (const id of ids) totalVistoCentavos += saldoAPagar(await aprovar(id))
      const contaQuePaga = chaveDaContaQuePaga(pagadoras[empresaId])
      await obedecer(gerarRemessaDeDespesas({ ids, contaQuePaga, dataPagamento, totalVistoCentavos }))
    },

    transferir: (
      deContaId: string,
      paraContaId: string,
      valorCentavos: number,
      em: Dia,
      confirmouEntreEmpresas: boolean,
    ) => obedecer(entreContas({ deContaId, paraContaId, valorCentavos, em, confirmouEntreEmpresas })),

    noCaixa: (movimento: Parameters<typeof noCaixa>[0]['movimento']) =>
      obedecer(noCaixa({ contaId: 'caixa', movimento })),

    /** As contas da folha de um mês que ainda se devem. */
    async contasDaFolha(mes: string, empresaId: EmpresaId): Promise<(Despesa & { id: string })[]> {
      return (await ler<Despesa>('despesas')).filter(
        um =>
          um.origem === 'folha' &&
          um.competenciaFolha === mes &&
          um.empresaId === empresaId &&
          um.categoriaId !== 'cus-provisoes' &&
          saldoAPagar(um) > 0,
      )
    },
  }
}

export type Escritorio = Awaited<ReturnType<typeof abrirEscritorio>>
