/*
 * Takes one proposal through acceptance, contract, time clock, measurement, invoices and bank
 * receipts, and checks that the quarter's books agree to the cent with what those steps produced.
 * They share one test server and one simulated clock, and later steps use records left by earlier
 * ones: the contract brings the post, the punches feed the measurement, the closed measurement
 * feeds the invoice, and the receipts settle it. Moving a step or a date therefore changes the
 * figures expected further down.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { Posto } from '@/escalas/tipos'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import type { PedidoDeEmissao } from '@/faturamento/emitir/tipos'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { fechamentoDaMedicao } from '@/faturamento/medir/faturaDaMedicao'
import { apurarNoServidor, fecharMedicao, gravarMedicao } from '@/faturamento/medir/gravarMedicao'
import { paraMontar, postosDaMedicao } from '@/faturamento/medir/montarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { resumoDoMesParaOContador } from '@/financeiro/fechamento/pacote/resumoDoMesParaOContador'
import { lerTitulosDoPeriodo } from '@/financeiro/periodo/servidor/lerTitulosDoPeriodo'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { deckPadrao } from '../../apresentacao/deck'
import { dadosDeTeste } from '../../apresentacao/paraTestes'

// Date alone is faked: timeouts keep running for real, so awaited server calls can still finish.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T15:00:00Z') })
const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const ler = async <T>(caminho: string) => (await banco.ler<T>(`${RAIZ}/${caminho}`))!
const TOKEN = 'a1'.repeat(20)
const ENVIADA_EM = '2026-12-20T12:00:00.000Z'
const GUARDA = { cargo: 'Vigilante', quantidade: 2, modo: 'pessoas', jornada: '12x36' }

/**
 * Signs in again after the clock jumps, so that the session belongs to the new date.
 */
async function irPara(dia: string) {
  vi.setSystemTime(new Date(`${dia}T15:00:00Z`))
  await entrarNoTeste(servidor, 'Financeiro')
}

/**
 * Stores a proposal already sent, accepts it through the public function as the client would, and
 * then generates the contract as the signed-in user. ENVIADA_EM is both in the stored paper and in
 * the acceptance, so the two speak of the same sending.
 */
async function aceitarAProposta(): Promise<string> {
  const { d, r } = dadosDeTeste()
  // The paper goes through JSON before it is stored, which drops undefined fields and leaves plain
  // data.
  const papel = { itens: [GUARDA], estrutura: [], inicioVigencia: '2027-01', empresaId: 'e', clienteId: 'c' }
  await gravar('propostas/p', {
    status: 'Enviada',
    numero: '2026/0001',
    tokenPublico: TOKEN,
    valores: { totalMensalCentavos: 9_300_00, totalAnualCentavos: 0, pessoas: 2, enviadaEm: '2026-12-20' },
    papelEnviado: JSON.parse(
      JSON.stringify({ ...papel, dados: d, resultado: r, marca: {}, em: ENVIADA_EM, apresentacao: deckPadrao() }),
    ),
    clienteId: 'c',
    itens: [],
  })
  const publica = noServidor<typeof import('./propostaPublica.funcao')>('propostaPublica')
  const link = { orgId: AMBIENTE_DE_TESTE, propostaId: 'p', token: TOKEN }
  await publica({ ...link, acao: 'aceitar', nome: 'Dora Lima', cargo: '', enviadaEm: ENVIADA_EM })
  const gerar = noServidor<typeof import('./gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
  return (await gerar({ propostaId: 'p' })).contratoId
}

test('do aceite ao caixa, cada sala mostra ao centavo o que a anterior lhe deu', async () => {
  await Promise.all([
    gravar('config/faturamento', { auditoria: { ligada: false } }),
    gravar('clientes/c', { nome: 'Clube Solar' }),
    gravar('empresas/e', { nome: 'Atalaia' }),
    gravar('contas_financeiras/banco', { apelido: 'Banco', empresaId: 'e' }),
  ])
  await irPara('2026-12-28')
  const contratoId = await aceitarAProposta()
  const contrato = () => ler<Contrato>(`contratos/${contratoId}`)
  expect(await contrato()).toMatchObject({ valorMensalCentavos: 9_300_00, vigenciaInicio: '2027-01-01' })
  // Reads the contract afresh on every call, because the form is built from the stored version and
  // saved against it; an older copy would miss the readjustment written in between.
  async function editar(mudanca: object) {
    const deAgora = await contrato()
    const form = { ...abrirContrato(deAgora), ...mudanca }
    await atualizarContrato(deAgora, camposDoContrato(form, deAgora, 'Marta', hoje()))
  }
  const { retencoes } = abrirContrato(await contrato())
  const reter = { ...retencoes, inssRetido: true, irrfRetido: true, pccRetido: true, pccPela: 'lei' }
  // Service starts on the 15th, which leaves 17 of January's 31 days to be charged.
  await editar({ vigenciaInicio: '2027-01-15', retencoesLigadas: true, retencoes: reter })

  const [posto] = await banco.buscar<Posto>(`${RAIZ}/postos`)
  // In 12x36 a person works every other day. With base days one day apart, ana and bia alternate
  // and one shift is due each day.
  for (const [id, diaBase] of Object.entries({ ana: '2027-01-15', bia: '2027-01-16' })) {
    const turno = { tipoJornada: '12x36', diaBase, horaEntrada: '07:00', horaSaida: '19:00' }
    await gravar(`funcionarios/${id}`, { nome: id, admissao: '2026-12-01' })
    await gravar(`escalas/${id}`, { funcionarioId: id, postoId: posto!.id, status: 'Ativo', ...turno })
  }
  // Records the punches, then measures, saves and closes the month, and returns the measurement's
  // id. The punches must be stored before apurarNoServidor runs, since the comparison is made on
  // the server. 09:58Z is 06:58 at UTC-3, two minutes before the 07:00 start.
  async function medir(competencia: string, batidas: string[], pontosObtidos = 0): Promise<string> {
    const batida = { postoId: posto!.id, tipo: 'Entrada' }
    await Promise.all(batidas.map(dia => gravar(`pontos/${dia}`, { ...batida, data: `${dia}T09:58:00.000Z` })))
    const deAgora = await contrato()
    const montadaCom = paraMontar(deAgora, competencia)
    const nova: Medicao = {
      id: '',
      contratoId,
      clienteId: 'c',
      clienteNome: 'Clube Solar',
      competencia,
      status: 'Aberta',
      postos: postosDaMedicao(deAgora, [posto!], montadaCom.valorCentavos, competencia),
      montadaCom,
      indicadores: [{ id: 'i', nome: 'Uniforme', pontosMaximos: 10, pontosObtidos }],
    }
    const { comparacao } = await apurarNoServidor(nova)
    // The first comparison is spread over every post, which works here because the measurement is
    // built with a single post.
    const medida = { ...nova, postos: nova.postos.map(um => ({ ...um, ...comparacao[0] })) }
    const id = await gravarMedicao(medida, nova)
    const guardada = await ler<Medicao>(`medicoes/${id}`)
    // The invoice draft is taken apart from the rest because it still has to receive the id of the
    // measurement it comes from.
    const { faturaPronta, ...fechada } = fechamentoDaMedicao(guardada, { contrato: deAgora }, agoraEmISO())
    await fecharMedicao(id, guardada, { ...fechada, faturaPronta: { ...faturaPronta, medicaoId: id } })
    return id
  }
  const lerFatura = (id: string) => ler<Fatura>(`faturas/${id}`)
  // Sums up an invoice as number, gross value and open balance in reais, read from the stored
  // record rather than from the reply.
  async function emitir(pedido: PedidoDeEmissao) {
    const { faturaId } = await emitirUmaFatura(pedido)
    const fatura = await lerFatura(faturaId!)
    return { id: faturaId!, deve: `nº ${fatura.numero} ${fatura.valorCentavos / 100} ${saldoDaFatura(fatura) / 100}` }
  }
  // Both ends are included and the days in faltou are taken out: from 15 to 31 without the 20th
  // there are 16 days.
  const diasDe = (mes: string, de: number, ate: number, ...faltou: number[]) =>
    Array.from({ length: ate - de + 1 }, (_, i) => de + i)
      .filter(dia => !faltou.includes(dia))
      .map(dia => `${mes}-${String(dia).padStart(2, '0')}`)
  // Settles one bank line against one or more invoices. Whatever the line brings beyond their
  // balances goes to encargos, and shows up later as juros in the books.
  const receber = (fitid: string, data: string, valorCentavos: number, ...ids: string[]) =>
    servico.conciliarConjunto({
      linha: { contaId: 'banco', transacao: { fitid, data, valorCentavos, memo: '', tipo: '' } },
      escolhidos: ids.map(id => ({ lado: 'fatura', id, descricao: id })),
      destinoDaSobra: 'encargos',
    })

  // O reajuste de fevereiro já está no contrato quando janeiro se mede: 17 dias de 9.300, menos um turno de 17.
  await irPara('2027-02-02')
  const reajuste = {
    em: '2027-02-01',
    indice: 'IPCA',
    percentualPct: 5.38,
    deCentavos: 9_300_00,
    paraCentavos: 9_800_00,
  }
  await banco.atualizar(`${RAIZ}/contratos/${contratoId}`, { valorMensalCentavos: 9_800_00, reajustes: [reajuste] })
  // 9,300 × 17/31 is 5,100, and one shift in 17 is worth 300, hence 4,800. Had the new price of
  // 9,800 been used, the month would come out higher.
  const janeiro = await emitir({ tipo: 'medicao', medicaoId: await medir('2027-01', diasDe('2027-01', 15, 31, 20)) })
  // Saem 11% de INSS, 1% de IRRF e, de 2027 em diante, só 1% de CSLL.
  expect(janeiro.deve).toBe('nº 1 4800 4176')
  // The client reports withholding INSS and IRRF but no CSLL, so the amount to receive rises from
  // 4,176 to 4,800 − 528 − 48 = 4,224.
  const retido = { inss: 528_00, irrf: 48_00, pcc: 0, iss: 0, baseInss: 4_800_00 }
  await acaoDaFatura({ acao: 'retencoes-do-cliente', faturaId: janeiro.id, retido })
  await irPara('2027-03-02')
  // A part payment: 2,000 in February leaves 2,224 open, and the March line pays that plus 44.48
  // of interest.
  await receber('a', '2027-02-10', 2_000_00, janeiro.id)
  await receber('b', '2027-03-01', 2_224_00 + 44_48, janeiro.id)

  // 9.800 menos dois turnos de 28, e 1% de glosa. Cancelada, a fatura sai de novo já sem o IRRF que o cliente não retém.
  const medicaoId = await medir('2027-02', diasDe('2027-02', 1, 28, 5, 9), 10)
  // Each of February's 28 shifts is worth 350, so two absences leave 9,100, and the 1% deduction
  // leaves 9,009. Withholding 13% takes 1,171.17, and 7,837.83 remains.
  const errada = await emitir({ tipo: 'medicao', medicaoId })
  await acaoDaFatura({ acao: 'cancelar', faturaId: errada.id, motivo: 'O cliente não retém o IRRF' })
  await editar({ retencoes: { ...reter, irrfRetido: false } })
  // The same measurement is invoiced again after the cancellation. It takes number 3, as number 2
  // stays with the cancelled invoice, and at 12% withheld the balance is 9,009 − 1,081.08 =
  // 7,927.92.
  const fevereiro = await emitir({ tipo: 'medicao', medicaoId })
  const corpo = {
    status: 'Prevista',
    clienteId: 'c',
    empresaId: 'e',
    competencia: '2027-02',
    dataVencimento: '2027-03-10',
  } as const
  const extra = await emitir({
    tipo: 'avulsa',
    idempotencia: 'ronda-extra',
    corpo: { ...corpo, valorCentavos: 500_00 },
  })
  expect([errada, fevereiro, extra].map(({ deve }) => deve)).toEqual([
    'nº 2 9009 7837.83',
    'nº 3 9009 7927.92',
    'nº 4 500 500',
  ])
  await irPara('2027-04-02')
  // One bank line of 8,436.35 pays two invoices: 7,927.92 and 500, with 8.43 left over as
  // interest. It is a function because the same receipt is repeated after being undone.
  const asDuas = () => receber('c', '2027-03-11', 7_927_92 + 500_00 + 8_43, fevereiro.id, extra.id)
  await asDuas()

  // Reads the three months in one go and then summarises each, so revenue counted in its month of
  // service and cash counted on its day of receipt come from the same titles.
  const noLivro = async () => {
    const meses = ['2027-01', '2027-02', '2027-03']
    const titulos = await lerTitulosDoPeriodo(banco, AMBIENTE_DE_TESTE, { de: meses[0]!, ate: meses[2]!, caixa: true })
    return meses.map(competencia => {
      const { dre, dfc } = resumoDoMesParaOContador({ ...titulos, competencia, empresaId: 'e' })
      const { receitaBrutaCentavos: receita, retidoNaFonteCentavos: retido, receitasFinanceirasCentavos: juros } = dre
      return { receita, retido, juros, recebido: dfc.totais.recebidoCentavos }
    })
  }
  const trimestre = await noLivro()
  // February's revenue is 9,009 + 500, without the cancelled invoice. March has no revenue of its
  // own, yet receives 2,268.48 + 8,436.35 = 10,704.83, of which 44.48 + 8.43 = 52.91 is interest.
  expect(trimestre).toEqual([
    { receita: 4_800_00, retido: 576_00, juros: 0, recebido: 0 },
    { receita: 9_509_00, retido: 1_081_08, juros: 0, recebido: 2_000_00 },
    { receita: 0, retido: 0, juros: 52_91, recebido: 10_704_83 },
  ])
  // Over the quarter nothing is left owing: 14,309.00 + 52.91 − 1,657.08 = 12,704.83, which is
  // what came in.
  expect(somaDe(trimestre, mes => mes.receita + mes.juros - mes.retido - mes.recebido)).toBe(0)

  // Com março fechado, o recebimento não se desfaz; reaberto o mês, desfeito e refeito, os livros voltam a ser os mesmos.
  const desfazer = () =>
    servico.desfazer({
      linha: {
        contaId: 'banco',
        transacao: { fitid: 'c', data: '2027-03-11', valorCentavos: 8_436_35, memo: '', tipo: '' },
      },
    })
  await gravar('config/dp', { fechadoAte: '2027-03' })
  await expect(desfazer()).rejects.toThrow('FECHADA')
  await gravar('config/dp', {})
  await desfazer()
  // With the joint receipt gone, March keeps just the settlement of January's invoice: 2,224 +
  // 44.48.
  expect((await noLivro())[2]).toMatchObject({ juros: 44_48, recebido: 2_268_48 })
  await asDuas()
  expect(await noLivro()).toEqual(trimestre)
})
