/*
 * Exercises approvals end to end on a test server: a test writes source documents, signs in under
 * some role, calls the server functions, and reads back the requests in `aprovacoes` and the
 * history in `aprovacoes_decisoes`. Triggers fill both after a write, so the reading helpers wait
 * for them first. Before each test the policy and the Financeiro sign-in are put back, and tests
 * that need another role switch it themselves.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { hoje } from '@/data/calendario/fuso'
import type { PedidoNaCaixa } from '../caixa/caixa'
import { avisosDosPedidos, ordenarPedidos } from '../caixa/listaDePedidos'
import { decidirCompra, decidirPagamento } from '../decidir'
import type { DecisaoDeAprovacao } from '../historico/tipos'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The `import` is for types alone: the function is called by its name, through the server.
 */
const substituir = noServidor<typeof import('./substituirAprovador.funcao')>('substituirAprovador')

const pagamentosRepetidos = noServidor<typeof import('./pagamentosRepetidos.funcao')>('pagamentosRepetidos')

const politica = (compras: object) => banco.gravar(`${RAIZ}/config/dp`, { compras })
/**
 * Up to R$ 1.000,00 Financeiro decides alone; from there to R$ 9.000,00 Financeiro signs first and
 * Admin second. The amounts in the tests are picked to fall in one band or the other.
 */
const ALCADAS = [
  { ateCentavos: 1_000_00, papel: 'Financeiro' },
  { ateCentavos: 9_000_00, papel: 'Financeiro', segundoPapel: 'Admin' },
]

/**
 * `campos` comes last, so a test can override even the status. The return value is what
 * `decidirPagamento` takes: the id and the amount the approver saw.
 */
async function lancar(id: string, valorCentavos: number, campos: object = {}) {
  await banco.gravar(`${RAIZ}/despesas/${id}`, { status: 'Pendente', descricao: id, valorCentavos, ...campos })
  return { id, valorCentavos }
}

async function doAlvo<T>(colecao: string, id: string) {
  // Without this wait the query could run before the triggers had written, and a test would read
  // the previous state.
  await servidor.gatilhos.esperar()
  return (await banco.buscar<T & { alvoId: string }>(`${RAIZ}/${colecao}`)).filter(({ alvoId }) => alvoId === id)
}

/**
 * Translates approver uids back to role names, sorted so that comparisons don't depend on order.
 * No request gives ''; a request marked `semAprovador` gets 'sem alçada' at the end, as in
 * 'Admin,sem alçada'.
 */
async function quemDecide(id: string) {
  const [pedido] = await doAlvo<PedidoNaCaixa>('aprovacoes', id)
  const papeis = Object.entries(uids).flatMap(([papel, uid]) => (pedido?.aprovadores.includes(uid) ? papel : []))
  return [...papeis.sort(), ...(pedido?.semAprovador ? ['sem alçada'] : [])].join()
}

/**
 * `em` is an ISO text, so comparing as text puts decisions in time order.
 */
const decisoes = async (id: string) =>
  (await doAlvo<DecisaoDeAprovacao>('aprovacoes_decisoes', id)).sort((a, b) => a.em.localeCompare(b.em))

beforeEach(async () => {
  await politica({ alcadas: ALCADAS, quemLancaNaoAprova: true })
  await entrarNoTeste(servidor, 'Financeiro')
})

test('duas aprovações ao mesmo tempo valem uma, e só sobre o valor que se viu', async () => {
  const conta = await lancar('luz', 900_00)
  expect(await quemDecide('luz')).toBe('Admin,Financeiro')
  // The amount sent, R$ 90,00, isn't the stored R$ 900,00, so the decision is refused: an approval
  // covers the amount that was seen.
  await expect(decidirPagamento({ id: 'luz', valorCentavos: 90_00 }, 'aprovar')).rejects.toThrow('O pedido mudou')
  // `allSettled` because either call may be the one that loses; what counts is that a single
  // decision is recorded.
  await Promise.allSettled([decidirPagamento(conta, 'aprovar'), decidirPagamento(conta, 'aprovar')])
  expect(await decisoes('luz')).toMatchObject([
    { decisao: 'aprovado', porUid: uids.Financeiro, canal: 'web-computador' },
  ])
  expect(await quemDecide('luz')).toBe('')
})

test('recusar pede motivo e a mesma alçada, e trava a conta até para o Admin', async () => {
  const conta = await lancar('agua', 900_00)
  // Seven characters, yet not accepted as a reason: loose letters don't count.
  await expect(decidirPagamento(conta, 'recusar', 'a b c d')).rejects.toThrow('Escreva o motivo')
  await decidirPagamento(conta, 'recusar', 'CNPJ errado')
  await entrarNoTeste(servidor, 'Admin')
  // Even Admin can't approve over a refusal, and the error quotes the reason so the account can be
  // corrected.
  await expect(decidirPagamento(conta, 'aprovar')).rejects.toThrow('"CNPJ errado". Corrija a conta')
  await entrarNoTeste(servidor, 'RH')
  // One cent is enough to show that the refusal comes from RH's lack of authority, not from the
  // amount.
  await expect(decidirPagamento(await lancar('gas', 1), 'recusar', 'Não gostei')).rejects.toThrow('Contas a Pagar')
})

test('a caixa segue a política e as pessoas, e nunca recebe uma provisão', async () => {
  await lancar('provisao', 1, { origem: 'folha', categoriaId: 'cus-provisoes' })
  // Created by Admin, so with `quemLancaNaoAprova` on, Financeiro is the one left.
  const conta = await lancar('aluguel', 900_00, { criadoPorUid: uids.Admin, empresaId: 'a' })
  expect([await quemDecide('provisao'), await quemDecide('aluguel')]).toEqual(['', 'Financeiro'])
  const limitar = (empresasPermitidas: string[]) =>
    banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas } })
  // Financeiro now covers company 'b' while the account belongs to 'a', and Admin created it. With
  // nobody able to approve, the request goes to Admin flagged as without authority.
  await limitar(['b'])
  expect(await quemDecide('aluguel')).toBe('Admin,sem alçada')
  await expect(decidirPagamento(conta, 'aprovar')).rejects.toMatchObject({ code: 'permission-denied' })
  await limitar([])
  // With no bands in the policy the waiting request leaves the box by itself, and the history
  // records it as 'saiu', by the system.
  await politica({})
  expect(await quemDecide('aluguel')).toBe('')
  expect(await decisoes('aluguel')).toMatchObject([{ decisao: 'saiu', canal: 'sistema' }])
})

test('as contas de uma folha chegam à caixa sob o nome dela', async () => {
  await lancar('salarios', 900_00, { origem: 'folha', competenciaFolha: '2026-11' })
  expect(await doAlvo('aprovacoes', 'salarios')).toMatchObject([{ solicitanteNome: 'Folha de 11/2026' }])
})

test('o substituto decide com a alçada do ausente, salvo o que um dos dois lançou ou já assinou', async () => {
  // `as const` keeps `acao` as the literal 'criar' that the function's type asks for. The absence
  // starts and ends today, so it is in force during the test.
  const ausencia = { acao: 'criar', deUid: uids.Admin, paraUid: uids.RH, inicio: hoje(), fim: hoje() } as const
  // Financeiro is signed in and tries to declare Admin's absence.
  await expect(substituir(ausencia)).rejects.toThrow('Só a própria pessoa')
  await entrarNoTeste(servidor, 'Admin')
  await expect(substituir({ ...ausencia, paraUid: uids.Cliente })).rejects.toThrow('da equipe')
  const { id } = await substituir(ausencia)
  const nivel1 = (porUid: string) => ({ aprovacao1: { porUid, porNome: 'Alguém' } })
  // Four ways to be barred: the account was created by the absent person or by the substitute, or
  // one of the two already gave the first signature. At R$ 5.000,00 two levels are needed, so a
  // first signature matters.
  const impedidas = [{ criadoPorUid: uids.Admin }, { criadoPorUid: uids.RH }, nivel1(uids.Admin), nivel1(uids.RH)]
  await entrarNoTeste(servidor, 'RH')
  for (const campos of impedidas)
    await expect(decidirPagamento(await lancar('impedida', 5_000_00, campos), 'aprovar')).rejects.toThrow()
  // The last write left RH's own first signature on it, so the second level stays with Admin in
  // spite of the absence.
  expect(await quemDecide('impedida')).toBe('Admin')

  // Two equal accounts with the first level signed by Financeiro: one for the substitute to
  // approve, the other kept for the checks made once the substitute loses the role.
  const obra = await lancar('obra', 5_000_00, nivel1(uids.Financeiro))
  const outra = await lancar('outra', 5_000_00, nivel1(uids.Financeiro))
  expect(await quemDecide('obra')).toBe('RH')
  await decidirPagamento(obra, 'aprovar')
  expect(await banco.ler(`${RAIZ}/despesas/obra`)).toMatchObject({ aprovadoPorUid: uids.RH })
  // Being the substitute doesn't give the right to end the absence.
  await expect(substituir({ acao: 'cancelar', id })).rejects.toMatchObject({ code: 'permission-denied' })

  // O substituto sai da empresa, e ninguém lhe fecha a conta.
  await banco.gravar(`${RAIZ}/funcionarios/rui`, { nome: 'Rui', status: 'Desligado', desligamentoEm: '2026-01-08' })
  // Ties RH's user to a dismissed employee, which is enough to end the authority even though the
  // substitution is still in force.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { funcionarioId: 'rui' })
  await expect(decidirPagamento(outra, 'aprovar')).rejects.toThrow('Contas a Pagar')
  // Unties the employee again, so that the last refusal below can only come from the cancelled
  // substitution.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { funcionarioId: '' })
  await entrarNoTeste(servidor, 'Admin')
  await substituir({ acao: 'cancelar', id })
  expect(await quemDecide('outra')).toBe('Admin')
  await entrarNoTeste(servidor, 'RH')
  await expect(decidirPagamento(outra, 'aprovar')).rejects.toThrow('Contas a Pagar')
})

test('quem administra só uma empresa não passa a outro as decisões de quem cuida de mais', async () => {
  // Called without companies it stores an empty list, which means no restriction.
  const limitar = (papel: 'Admin' | 'Financeiro', ...empresasPermitidas: string[]) =>
    banco.atualizar(`${RAIZ}/usuarios/${uids[papel]}`, { permissoes: { empresasPermitidas } })
  await entrarNoTeste(servidor, 'Admin')
  const ausencia = { acao: 'criar', deUid: uids.Financeiro, paraUid: uids.RH, inicio: hoje(), fim: hoje() } as const
  const { id } = await substituir(ausencia)
  // Admin now covers 'e1' alone while Financeiro covers everything, so even cancelling is refused.
  await limitar('Admin', 'e1')
  await expect(substituir({ acao: 'cancelar', id })).rejects.toThrow('cuida de mais')
  // With both on 'e1' the reach is equal, and the cancelling goes through.
  await limitar('Financeiro', 'e1')
  await substituir({ acao: 'cancelar', id })
  // Financeiro is unrestricted again, and now creating the absence is refused for the same reason.
  await limitar('Financeiro')
  await expect(substituir(ausencia)).rejects.toThrow('cuida de mais')
  await limitar('Admin')
  await entrarNoTeste(servidor, 'RH')
})

test('a compra espera o segundo nível, que pode recusá-la', async () => {
  // 2 × R$ 900,00 = R$ 1.800,00: the total, not the unit price, puts the purchase in the two-level
  // band.
  const compra = { id: 'pc', estado: 'aguardando-aprovacao', itens: [{ quantidade: 2, precoUnitarioCentavos: 900_00 }] }
  await banco.gravar(`${RAIZ}/compras/pc`, compra)
  // `primeiroNivel` tells that the signature counted but the purchase still waits for the second.
  expect(await decidirCompra(compra, 'aprovar')).toEqual({ primeiroNivel: true })
  expect(await quemDecide('pc')).toBe('Admin')
  await entrarNoTeste(servidor, 'Admin')
  await decidirCompra(compra, 'recusar', 'Muito caro')
  expect(await banco.ler(`${RAIZ}/compras/pc`)).toMatchObject({ estado: 'reprovado', motivoReprovacao: 'Muito caro' })
  // The first signature stays in the history after the second level refuses.
  expect((await decisoes('pc')).map(({ decisao }) => decisao)).toEqual(['nivel1', 'recusado'])
})

/**
 * Admin prepared it, which is why the table below expects Financeiro alone as approver.
 */
const DO_BENEFICIO = { estado: 'conferencia', emAprovacao: true, preparadores: [uids.Admin], totais: {}, trilha: [] }

// Each row holds the collection, the document while it waits, who should be able to decide, the
// change that ends the wait, and the decision expected in the history.
test.each([
  ['despesas_campo', { situacao: 'pendente', porUid: uids.Admin }, 'Financeiro', { situacao: 'recusada' }, 'recusado'],
  ['folha_pedidos', { estado: 'preparado' }, 'Admin,Financeiro', { estado: 'lancado' }, 'aprovado'],
  [
    'beneficios_pedidos',
    DO_BENEFICIO,
    'Financeiro',
    { emAprovacao: false, trilha: [{ acao: 'devolver' }] },
    'devolvido',
  ],
  [
    'faturamento_aprovacoes',
    { status: 'pendente', porUid: uids.Financeiro },
    'Admin',
    { status: 'retirado' },
    'cancelado',
  ],
])('o que se decide em %s passa pela caixa e fica no histórico', async (colecao, espera, quem, saida, decisao) => {
  await banco.gravar(`${RAIZ}/${colecao}/${colecao}`, espera)
  expect(await quemDecide(colecao)).toBe(quem)
  // Changes the source document directly, without a decision function, so the history entry has to
  // come from the triggers reading the new state.
  await banco.atualizar(`${RAIZ}/${colecao}/${colecao}`, saida)
  expect(await quemDecide(colecao)).toBe('')
  expect(await decisoes(colecao)).toMatchObject([{ decisao }])
})

test('o lote da folha vence no dia em que ela se paga, ainda que o dia mude; e o que se fechou depois, no dia do que falta', async () => {
  const preparar = (em: string) => ({
    estado: 'preparado',
    competencia: '2026-04',
    empresaId: 'e1',
    totalCentavos: 90_000_00,
    preparadoEm: `${em}T15:00:00Z`,
  })
  const vence = async () => (await doAlvo<PedidoNaCaixa>('aprovacoes', '2026-04__e1'))[0]?.vence
  const daFolha = (dias: object) => banco.mesclar(`${RAIZ}/folhas_fechadas/2026-04__e1`, dias)
  const lote = `${RAIZ}/folha_pedidos/2026-04__e1`
  // With no payment day set, the request gets a computed due date, 2026-05-05 in this case.
  await daFolha({ competencia: '2026-04', pagamentoEm: null })
  await banco.gravar(lote, preparar('2026-05-02'))
  expect(await vence()).toBe('2026-05-05')
  // Quem tem no cabeçalho outra empresa lançaria a folha dela.
  expect(await doAlvo('aprovacoes', '2026-04__e1')).toMatchObject([
    { endereco: '/app/prefolha?mes=2026-04&empresa=e1' },
  ])
  // Just the closed payroll changes, not the batch, and the waiting request must still follow it.
  await daFolha({ pagamentoEm: '2026-05-04' })
  expect(await vence()).toBe('2026-05-04')
  // An account due on the same day, to check that the payroll batch comes first in a tie.
  await lancar('luz', 900_00, { dataVencimento: '2026-05-04' })
  await servidor.gatilhos.esperar()
  const [primeiro] = ordenarPedidos(await banco.buscar(`${RAIZ}/aprovacoes`), 'vencimento')
  expect(primeiro?.alvoId).toBe('2026-04__e1')

  // Takes the first batch out of the box, so that the next one is a new request for the same
  // payroll.
  await banco.atualizar(lote, { estado: 'lancado' })
  // Part was paid from 2026-05-04 and the rest falls on 2026-05-20. The new batch must take the
  // later day, not the one already gone.
  await daFolha({ pagaDesde: '2026-05-04', pagamentoEm: '2026-05-20', pagaAte: '2026-05-20' })
  await banco.gravar(lote, preparar('2026-05-08'))
  expect(await vence()).toBe('2026-05-20')
})

test('a requisição de material vai a quem entrega, menos a quem a pediu, e a decisão fica no histórico', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/copo`, { nome: 'Copo' })
  await banco.gravar(`${RAIZ}/almox_requisicoes/r1`, {
    numero: 'REQ-1',
    estado: 'aguardando',
    quando: new Date().toISOString(),
    localId: 'central',
    motivo: 'uso',
    destino: { tipo: 'posto', postoId: 'p', nome: 'Portaria' },
    solicitante: { uid: uids.Financeiro, nome: 'Marta' },
    linhas: [{ itemId: 'copo', tamanho: null, quantidade: 3 }],
  })
  // Financeiro made the request, so it isn't in the list; the payment bands play no part here.
  expect(await quemDecide('r1')).toBe('Admin,Operacional,RH')
  const [pedido] = await doAlvo<PedidoNaCaixa>('aprovacoes', 'r1')
  expect(pedido).toMatchObject({ titulo: 'REQ-1: 1 item, 3 unidades', contraparte: 'Portaria' })
  await entrarNoTeste(servidor, 'RH')
  // Decided through the stockroom's own function, and the box and history must still reflect it.
  await chamarAlmoxarifado({ acao: 'requisicaoDecidir', requisicaoId: 'r1', decisao: 'aprovar', observacao: null })
  expect(await decisoes('r1')).toMatchObject([{ decisao: 'aprovado', porUid: uids.RH }])
  expect(await quemDecide('r1')).toBe('')
})

test('quem aprova lê o que leu quem lançou: da nota que já se pagou, e não das outras parcelas dela', async () => {
  const sol = { fornecedorNome: 'Sol Uniformes', referencia: 'NF 4512' }
  const em = (dia: string) => ({ criadoEm: new Date(`${dia}T12:00:00Z`), dataVencimento: dia })
  // An invoice already paid. The next account repeats it a month later without the "NF" and for R$
  // 870,00 instead of R$ 900,00, and must still be recognised.
  await lancar('paga', 900_00, { ...sol, ...em('2026-01-10'), status: 'Pago' })
  await lancar('repetida', 870_00, { ...sol, ...em('2026-02-10'), referencia: '4512' })
  // Two instalments of one invoice: same supplier, reference, amount and creation day, differing
  // in the due date. They must not warn about each other.
  for (const [id, vence] of [
    ['parcela-1', '2026-03-10'],
    ['parcela-2', '2026-04-10'],
  ] as const)
    await lancar(id, 50_00, { ...sol, ...em('2026-03-01'), referencia: '77', dataVencimento: vence })
  await servidor.gatilhos.esperar()
  const pedidos = await banco.buscar<PedidoNaCaixa>(`${RAIZ}/aprovacoes`)
  const avisos = avisosDosPedidos(pedidos, await pagamentosRepetidos({}))
  // Comparing the whole map also proves that the instalments got no warning. The pattern leaves
  // the middle of the sentence open and pins the reference and the paid state.
  expect([...avisos].map(([id, textos]) => [id, ...textos])).toEqual([
    [
      'pagamento__repetida',
      expect.stringMatching(/^Já existe .* com a MESMA referência nº NF 4512 \(.*, JÁ PAGO\)\.$/),
    ],
  ])
})
