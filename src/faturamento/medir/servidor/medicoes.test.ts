/*
 * Exercises the measuring of monthly contracts end to end, against a test server with its own
 * database, triggers and mail server. Before each test one company, client, contract and closed
 * measurement for April 2025 are written again and Financeiro signs in. The tests then add posts,
 * schedules and punches, let the triggers settle, and call either the shift count or the functions
 * behind the client's attestation link. Several tests change one fact at a time and count again,
 * so the order of the steps inside a test matters.
 */
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { paraISO } from '@/data/calendario/fuso'
import { correcoesDoDia } from '@/ponto/corrigir/correcaoDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import type { Ponto } from '@/ponto/tipos'
import { ligarAmbiente } from '@/sessao/ambiente'
import { coberturaDosPostos } from '../coberturaDosPostos'
import { avisoDasEntradasDepois } from '../entradasDepois'
import { apurarNoServidor, lerFaltasDaMedicao } from '../gravarMedicao'
import type { Medicao } from '../tipos'

/**
 * The mail server has to open first, because its variables are passed to the server under test.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis, enderecoPublico: 'https://casa.example' })
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const atesto = noServidor<typeof import('./atestoMedicao.funcao')>('atestoMedicao')
const emailAtesto = noServidor<typeof import('./emailAtesto.funcao')>('emailAtesto')

/**
 * Forty characters. The refusal test swaps in another token of the same length, so a wrong value
 * is tried as well as an empty one.
 */
const token = 'a1'.repeat(20)
const LINK = { orgId: AMBIENTE_DE_TESTE, medicaoId: 'm', token }
/**
 * The post is worth 3.000,00 with 27 of 30 shifts covered, which gives the net 2.700,00 expected
 * further down: 3_000_00 × 27 / 30 = 2_700_00.
 */
const MEDICAO = {
  contratoId: 'k',
  clienteId: 'c',
  empresaId: 'e',
  competencia: '2025-04',
  status: 'Fechada',
  postos: [{ postoId: 'p', nome: 'Portaria', valorMensalCentavos: 3_000_00, turnosPrevistos: 30, turnosCobertos: 27 }],
  atesto: { token, enviadoEm: '2025-05-01T12:00:00.000Z' },
} as Medicao

// The permissions are emptied before signing in because the e-mail test narrows them to another
// company. The measurement is also written back as closed, since tests leave it open, attested or
// without values.
beforeEach(async () => {
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: {} })
  await guardar('empresas/e', { nome: 'Guarda' })
  await guardar('clientes/c', { nome: 'Aurora', email: 'sindico@aurora.example' })
  await guardar('contratos/k', { numero: 'CT-1', clienteId: 'c', empresaId: 'e' })
  await guardar('medicoes/m', MEDICAO)
  await entrarNoTeste(servidor, 'Financeiro')
})

// The shift starts at midnight, so each punch at 02:50 UTC is 23:50 local time on the eve, ten
// minutes early, and must count for the day that follows. One set of punches serves the whole
// test, while the contract, the schedule and the employee change around it.
test('conta a batida da véspera, a digitada e a cobertura feita em outro relógio, e não a desconsiderada nem a alheia', async () => {
  await guardar('postos/p', { nome: 'Portaria', clienteId: 'c' })
  await guardar('funcionarios/ana', { nome: 'Ana', admissao: '2025-01-01' })
  // With 12x36 from 1 April, Ana works the odd days, 1 to 29, which makes the 15 planned shifts.
  await guardar('escalas/l', {
    funcionarioId: 'ana',
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '12x36',
    diaBase: '2025-04-01',
    horaEntrada: '00:00',
    horaSaida: '12:00',
  })
  await guardar('escalas/r', { funcionarioId: 'da-reserva', postoId: '', status: 'Ativo', tipoJornada: '5x2' })
  // Three of these cover a shift: day 1 as it stands, day 3 because Bia's `cobertura` names this
  // post although she punched at the neighbour's, and day 9 because a typed punch without a post
  // falls back on Ana's schedule. Day 5 was disregarded, day 7 belongs to the neighbour, and on
  // days 10 and 12 neither the punch nor a schedule leads to this post.
  const batidas = {
    '01': {},
    '03': { funcionarioId: 'bia', postoId: 'vizinho', cobertura: { postoId: 'p' } },
    '05': { desconsiderada: { motivo: 'engano' } },
    '07': { postoId: 'vizinho' },
    '09': { postoId: null, metodo: 'manual' },
    '10': { postoId: null, funcionarioId: 'sem-lotacao' },
    '12': { postoId: null, funcionarioId: 'da-reserva' },
  }
  for (const [dia, resto] of Object.entries(batidas))
    await guardar(`pontos/b${dia}`, {
      funcionarioId: 'ana',
      postoId: 'p',
      tipo: 'Entrada',
      data: `2025-04-${dia}T02:50:00.000Z`,
      ...resto,
    })
  // The count is asked for only after the triggers set off by the writes above have run.
  await servidor.gatilhos.esperar()
  const { comparacao, mensagem } = await apurarNoServidor(MEDICAO)
  expect(comparacao).toMatchObject([{ turnosPrevistos: 15, turnosCobertos: 3 }])
  // Once Bia has her own shift on day 3, marked as `reforco`, her punch stops covering Ana's
  // absence: covered drops from 3 to 2, and planned stays at 15 because the extra shift isn't
  // added either.
  const daBia = { postoId: 'p', data: '2025-04-03', funcionarioId: 'bia', horario: '00:00–12:00', origem: 'avulso' }
  await guardar('turnos/bia', { ...daBia, cobre: { motivo: 'vaga', reforco: true } })
  expect((await apurarNoServidor(MEDICAO)).comparacao).toMatchObject([{ turnosPrevistos: 15, turnosCobertos: 2 }])
  await banco.apagar(`${RAIZ}/turnos/bia`)
  expect(mensagem).toBe('Apurado. 1 batida do mês sem posto gravado ficou fora da conta.')
  // Transferida depois, os turnos de então continuam a ser deste posto.
  await banco.atualizar(`${RAIZ}/escalas/l`, { postoId: 'vizinho' })
  // The comparison must be identical to the first one, so any field that moved with the schedule
  // would fail here, not only the two totals.
  expect((await apurarNoServidor(MEDICAO)).comparacao).toEqual(comparacao)
  await banco.atualizar(`${RAIZ}/escalas/l`, { postoId: 'p' })
  // Passado o contrato a outro cliente, com o posto, o mês de antes ainda se mede.
  const passar = async (clienteId: string) => {
    // Post and contract move together, and the change takes effect on 1 May, after the measured
    // month, so April keeps its former client.
    for (const caminho of ['postos/p', 'contratos/k'])
      await banco.atualizar(`${RAIZ}/${caminho}`, { clienteId, valeDesde: '2025-05-01' })
  }
  await passar('novo')
  expect((await apurarNoServidor(MEDICAO)).comparacao).toEqual(comparacao)
  await passar('c')
  // O valor do mês em que o contrato começa e acaba já é só o destes dias: os outros não se descontam outra vez.
  await banco.atualizar(`${RAIZ}/contratos/k`, { vigenciaInicio: '2025-04-06' })
  // The end was recorded on the 22nd but takes effect on the 20th, and the effect date is the one
  // that counts. From the 6th to the 20th the odd days are 7, 9, 11, 13, 15, 17 and 19, so 7
  // shifts are planned; with the 21st there would be 8. Of the punches only day 9 falls inside and
  // covers one.
  const ateODia20 = { contratoId: 'k', tipo: 'concluido', quando: '2025-04-22T12:00:00Z', dataEfeito: '2025-04-20' }
  await guardar('contratos_encerramentos/fim', ateODia20)
  expect((await apurarNoServidor(MEDICAO)).comparacao).toMatchObject([{ turnosPrevistos: 7, turnosCobertos: 1 }])
  // Seven planned less one covered leaves six, yet five absences are listed: on day 7 Ana did
  // punch, at the neighbour's, so that day isn't an absence of hers.
  expect((await lerFaltasDaMedicao(MEDICAO)).map(({ data }) => data.slice(8))).toEqual(['11', '13', '15', '17', '19'])
  await banco.apagar(`${RAIZ}/contratos_encerramentos/fim`)
  await banco.atualizar(`${RAIZ}/contratos/k`, { vigenciaInicio: '' })
  const faltas = await lerFaltasDaMedicao(MEDICAO)
  expect(faltas).toContainEqual(expect.objectContaining({ funcionarioNome: 'Ana', data: '2025-04-21' }))
  // Desligada no dia em que faltou, o cliente continua a não pagar esse dia.
  const encerradaEm = '2025-04-21'
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { status: 'Desligado', desligamentoEm: encerradaEm })
  await banco.atualizar(`${RAIZ}/escalas/l`, { status: 'Inativo', alteracaoDaEscala: { encerradaEm } })
  // Dates in year-month-day form sort as text, so `<=` keeps the absences up to and including the
  // 21st. Those from the 23rd on must disappear, because she had already left.
  const ateSair = faltas.filter(({ data }) => data <= encerradaEm)
  expect((await lerFaltasDaMedicao(MEDICAO)).map(({ data }) => data)).toEqual(ateSair.map(({ data }) => data))
})

// The notice compares what was counted with the entries that arrive or are withdrawn afterwards.
// Only a new count may clear it; closing and reopening must leave it as it was.
test('a entrada que chega, ou se tira, depois de contados os turnos fica dita na medição até se contarem de novo', async () => {
  const batida = { funcionarioId: 'ana', postoId: 'p', tipo: 'Entrada' }
  await guardar('postos/p', { nome: 'Portaria', clienteId: 'c' })
  await guardar('pontos/a-tempo', { ...batida, data: '2025-04-20T10:00:00.000Z' })
  await servidor.gatilhos.esperar()
  const contados = (contadoEm: string) => MEDICAO.postos.map(posto => ({ ...posto, contadoEm }))
  // The count is dated one millisecond ago, after the 20 April punch has been written and its
  // triggers have run, so that punch counts as already known and later writes fall after the
  // count.
  await guardar('medicoes/m', { ...MEDICAO, status: 'Aberta', postos: contados(paraISO(Date.now() - 1)) })
  // The notice is worked out from the stored measurement, so the triggers must finish before it is
  // read.
  const dito = async () => {
    await servidor.gatilhos.esperar()
    return avisoDasEntradasDepois((await banco.ler<Medicao>(`${RAIZ}/medicoes/m`))!)
  }
  // These three must stay silent: an exit covers no shift, the second is at another post, and the
  // third falls in May.
  await guardar('pontos/saida', { ...batida, tipo: 'Saída', data: '2025-04-11T22:00:00.000Z' })
  await guardar('pontos/alheia', { ...batida, postoId: 'vizinho', data: '2025-04-11T10:00:00.000Z' })
  await guardar('pontos/de-maio', { ...batida, data: '2025-05-02T10:00:00.000Z' })
  expect(await dito()).toBeNull()
  await guardar('pontos/tarde', { ...batida, data: '2025-04-12T10:00:00.000Z' })
  // In UTC this is 1 April, but in local time it is 23:50 on 31 March. The notice shows it as
  // 31/03 and still ties it to the April measurement.
  await guardar('pontos/da-vespera', { ...batida, data: '2025-04-01T02:50:00.000Z' })
  // The closing is dated a second ahead, later than the entries already written. If the notice
  // were measured from the closing instead of the count, those entries would drop out of it.
  const fechar = () => banco.atualizar(`${RAIZ}/medicoes/m`, { valores: { fechadaEm: paraISO(Date.now() + 1_000) } })
  // Both late entries have to reach the measurement while it is still open; the withdrawal below
  // comes after it is closed, so the two states are covered.
  await servidor.gatilhos.esperar()
  await fechar()
  // An entry that had been counted and is then disregarded also changes the result, so the 20th
  // joins the other two dates.
  await banco.atualizar(`${RAIZ}/pontos/a-tempo`, { desconsiderada: { motivo: 'engano' } })
  const mudaram = /mudaram as entradas batidas em Portaria \(31\/03, 12\/04 e 20\/04\) — confira/
  expect(await dito()).toMatch(mudaram)
  // Reabrir e fechar, só, não conta nada.
  await banco.atualizar(`${RAIZ}/medicoes/m`, { valores: null })
  expect(await dito()).toMatch(mudaram)
  await fechar()
  expect(await dito()).toMatch(mudaram)
  // Applying the new `contadoEm` to the posts is what silences the notice, since everything
  // written so far is then older than the count.
  const { contadoEm } = await apurarNoServidor(MEDICAO)
  await banco.atualizar(`${RAIZ}/medicoes/m`, { postos: contados(contadoEm) })
  expect(await dito()).toBeNull()
})

// Corrections made by RH go through the same functions the app uses, and the count must then treat
// the corrected days as covered.
test('o dia do telefone avariado, que o RH digitou, e a entrada que corrigiu, também cobrem o turno', async () => {
  await guardar('postos/p', { nome: 'Portaria', clienteId: 'c' })
  await guardar('funcionarios/rui', { nome: 'Rui', admissao: '2025-01-01' })
  const jornada = { tipoJornada: '12x36', diaBase: '2025-06-01', horaEntrada: '07:00', horaSaida: '19:00' }
  await guardar('escalas/de-rui', { funcionarioId: 'rui', postoId: 'p', status: 'Ativo', ...jornada })
  // `2 * i + 1` for i from 0 to 14 gives the odd days 1 to 29, the same 15 days as the 12x36
  // schedule based on 1 June.
  const plantoes = Array.from({ length: 15 }, (_, i) => `2025-06-${String(2 * i + 1).padStart(2, '0')}`)
  // Day 11 gets no punches at all, and day 13 starts at 07:25 instead of 07:00. These are the two
  // days corrected below.
  for (const dia of plantoes.filter(feito => feito !== '2025-06-11'))
    for (const [tipo, hora] of [
      ['Entrada', dia === '2025-06-13' ? '07:25' : '07:00'],
      ['Saída', '19:00'],
    ]) {
      // The explicit offset fixes the instant whatever the time zone of the machine running the
      // test: 07:00 local is 10:00 UTC.
      const data = paraISO(Date.parse(`${dia}T${hora}:00-03:00`))
      await guardar(`pontos/${dia}${tipo}`, {
        funcionarioId: 'rui',
        tipo,
        data,
        postoId: 'p',
        nsr: 1,
        metodo: 'facial',
      })
    }

  // The corrections are written as RH, and the count further down needs Financeiro signed in
  // again.
  await entrarNoTeste(servidor, 'RH')
  ligarAmbiente(AMBIENTE_DE_TESTE)
  const batidas = await banco.buscar<Ponto>(`${RAIZ}/pontos`, { filtros: [['funcionarioId', '==', 'rui']] })
  for (const dia of ['2025-06-11', '2025-06-13']) {
    const horarios = { entrada: '07:00', saidaAlmoco: '', retornoAlmoco: '', saida: '19:00' }
    const correcoes = correcoesDoDia(batidas, dia, horarios, jornada)
    // A text result is a refusal. Throwing it makes the test fail with that reason instead of
    // passing a string on to the writing step.
    if (typeof correcoes === 'string') throw new Error(correcoes)
    await gravarCorrecoes({ id: 'rui', nome: 'Rui' }, correcoes, 'Rita', { dia, batidas })
  }
  await servidor.gatilhos.esperar()

  await entrarNoTeste(servidor, 'Financeiro')
  const medicao = { ...MEDICAO, competencia: '2025-06' }
  const { comparacao, mensagem } = await apurarNoServidor(medicao)
  expect(comparacao).toMatchObject([{ turnosPrevistos: 15, turnosCobertos: 15 }])
  expect(mensagem).toBe('Apurado da escala e do ponto.')
  // With 15 of 15 shifts covered nothing is discounted, so the net equals the full 15.000,00 of
  // the post.
  const postos = medicao.postos.map(posto => ({ ...posto, ...comparacao[0]!, valorMensalCentavos: 15_000_00 }))
  expect(coberturaDosPostos({ ...medicao, postos })).toMatchObject({ liquidoCentavos: 15_000_00 })
})

// Two people share a 12x36 post. While one is on leave, her shifts must leave the planned total,
// or the client would be credited for shifts nobody owed.
test('quem está de férias não deve os turnos de quem ficou no lugar', async () => {
  const linha = { funcao: 'Porteiro', quantidade: 1, escala: '12x36' }
  await guardar('postos/guarita', { nome: 'Guarita', clienteId: 'c', previstos: [linha] })
  // Both have the same base date, so each owes the 15 odd days of April, 30 together.
  for (const id of ['dora', 'eva']) {
    await guardar(`funcionarios/${id}`, { nome: id, admissao: '2025-01-01' })
    await guardar(`escalas/${id}`, {
      funcionarioId: id,
      postoId: 'guarita',
      status: 'Ativo',
      tipoJornada: '12x36',
      diaBase: '2025-04-01',
      horaEntrada: '07:00',
    })
  }
  const medicao = { ...MEDICAO, postos: [{ ...MEDICAO.postos[0]!, postoId: 'guarita' }] }
  const previstos = async () => (await apurarNoServidor(medicao)).comparacao[0]?.turnosPrevistos
  expect(await previstos()).toBe(30)
  // The leave starts in March and covers April up to the 18th, taking the odd days 1 to 17 from
  // Dora: 30 − 9 = 21.
  const ferias = { funcionarioId: 'dora', inicio: '2025-03-20', fim: '2025-04-18', status: 'Paga' }
  await guardar('ferias/f', ferias)
  // Nove dias de trabalho até ao dia 18.
  expect(await previstos()).toBe(21)
  // A cancelled leave releases nobody, so the total goes back to 30.
  await guardar('ferias/f', { ...ferias, status: 'Cancelada' })
  expect(await previstos()).toBe(30)
  // A presence entered by hand doesn't cover the shift on its own. It stays discounted, and the
  // message points it out so that someone can check.
  await guardar('frequencia_ajustes/eva', { funcionarioId: 'eva', data: '2025-04-03', status: 'presente' })
  expect((await apurarNoServidor(medicao)).mensagem).toContain('1 turno descontado tem a presença lançada sem batida')
})

// The schedule holds only the new post, so the shifts worked before the change have to come from
// the recorded movements.
test('de quem mudou de posto no meio do mês contam-se os turnos de antes, ainda que a mudança se tenha marcado no mês anterior', async () => {
  await guardar('postos/doca', { nome: 'Doca', clienteId: 'c' })
  await guardar('funcionarios/gil', { nome: 'Gil', admissao: '2025-01-01' })
  const jornada = { tipoJornada: '12x36', diaBase: '2025-04-01', horaEntrada: '07:00' }
  await guardar('escalas/gil', { funcionarioId: 'gil', postoId: 'doca', status: 'Ativo', ...jornada })
  await banco.atualizar(`${RAIZ}/escalas/gil`, { postoId: 'de-outro-cliente', valeDesde: '2025-04-11' })
  await servidor.gatilhos.esperar()
  // The triggers create the movement when the schedule changes. Its `em` is moved back to 28 March
  // so the change is marked before the measured month but takes effect inside it, on 11 April. Gil
  // still owes days 1, 3, 5, 7 and 9 here: 5 shifts.
  for (const { id } of await banco.buscar(`${RAIZ}/postos_movimentos`, { filtros: [['funcionarioId', '==', 'gil']] }))
    await banco.atualizar(`${RAIZ}/postos_movimentos/${id}`, { em: '2025-03-28T15:00:00.000Z' })
  const { comparacao } = await apurarNoServidor({ ...MEDICAO, postos: [{ ...MEDICAO.postos[0]!, postoId: 'doca' }] })
  expect(comparacao).toMatchObject([{ postoId: 'doca', turnosPrevistos: 5 }])
})

// Wrong token, empty token, unknown measurement, an id that climbs to another collection and
// another organisation must share one code and one text, so the answer doesn't tell which part was
// wrong.
test.each([
  { token: 'b2'.repeat(20) },
  { token: '' },
  { medicaoId: 'outra' },
  { medicaoId: '../contratos/k' },
  { orgId: 'beta' },
])('o link com %j ouve sempre a mesma recusa', async troca => {
  await expect(atesto({ ...LINK, ...troca, acao: 'atestar' })).rejects.toMatchObject({
    code: 'not-found',
    message: 'Este link não é válido ou já venceu. Peça um novo a quem o enviou.',
  })
})

// An open measurement accepts a divergence but not an attestation. Once attested, a new divergence
// is refused, while the one recorded earlier is kept.
test('o cliente diverge, atesta a medição fechada, e então não muda mais a resposta', async () => {
  const divergir = () => atesto({ ...LINK, acao: 'divergir', divergencia: 'Faltou gente no dia 12.' })
  await guardar('medicoes/m', { ...MEDICAO, status: 'Aberta' })
  await expect(atesto({ ...LINK, acao: 'atestar' })).rejects.toThrow('em apuração')
  expect(await divergir()).toMatchObject({ cobertura: { liquidoCentavos: 2_700_00 }, atestadoEm: null })
  await banco.atualizar(`${RAIZ}/medicoes/m`, { status: 'Fechada' })
  const { atestadoEm } = await atesto({ ...LINK, acao: 'atestar' })
  await expect(divergir()).rejects.toThrow('já foi atestada')
  // Attesting twice is accepted without effect: the stored `atestadoEm` must still be the one
  // returned the first time.
  await atesto({ ...LINK, acao: 'atestar' })
  expect((await banco.ler<Medicao>(`${RAIZ}/medicoes/m`))?.atesto).toMatchObject({
    atestadoEm,
    divergencia: 'Faltou gente no dia 12.',
  })
})

// The billing address on the contract comes before the client's own, but only while the contract
// still belongs to the client of the measurement.
test('o link vai por e-mail ao cliente, a pedido de quem alcança o contrato', async () => {
  expect(await emailAtesto({ medicaoId: 'm' })).toEqual({ para: 'sindico@aurora.example' })
  const doContrato = (clienteId: string) =>
    guardar('contratos/k', { numero: 'CT-1', clienteId, empresaId: 'e', faturamento: { email: 'contas@k.example' } })
  await doContrato('c')
  expect(await emailAtesto({ medicaoId: 'm' })).toEqual({ para: 'contas@k.example' })
  // A medição é do mês em que o contrato ainda era dele.
  await doContrato('novo')
  expect(await emailAtesto({ medicaoId: 'm' })).toEqual({ para: 'sindico@aurora.example' })
  expect(smtp.cartas[0]?.texto).toContain(`https://casa.example/atesto/${AMBIENTE_DE_TESTE}/m/${token}`)
  await banco.atualizar(`${RAIZ}/medicoes/m`, { status: 'Aberta' })
  await emailAtesto({ medicaoId: 'm' })
  expect(smtp.cartas.at(-1)?.texto).toContain('o atesto abre, no mesmo link, quando ela for fechada')
  // The measurement belongs to company `e`, so permission for `outra` alone must block both the
  // e-mail and the count. Signing in again follows the change of permissions.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['outra'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(emailAtesto({ medicaoId: 'm' })).rejects.toThrow('não alcança')
  await expect(apurarNoServidor(MEDICAO)).rejects.toThrow('não alcança')
})

// The second measurement is written through the signed-in user's database, not the server's. April
// is already taken by `m`, so creating it there fails, May is accepted, and moving it from May to
// April fails again.
test('um contrato só tem uma medição por mês, nem que se troque o mês de outra', async () => {
  const outra = documentoPorCaminho((await entrarNoTeste(servidor, 'Financeiro')).banco, RAIZ, 'medicoes/segunda')
  const gravarEm = (competencia: string) =>
    gravarDocumento(outra, { contratoId: 'k', clienteId: 'c', status: 'Aberta', competencia })
  await expect(gravarEm('2025-04')).rejects.toThrow('já tem uma medição deste mês')
  await gravarEm('2025-05')
  await expect(gravarEm('2025-04')).rejects.toThrow('já tem uma medição deste mês')
})

// The first thirty errors are swallowed whatever they are; the next wrong attempt must already be
// told to wait. The right token still opens the link, so somebody else's mistakes don't lock the
// client out.
test('quem erra o link muitas vezes espera, e quem o traz certo abre-o', async () => {
  const errar = () => atesto({ ...LINK, token: 'errado', acao: 'ler' })
  for (let i = 0; i < 30; i++) await errar().catch(() => null)
  await expect(errar()).rejects.toMatchObject({ code: 'resource-exhausted' })
  expect(await atesto({ ...LINK, acao: 'ler' })).toBeTruthy()
})
