/*
 * Exercises the portal function from end to end: a test server with one employee's records, a
 * signed-in page and calls made as the browser would make them. The server, the records and the
 * session are created once and shared by all tests, which run in the order written. Most tests put
 * back what they change, but the damaged posse, the dismissal and the disabled access stay, so the
 * order matters. The clock is fixed on 10 March 2026, and the expected dates all follow from it.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, describe, expect, test, vi } from 'vitest'
import type { AcaoDoPortal, DadosDaParte } from './tipos'

// Only Date is replaced, so the real timers that the server and the connection may need keep
// running. The clock starts at the given instant and moves on from there.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-03-10T15:00:00Z') })
afterAll(() => vi.useRealTimers())

const servidor = await abrirServidorDosTestes()
const { banco, contas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// The account's marks tie the login to the employee 'ana', the same id used in the records below.
await contas.criar({
  email: 'ana@alfa.portal.example',
  senha: SENHA_DE_TESTE,
  marcas: { orgId: AMBIENTE_DE_TESTE, tipo: 'portal', funcionarioId: 'ana' },
})

/**
 * Used twice, in the warehouse document and in the posse, so the two agree. Delivered on
 * 2025-01-10 with 365 days of life, the boot was due for exchange on 2026-01-10 and is overdue in
 * March. It has no signature, so its check is still pending, and the slash in the size puts the
 * id's clean-up to the test.
 */
const entrega = {
  numero: 'S-1',
  tipo: 'saida',
  quando: '2025-01-10T12:00:00Z',
  localId: 'central',
  chaveIdempotencia: 'e1',
  linhas: [
    {
      itemId: 'bota',
      nome: 'Bota',
      categoria: 'epi',
      natureza: 'pessoal',
      tamanho: '38/40',
      quantidade: 1,
      vidaUtilDias: 365,
    },
  ],
}
const lote = banco.semGatilhos().lote()
// The paths are relative to the organization and get their prefix when written. The dates are
// chosen around 10 March: the CNV has lapsed, the ASO has not, and the holiday fills 1 to 20
// April.
for (const [caminho, dados] of Object.entries({
  'funcionarios/ana': {
    nome: 'Ana Maria Lima',
    cpf: '529.982.247-25',
    cargo: 'Vigilante',
    empresaId: 'norte',
    postoId: 'porto',
    status: 'Ativo',
    admissao: '2024-01-10',
    cnvValidade: '2026-03-01',
    asoValidade: '2027-01-01',
    salarioCentavos: 200_000,
    adiantamentoQuinzenalPct: 40,
    usaVT: true,
    conta: '123456-7',
  },
  'funcionarios/bia': { nome: 'Bia', empresaId: 'norte', status: 'Ativo' },
  'portal_pessoas/ana': { funcionarioId: 'ana', ativo: true, empresaDaPessoa: 'norte' },
  'postos/porto': { nome: 'Porto', clienteId: 'c1', endereco: { formatado: 'Rua A, 10' } },
  'escalas/e1': {
    funcionarioId: 'ana',
    postoId: 'porto',
    status: 'Ativo',
    tipoJornada: '12x36',
    horaEntrada: '19:00',
    horaSaida: '07:00',
    diaBase: '2026-03-02',
  },
  'pontos_do_mes/x': { funcionarioId: 'bia', mes: '2026-03' },
  'ferias/f1': {
    funcionarioId: 'ana',
    inicio: '2026-04-01',
    fim: '2026-04-20',
    diasGozados: 20,
    diasAbono: 0,
    status: 'Programada',
    aquisitivoDe: '2024-01-10',
  },
  'documentos_publicados/aviso': {
    funcionarioId: 'ana',
    empresaId: 'norte',
    tipo: 'aviso_ferias',
    referencia: '2026-04-01',
    titulo: 'Aviso de férias',
  },
  'almox_documentos/d1': { ...entrega, destino: { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana' } },
  'assinaturas/termo': {
    titulo: 'Termo',
    situacao: 'em_curso',
    pessoas: ['ficha:ana'],
    signatarios: [{ id: 's', funcionarioId: 'ana', nome: 'Ana' }],
    // O fim do dia 20, no relógio daqui.
    prazoEm: '2026-03-21T02:59:59.999Z',
  },
  'config/dp': { diasDePagamento: { norte: [{ aPartirDe: '2026-01', adiantamento: { dia: 20 } }] } },
}))
  lote.gravar(`${RAIZ}/${caminho}`, dados)
await banco.escrever(lote)
const { montarPosse } = await import('@/almoxarifado/saldos/posseGuardada')
const destino = { tipo: 'pessoa', funcionarioId: 'ana' } as const
/**
 * The posse is built by the same code the program uses, so its shape cannot drift from the real
 * one. The cast is there because the fixture carries only some of a document's fields.
 */
const posse = montarPosse([{ id: 'd1', ...entrega, destino } as never], { tipo: 'pessoa', id: 'ana' }, '2026-03-10')!
await banco.semGatilhos().gravar(`${RAIZ}/almox_posses/${posse.id}`, posse)

const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
afterAll(() => pagina.fechar())
// Signing in comes before any call, since chamar goes through this page's session.
await pagina.nuvem.autenticacao.entrar('ana@alfa.portal.example', SENHA_DE_TESTE)
const chamar = noServidor<typeof import('./servidor/portalMeu.funcao')>('portalMeu', { nuvem: pagina.nuvem })
/**
 * Throws the refusal's code, so a test that expects data stops with the reason. Tests that expect
 * a refusal use chamar directly and look at the whole answer.
 */
async function ler<Acao extends AcaoDoPortal>(acao: Acao, mes?: string) {
  const resposta = await chamar({ acao, ...(mes && { mes }) })
  if (!resposta.ok) throw new Error(resposta.motivo.codigo)
  return resposta.dados as DadosDaParte<Acao>
}

test('o início diz o que fazer, o que se recebe e quando se trabalha', async () => {
  // Only seuMes is looked at in the rest, and the named fields are checked one by one below.
  const { pessoa, precisaDeVoce, proximoPagamento, proximoTurno, contagens, ...resto } = await ler('resumo')
  expect(pessoa).toMatchObject({ primeiroNome: 'Ana', situacao: 'ativa', posto: 'Porto' })
  // Em 10 de março, fevereiro já foi pago: o que vem é o adiantamento, e os passos do salário não se mostram.
  expect([proximoPagamento?.data, resto.seuMes]).toEqual(['2026-03-20', null])
  // The 12x36 shift works every other day from 2 March, so the 10th, eight days later, is a
  // working day. From 19:00 to 07:00 it crosses midnight, hence viraODia.
  expect(proximoTurno).toMatchObject({ dia: '2026-03-10', entrada: '19:00', viraODia: true, endereco: 'Rua A, 10' })
  // arrayContaining leaves room for other tasks and for any order; what matters is that these four
  // are there.
  expect(precisaDeVoce.map(({ tipo }) => tipo)).toEqual(
    expect.arrayContaining(['PONTO-FALTA', 'CNV-VENCIDO', 'DOC-FALTA', 'EPI-TROCAR']),
  )
  // A null count means that its source failed, so here each source must have answered.
  expect(Object.values(contagens)).not.toContain(null)
})

test('a quem o INSS paga o mês inteiro, pelos atestados que já trazia, não se promete o salário dele', async () => {
  // The certificate covers 5 to 19 February, 15 days counting both ends, and the benefit starts
  // the next day, so together they leave no gap.
  const atestado = { funcionarioId: 'ana', data: '2026-02-05', dataFim: '2026-02-19', status: 'Atestado' }
  const inss = { funcionarioId: 'ana', motivo: 'inss-doenca', inicio: '2026-02-20', fim: null, fimBusca: '9999-12-31' }
  await banco.gravar(`${RAIZ}/ocorrencias/a`, atestado)
  await banco.gravar(`${RAIZ}/ocorrencias_detalhe/a`, { ...atestado, motivo: 'atestado' })
  await banco.gravar(`${RAIZ}/escalas_zeradas/z`, { id: 'z', ...inss })
  const { proximoPagamento } = await ler('resumo')
  // The records go away before the assertion, so a wrong result does not leave them behind to
  // disturb the next tests.
  for (const caminho of ['ocorrencias/a', 'ocorrencias_detalhe/a', 'escalas_zeradas/z'])
    await banco.apagar(`${RAIZ}/${caminho}`)
  expect(proximoPagamento).toBeNull()
})

test('a batida que faltou, e a pessoa já disse à empresa, não se lhe pede outra vez até haver resposta', async () => {
  const diasAOlhar = async () => (await ler('resumo')).contagens.ponto
  // The starting count is read instead of written down, so the test depends only on the difference
  // that one request makes.
  const antes = (await diasAOlhar())!
  const pedido = { funcionarioId: 'ana', tipo: 'ponto_esquecido', dados: { dia: '2026-03-08' }, criadoEm: '2026-03-09' }
  const caminho = `${RAIZ}/portal_pedidos/dito`
  await banco.gravar(caminho, { ...pedido, estado: 'enviado', aberto: true })
  expect(await diasAOlhar()).toBe(antes - 1)
  // A refusal closes the request without solving the missing punch, so the day goes back into the
  // count.
  await banco.mesclar(caminho, { estado: 'recusado', aberto: false })
  expect(await diasAOlhar()).toBe(antes)
  await banco.apagar(caminho)
})

test('cada parte traz só o que é da pessoa, e nenhum número inteiro', async () => {
  const [materiais, ferias, escala, ponto] = await Promise.all([
    ler('materiais'),
    ler('ferias'),
    ler('escala', '2026-04'),
    ler('ponto', '2026-03'),
  ])
  // The id shows the size '38/40' with its slash replaced, the form that routes and requests use.
  expect(materiais.comigo).toMatchObject([
    { id: 'almox_bota_38-40', origem: 'epi', situacaoDaTroca: 'vencida', conferencia: 'a_conferir' },
  ])
  expect(ferias).toMatchObject({ programadas: [{ situacao: 'marcada', avisoPublicado: true }], saldoDias: 40 })
  // Newest period first. The 20 scheduled days belong to the oldest one, as aquisitivoDe says, and
  // the balance of 40 fits two complete periods of 30 days less those 20.
  expect(ferias.periodos.map(({ situacao, diasProgramados }) => [situacao, diasProgramados])).toEqual([
    ['correndo', 0],
    ['disponivel', 0],
    ['vencido', 20],
  ])
  // A set of the types in the first 20 days: a single 'ferias' proves that no other type slipped
  // in among them. The 30 is the length of April.
  const tipos = new Set(escala.dias.slice(0, 20).map(({ tipo }) => tipo))
  expect([escala.dias.length, ...tipos]).toEqual([30, 'ferias'])
  // The 10th is also a working day, but at 15:00 UTC its 19:00 shift has not begun, so no punch is
  // missing yet.
  expect(ponto.dias.filter(({ pedeAtencao }) => pedeAtencao).map(({ dia }) => dia.slice(8))).toEqual([
    '02',
    '04',
    '06',
    '08',
  ])
  expect([ponto.aberto, ponto.totais?.trabalhadoMin]).toEqual([true, 0])
  const dados = JSON.stringify(await ler('meusDados'))
  expect(dados).toContain('Porto')
  // Neither the start of the CPF, with or without its dot, nor the account number may appear
  // anywhere in the answer, whatever the field, which is why the whole of it is searched as text.
  expect(dados).not.toMatch(/529\.?982|123456/)
  expect(await ler('beneficios')).toMatchObject({ recebe: [{ nome: 'Vale-transporte' }], compras: [], haMais: false })
  // The deadline is stored as 02:59 UTC on the 21st, which is still the 20th in local time, three
  // hours behind.
  expect(await ler('documentos')).toMatchObject({
    publicados: [{ tipo: 'aviso_ferias', pedeResposta: true }],
    paraAssinar: [{ situacao: 'a_assinar', prazo: '2026-03-20' }],
  })
})

test('uma fonte que falha não passa por "nada para fazer"', async () => {
  // Text where the holdings should be makes that one source fail: its count becomes null instead
  // of zero, and the documents still answer. The damage stays, and the tests below assert nothing
  // about materials.
  await banco.semGatilhos().gravar<string>(`${RAIZ}/almox_posses/${posse.id}`, { posses: 'estragadas' })
  expect((await ler('resumo')).contagens).toMatchObject({ materiais: null, documentos: 1 })
})

describe('o portal de quem tem, ou não, um emprego aqui', () => {
  const [ficha, lotacao] = [`${RAIZ}/funcionarios/ana`, `${RAIZ}/escalas/e1`]
  const FREELANCER = { vinculo: 'Freelancer' }
  const CLT = { vinculo: 'CLT - Prazo Indeterminado' }
  const DIARIA = { tipoJornada: 'Freelancer' }
  // Changes the ficha and the lotação, runs the check and writes both saved copies back, so fields
  // added for one case do not reach the next.
  async function comoSe(naFicha: object, naLotacao: object, olhar: () => Promise<void>) {
    const antes = await Promise.all([ficha, lotacao].map(caminho => banco.ler(caminho)))
    await banco.semGatilhos().atualizar(ficha, naFicha)
    await banco.semGatilhos().atualizar(lotacao, naLotacao)
    await olhar()
    await banco.semGatilhos().gravar(ficha, antes[0]!)
    await banco.semGatilhos().gravar(lotacao, antes[1]!)
  }

  test('a quem foi empregado e voltou por diária mostra-se o mesmo que a quem saiu', () => {
    // The contract that counts is the one ended on 2025-09-12, even though the ficha still says
    // 'Ativo' and has a newer admission date. The text on screen takes its date from there.
    const contratosAnteriores = [{ admissao: '2024-01-10', desligamentoEm: '2025-09-12', matricula: '1' }]
    return comoSe({ ...FREELANCER, admissao: '2026-03-07', contratosAnteriores }, DIARIA, async () => {
      const [resumo, documentos, dados, beneficios] = await Promise.all([
        ler('resumo'),
        ler('documentos'),
        ler('meusDados'),
        ler('beneficios'),
      ])
      expect(resumo).toMatchObject({
        pessoa: { situacao: 'desligada', situacaoTexto: 'O seu contrato acabou em 12/09/2025.' },
        proximoPagamento: null,
        proximoTurno: null,
      })
      expect([documentos.papeisDoCadastro, dados.falta, dados.validades, beneficios.recebe]).toEqual([[], [], [], []])
      // Documents already published stay within reach after the contract ends; only what would be
      // asked or promised disappears.
      expect(documentos.publicados).toHaveLength(1)
      expect(await chamar({ acao: 'ferias' })).toMatchObject({ ok: false, motivo: { codigo: 'desligada' } })
    })
  })

  // A valeDesde of 2026-03-16 lies six days ahead. A hiring that starts then already opens the
  // active portal, and a change to freelancer on that day does not close it beforehand. With no
  // vinculo written, the daily-paid lotação decides alone.
  test.each([
    ['sem vínculo escrito, numa escala por diária', {}, DIARIA, 'desligada'],
    ['contratado para a semana que vem', { ...CLT, valeDesde: '2026-03-16' }, DIARIA, 'ativa'],
    ['empregado até domingo', { ...FREELANCER, valeDesde: '2026-03-16' }, {}, 'ativa'],
    ['empregado que também cobre por diária', CLT, DIARIA, 'ativa'],
    ['prestador com a própria empresa', { vinculo: 'PJ / Terceirizado' }, {}, 'desligada'],
  ])('%s', (_, naFicha, naLotacao, situacao) =>
    comoSe(naFicha, naLotacao, async () => expect((await ler('resumo')).pessoa.situacao).toBe(situacao)),
  )
})

test('a quem saiu não se pede nada, nem se promete turno, vale ou férias', async () => {
  // This dismissal is not undone, so the test below also runs with Ana already gone.
  await banco.semGatilhos().atualizar(`${RAIZ}/funcionarios/ana`, { status: 'Desligado', desligamentoEm: '2026-03-05' })
  const [documentos, dados, escala, beneficios] = await Promise.all([
    ler('documentos'),
    ler('meusDados'),
    ler('escala', '2026-03'),
    ler('beneficios'),
  ])
  expect([documentos.papeisDoCadastro, dados.falta, dados.validades, beneficios.recebe]).toEqual([[], [], [], []])
  // From the days 02, 04, 06 and on, only those before the dismissal on the 5th remain as work.
  expect(escala.dias.flatMap(({ dia, tipo }) => (tipo === 'trabalha' ? dia.slice(8) : []))).toEqual(['02', '04'])
  expect(await chamar({ acao: 'ferias' })).toMatchObject({ ok: false, motivo: { codigo: 'desligada' } })
})

test('com o acesso desligado, nada abre', async () => {
  // Comes last because it shuts off the only account the tests use. The call itself rejects here,
  // unlike the 'desligada' refusal, which arrives as an answer with ok false.
  await banco.atualizar(`${RAIZ}/portal_pessoas/ana`, { ativo: false })
  await expect(chamar({ acao: 'resumo' })).rejects.toMatchObject({ code: 'permission-denied' })
})
