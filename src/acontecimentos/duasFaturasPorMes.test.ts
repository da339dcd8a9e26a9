/*
 * Bills a contract of 10,000.00 for September and receives it in cash, then undoes that and bills
 * the month again as 6,000.00 to the head office and 4,000.00 to the branch. faturarSetembro
 * builds the starting point and hands back the helpers the test goes on using; baixarOValor lowers
 * the old contract; the test cancels, reissues and checks cash, invoices and notes after October's
 * billing. Both cases share one store, so the company id goes into the record ids and the final
 * reads are filtered by it.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato, criarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { comAMudanca, porAcertarNosFaturados } from '@/faturamento/contratos/mesCobrado'
import { sugestoesDeReajuste } from '@/faturamento/contratos/reajusteContrato'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import type { PedidoDeEmissao } from '@/faturamento/emitir/tipos'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { emitirNotaDaFatura, pedirCancelamentoDaNfse } from '@/faturamento/notas/nfse'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * A 5 de outubro, o cliente quer a fatura em duas, uma para a matriz e outra para a filial, deste mês em diante; e a de setembro,
 * que já pagou em dinheiro, de novo. O que se cobra dos dois é, em todos os meses, o que se cobrava de um.
 */

const { em, gravar, ler, rotina, servidor } = await abrirCasa('2026-09-01')
const esperar = () => servidor.gatilhos.esperar()

const SETEMBRO: Mes = '2026-09'
const MOTIVO = 'O cliente quer uma fatura por CNPJ'
const justificativa = MOTIVO
const endereco = {
  cep: '24020-000',
  logradouro: 'Rua da Praia',
  numero: '1',
  bairro: 'Centro',
  cidade: 'Niterói',
  uf: 'RJ',
}
const MATRIZ = '11.444.777/0001-61'
const FILIAL = '11.444.777/0002-42'
const gravarMovimento =
  noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')

await gravar('config/servicos_fiscais', { municipios: [{ ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 }] })
await gravar('config/faturamento', { auditoria: { ligada: false } })

/** O contrato fez um ano, e ninguém o reajustou ainda. */
async function faturarSetembro(id: string) {
  // The clock goes back here because the first case leaves it in November, and the second has to
  // start from the same September.
  em('2026-09-01')
  const fiscal = { provedor: 'simulado', ambiente: 'homologacao', municipioIbge: '3303302', inscricaoMunicipal: '1' }
  await gravar(`empresas/${id}`, { nome: 'Sul', cnpj: '11.222.333/0001-81', regimeTributario: 'presumido', fiscal })
  for (const [qual, cnpj] of Object.entries({ matriz: MATRIZ, filial: FILIAL }))
    await gravar(`clientes/${qual}-${id}`, { nome: 'Porto', cnpj, enderecoFiscal: { ...endereco, complemento: '' } })
  // Withholdings of 11 and 5 percent take off 16 percent: 10,000.00 leaves 8,400.00 to receive,
  // 6,000.00 leaves 5,040.00 and 4,000.00 leaves 3,360.00. The last two add up to the first, which
  // is what the drawer must show.
  const termos: Partial<Contrato> = {
    ...{ empresaId: id, status: 'Ativo', diaVencimento: 20, descricao: 'Vigilância', enderecos: [endereco] },
    ...{ reajusteIndice: 'Dissídio da categoria', fiscal: { servicoId: 'vigilancia' } },
    retencoes: { inssRetido: true, inssPct: 11, issRetido: true, issPct: 5 },
  }
  const criar = async (qual: string, valorMensalCentavos: number, vigenciaInicio: string) => {
    const form = abrirContrato({ ...termos, clienteId: `${qual}-${id}`, valorMensalCentavos, vigenciaInicio })
    const novo = await criarContrato(camposDoContrato(form, {}, 'Marta', ''), await ler<Contrato>('contratos'))
    await esperar()
    return novo
  }
  const contratoId = await criar('matriz', 10_000_00, '2025-09-01')

  em('2026-10-01', '06:00')
  await rotina('faturarOMes')
  await esperar()
  em('2026-10-02')
  // A refusal comes back as text without an id, and throwing that text puts the cause in the
  // test's failure. The note needs the invoice id, so it comes second, and the wait lets the
  // triggers finish before the next step reads.
  const emitir = async (item: PedidoDeEmissao) => {
    const { faturaId, texto } = await emitirUmaFatura({ ...item, justificativa })
    if (!faturaId) throw new Error(texto)
    await emitirNotaDaFatura(faturaId)
    await esperar()
    return faturaId
  }
  const faturaId = await emitir({ tipo: 'contrato', contratoId, competencia: SETEMBRO })

  const gaveta = `gaveta-${id}`
  await gravar(`contas_financeiras/${gaveta}`, { apelido: 'Gaveta', tipo: 'caixinha', empresaId: id })
  // The drawer opens at zero, so its later balance is made up of this case's receipts and
  // reversals.
  const abertura = {
    tipo: 'abertura',
    valorCentavos: 0,
    dia: hoje(),
    responsavel: 'Marta',
    motivo: 'Abertura',
  } as const
  await gravarMovimento({ contaId: gaveta, movimento: abertura })
  // The balance seen equals the amount, so each receipt is meant to settle its invoice in full.
  // The key is built from the invoice id, which gives one key per invoice.
  const receber = async (qual: string, valorCentavos: number) => {
    const dinheiro = { em: hoje(), valorCentavos, saldoVistoCentavos: valorCentavos, contaBancariaId: gaveta }
    await acaoDaFatura({ acao: 'receber', faturaId: qual, chave: `de-${qual}`, ...dinheiro })
  }
  await receber(faturaId, 8_400_00)
  const naGaveta = async () =>
    (await ler<ContaFinanceira>('contas_financeiras')).find(um => um.id === gaveta)?.saldo?.valorCentavos
  return { id, contratoId, faturaId, criar, emitir, receber, naGaveta }
}

type Setembro = Awaited<ReturnType<typeof faturarSetembro>>

async function baixarOValor({ contratoId }: Setembro, valeDesde: string): Promise<string | null> {
  const contrato = (await ler<Contrato>('contratos')).find(({ id }) => id === contratoId)!
  const form = { ...abrirContrato(contrato), valorMensalCentavos: 6_000_00 }
  const campos = { ...camposDoContrato(form, contrato, 'Marta', ''), valeDesde }
  // The notice compares the contract as it was with the contract as it will be, so it is worked
  // out before the change is saved. With no billed month to settle, the list is empty and the
  // result is null.
  const depois = comAMudanca(contrato, { valorMensalCentavos: 6_000_00 }, valeDesde, hoje())
  const [dito = null] = porAcertarNosFaturados(contrato, depois, await ler<Fatura>('faturas'))
  await atualizarContrato(contrato, campos)
  await esperar()
  return dito
}

// When the change holds from September, the month already billed is 10,000.00 - 6,000.00 =
// 4,000.00 too high, and the contract itself can bill the new value. When it holds from October,
// the contract is still worth 10,000.00 in September, so the 6,000.00 is typed into a one-off
// request that is marked as charging the month.
test.each<[string, string, string, RegExp | null, (setembro: Setembro) => PedidoDeEmissao]>([
  [
    'muda já em setembro',
    'a',
    '2026-09-01',
    /^09\/2026 já saiu pelo valor de antes, .*4\.000,00 a mais/,
    ({ contratoId }) => ({ tipo: 'contrato', contratoId, competencia: SETEMBRO }),
  ],
  [
    'só muda em outubro, e a de setembro se digita',
    'b',
    '2026-10-01',
    null,
    ({ id, contratoId }) => ({
      tipo: 'avulsa',
      cobraOMes: true,
      idempotencia: `setembro-de-${id}`,
      corpo: {
        ...{ status: 'Prevista', clienteId: `matriz-${id}`, contratoId, competencia: SETEMBRO },
        ...{ valorCentavos: 6_000_00, dataVencimento: '2026-10-20' },
      },
    }),
  ],
])('o valor do contrato %s', async (_, id, valeDesde, frase, daMatriz) => {
  const setembro = await faturarSetembro(id)
  const { faturaId, criar, emitir, receber, naGaveta } = setembro

  em('2026-10-05')
  const dito = await baixarOValor(setembro, valeDesde)
  if (frase) expect(dito).toMatch(frase)
  else expect(dito).toBeNull()
  const daFilial = await criar('filial', 4_000_00, '2026-09-01')
  const nota = (await ler<NotaFiscalServico>('notas_fiscais')).find(uma => uma.faturaId === faturaId)!
  // The note is cancelled, and its triggers finish, before the invoice is. Cancelling the invoice
  // takes the 8,400.00 back out of the drawer; without that, the two new receipts would bring it
  // to 16,800.00.
  await pedirCancelamentoDaNfse(nota.id, MOTIVO)
  await esperar()
  const { texto } = await acaoDaFatura({ acao: 'cancelar', faturaId, motivo: MOTIVO })
  expect(texto).toMatch(/8\.400,00 que ela tinha recebido saíram das contas: .* lance-os nela\./)
  await receber(await emitir(daMatriz(setembro)), 5_040_00)
  await receber(await emitir({ tipo: 'contrato', contratoId: daFilial, competencia: SETEMBRO }), 3_360_00)
  // Entrou uma vez só.
  expect(await naGaveta()).toBe(8_400_00)

  em('2026-11-01', '06:00')
  await rotina('faturarOMes')
  await esperar()
  const faturas = (await ler<Fatura>('faturas')).filter(uma => uma.empresaId === id && uma.status !== 'Cancelada')
  const doMes = [...agruparPor(faturas, ({ competencia }) => competencia)].map(([mes, delas]) => [
    mes,
    ...delas.map(uma => `${uma.clienteId} ${uma.valorCentavos / 100} ${saldoDaFatura(uma) / 100}`).sort(),
  ])
  // September's invoices have been received, so their balances are zero; October's, billed by the
  // routine, still owe their net amounts.
  expect(doMes.sort()).toEqual([
    ['2026-09', `filial-${id} 4000 0`, `matriz-${id} 6000 0`],
    ['2026-10', `filial-${id} 4000 3360`, `matriz-${id} 6000 5040`],
  ])
  const notas = (await ler<NotaFiscalServico>('notas_fiscais')).filter(uma => uma.empresaId === id)
  expect(
    notas.map(({ situacao, tomador, valores }) => `${situacao} ${tomador.documento} ${valores.liquidoCentavos}`).sort(),
  ).toEqual(['autorizada 11444777000161 504000', 'autorizada 11444777000242 336000', 'cancelada 11444777000161 840000'])
  // Ficar com uma parte do serviço não é ter o preço reajustado.
  const contratos = (await ler<Contrato>('contratos')).filter(({ empresaId }) => empresaId === id)
  // toMatchObject also checks the length of an array, so the branch contract, not yet a year old,
  // must not be listed. The head office one must still be there, although its value has changed.
  expect(sugestoesDeReajuste({ contratos, hoje: hoje(), indices: null })).toMatchObject([
    { contratoId: setembro.contratoId, aniversarioISO: '2026-09-01', valorAtualCentavos: 6_000_00 },
  ])
})
