/*
 * Runs despesaGravar and the code around it (gravarDespesas, gravarLancamento, the recurring-bill
 * routine, addItem and updateItem) against a test server, then reads the stored records back. The
 * setup signs in a Financeiro user and closes the books before the first case. The cases share one
 * database and one user and nothing resets them: entry d is rewritten by mudar, but posts,
 * contracts, companies and permissions stay for the tests that follow. Some later tests rely on
 * that, so their order matters.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { somaDe } from '@/data/empresa/somaDe'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { acesso } from '../acesso'
import { montarDre } from '../demonstrativos/resumos/montarDre'
import { gravarLancamento } from '../pagar/lancar/gravarLancamento'
import { lancamentoNovo, rascunhoDe, SEM_REPETICAO } from '../pagar/lancar/rascunho'
import { classificador } from '../plano/classificacao'
import { abrirRateios } from '../rateio'
import { ehValorEstimado } from '../recorrentes/mesesDaContaFixa'
import { gravarDespesas } from './gravarDespesas'
import lancarContasFixas from './lancarContasFixas.rotina'

type Campos = EscritaDeDespesa['campos']

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
// Months up to and including March 2026 are closed. FECHADA below is the last closed day, and the
// May date of CONTA is well inside the open period.
await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2026-03' })

const despesaGravar = noServidor<typeof import('./despesaGravar.funcao')>('despesaGravar')
const ler = (id: string) => banco.ler<Despesa>(`${RAIZ}/despesas/${id}`)
/**
 * Amounts are integers in cents: 900_00 is R$ 900,00.
 */
const CONTA = { valorCentavos: 900_00, dataCompetencia: '2026-05-01', fornecedorNome: 'Luz', postoId: 'p1' }
const PAGA = { status: 'Pago' }
const FECHADA = { dataCompetencia: '2026-03-31' }
const parte = (centavos: number) => ({ categoriaId: 'c', postoId: null, centroCustoId: null, centavos })

/**
 * Rewrites entry d from CONTA plus the given state, so a case does not inherit what the previous
 * one did to it. It returns the text of the first refusal, or gravou. A check that throws in the
 * handler rejects the promise instead, which is why some tests below use rejects and others
 * compare text.
 */
async function mudar(guardada: object, campos: Campos) {
  await banco.gravar(`${RAIZ}/despesas/d`, { ...CONTA, status: 'Pendente', ...guardada })
  return (await despesaGravar({ operacoes: [{ op: 'mudar', id: 'd', campos }] })).recusas[0]?.erro ?? 'gravou'
}

// Rows hold the stored state, the change and a piece of the expected answer. Against R$ 900,00, a
// split of 400 + 500 closes and 400 + 400 leaves 100 missing. A date can move neither into a
// closed month nor out of one. In a closed month the forecast date, the boleto data and the
// supplier's link may still change, but adding a category to the forecast change gets the whole
// change refused.
test.each<[object, Campos, string]>([
  [{}, { rateio: [parte(400_00), parte(500_00)] }, 'gravou'],
  [{}, { rateio: [parte(400_00), parte(400_00)] }, 'faltam'],
  [{}, { postoId: 'p1', centroCustoId: 's1' }, 'não para os dois'],
  [{}, { status: 'Cancelada' }, 'lixeira'],
  [{}, FECHADA, '03/2026 está FECHADA'],
  [FECHADA, { dataCompetencia: '2026-05-01' }, '03/2026 está FECHADA'],
  [FECHADA, { previstoPara: '2026-06-01', categoriaId: 'c' }, 'FECHADA'],
  [FECHADA, { previstoPara: '2026-06-01' }, 'gravou'],
  [FECHADA, { linhaDigitavel: '1'.repeat(47), formaPagamento: 'Boleto' }, 'gravou'],
  [{ ...FECHADA, ...PAGA }, { anexoUrl: '/comprovante.pdf' }, 'gravou'],
  [{ ...FECHADA, ...PAGA }, { fornecedorId: 'f1', fornecedorNome: 'Luz S.A.' }, 'gravou'],
  [{ ...PAGA, fornecedorId: 'f1' }, { fornecedorId: 'f2' }, 'Já saiu dinheiro'],
  [{ remessa: { arquivo: 'a' } }, { fornecedorNome: 'Outro' }, 'Já saiu dinheiro'],
  [PAGA, { ...CONTA, empresaId: 'e1', categoriaId: 'c' }, 'gravou'],
  [PAGA, { previstoPara: '2026-06-01' }, 'não se adia'],
  [{ status: 'Cancelada', exclusao: { por: 'Ana' } }, { valorCentavos: 95_00 }, 'Ana excluiu este lançamento'],
  [{ origem: 'folha', categoriaId: 'cus-provisoes' }, { categoriaId: 'cus-salario' }, 'provisão'],
  [{ origem: 'folha', categoriaId: 'cus-salario' }, { categoriaId: 'cus-provisoes' }, 'provisão'],
])('sobre %j, %j: %s', async (guardada, campos, resposta) => {
  expect(await mudar(guardada, campos)).toContain(resposta)
})

test('da conta dos salários sai o que se descontou das pessoas e fica na empresa', async () => {
  // R$ 860,00 of the R$ 900,00 has already been paid, which sets the floor for a lower amount.
  const pagamentos = [{ em: '2026-06-05', valorCentavos: 860_00 }]
  const folha = {
    origem: 'folha',
    categoriaId: 'cus-salario',
    aprovadoPor: 'Ana',
    pagamentos,
    valorPagoCentavos: 860_00,
  }
  const lida = async () => {
    const { status, valorCentavos, descontoCentavos, dataPagamento, aprovadoPor } = (await ler('d'))!
    return [status, valorCentavos, descontoCentavos, dataPagamento, aprovadoPor]
  }
  // The new amount must lie between what was paid and what was due: 859,99 is below the floor and
  // 900,01 above the ceiling. A remittance, another origin or a payment made in a closed month
  // also blocks the reduction. The last row is the one whose result is read afterwards, since
  // mudar rewrites d on each pass.
  for (const [guardada, valorCentavos, resposta] of [
    [{}, 859_99, 'Já saíram'],
    [{}, 900_01, 'só desce'],
    [{ remessa: { arquivo: 'a' } }, 860_00, 'Já saiu dinheiro'],
    [{ origem: 'rescisao' }, 860_00, 'Já saiu dinheiro'],
    [{ pagamentos: [{ ...pagamentos[0], em: '2026-03-05' }] }, 860_00, '03/2026 está FECHADA'],
    [{}, 880_00, 'gravou'],
  ] as const)
    expect(await mudar({ ...folha, ...guardada }, { valorCentavos })).toContain(resposta)
  // Asking for 880,00 leaves valorCentavos at 900,00 and records the 20,00 difference as a
  // discount. With 860,00 paid, 20,00 is still owed, so the entry stays Pendente and keeps its
  // approval.
  expect(await lida()).toEqual(['Pendente', 900_00, 20_00, undefined, 'Ana'])

  // O mês da folha já fechou, e não muda: o desconto pesa no do pagamento.
  expect(await mudar({ ...folha, ...FECHADA }, { valorCentavos: 860_00 })).toBe('gravou')
  // At 860,00 the discount is 40,00 and nothing is left to pay: the entry becomes Pago, dated by
  // its payment.
  expect(await lida()).toEqual(['Pago', 900_00, 40_00, '2026-06-05', 'Ana'])
  // The history shows a discount and no change of value, because the original amount was kept.
  expect((await ler('d'))!.correcoes![0]!.mudancas.map(({ campo }) => campo)).toEqual(['Desconto'])
})

// An entry without an author goes to whoever changes its amount or supplier name. A change of
// category does not count, and an author already recorded is kept.
test.each([
  ['', { valorCentavos: 95_00 }, true],
  ['', { fornecedorNome: 'Outro' }, true],
  ['', { categoriaId: 'c' }, false],
  ['ana', { valorCentavos: 95_00 }, false],
])('a conta lançada por "%s", mudada em %j, passa a ser de quem a mudou: %s', async (criadoPorUid, campos, passa) => {
  await mudar({ criadoPorUid }, campos)
  expect((await ler('d'))?.criadoPorUid).toBe(passa ? servidor.uids.Financeiro : criadoPorUid)
})

test('a divisão que um colega acabou de mudar não se desfaz', async () => {
  // The colleague's split is what is stored; dividir then plays someone who opened the entry with
  // the split passed to it.
  await banco.gravar(`${RAIZ}/despesas/d`, { ...CONTA, status: 'Pendente', rateio: [parte(900_00)] })
  const dividir = (rateioAoAbrir: ReturnType<typeof parte>[]) => {
    const campos = { rateio: [parte(400_00), parte(500_00)] }
    return despesaGravar({ operacoes: [{ op: 'mudar', id: 'd', campos, rateioAoAbrir }] })
  }
  // This person saw no split when opening, yet one is stored now, so the write must stop instead
  // of replacing it.
  await expect(dividir([])).rejects.toThrow('Outra pessoa mudou a divisão')
  // A segunda vez é de quem não soube que a primeira chegou.
  for (const _ of [1, 2]) expect((await dividir([parte(900_00)])).recusas).toEqual([])
})

// Amount, supplier, boleto line, company or cost centre, even inside one split part, cost the
// entry its approvals. The last row sends the same values back with a new description and empty
// fields; empty counts as equal to absent, so the approval stays.
test.each<[Campos, boolean]>([
  [{ valorCentavos: 90_000_00 }, false],
  [{ fornecedorId: 'f1' }, false],
  [{ linhaDigitavel: '123' }, false],
  [{ empresaId: 'e2' }, false],
  [{ centroCustoId: 's1' }, false],
  [{ rateio: [parte(1_00), { ...parte(899_00), centroCustoId: 's1' }] }, false],
  [{ ...CONTA, descricao: 'Outra', empresaId: '', linhaDigitavel: '', rateio: [] }, true],
])('depois de %j, a aprovação fica: %s', async (campos, fica) => {
  expect(await mudar({ aprovadoPor: 'Ana', aprovacao1: { porUid: 'u' } }, campos)).toBe('gravou')
  const { aprovadoPor, aprovacao1, postoId, centroCustoId } = (await ler('d'))!
  // The third value checks that post and cost centre are not both left on the entry: setting s1 on
  // an entry that had p1 must clear one of them.
  expect([!!aprovadoPor, !!aprovacao1, !!(postoId && centroCustoId)]).toEqual([fica, fica, false])
})

test('o histórico da conta diz quem a lançou e o que cada pessoa mudou', async () => {
  // p2 is registered and p1 is not yet, so the history below shows a name for one and the bare id
  // for the other.
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Porto Sul' })
  await despesaGravar({ operacoes: [{ op: 'criar', id: 'h', campos: { ...CONTA, dataVencimento: '2026-05-10' } }] })
  const campos = { ...CONTA, valorCentavos: 950_00, postoId: 'p2', dataVencimento: '2026-05-20', observacao: 'Lida' }
  // The second identical change finds nothing different, so the history must hold a single
  // correction.
  for (const _ of [1, 2]) await despesaGravar({ operacoes: [{ op: 'mudar', id: 'h', campos }] })
  const { criadoPor, correcoes = [] } = (await ler('h'))!
  expect([criadoPor, correcoes.length, correcoes[0]!.por]).toEqual([correcoes[0]!.por, 1, expect.stringMatching(/./)])
  // Any kind of space becomes a plain one before comparing, since formatted currency may carry a
  // no-break space. The note is listed as changed with both sides blank, so its text stays out of
  // the history.
  expect(correcoes[0]!.mudancas.map(({ campo, de, para }) => `${campo}: ${de} → ${para}`.replace(/\s/g, ' '))).toEqual([
    'Posto: p1 → Porto Sul',
    'Valor: R$ 900,00 → R$ 950,00',
    'Vencimento: 10/05/2026 → 20/05/2026',
    'Observação:  → ',
  ])
  // Os nomes dos postos não chegam a quem não os vê.
  expect(acesso.despesas!.ocultos!({ permissoes: { postosPermitidos: ['p1'] } } as never)).toEqual(['correcoes'])
})

test('a conta aprovada de um pedido desfeito não volta por fora dele', async () => {
  const desfeita = { origem: 'pedido-de-beneficio', status: 'Cancelada', aprovadoPor: 'Ana' }
  // Rejects instead of returning a refusal: the stored origem makes the handler's own check throw
  // before gravarDespesas is reached. The Cancelada row in the first table has no origem, so its
  // refusal comes back in the answer.
  await expect(mudar(desfeita, { status: 'Pendente' })).rejects.toThrow('lixeira')
})

test('as férias que a folha já provisionou não custam de novo, pagas antes ou depois de ela se lançar', async () => {
  // A holiday payment of R$ 2.450,98 in the provisions category, for May 2026 unless the caller
  // overrides it.
  const ferias = (empresaId: string, mais: Campos = {}): Campos => ({
    ...{ valorCentavos: 2_450_98, dataCompetencia: '2026-05-20', categoriaId: 'cus-provisoes', empresaId },
    ...mais,
  })
  const lancar = async (id: string, campos: Campos) =>
    expect((await despesaGravar({ operacoes: [{ op: 'criar', id, campos }] })).recusas).toEqual([])
  const folha = (id: string, categoriaId: string, empresaId: string) => ({
    ...{ op: 'criar' as const, id },
    campos: { ...CONTA, categoriaId, empresaId, origem: 'folha', competenciaFolha: '2026-05' },
  })
  // These three go in before the payroll exists, so launching it later has to revise entries that
  // are already stored.
  await lancar('antes', ferias('comProvisao'))
  await lancar('escritorioAntes', ferias('soEscritorio'))
  await lancar('semProvisaoAntes', ferias('semProvisao'))
  // Written through gravarDespesas directly, so the handler's checks, the payroll one included, do
  // not run. The three companies differ in their May lines: one has a provision, one has salaries
  // without a provision, and one has just an administrative line.
  await banco.transacao(t =>
    gravarDespesas(t, { orgId: lerOrgIdAtual()! }, [
      folha('p1', 'cus-provisoes', 'comProvisao'),
      folha('p2', 'cus-salario', 'semProvisao'),
      folha('p3', 'des-admin', 'semProvisao'),
      folha('p4', 'des-admin', 'soEscritorio'),
    ]),
  )
  // 2.050,00 + 400,98 makes up the 2.450,98. Just the second part is a provision, so the divided
  // entry should still cost 2.050,00.
  const parteDasFerias = { ...parte(400_98), categoriaId: 'cus-provisoes' }
  await lancar('depois', ferias('comProvisao'))
  await lancar('abril', ferias('comProvisao', { dataCompetencia: '2026-04-20' }))
  await lancar('outra', ferias('comProvisao', { categoriaId: 'cus-salario' }))
  await lancar('dividida', ferias('comProvisao', { categoriaId: 'c', rateio: [parte(2_050_00), parteDasFerias] }))
  await lancar('semProvisao', ferias('semProvisao'))
  await lancar('escritorio', ferias('soEscritorio'))

  // Opens the entry into its split parts, classifies them and adds up those that count as
  // operating expense. Zero means the payment no longer weighs on the result.
  const custa = async (id: string) =>
    somaDe(
      abrirRateios([(await ler(id))!])
        .despesas.map(classificador())
        .filter(um => um.gastoOperacional),
      ({ centavos }) => centavos,
    )
  const custos = async (...ids: string[]) => Promise.all(ids.map(custa))
  // Order makes no difference: the payment costs nothing whether it came before or after the
  // payroll. The company with just the administrative line gets the same treatment as the one with
  // a provision.
  expect(await custos('antes', 'depois', 'escritorioAntes', 'escritorio', 'dividida')).toEqual([0, 0, 0, 0, 2_050_00])
  // Full cost remains when the month differs (April), when the category is salaries, and when the
  // payroll has salaries but no provision.
  expect(await custos('abril', 'outra', 'semProvisaoAntes', 'semProvisao')).toEqual(Array(4).fill(2_450_98))

  // The exemption follows the category both ways: leaving provisions restores the cost and
  // returning removes it again.
  const trocar = (categoriaId: string) =>
    despesaGravar({ operacoes: [{ op: 'mudar', id: 'depois', campos: { categoriaId } }] })
  await trocar('cus-salario')
  expect(await custa('depois')).toBe(2_450_98)
  await trocar('cus-provisoes')
  expect(await custa('depois')).toBe(0)
})

test('o que se sabe de uma conta nova completa-se pelo cadastro; o que alguém disse fica', async () => {
  const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
  await guardar('fornecedores/sol', { nome: 'Sol Uniformes', cnpj: '11222333000181' })
  // Both suppliers get the same CNPJ on purpose, so a document alone cannot tell which one is
  // meant. The posts do-a and do-b reach different companies through their contracts.
  for (const id of ['a', 'b']) {
    await guardar(`fornecedores/lua-${id}`, { nome: `Lua ${id}`, cnpj: '00.000.000/0001-91' })
    await guardar(`contratos/${id}`, { empresaId: `empresa-${id}` })
    await guardar(`postos/do-${id}`, { contratoId: id })
  }
  // Company and client hold the same CNPJ, one with punctuation and one without. That match is
  // what lets the post portaria reach a company without a contract.
  await guardar('empresas/condominio', { nome: 'Condomínio', cnpj: '33.000.167/0001-01' })
  await guardar('clientes/condominio', { nome: 'Condomínio', cnpj: '33000167000101' })
  // A blank CNPJ must match no company, so the post escola leads nowhere.
  await guardar('clientes/alheio', { nome: 'Escola', cnpj: '' })
  await guardar('postos/portaria', { clienteId: 'condominio' })
  await guardar('postos/escola', { clienteId: 'alheio' })
  // From June 2026 contract a belongs to the other company. An entry dated May must still get
  // empresa-a, and one dated 1 June gets empresa-b.
  await banco.atualizar(`${RAIZ}/contratos/a`, { empresaId: 'empresa-b', valeDesde: '2026-06-01' })
  // Shares the R$ 900,00 equally: two posts get 450,00 each.
  const nos = (...postos: string[]) => postos.map(postoId => ({ ...parte(900_00 / postos.length), postoId }))
  // Pairs of what is sent and what must be stored. Undefined means the field must stay unfilled:
  // two suppliers with one CNPJ, a split across two companies, a post without a known company, or
  // a payroll line. A typed supplier name or company is kept even where the registry says
  // otherwise.
  const casos: [Campos, Campos][] = [
    [
      { fornecedorDocumento: '11.222.333/0001-81', fornecedorNome: 'SOL' },
      { fornecedorId: 'sol', fornecedorNome: 'Sol Uniformes' },
    ],
    [
      { fornecedorId: 'sol', fornecedorNome: 'Sol' },
      { fornecedorNome: 'Sol', fornecedorDocumento: '11222333000181' },
    ],
    [{ fornecedorDocumento: '00000000000191' }, { fornecedorId: undefined, fornecedorNome: 'Luz' }],
    [{ postoId: 'do-a' }, { empresaId: 'empresa-a' }],
    [{ postoId: 'do-a', dataCompetencia: '2026-06-01' }, { empresaId: 'empresa-b' }],
    [{ postoId: 'do-a', empresaId: 'empresa-c' }, { empresaId: 'empresa-c' }],
    [{ postoId: 'do-a', rateio: nos('do-a', 'do-b') }, { empresaId: undefined }],
    [{ postoId: 'portaria' }, { empresaId: 'condominio' }],
    [{ postoId: 'escola' }, { empresaId: undefined }],
    [{ postoId: 'do-a', origem: 'folha', dataCompetencia: '2026-05-02' }, { empresaId: undefined }],
  ]
  const operacoes = casos.map(([campos], i) => ({ op: 'criar' as const, id: `c${i}`, campos: { ...CONTA, ...campos } }))
  await banco.transacao(t => gravarDespesas(t, { orgId: lerOrgIdAtual()! }, operacoes))
  for (const [i, [, completa]] of casos.entries()) {
    const conta = (await ler(`c${i}`))!
    // Compares just the fields named in the expectation. A field absent from the stored entry
    // reads as undefined, which is how the unfilled cases are proved.
    expect(Object.fromEntries(Object.keys(completa).map(campo => [campo, conta[campo as keyof Despesa]]))).toEqual(
      completa,
    )
  }
})

test('a conta lançada no posto de um condomínio sem contrato só pesa no resultado dele', async () => {
  // Each company gets a client with its own CNPJ and a post for that client, with no contract
  // linking them.
  const cnpjs = { aurora: '11444777000161', bosque: '45543915000181', cedro: '60701190000104' }
  for (const [id, cnpj] of Object.entries(cnpjs)) {
    await banco.gravar(`${RAIZ}/empresas/${id}`, { nome: id, cnpj })
    await banco.gravar(`${RAIZ}/clientes/${id}`, { nome: id, cnpj })
    await banco.gravar(`${RAIZ}/postos/porta-${id}`, { nome: 'Portaria', clienteId: id })
  }
  const mes = '2026-07'
  const campos = { ...CONTA, valorCentavos: 1_000_00, dataCompetencia: `${mes}-01`, postoId: 'porta-aurora' }
  await despesaGravar({ operacoes: [{ op: 'criar', id: 'da-aurora', campos }] })
  const despesas = [(await ler('da-aurora'))!]
  // Cuts the same single entry once per company. No contracts are passed, so the entry has to
  // carry its company by itself.
  const resultados = Object.keys(cnpjs).map(empresaId => {
    const recorte = recortarPorEmpresa({ empresaId, despesas, faturas: [], contratos: [] })
    return montarDre({ ...recorte, de: mes, ate: mes }).resultadoCentavos
  })
  // An expense lowers the result: R$ 1.000,00 shows as -1_000_00 for its own company, while the
  // other two stay at zero.
  expect(resultados).toEqual([-1_000_00, 0, 0])
})

test('ligada ao cadastro, a conta antiga ganha o CNPJ, também num mês fechado; corrigida, já não é uma estimativa', async () => {
  await banco.gravar(`${RAIZ}/fornecedores/sol`, { nome: 'Sol', cnpj: '11222333000181' })
  // Linking a supplier is accepted even though this entry is both paid and in a closed month; the
  // CNPJ is then filled in from the registry.
  expect(await mudar({ ...FECHADA, ...PAGA }, { fornecedorId: 'sol', fornecedorNome: 'Sol' })).toBe('gravou')
  expect(await ler('d')).toMatchObject({ fornecedorDocumento: '11222333000181' })

  // The estimate is marked by words in the note. Editing the description leaves them, while
  // entering a real amount removes that sentence and keeps the first one.
  const estimada = { contaFixaId: 'luz', observacao: 'Lançada pela conta fixa. VALOR ESTIMADO — confira o boleto.' }
  await mudar(estimada, { descricao: 'Luz de maio' })
  expect(ehValorEstimado((await ler('d'))!)).toBe(true)
  await mudar(estimada, { valorCentavos: 912_34 })
  expect((await ler('d'))!.observacao).toBe('Lançada pela conta fixa.')
})

test('com uma parcela em mês fechado, nenhuma entra', async () => {
  const parcela = (id: string, campos = {}) => ({ op: 'criar' as const, id, campos: { ...CONTA, ...campos } })
  // p-2 is in an open month and would be accepted alone; it must be missing afterwards because p-1
  // is refused. The message offers April 2026, the first month after the closed ones.
  const pedido = { operacoes: [parcela('p-1', FECHADA), parcela('p-2')], todasOuNenhuma: true }
  await expect(despesaGravar(pedido)).rejects.toThrow(/FECHADA.* Ou lance-a em 04\/2026\.$/)
  expect(await ler('p-2')).toBeNull()
})

test('só a linha importada nasce paga, e entra uma vez só', async () => {
  const jaPaga = { em: '2026-05-10' }
  const campos = { ...CONTA, importacao: { origem: 'planilha', chave: 'k', em: '2026-06-01' } }
  const linha = (id: string) => ({ op: 'criar' as const, id, campos, jaPaga })
  // i1 and i2 share the import key k, so the second is a duplicate. i3 claims to be paid without
  // being an import. That leaves i1.
  const pedido = { chave: 'uma', operacoes: [linha('i1'), linha('i2'), { ...linha('i3'), campos: CONTA }] }
  // The repeat carries the same chave and gets the first answer back. Processed afresh, i1 would
  // count as already imported and the list would be empty, as happens to i4 below.
  for (const _ of [1, 2]) expect((await despesaGravar(pedido)).ids).toEqual(['i1'])
  expect((await despesaGravar({ operacoes: [linha('i4')] })).ids).toEqual([])
  expect(await ler('i1')).toMatchObject({
    status: 'Pago',
    dataPagamento: jaPaga.em,
    valorPagoCentavos: 900_00,
    criadoPorUid: servidor.uids.Financeiro,
  })
})

test('a conta que se repete, lançada outra vez porque a resposta se perdeu, é uma só, e repete-se', async () => {
  const form = rascunhoDe({ descricao: 'Alarme', valorCentavos: 90_00, dataVencimento: '2026-05-10' })
  const anexo = new File(['%PDF-1.7'], 'nota.pdf', { type: 'application/pdf' })
  // The fixed id is what makes two launches the same entry.
  const lancar = () => {
    const lancamento = lancamentoNovo('alarme', form, { ...SEM_REPETICAO, modo: 'fixo' })
    return gravarLancamento({ ...lancamento, id: 'alarme', anexo, notificar: () => {} })
  }
  await lancar()
  // Removing the recurring model leaves what an attempt interrupted halfway would leave: the
  // expense stored and its model missing. The second launch must accept the existing expense and
  // create the model again.
  await banco.apagar(`${RAIZ}/contas_fixas/alarme`)
  expect(await lancar()).toBe('Despesa lançada.')
  expect(await banco.ler(`${RAIZ}/contas_fixas/alarme`)).toMatchObject({ vigenciaInicio: '2026-05' })
})

test('quem só edita não cria, e quem cuida de uma empresa não mexe na de outra', async () => {
  const permissoes = { acoes: { inserir: false, editar: true }, empresasPermitidas: ['e1'] }
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes })
  // Signs in again so that the calls below run with the permissions just written.
  await entrarNoTeste(servidor, 'Financeiro')
  const negado = { code: 'permission-denied' }
  await expect(despesaGravar({ operacoes: [{ op: 'criar', id: 'n', campos: CONTA }] })).rejects.toMatchObject(negado)
  // The change clears the company, but the stored one is e2, outside this user's reach. Checking
  // the incoming value alone would let it through.
  await expect(mudar({ empresaId: 'e2' }, { empresaId: '' })).rejects.toMatchObject(negado)
  expect(await mudar({}, { descricao: 'Luz de maio' })).toBe('gravou')

  // Merged, not replaced: the limit to e1 stays in force, and the refusals below depend on it.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { acoes: { inserir: true } } })
  await entrarNoTeste(servidor, 'Financeiro')
  // do-b comes from the earlier registry test, where its contract leads to empresa-b.
  const noPostoAlheio = { op: 'criar' as const, id: 'n', campos: { ...CONTA, postoId: 'do-b' } }
  expect((await despesaGravar({ operacoes: [noPostoAlheio] })).recusas[0]?.erro).toContain('não alcança')
  await banco.gravar(`${RAIZ}/empresas/e1`, { nome: 'A' })
  // The entry already belongs to e1 and had no post, so gaining do-b leaves it within reach.
  // Without a company, in the next case, the post decides and the change is refused.
  expect(await mudar({ empresaId: 'e1', postoId: '' }, { postoId: 'do-b' })).toBe('gravou')
  expect(await mudar({}, { postoId: 'do-b' })).toContain('O posto é de uma empresa que o seu acesso não alcança.')
  await banco.gravar(`${RAIZ}/contratos/seu`, { empresaId: 'e1' })
  await banco.gravar(`${RAIZ}/postos/seu`, { contratoId: 'seu' })
  // Here the old post seu leads to e1 as well, and moving to do-b is refused although e1 is stored
  // on the entry.
  expect(await mudar({ empresaId: 'e1', postoId: 'seu' }, { postoId: 'do-b' })).toContain('não alcança')

  const modelo = { descricao: 'Alarme', valorCentavos: 90_00, vigenciaInicio: '2026-05', postoId: 'do-b' }
  // The two posts reach a foreign company by different routes: do-b through its contract, portaria
  // through its client's CNPJ.
  for (const postoId of ['do-b', 'portaria'])
    await expect(addItem('contas_fixas', { ...modelo, postoId })).rejects.toThrow(
      'O posto é de uma empresa que o seu acesso não alcança.',
    )
  // escola leads to no company, so there is nothing to refuse. In the next line the stated company
  // e1 settles it despite the post.
  await addItem('contas_fixas', { ...modelo, postoId: 'escola' })
  await addItem('contas_fixas', { ...modelo, empresaId: 'e1' })
  // Written straight to the database, since addItem would refuse it for this user. Its amount then
  // cannot be changed, yet switching it off is allowed.
  await banco.gravar(`${RAIZ}/contas_fixas/do-b`, modelo)
  await expect(updateItem('contas_fixas', 'do-b', { valorCentavos: 900_00 })).rejects.toThrow('não alcança')
  await updateItem('contas_fixas', 'do-b', { ativo: false })
})

test('quem cuida de um posto não põe o custo noutro, e acaba a conta que já é dele', async () => {
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria' })
  const permissoes = { postosPermitidos: ['p1'] }
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes })
  await entrarNoTeste(servidor, 'Financeiro')
  const negado = { code: 'permission-denied' }
  // The first part has no post and the second puts R$ 500,00 on p2, which is outside this user's
  // reach.
  const [aqui, ali] = [parte(400_00), { ...parte(500_00), postoId: 'p2' }]
  await expect(mudar({}, { postoId: 'p2' })).rejects.toMatchObject(negado)
  await expect(mudar({}, { rateio: [aqui, ali] })).rejects.toMatchObject(negado)
  // Same split as the refused one above, but p2 was already the entry's post, so it gains nothing
  // new.
  expect(await mudar({ postoId: 'p2' }, { rateio: [aqui, ali], referencia: '7' })).toBe('gravou')
  expect(await mudar({ postoId: '' }, { postoId: 'p1' })).toBe('gravou')
  await banco.gravar(`${RAIZ}/contas_fixas/alheia`, { descricao: 'Alarme', postoId: 'p2' })
  await updateItem('contas_fixas', 'alheia', { valorCentavos: 90_00 })
  // Once moved to p1 the model no longer holds p2, so putting p2 back counts as a gain and is
  // refused.
  await updateItem('contas_fixas', 'alheia', { postoId: 'p1' })
  await expect(updateItem('contas_fixas', 'alheia', { postoId: 'p2' })).rejects.toMatchObject(negado)
  // Empties the post list, because later tests use this same user.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { postosPermitidos: [] } })
})

test('o modelo cadastrado no último dia do ano ainda lança a conta de dezembro', async () => {
  const modelo = { descricao: 'Aluguel', valorCentavos: 900_00, diaVencimento: 31, vigenciaInicio: '2026-12' }
  await banco.gravar(`${RAIZ}/contas_fixas/aluguel`, modelo)
  // Runs the routine on two consecutive mornings with no earlier run recorded; the second must not
  // repeat what the first launched.
  for (const dia of ['2027-01-01', '2027-01-02'])
    await lancarContasFixas.executar(
      { ambiente: lerOrgIdAtual()!, marcada: new Date(`${dia}T05:30:00-03:00`), ultimaFeita: async () => null },
      servidor,
    )
  const lancadas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, { filtros: [['contaFixaId', '==', 'aluguel']] })
  // December falls due on the 31st. 31 January 2027 is a Sunday, and that entry is due on Monday 1
  // February.
  expect(lancadas.map(({ dataVencimento }) => dataVencimento).sort()).toEqual(['2026-12-31', '2027-02-01'])
})

test('com o servidor parado na virada do ano, a conta de dezembro lança-se na volta', async () => {
  const modelo = { descricao: 'Internet', valorCentavos: 90_00, diaVencimento: 20, vigenciaInicio: '2026-12' }
  await banco.gravar(`${RAIZ}/contas_fixas/internet`, modelo)
  // The explicit -03:00 offset fixes the instant, whatever time zone the machine runs in.
  const as0530 = (dia: string) => new Date(`${dia}T05:30:00-03:00`)
  const hora = {
    ambiente: lerOrgIdAtual()!,
    marcada: as0530('2027-01-04'),
    // The last run was on 30 December and this one is on 4 January, so the gap spans the turn of
    // the year and both months must be launched.
    ultimaFeita: async () => as0530('2026-12-30'),
  }
  // The second run uses the same hour and must add nothing, which the two-item list below
  // confirms.
  for (const _ of [1, 2]) await lancarContasFixas.executar(hora, servidor)
  const lancadas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, { filtros: [['contaFixaId', '==', 'internet']] })
  expect(lancadas.map(({ competenciaFixa }) => competenciaFixa).sort()).toEqual(['2026-12', '2027-01'])
})

test('a conta que se lança sozinha é de quem disse quanto se paga, e ele não a aprova', async () => {
  const modelo = { descricao: 'Site', valorCentavos: 900_00, diaVencimento: 5, vigenciaInicio: '2028-02', ativo: true }
  await entrarNoTeste(servidor, 'Admin')
  const id = await addItem('contas_fixas', modelo)
  // Tries to tamper with the author through a nested key. The final check shows that it does not
  // stick.
  await updateItem<string>('contas_fixas', id, { 'criadoPorUid.ninguem': true })
  await entrarNoTeste(servidor, 'Financeiro')
  // Another user changes just the category. That does not say how much is paid, so authorship
  // stays with whoever set the amount.
  await updateItem('contas_fixas', id, { categoriaId: 'des-software' })
  await lancarContasFixas.executar(
    { ambiente: lerOrgIdAtual()!, marcada: new Date('2028-02-02T05:30:00-03:00'), ultimaFeita: async () => null },
    servidor,
  )
  // The id joins the model and the month, and the entry inherits the model's author instead of the
  // user signed in when the routine ran.
  expect(await ler(`fixa_${id}_2028-02`)).toMatchObject({ criadoPorUid: servidor.uids.Admin })
})
