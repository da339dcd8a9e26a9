/*
 * These cases sign in as RH on a test server and try real client writes to vacation documents,
 * expecting acceptance or a piece of the refusal message. The first group changes an existing
 * vacation, the next two launch new ones, and the rest cover undoing a payment and the notice
 * answered through the portal. State is seeded on the server side, mostly with triggers off; where
 * a trigger is what is being tested, the write goes through the ordinary database and the test
 * waits for it. Server and seeded records are shared, so ids such as `f1`, `f2` and `l` are
 * rewritten by the tests that need them in another state.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { reciboDeFerias, valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import type { Ferias } from '../tipos'

const servidor = await abrirServidorDosTestes()
const desfazerPagamento =
  noServidor<typeof import('./servidor/desfazerPagamentoDasFerias.funcao')>('desfazerPagamentoDasFerias')
const CAMINHO = `orgs/${AMBIENTE_DE_TESTE}/ferias/f1`
/**
 * Twenty days of rest plus ten sold make the full thirty; the cases override just the field they
 * are about.
 */
const FERIAS = { funcionarioId: 'ana', inicio: '2026-05-18', diasGozados: 20, diasAbono: 10, adiantar13: false }

/**
 * Seeding goes past the triggers, so preparing a state does not set off the reactions some tests
 * wait for.
 */
const guardar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
// This person left on 10 May, before the vacation's start on 18 May, and has a `rescisaoId`:
// paying it must be refused.
await guardar('funcionarios/saiu', { rescisaoId: 'r', desligamentoEm: '2026-05-10' })

// The closing and its line are tied by `registroId: 'd'`. The line is eva's alone, so the same
// advance is refused to her and accepted for ana.
await guardar('decimos_fechados/d', { ano: 2026, parcela: 'anual', situacao: 'fechada', pagamentoEm: '2026-12-18' })
await guardar('decimos_fechados_linhas/d', { registroId: 'd', ano: 2026, funcionarioId: 'eva', linha: {} })

/**
 * Builds the update that registers a payment, using the real calculator so the amounts close.
 * Salaries are in centavos: `3000_00` is R$ 3.000,00. `adiantar13` must agree with the vacation it
 * is applied to, or the receipt would be of another one.
 */
function pagamento(salario: number, mais: object = {}, adiantar13 = false) {
  const pedido = { ...FERIAS, adiantar13, inicioISO: FERIAS.inicio, dependentesIrrf: 0, mediaVariaveisCentavos: 0 }
  const descontos = [{ descricao: 'Plano', valorCentavos: 90_00 }]
  const recibo = reciboDeFerias({ ...pedido, remuneracaoBaseCentavos: salario, descontos }, fonteDaBase())
  // `mais` is spread last, so a case can spoil one frozen amount, such as the net, and leave the
  // others right.
  const valores = { ...valoresCongeladosDasFerias(recibo, salario, 0), ...mais }
  return { status: 'Paga', pagoEm: '2026-05-15', valores }
}

const PROGRAMADAS = { status: 'Programada' }
const COM_O_DECIMO = { ...PROGRAMADAS, adiantar13: true }
const PAGAS = pagamento(3000_00)
const OUTRO_RECIBO = 'O recibo não é o destas férias'

// Each row gives the state before, laid over `FERIAS`, the partial update, and `true` or a
// fragment of the expected message.
test.each<[string, object, Record<string, unknown>, true | string]>([
  ['paga as programadas', PROGRAMADAS, PAGAS, true],
  ['registra a ciência das pagas', PAGAS, { comunicadoEm: '2026-04-10' }, true],
  ['corrige o dia em que pagou', PAGAS, { pagoEm: '2026-05-14' }, true],
  ['corrige-o para um dia que não chegou', PAGAS, { pagoEm: '2999-05-14' }, 'no máximo, hoje'],
  ['paga sem recibo', PROGRAMADAS, { status: 'Paga', pagoEm: '2026-05-15' }, OUTRO_RECIBO],
  ['paga um líquido que não fecha', PROGRAMADAS, pagamento(3000_00, { liquidoCentavos: 9000_00 }), OUTRO_RECIBO],
  ['paga o recibo de outros dias', { ...PROGRAMADAS, diasGozados: 15 }, PAGAS, OUTRO_RECIBO],
  ['paga as que a rescisão indenizou', { ...PROGRAMADAS, funcionarioId: 'saiu' }, PAGAS, 'A rescisão já pagou'],
  ['adianta o 13º que ainda não pagou', COM_O_DECIMO, pagamento(3000_00, {}, true), true],
  [
    'adianta o 13º que já pagou inteiro',
    { ...COM_O_DECIMO, funcionarioId: 'eva' },
    pagamento(3000_00, {}, true),
    'já se paga à parte',
  ],
  ['estica as programadas', PROGRAMADAS, { diasGozados: 60 }, 'não mudam de dias'],
  ['paga de novo, com outro salário', PAGAS, pagamento(3500_00), 'já estão pagas'],
  ['paga as canceladas', { status: 'Cancelada' }, PAGAS, 'já foram canceladas'],
  ['cancela as pagas', PAGAS, { status: 'Cancelada' }, 'já estão pagas'],
  ['muda os dias das pagas', PAGAS, { inicio: '2026-06-01' }, 'não mudam de dias'],
])('o RH %s', async (_, antes, mudanca, aceita) => {
  await servidor.banco.semGatilhos().gravar(CAMINHO, { ...FERIAS, ...antes })
  const { banco } = await entrarNoTeste(servidor, 'RH')
  // A refusal becomes its message instead of a thrown error, so accepted and refused rows share
  // one expectation.
  const resposta = await atualizarDocumento(documentoPorCaminho(banco, CAMINHO), mudanca).then(
    () => true,
    ({ message }) => message,
  )
  // For a refusal row, a write that went through yields `true`, which no `stringContaining`
  // matches, so the test fails rather than passing quietly.
  expect(resposta).toEqual(aceita === true || expect.stringContaining(aceita))
})

/**
 * Follows from the admission on 2024-03-10: one year acquiring, then one year to grant, ending on
 * 2026-03-09.
 */
const AQUISITIVO = { aquisitivoDe: '2024-03-10', aquisitivoAte: '2025-03-09', concessivoAte: '2026-03-09' }
/**
 * 6 June 2025 is a Friday, and vacations may not start in the two days before the weekly rest.
 * From the 6th to the 29th there are 24 days, so the start is the sole thing wrong.
 */
const NA_SEXTA = { inicio: '2025-06-06', fim: '2025-06-29' }
/**
 * 23 April is a holiday in Rio de Janeiro, where bia's post is, so a start on the 22nd falls on
 * its eve. The length is again 24 days.
 */
const NA_VESPERA_DE_SAO_JORGE = { inicio: '2025-04-22', fim: '2025-05-15' }
const liberadaPor = (porUid: string) => ({
  liberacaoArt134: { motivo: 'pedido por escrito', porUid, em: '2025-05-02' },
})

test('o lançamento respeita o saldo, as faltas e o art. 134, também de duas abas ao mesmo tempo', async () => {
  await guardar('funcionarios/bia', { nome: 'Bia', admissao: '2024-03-10' })
  await guardar('postos/rio', { nome: 'Portaria', uf: 'RJ', municipio: 'Rio de Janeiro' })
  await guardar('escalas/bia', { funcionarioId: 'bia', postoId: 'rio', status: 'Ativo' })
  // Up to five absences keep the thirty days; the sixth, still inside the acquisition year, brings
  // the entitlement down to 24.
  for (let dia = 1; dia <= 6; dia++)
    await guardar(`ocorrencias/${dia}`, { funcionarioId: 'bia', status: 'Falta', data: `2024-07-0${dia}` })
  const { banco } = await entrarNoTeste(servidor, 'RH')
  // The base request is valid: 24 days from Monday 2 June end on 25 June. `parte` comes last and
  // replaces what each case wants wrong.
  const lancar = (id: string, parte: object) =>
    gravarDocumento(documentoPorCaminho(banco, `orgs/${AMBIENTE_DE_TESTE}/ferias/${id}`), {
      funcionarioId: 'bia',
      inicio: '2025-06-02',
      fim: '2025-06-25',
      diasGozados: 24,
      diasAbono: 0,
      ...AQUISITIVO,
      ...PROGRAMADAS,
      ...parte,
    }).then(
      () => 'aceita',
      ({ message }) => message,
    )
  // All of these are refused, so no days are spent before the two launches below. The first keeps
  // its end date right for 30 days, leaving the balance as its one error; the last carries a
  // waiver in Admin's name while RH is signed in.
  for (const [errada, porque] of [
    [{ diasGozados: 30, fim: '2025-07-01' }, 'O saldo deste período é de 24 dias'],
    [{ fim: '2025-12-31' }, 'mudaram entretanto'],
    [{ concessivoAte: '2025-01-01' }, 'mudaram entretanto'],
    [NA_SEXTA, 'As férias não podem começar em 06/06/2025'],
    [NA_VESPERA_DE_SAO_JORGE, 'As férias não podem começar em 22/04/2025'],
    [{ ...NA_SEXTA, ...liberadaPor(servidor.uids.Admin) }, 'Seu acesso não permite'],
  ] as const)
    expect(await lancar('errada', errada)).toContain(porque)
  // Neither launch is awaited before the other is sent, as with two tabs. Each asks for 24 days,
  // the whole balance, so the first leaves zero and the second must be refused.
  const daSexta = lancar('a', { ...NA_SEXTA, ...liberadaPor(servidor.uids.RH) })
  const deAgosto = lancar('b', { inicio: '2025-08-04', fim: '2025-08-27' })
  expect([await daSexta, await deAgosto]).toEqual(['aceita', expect.stringContaining('saldo deste período')])
})

test('as faltas que só a folha descontou tiram dias, e dentro de um afastamento não se marcam férias', async () => {
  await guardar('funcionarios/caio', { nome: 'Caio', admissao: '2024-03-10' })
  // The header's `versao` has to equal the one on the line stored below for that line to belong to
  // this closing.
  await guardar('folhas_fechadas/2024-07', { competencia: '2024-07', linhasGuardadas: { versao: 'v', total: 1 } })
  // Gives 2024-07-01 to 2024-07-07. These seven days are kept just in the payroll line, with no
  // `ocorrencias` record for caio, and must still lower the balance to 24.
  const diasDeFalta = Array.from({ length: 7 }, (_, i) => `2024-07-0${i + 1}`)
  const linha = { funcionarioId: 'caio', diasDeFalta }
  await guardar('folhas_fechadas_linhas/caio', { funcionarioId: 'caio', registroId: '2024-07', versao: 'v', linha })
  const licenca = { funcionarioId: 'caio', motivo: 'maternidade', inicio: '2025-08-10', fim: '2025-12-07' }
  await guardar('escalas_zeradas/licenca', licenca)
  const { banco } = await entrarNoTeste(servidor, 'RH')
  const lancar = (inicio: string, fim: string, diasGozados: number) =>
    gravarDocumento(documentoPorCaminho(banco, `orgs/${AMBIENTE_DE_TESTE}/ferias/de-caio`), {
      funcionarioId: 'caio',
      inicio,
      fim,
      diasGozados,
      diasAbono: 0,
      ...AQUISITIVO,
      ...PROGRAMADAS,
    }).then(
      () => 'aceita',
      ({ message }) => message,
    )
  // The three share one id, so the accepted launch comes last: once the document exists, another
  // write to it would be judged as an update. The first fails on the balance, the second falls
  // inside the leave of 10 August to 7 December.
  expect(await lancar('2025-06-02', '2025-07-01', 30)).toContain('O saldo deste período')
  expect(await lancar('2025-09-01', '2025-09-24', 24)).toContain('A pessoa está afastada')
  expect(await lancar('2025-06-02', '2025-06-25', 24)).toBe('aceita')
})

test('o pagamento só se desfaz enquanto nada fechado conta com ele, e o recibo sai do portal', async () => {
  await guardar('ferias/f2', { ...FERIAS, ...PAGAS })
  // Both papers point to the vacation by person and start date. The receipt is unanswered and the
  // notice has an answer, which decides what is kept when they leave the portal.
  const papel = { funcionarioId: 'ana', referencia: FERIAS.inicio, hash: 'h', ciencia: null }
  await guardar('documentos_publicados/recibo', { ...papel, tipo: 'recibo_ferias' })
  const ciencia = { resposta: 'concordo', em: '2026-05-02' }
  await guardar('documentos_publicados/aviso', { ...papel, tipo: 'aviso_ferias', html: 'Aviso', ciencia })
  await guardar('folhas_fechadas/2026-05', { competencia: '2026-05', linhasGuardadas: { versao: 'v', total: 1 } })
  // `pago: true` says this closed payroll counted the payment itself, which is what blocks undoing
  // it.
  const linha = { funcionarioId: 'ana', r: { ferias: { recibos: [{ feriasId: 'f2', pago: true }] } } }
  await guardar('folhas_fechadas_linhas/l', { funcionarioId: 'ana', registroId: '2026-05', versao: 'v', linha })
  await entrarNoTeste(servidor, 'RH')
  const desfazer = () => desfazerPagamento({ feriasId: 'f2', motivo: 'O banco devolveu' })
  await expect(desfazer()).rejects.toThrow('a folha de 05/2026 já está fechada com elas')

  // With `reabertaEm` set and no stored version, the payroll no longer holds the payment.
  await guardar('folhas_fechadas/2026-05', { competencia: '2026-05', reabertaEm: '2026-06-01' })
  // `f1` is also ana's and starts on the same day, which is all the papers record; cancelled, it
  // cannot stand for them in place of `f2`.
  await guardar('ferias/f1', { ...FERIAS, status: 'Cancelada' })
  await desfazer()
  // The function does not touch the published papers; triggers do, so the check has to wait for
  // them.
  await servidor.gatilhos.esperar()
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  expect(await servidor.banco.ler(`${raiz}/ferias/f2`)).toMatchObject({ status: 'Programada', pagoEm: null })
  const publicados = async () => (await servidor.banco.buscar(`${raiz}/documentos_publicados`)).map(({ id }) => id)
  // The vacation is scheduled again, so its notice still holds and just the receipt goes.
  expect(await publicados()).toEqual(['aviso'])
  await servidor.banco.atualizar(`${raiz}/ferias/f2`, { status: 'Cancelada' })
  await servidor.gatilhos.esperar()
  expect(await publicados()).toEqual([])
  // `toMatchObject` also compares the array's length: the answered notice is archived with its
  // text and answer, and the unanswered receipt leaves no copy.
  expect(await servidor.banco.buscar(`${raiz}/papeis_respondidos`)).toMatchObject([
    { documentoId: 'aviso', html: 'Aviso', ciencia },
  ])
})

test('o aviso que a pessoa recebe pelo portal avisa as férias como o papel assinado, cuja data fica', async () => {
  const marcadas = { ...FERIAS, ...PROGRAMADAS, funcionarioId: 'rita' }
  // `sem-papel` and `desistiu` share person and start date, so one notice refers to both and the
  // status has to tell them apart.
  await guardar('ferias/sem-papel', marcadas)
  await guardar('ferias/com-papel', { ...marcadas, inicio: '2026-09-14', comunicadoEm: '2026-04-10' })
  await guardar('ferias/desistiu', { ...marcadas, status: 'Cancelada' })
  for (const { inicio } of [FERIAS, { inicio: '2026-09-14' }]) {
    const aviso = `orgs/${AMBIENTE_DE_TESTE}/documentos_publicados/aviso-${inicio}`
    const papel = { funcionarioId: 'rita', tipo: 'aviso_ferias', referencia: inicio, hash: 'h', ciencia: null }
    // Written with triggers on, first without an answer and then with one, since the trigger
    // reacts to the answer appearing.
    await servidor.banco.gravar(aviso, papel)
    // Às 22h30 de São Paulo.
    await servidor.banco.atualizar(aviso, {
      ciencia: { resposta: 'concordo', em: Instante.deMillis(Date.parse('2026-04-16T01:30Z')) },
    })
  }
  await servidor.gatilhos.esperar()
  const ciencias = await Promise.all(
    ['sem-papel', 'com-papel', 'desistiu'].map(id =>
      servidor.banco.ler<Ferias>(`orgs/${AMBIENTE_DE_TESTE}/ferias/${id}`),
    ),
  )
  // 01:30 UTC on the 16th is still the 15th in São Paulo, hence `2026-04-15`. The date from the
  // signed paper is not replaced, and the cancelled vacation gets none.
  expect(ciencias.map(ferias => ferias?.comunicadoEm)).toEqual(['2026-04-15', '2026-04-10', undefined])
})

test('o pagamento registrado depois de fechada a folha, que só tem a estimativa delas, desfaz-se sem a reabrir', async () => {
  // An earlier test left `f2` cancelled and its payroll reopened, so both are written again as
  // paid and closed.
  await guardar('ferias/f2', { ...FERIAS, ...PAGAS })
  await guardar('folhas_fechadas/2026-05', { competencia: '2026-05', linhasGuardadas: { versao: 'v', total: 1 } })
  // The same closing as in the blocked case except for `pago: false`: it holds an estimate, which
  // stays the same whether or not the payment exists.
  const linha = { funcionarioId: 'ana', r: { ferias: { recibos: [{ feriasId: 'f2', pago: false }] } } }
  await guardar('folhas_fechadas_linhas/l', { funcionarioId: 'ana', registroId: '2026-05', versao: 'v', linha })
  await entrarNoTeste(servidor, 'RH')
  await desfazerPagamento({ feriasId: 'f2', motivo: 'Era de outra pessoa' })
  expect(await servidor.banco.ler(`orgs/${AMBIENTE_DE_TESTE}/ferias/f2`)).toMatchObject({ status: 'Programada' })
})
