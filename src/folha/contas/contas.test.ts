/*
 * Exercises the posting of a closed folha to the Contas a Pagar against a test server, signed in
 * as Financeiro. Most tests build a small folha, close and post it through the local helper,
 * change something in the bank, post again and compare the expenses still alive. The rest check
 * the lot's state, the accountant's CSV and what the server refuses when called directly. The bank
 * is shared by the tests, so the collections they fill are emptied before each one.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { conflitosFolhaPedido } from '@/beneficios/pagar/conflitos'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { despesaGravar } from '@/financeiro/pagar/chamadas'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { FOLHA_COM_LINHAS, type FolhaFechada, idDaFolhaFechada } from '../folhaFechada'
import { csvDaFolha, nomeDoCsvDaFolha } from './exportacaoContador'
import { conferirFolhaNosLivros, contasDaFolha } from './folhaNosLivros'
import { lancarNoContasAPagar, type PedidoDeLancar } from './lancarNoContasAPagar'
import { mudarLote } from './mudarLote'
import { conferirPedidoDaFolha, novoPedidoDaFolha, type PedidoDaFolha } from './pedidoDaFolha'
import { ponteDaFolha } from './ponteDaFolha'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const AMBIENTE = lerOrgIdAtual()
const RAIZ = `orgs/${AMBIENTE}`

/**
 * With charges and provisions at zero, the whole cost falls into the salary line, so one amount in
 * a test gives one expense of the same amount.
 */
const SO_SALARIO = { fgts: 0, inssPatronal: 0, provisoes: 0 }
const COM_VT = {
  ...SO_SALARIO,
  custoTotal: 3100_00,
  custoBeneficios: 100_00,
  custoVTEmpresa: 100_00,
  descontoVT: 180_00,
}
const custa = (custoTotal: number) => ({ ...SO_SALARIO, custoTotal })
/**
 * Ids are built from month, company, posto and category, so posting the same folha again reaches
 * the same documents. The second form, without the company, is the one the test of old postings
 * uses.
 */
const SALARIO = 'folha_2026-05_e1_p1_cus-salario'
const DO_GRUPO = 'folha_2026-05_p1_cus-salario'

/**
 * People are numbered by position: the first is f0 in every folha built here, so two calls with
 * the same order describe the same people.
 */
const folha = (empresaId: string | null, ...gente: [string | null, Partial<ResultadoDaFolha>][]) =>
  ({
    id: idDaFolhaFechada('2026-05', empresaId),
    competencia: '2026-05',
    empresaId,
    pagamentoEm: '2026-06-05',
    linhas: gente.map(([postoId, r], i) => ({ funcionarioId: `f${i}`, postoId, r: resultadoDeTeste(r) })),
  }) as FolhaFechada

const gravar = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)
/**
 * Cancelled expenses stay in the bank, so they are filtered out here; a line that a new posting
 * cancels simply disappears from this map.
 */
const vivas = async () =>
  Object.fromEntries(
    (await banco.buscar<Despesa>(`${RAIZ}/despesas`))
      .filter(({ status }) => status !== 'Cancelada')
      .map(({ id, valorCentavos }) => [id, valorCentavos]),
  )
const fechar = (fechada: FolhaFechada) =>
  banco.transacao(t => gravarComLinhas(t, AMBIENTE, FOLHA_COM_LINHAS, fechada.id, fechada))
/**
 * Closes the folha in the bank before posting, because the server checks some writes against the
 * stored folha and not against what the caller sends.
 */
async function lancar(fechada: FolhaFechada, resto: Partial<PedidoDeLancar> = {}) {
  await fechar(fechada)
  return lancarNoContasAPagar({
    fechada,
    fechadas: [],
    lote: null,
    nomeDoPosto: new Map([['p1', 'Portaria']]),
    quem: 'Marta',
    nomeDaEmpresa: () => 'Beta',
    // Answers no by default: a test that unexpectedly meets the question about existing postings
    // gets null instead of an outcome.
    confirmar: async () => false,
    ...resto,
  })
}

beforeEach(async () => {
  // financeiro_config and usuarios are not emptied here, so the tests that write to them put them
  // back with onTestFinished. Emptying config reopens the months that a test closed.
  for (const colecao of ['despesas', 'beneficios_pedidos', 'extras', 'config', 'folha_pedidos'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
})

test('mais linhas do que cabem numa chamada, ou numa consulta, entram uma vez só, e somam o custo da folha', async () => {
  // 340 people with a posto give three lines each (salary, charges, provisions), 1020 in all, and
  // the one without a posto gives a single line: 1021. The second round must report the same
  // number and leave the bank with the same lines.
  const grande = folha('e1', [null, {}], ...Array.from({ length: 340 }, (_, i): [string, object] => [`p${i}`, {}]))
  for (const _ of [1, 2]) expect((await lancar(grande))?.frase).toMatch(/^1021 lançamentos da folha de 05\/2026 foram/)
  const valores = Object.values(await vivas())
  expect([valores.length, valores.reduce((a, b) => a + b)]).toEqual([1021, 341 * resultadoDeTeste().custoTotal])
})

test('duas pessoas lançam a mesma folha ao mesmo tempo: entra uma vez, e nenhuma lê que algo ficou de fora', async () => {
  const fechada = folha('e1', ['p1', custa(3000_00)])
  await fechar(fechada)
  // Both calls start before either ends. The one that finds the line already written must report
  // success as well, not something left out.
  const desfechos = await Promise.all([lancar(fechada), lancar(fechada)])
  expect(desfechos.map(desfecho => desfecho?.frase)).toEqual(
    Array(2).fill('1 lançamento da folha de 05/2026 foi para o Contas a Pagar, por posto.'),
  )
  expect(await vivas()).toEqual({ [SALARIO]: 3000_00 })
})

test('o lote que o Financeiro acaba de lançar já não se cancela, nem se prepara por cima', async () => {
  const fechada = folha('e1', ['p1', custa(3000_00)])
  const novo = novoPedidoDaFolha({ competencia: '2026-05', quantos: 1, totalCentavos: 3000_00, por: 'DP', em: 'hoje' })
  // The second argument is the lot as the caller last saw it, here none at all; the change goes in
  // only if the bank still agrees with it.
  await mudarLote(fechada.id, null, novo)
  await lancar(fechada, { lote: novo })
  // Both changes start from the prepared lot, which the posting has since turned into lancado, so
  // the stale view is refused.
  for (const mudanca of [{ estado: 'cancelado' } as const, novo])
    await expect(mudarLote(fechada.id, novo, mudanca)).rejects.toThrow('Outra pessoa mudou este lote')
  expect(await banco.ler(`${RAIZ}/folha_pedidos/${fechada.id}`)).toMatchObject({ estado: 'lancado' })
  // Starting from the current state, the same preparation is accepted: a posted lot can be
  // prepared again.
  await mudarLote(fechada.id, { estado: 'lancado' }, novo)
  expect(await banco.ler(`${RAIZ}/folha_pedidos/${fechada.id}`)).toMatchObject({ estado: 'preparado' })
})

test.each([null, 'cancelado', 'lancado'] as const)(
  'a folha que se lança com o lote %s fica lançada também para o RH, que não lê as contas',
  async estado => {
    const fechada = folha('e1', ['p1', custa(3000_00)])
    // The 9s are deliberately not this folha's numbers: lancados must come out as 1, counted from
    // what was posted and not copied from the old lot.
    const doDp = novoPedidoDaFolha({
      competencia: '2026-05',
      quantos: 9,
      totalCentavos: 9,
      por: 'DP',
      em: '2026-06-01',
    })
    const lote = estado && { ...doDp, estado, canceladoPor: null, lancadoEm: '2026-06-01' }
    if (lote) await gravar(`folha_pedidos/${fechada.id}`, lote)
    const antes = agoraEmISO()
    await lancar(fechada, { lote })
    const guardado = await banco.ler<PedidoDaFolha>(`${RAIZ}/folha_pedidos/${fechada.id}`)
    expect(guardado).toMatchObject({ competencia: '2026-05', estado: 'lancado', lancados: 1, canceladoEm: null })
    // ISO instants compare as text in time order, so the posting's moment has to be no earlier
    // than the one noted before it.
    expect(guardado!.lancadoEm! >= antes).toBe(true)
  },
)

test('os encargos vencem com a primeira das guias, e o resto no dia do pagamento', async () => {
  const vencimentos = async () =>
    Object.fromEntries(
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).map(um => [um.categoriaId, um.dataVencimento?.slice(5)]),
    )
  // One person with a posto and one without give each category a single expense, so the map by
  // category loses nothing.
  const fechada = folha('e1', ['p1', {}], [null, {}])
  await lancar(fechada)
  const noPagamento = { 'cus-salario': '06-05', 'cus-provisoes': '06-05', 'des-admin': '06-05' }
  // O dia 20 de junho de 2026 é um sábado.
  expect(await vencimentos()).toEqual({ ...noPagamento, 'cus-encargos': '06-19' })
  // With FGTS due on the 18th, that guide comes before the other and sets the date. The 18th is
  // then declared a holiday, which moves it back to the 17th. The same folha posted again must
  // also correct the date of the line already there.
  await gravar('financeiro_config/caixa', { compromissos: { fgtsDia: 18 } })
  onTestFinished(async () => void (await banco.apagar(`${RAIZ}/financeiro_config/caixa`)))
  await lancar(fechada, { feriadosExtras: ['2026-06-18'] })
  expect(await vencimentos()).toEqual({ ...noPagamento, 'cus-encargos': '06-17' })
})

test('sobre uma linha paga, o que cresce vira complemento, e o que encolhe ou some fica para o financeiro', async () => {
  await lancar(folha('e1', ['p1', custa(3000_00)]))
  await gravar(`despesas/${SALARIO}`, { status: 'Pago' })
  // The paid line is not touched: 3200 − 3000 = 200 goes into a separate expense with the suffix
  // _compl1. Back at 3000, that unpaid complement is no longer alive.
  await lancar(folha('e1', ['p1', custa(3200_00)]))
  expect(await vivas()).toEqual({ [SALARIO]: 3000_00, [`${SALARIO}_compl1`]: 200_00 })
  await lancar(folha('e1', ['p1', custa(3000_00)]))
  expect(await vivas()).toEqual({ [SALARIO]: 3000_00 })
  // At 2000 the folha costs less than what was paid, and with p2 in place of p1 the paid line has
  // no match at all. Neither can be settled by writing, so both come back as text in travadas.
  expect(await lancar(folha('e1', ['p1', custa(2000_00)]))).toMatchObject({
    deuCerto: false,
    quadro: { travadas: [expect.stringContaining('Nada foi regravado')] },
  })
  expect((await lancar(folha('e1', ['p2', custa(3000_00)])))?.quadro?.travadas).toEqual([
    expect.stringMatching(/^Salários — Portaria \(05\/2026\).*não está mais nesta folha/),
  ])
})

test('o que se descontou das pessoas e ficou na empresa não volta quando a folha se relança', async () => {
  const fechada = folha('e1', ['p1', custa(7000_00)])
  await lancar(fechada)
  // Of the 7000, 6700 was paid and the other 300 stayed in the company. The expense is first
  // lowered to 6700; posting again brings its value back to 7000, but keeps it Pago, with the 300
  // as a discount instead of an open balance.
  const pagamentos = [{ em: '2026-06-05', valorCentavos: 6700_00 }]
  await gravar(`despesas/${SALARIO}`, { pagamentos, valorPagoCentavos: 6700_00 })
  const baixar = { op: 'mudar' as const, id: SALARIO, campos: { valorCentavos: 6700_00 } }
  expect((await despesaGravar({ operacoes: [baixar] })).recusas).toEqual([])
  expect(await lancar(fechada)).toMatchObject({ deuCerto: true })
  expect(await vivas()).toEqual({ [SALARIO]: 7000_00 })
  expect(await banco.ler(`${RAIZ}/despesas/${SALARIO}`)).toMatchObject({ status: 'Pago', descontoCentavos: 300_00 })
})

// A pending VT line is cancelled when the order takes over, leaving 2820 + 280 = 3100. A paid one
// has to stay, so the same 100 is paid twice and the warning moves from avisos to travadas.
test.each([
  ['Pendente', { [SALARIO]: 2820_00, beneficio_vt: 280_00 }, 'avisos', 'foram canceladas'],
  [
    'Pago',
    { [SALARIO]: 2820_00, beneficio_vt: 280_00, 'folha_2026-05_e1_p1_cus-vt': 100_00 },
    'travadas',
    'pago duas vezes',
  ],
] as const)('o pedido de compra passa a pagar um vale %s', async (status, contas, lista, frase) => {
  const comVale = folha('e1', ['p1', COM_VT])
  await gravar('beneficios_pedidos/vt', {
    competencia: '2026-05',
    beneficio: 'VT',
    estado: 'aprovado',
    pessoasIds: ['f0'],
    totais: {},
    integral: { f0: 280_00 },
    calculados: { f0: 280_00 },
  })
  // The order exists but its expense does not yet, so this first posting still writes the VT line
  // of 100. It is the expense written below that makes the second posting see the voucher as
  // covered.
  await lancar(comVale)
  await gravar('despesas/folha_2026-05_e1_p1_cus-vt', { status })
  await gravar('despesas/beneficio_vt', { status: 'Pendente', valorCentavos: 280_00 })
  expect((await lancar(comVale))?.quadro?.[lista]).toEqual([expect.stringContaining(frase)])
  expect(await vivas()).toEqual(contas)
})

test('o pedido que pagava o vale de todos caiu depois: a folha, que não tem linha de vale, ainda o acusa', async () => {
  const pedido = {
    competencia: '2026-05',
    beneficio: 'VT',
    empresaId: 'e1',
    estado: 'aprovado',
    pessoasIds: ['f0'],
    totais: { totalCentavos: 280_00 },
    integral: { f0: 280_00 },
    calculados: { f0: 280_00 },
  }
  await gravar('beneficios_pedidos/vt', pedido)
  await gravar('despesas/beneficio_vt', { status: 'Pendente', valorCentavos: 280_00 })
  await lancar(folha('e1', ['p1', COM_VT]))
  // The order's expense was there from the start, so the folha has just the salary, already
  // without the discount: 3100 − 100 − 180 = 2820.
  expect(await vivas()).toEqual({ [SALARIO]: 2820_00, beneficio_vt: 280_00 })
  // The cancelled order is built in memory and handed over directly; the bank keeps the approved
  // one. The folha left the voucher to the order and the order fell, so nobody pays it.
  const caiu = { ...pedido, id: 'vt', estado: 'cancelado' } as unknown as PedidoBeneficio
  expect(conflitosFolhaPedido(await banco.buscar(`${RAIZ}/despesas`), [caiu])).toMatchObject([
    { tipo: 'nenhuma-fonte', competencia: '2026-05', empresaId: 'e1' },
  ])
})

// An old expense has no company in its id, so its value tells whose it is: 5000 is the group's
// folha, 2000 is e2's, and 1234 matches none. It gives way to the new line when it belongs to the
// whole group or is cancelled, and stays beside it when it is e2's. In the other cases the old one
// stays alone, since adding the new line could pay twice.
test.each<[string, object, string, string[]]>([
  ['do grupo inteiro', { valorCentavos: 5000_00 }, 'Relance também a folha de Beta', [SALARIO]],
  ['da outra empresa', { valorCentavos: 2000_00 }, 'ficou intacto', [SALARIO, DO_GRUPO]],
  ['de ninguém', { valorCentavos: 1234_00 }, 'não diz de qual empresa', [DO_GRUPO]],
  ['feito à mão', { origem: null }, 'NÃO foi feito pela ponte', [DO_GRUPO]],
  ['já pago', { status: 'Pago' }, 'A linha nova NÃO foi gravada', [DO_GRUPO]],
  ['cancelado', { status: 'Cancelada' }, '', [SALARIO]],
])('lançamento antigo, sem empresa, %s', async (_, antigo, frase, ficam) => {
  const fechadas = [folha(null, ['p1', custa(5000_00)]), folha('e2', ['p1', custa(2000_00)])]
  for (const outra of fechadas) await fechar(outra)
  await gravar(`despesas/${DO_GRUPO}`, { origem: 'folha', status: 'Pendente', valorCentavos: 3000_00, ...antigo })
  // The text is searched in the whole board, so the test does not fix which of its lists carries
  // the message.
  expect(JSON.stringify((await lancar(folha('e1', ['p1', custa(3000_00)]), { fechadas }))?.quadro)).toContain(frase)
  expect(Object.keys(await vivas())).toEqual(ficam)
})

test('com folha já lançada à mão pergunta antes; num mês que o financeiro fechou, o servidor recusa', async () => {
  const salarios = { dataCompetencia: '2026-05-10', valorCentavos: 1_00 }
  // Digitada, ou vinda por uma planilha, que traz a categoria por extenso.
  for (const categoria of [{ categoriaLegado: 'Salários' }, { categoriaId: 'cus-salario' }]) {
    await gravar('despesas/manual', { ...salarios, ...categoria })
    // Null is the outcome of a posting given up at the question, since the helper's confirmar
    // answers no.
    expect(await lancar(folha('e1', ['p1', {}]))).toBeNull()
  }
  await gravar('config/dp', { fechadoAte: '2026-05' })
  // The user agrees, and the caller does not say that the month is closed; the refusal therefore
  // comes from the server, which reads config/dp. The manual expense is still the only one alive.
  const desfecho = await lancar(folha('e1', ['p1', custa(3000_00)]), { confirmar: async () => true })
  expect(desfecho?.quadro?.travadas).toEqual([expect.stringContaining('está FECHADA')])
  expect(await vivas()).toEqual({ manual: 1_00 })
})

test('a pergunta diz o que já está lançado, também o salário que uma linha do banco criou noutro mês', async () => {
  const multa = { descricao: 'Multa do FGTS — Davi', categoriaId: 'cus-salario', dataCompetencia: '2026-05-10' }
  await gravar('despesas/multa', { ...multa, valorCentavos: 4_212_00 })
  const ana = resultadoDeTeste(custa(3000_00))
  await gravar('funcionarios/f0', { nome: 'Ana', cpf: '529.982.247-25' })
  const doBanco = (id: string, em: string, valorCentavos: number) => {
    // The bank's text carries the employee's CPF, which links the transfer to Ana although its
    // category and month are not those of a salary.
    const conciliacao = { fitid: id, em, memo: 'PIX 52998224725' }
    const campos = { descricao: `Pix ${id}`, categoriaId: 'des-outras', dataCompetencia: em, dataPagamento: em }
    return gravar(`despesas/${id}`, { ...campos, valorCentavos, conciliacao, criadoPelaLinha: id })
  }
  // Of the three transfers to Ana, the first has both the amount of her net pay and the folha's
  // payment date. The uniform has another amount and the last falls on another day, so neither is
  // listed.
  await doBanco('salario', '2026-06-05', ana.liquido)
  await doBanco('uniforme', '2026-06-05', 80_00)
  await doBanco('tarde', '2026-06-30', ana.liquido)
  let mensagem = ''
  await lancar(folha('e1', ['p1', ana]), {
    confirmar: async pedido => {
      mensagem = pedido.mensagem!
      return false
    },
  })
  // Currency formatting puts a non-breaking space after R$, and the message has line breaks; all
  // become plain spaces first. The two spaces before the closing question are what is left of a
  // blank line.
  expect(mensagem.replace(/\s/g, ' ')).toMatch(
    /^Já existem 2 lançamento.* • Multa do FGTS — Davi, R\$ 4\.212,00 • Pix salario, R\$ [\d.,]+ \(desfaça na Conciliação a linha de 05\/06\/2026\) {2}Lançar/,
  )
})

test('a folha que encareceu depois de o mês fechar: só a diferença entra, no primeiro mês aberto', async () => {
  await lancar(folha('e1', ['p1', custa(6000_00)]))
  await gravar('config/dp', { fechadoAte: '2026-06' })
  const relancar = (custo: number) => lancar(folha('e1', ['p1', custa(custo)]), { fechadoAte: '2026-06' })
  // The first round writes the 500 above the closed month's 6000, dated in July because June is
  // closed too. The second must count that complement as already posted and add nothing.
  for (const _ of [1, 2]) expect(await relancar(6500_00)).toMatchObject({ deuCerto: true })
  expect(await vivas()).toEqual({ [SALARIO]: 6000_00, [`${SALARIO}_compl1`]: 500_00 })
  expect(await banco.ler(`${RAIZ}/despesas/${SALARIO}_compl1`)).toMatchObject({ dataCompetencia: '2026-07-01' })
  // A folha that got cheaper would mean lowering a line of a closed month, which is refused.
  expect((await relancar(5000_00))?.quadro?.travadas).toEqual([expect.stringContaining('está FECHADA')])
})

test('quem mudou de posto, escrito depois de o mês fechar, não se paga duas vezes; o que encareceu entra', async () => {
  await lancar(folha('e1', ['p1', custa(6000_00)], ['p2', custa(3000_00)], ['p3', custa(1000_00)]))
  const lancadas = await vivas()
  await gravar('config/dp', { fechadoAte: '2026-06' })
  // p1 falls by 1600 and p2 rises by 1600, so that money is already in the books under another
  // posto. Of the total, 10000 to 10500, just the 500 of p3 is really new, and it alone becomes a
  // complement.
  const mudou = folha('e1', ['p1', custa(4400_00)], ['p2', custa(4600_00)], ['p3', custa(1500_00)])
  for (const _ of [1, 2]) {
    const { quadro } = (await lancar(mudou, { fechadoAte: '2026-06' }))!
    expect(quadro?.travadas.join()).toMatch(/1\.600,00 a mais já contam noutra linha.*está FECHADA/)
    expect(await vivas()).toEqual({ ...lancadas, 'folha_2026-05_e1_p3_cus-salario_compl1': 500_00 })
  }
})

test.each<[string, Partial<Despesa>, object?]>([
  ['o boleto do plano de saúde, numa folha sem outros benefícios', { categoriaId: 'cus-saude', empresaId: 'e1' }],
  ['o salário que outra empresa do grupo lança à mão', { categoriaId: 'cus-salario', empresaId: 'e2' }],
  ['as férias pagas antes de se lançar a folha', { categoriaId: 'cus-provisoes', empresaId: 'e1' }],
  ['a diária de um posto', { categoriaId: 'cus-salario' }, { data: '2026-04-30', valorCentavos: 900_00 }],
])('%s não dobra nada, e não se pergunta por ele', async (_, conta, diaria) => {
  if (diaria) await gravar('extras/x', { ...diaria, status: 'enviado' })
  await gravar('despesas/manual', { ...conta, dataCompetencia: '2026-05-10', valorCentavos: 900_00 })
  // Since confirmar would answer no, an outcome with deuCerto proves that nothing was asked.
  expect(await lancar(folha('e1', ['p1', {}]))).toMatchObject({ deuCerto: true })
})

test('a folha refeita depois de lançada, com lote ou sem ele, diz o que está nos livros até se relançar', async () => {
  const nosLivros = async (fechada: FolhaFechada) =>
    conferirFolhaNosLivros(
      ponteDaFolha({ fechada }),
      contasDaFolha(fechada, await banco.buscar<Despesa>(`${RAIZ}/despesas`)),
    )
  // The 7000 of e2 is in the same month and posto, and must not enter the sum of e1.
  await lancar(folha('e2', ['p1', custa(7000_00)]))
  await lancar(folha('e1', ['p1', custa(3000_00)], ['p2', custa(2000_00)]))
  await gravar(`despesas/${SALARIO}`, { status: 'Pago' })
  const maisCara = folha('e1', ['p1', custa(3500_00)], ['p2', custa(2000_00)])
  expect((await nosLivros(maisCara)).texto).toMatch(
    /^No Contas a Pagar estão R\$\s5\.000,00, e a folha dá R\$\s5\.500,00: relance\.$/,
  )
  await lancar(maisCara)
  // The paid 3000 and its complement of 500 count together as the 3500 of p1.
  expect(await nosLivros(maisCara)).toEqual({ confere: true, texto: 'Lançada no Contas a Pagar.' })
  // The total is still 5500, but divided differently between the postos: an equal sum is not
  // enough to match.
  const deOutroModo = folha('e1', ['p1', custa(4000_00)], ['p2', custa(1500_00)])
  expect(await nosLivros(deOutroModo)).toMatchObject({ confere: false })
})

test('o lote diz o que mudou desde que foi preparado', () => {
  const lote = novoPedidoDaFolha({
    competencia: '2026-05',
    quantos: 10,
    totalCentavos: 50_000_00,
    por: 'Rosa',
    em: '2026-06-02T12:00:00Z',
  })
  // Just the length of the list matters here: 12 − 10 = +2 lines, and 49000 − 50000 = −1000.
  expect(conferirPedidoDaFolha(lote, { despesas: Array(12), totalCentavos: 49_000_00 }).texto).toMatch(
    /MUDOU desde então \(\+2 lançamento\(s\) e −R\$\s1\.000,00\)/,
  )
})

test('o arquivo do contador: 35 colunas, o aviso da estimativa, os lançamentos e os totais', () => {
  const falta = {
    id: 'l',
    natureza: 'faltasAnteriores',
    valorCentavos: 108_44,
    pedidoCentavos: 108_44,
    descricao: null,
    referencia: '2026-03',
  } as const
  const linhas = [{ baseFgtsDoAcidente: 100_00 }, { inssPatronalEstimado: 'Falta o FAP.', lancamentos: [falta] }].map(
    r => ({
      func: { nome: '=Ana' },
      postoNome: '',
      r: resultadoDeTeste(r),
    }),
  )
  // The title row is skipped and the warning set apart; what is left is the header, two people and
  // the totals, four rows.
  const [, aviso, ...tabela] = csvDaFolha(linhas, '05/2026')
    .split('\n')
    .map(linha => linha.split(';'))
  expect(aviso?.[0]).toMatch(/de 1 colaborador\(es\) é ESTIMATIVA.*Falta o FAP/)
  expect(tabela.map(({ length }) => length)).toEqual([35, 35, 35, 35])
  expect(tabela[0]!.slice(22, 24)).toEqual(['Base do INSS', 'Base do FGTS'])
  // The accident base of 100,00 enters the FGTS base and not the INSS one: 3253,12 + 100,00 =
  // 3353,12.
  expect(tabela[1]!.slice(22, 24)).toEqual(['3253,12', '3353,12'])
  // A name starting with = gets an apostrophe in front, so that a spreadsheet shows it as text
  // instead of calculating it.
  expect(tabela[2]).toMatchObject({ 1: `"'=Ana"`, 34: '"Faltas de mês anterior (ref. 03/2026): -108,44"' })
  expect(tabela[3]).toMatchObject({ 1: '"TOTAL (2 colaboradores)"', 7: '', 21: '5948,30', 31: 'sim', 33: '108,44' })
  expect(nomeDoCsvDaFolha('2026-05', 'Exemplo Ágil Ltda.')).toBe('folha-exemplo-agil-ltda-2026-05.csv')
})

test('quem não insere lança a folha que fechou, e nenhuma conta com o nome dela', async () => {
  const permissoes = (acoes: object) => gravar(`usuarios/${servidor.uids.Financeiro}`, { permissoes: { acoes } })
  await permissoes({ inserir: false, editar: true })
  onTestFinished(async () => void (await permissoes({ inserir: true, editar: true })))
  const fechada = folha('e1', ['p1', custa(3000_00)])
  expect(await lancar(fechada)).toMatchObject({ deuCerto: true })
  // Once the line is paid, a dearer folha can enter just as a complement, which is the creation
  // tried below.
  await gravar(`despesas/${SALARIO}`, { status: 'Pago' })

  const [linha] = ponteDaFolha({ fechada: folha('e1', ['p1', custa(3200_00)]) }).despesas
  const { id, ...campos } = linha!
  const criar = (outroId: string, mais: object) =>
    despesaGravar({ operacoes: [{ op: 'criar', id: outroId, campos: { ...campos, valorCentavos: 200_00, ...mais } }] })
  const complemento = `${id}_compl1`
  // The values come from a folha of 3200 that exists only in memory; the stored one still says
  // 3000, so no complement is due.
  await expect(criar(complemento, {})).rejects.toThrow('não estão na folha fechada')
  await fechar(folha('e1', ['p1', custa(3200_00)]))
  // Now 3200 − 3000 = 200 is due, but every detail has to match the stored folha: another id, one
  // cent more, a supplier's name or another month is enough for a refusal.
  for (const [outroId, mais] of [
    ['inventada', {}],
    [complemento, { valorCentavos: 200_01 }],
    [complemento, { fornecedorNome: 'Eu' }],
    [complemento, { competenciaFolha: '2026-04' }],
  ] as const)
    await expect(criar(outroId, mais)).rejects.toThrow('não estão na folha fechada')
  expect((await criar(complemento, {})).ids).toEqual([complemento])
})

test('sem passar pela tela, não se mexe no que foi pago, não se paga, e o RH não lança', async () => {
  await gravar('despesas/paga', { origem: 'folha', status: 'Pendente', valorCentavos: 9_00, valorPagoCentavos: 1_00 })
  await gravar('despesas/manual', { status: 'Pendente', valorCentavos: 1_00 })
  // These are refused one by one, without an exception: the call returns and its list of ids is
  // empty. The first expense is protected by the 1,00 already paid, although its status is still
  // Pendente.
  for (const operacao of [
    { op: 'apagar', id: 'paga' },
    { op: 'apagar', id: 'manual' },
    { op: 'mudar', id: 'paga', campos: { valorCentavos: 2_00 } },
    { op: 'mudar', id: 'manual', campos: { origem: 'folha' } },
    { op: 'criar', id: 'paga', campos: { valorCentavos: 2_00, dataCompetencia: '2026-05-01' } },
  ] as const)
    expect((await despesaGravar({ operacoes: [operacao] })).ids).toEqual([])
  // The cast gets past the type, which does not accept a paid amount here; the server has to
  // reject the field by itself.
  const pagar = { op: 'mudar', id: 'manual', campos: { valorPagoCentavos: 1_00 } } as never
  await expect(despesaGravar({ operacoes: [pagar] })).rejects.toMatchObject({ code: 'invalid-argument' })
  const negado = { code: 'permission-denied' }
  await expect(setItem('despesas', 'manual', { valorCentavos: 2_00 })).rejects.toMatchObject(negado)
  // The session stays with RH from here on, and beforeEach does not sign in again, so a test
  // placed after this one would not run as Financeiro.
  await entrarNoTeste(servidor, 'RH')
  await expect(despesaGravar({ operacoes: [{ op: 'apagar', id: 'paga' }] })).rejects.toMatchObject(negado)
  await expect(setItem('folha_pedidos', '2026-05__e1', { estado: 'lancado' })).rejects.toMatchObject(negado)
})
