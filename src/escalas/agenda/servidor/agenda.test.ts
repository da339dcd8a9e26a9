/*
 * Runs the agenda's triggers and timed routines against a test server with a real database
 * interface and a test mailbox, and checks what they leave in the shifts, postings and vacancy
 * summaries. A test writes documents, then either waits for the triggers or runs a routine at a
 * chosen instant, and reads the result back. Server, mailbox and organisation are shared by the
 * tests, which run in order: the clock device of `com-relogio` and the summary's e-mail address,
 * once written, serve later tests too. People and posts therefore need names or dates that do not
 * collide.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { tabelaDeAcesso } from '@/acesso'
import { DOCUMENTO_DA_COMUNICACAO } from '@/comunicacao/avisar/tipos'
import { diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { EscalaZerada, Lotacao, ResumoDasVagas, Turno } from '../../tipos'
import { idDoTurno, presencaDoTurno, textoDaPresenca } from '../turno'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

const caminhoDoTurno = (postoId: string, data: string, quem: string) =>
  `${RAIZ}/turnos/${idDoTurno(postoId, data, quem)}`
/**
 * `campos` is spread last, so a test can override any default, such as the 07:00–19:00 hours. Path
 * and body come from the same three values, so publishing them again rewrites the same document.
 */
const publicar = (postoId: string, data: string, funcionarioId: string, campos: Partial<Turno> = {}) =>
  banco.gravar(caminhoDoTurno(postoId, data, funcionarioId), {
    postoId,
    data,
    funcionarioId,
    horario: '07:00–19:00',
    estado: 'publicado',
    ...campos,
  })
/**
 * The 12x36 pattern works every other day counted from diaBase: with today as base, the person is
 * expected today, in 2 days and in 4. The posting's id is the person's unless another is given.
 */
const lotar = (funcionarioId: string, postoId: string, diaBase: string, id = funcionarioId) =>
  banco.gravar(`${RAIZ}/escalas/${id}`, { funcionarioId, postoId, status: 'Ativo', tipoJornada: '12x36', diaBase })

const daqui = (dias: number) => somarDias(hoje(), dias)
// The numbers are days from today whose shifts must survive the change. Days 2 and 4 are the plain
// future ones, the only two that may go: the day off takes just 2, the transfer takes both, and an
// end dated day 3 takes 4 but leaves 2. New hours or a zeroed schedule take none.
test.each<[string, Partial<Lotacao>, number[]]>([
  ['uma folga', { diasAjustados: [{ data: daqui(2), trabalha: false }] }, [-2, 4, 6, 8, 10]],
  ['uma transferência', { postoId: 'outro' }, [-2, 6, 8, 10]],
  ['o fim da lotação', { status: 'Inativo' }, [-2, 6, 8, 10]],
  [
    'o fim da lotação, dito na véspera do último dia',
    { status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em: '', encerradaEm: daqui(3) } },
    [-2, 2, 6, 8, 10],
  ],
  ['outro horário', { horaEntrada: '08:00' }, [-2, 2, 4, 6, 8, 10]],
  ['uma escala zerada', { horaEntrada: '08:00', escalaZerada: [{ id: 'z', inicio: hoje() }] }, [-2, 2, 4, 6, 8, 10]],
])(
  'depois de %s, ficam os turnos ainda esperados, os passados e os que alguém marcou',
  async (caso, mudanca, ficam) => {
    // Each case gets its own person from its title. Without the `u` flag, \W also strips accented
    // letters, so 'uma transferência' gives 'umatransferncia'; titles must still differ after
    // that.
    const quem = caso.replace(/\W/g, '')
    await lotar(quem, 'p', hoje())
    // Marks that protect a future shift from removal: a one-off call, a refusal and a presence set
    // by hand. The other days take the defaults of `publicar`.
    const marcados: Record<number, Partial<Turno>> = {
      6: { origem: 'avulso' },
      8: { estado: 'recusado' },
      10: { presencaManual: 'x' },
    }
    for (const dia of [-2, 2, 4, 6, 8, 10]) await publicar('p', daqui(dia), quem, marcados[dia])
    await banco.atualizar(`${RAIZ}/escalas/${quem}`, mudanca)
    // The triggers act after the write that wakes them, so reading before this wait could still
    // find the old shifts.
    await servidor.gatilhos.esperar()
    const turnos = await banco.buscar<Turno>(`${RAIZ}/turnos`, { filtros: [['funcionarioId', '==', quem]] })
    expect(turnos.map(({ data }) => data).sort()).toEqual(ficam.map(daqui))
  },
)

test('a lotação nova, ou reaberta, recebe uma vez só os períodos zerados que ainda valem', async () => {
  const zerada = {
    funcionarioId: 'zeca',
    inicio: '2020-01-01',
    motivo: 'inss-doenca',
    fimBusca: '9999-12-31',
    trilha: [],
  }
  await banco.gravar(`${RAIZ}/escalas_zeradas/vale`, zerada)
  await banco.gravar(`${RAIZ}/escalas_zeradas/cancelada`, { ...zerada, canceladoEm: '2020-01-02' })
  await lotar('zeca', 'p', hoje())
  // Closing and reopening the posting wakes the trigger again; the period must not be copied a
  // second time.
  for (const status of ['Inativo', 'Ativo']) await banco.atualizar(`${RAIZ}/escalas/zeca`, { status })
  await servidor.gatilhos.esperar()
  expect((await banco.ler<Lotacao>(`${RAIZ}/escalas/zeca`))!.escalaZerada).toEqual([
    { id: 'vale', inicio: '2020-01-01', motivo: 'inss-doenca' },
  ])
  // toMatchObject also compares array length, so this proves a single `sincronizar` entry after
  // the creation and the two status changes.
  expect((await banco.ler<EscalaZerada>(`${RAIZ}/escalas_zeradas/vale`))!.trilha).toMatchObject([
    { acao: 'sincronizar' },
  ])
})

const DIA = '2020-03-03'
/**
 * The fixed -03:00 offset keeps the instants independent of the machine's zone: as('07:00') is
 * 10:00 UTC.
 */
const as = (hora: string) => new Date(`${DIA}T${hora}:00-03:00`)

test('o alarme acusa quem não bateu, poupa quem não era esperado e se corrige com a batida que chega depois', async () => {
  const bater = (funcionarioId: string, hora: string) =>
    banco.gravar(`${RAIZ}/pontos/${funcionarioId}`, { funcionarioId, tipo: 'Entrada', data: as(hora).toISOString() })
  // An active device gives the post a source of presence. Without one, as at `sem-relogio`, the
  // alarm says 'sem-fonte' instead of 'nao-apareceu'.
  await banco.gravar(`${RAIZ}/dispositivos/relogio`, { postoId: 'com-relogio', ativo: true })
  await banco.gravar(`${RAIZ}/ocorrencias/o`, {
    funcionarioId: 'doente',
    data: '2020-03-01',
    dataFim: DIA,
    status: 'Atestado',
  })
  // A cobertura marcada para depois da saída já não aparece na agenda, e ninguém a tiraria de lá.
  await banco.gravar(`${RAIZ}/funcionarios/saiu`, { status: 'Desligado', desligamentoEm: '2020-03-02' })
  // Both adjustments say the person did not work, with opposite results: `folga` excuses, while
  // `falta` confirms the no-show and leaves the alarm on.
  for (const [quem, status] of Object.entries({ 'de-folga': 'folga', sumido: 'falta' }))
    await banco.gravar(`${RAIZ}/frequencia_ajustes/${quem}_${DIA}`, { funcionarioId: quem, data: DIA, status })
  await bater('pontual', '06:58')
  // This order is the order of every expected list below: seven people at the post with a clock,
  // then `isolado`.
  const turnos = [
    ...['pontual', 'doente', 'saiu', 'de-folga', 'sumido', 'atrasado', 'sem-sinal'].map(
      quem => ['com-relogio', quem] as const,
    ),
    ['sem-relogio', 'isolado'] as const,
  ]
  for (const [posto, quem] of turnos) await publicar(posto, DIA, quem)
  const presencasAs = async (hora: string) => {
    // The routine takes its clock from the argument, so one test can step through the morning of a
    // past day.
    await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, as(hora))
    return Promise.all(
      turnos.map(([posto, quem]) => banco.ler<Turno>(caminhoDoTurno(posto, DIA, quem)).then(presencaDoTurno)),
    )
  }

  // At the very start of the shift nobody is late enough to be accused; fifteen minutes later four
  // are.
  expect(await presencasAs('07:00')).toEqual(Array(8).fill(null))
  expect(await presencasAs('07:15')).toEqual([
    null,
    null,
    null,
    null,
    'nao-apareceu',
    'nao-apareceu',
    'nao-apareceu',
    'sem-fonte',
  ])
  // Both punches are written after the 07:15 alarm, and their own hour decides: 07:20 leaves a
  // late arrival, while 07:01 clears the alarm altogether.
  await Promise.all([bater('atrasado', '07:20'), bater('sem-sinal', '07:01')])
  expect(await presencasAs('07:30')).toEqual([
    null,
    null,
    null,
    null,
    'nao-apareceu',
    'chegou-atrasado',
    null,
    'sem-fonte',
  ])
  // Não há relógio onde começou a ronda, mas o rosto dela prova que chegou.
  const ronda = { funcionarioId: 'isolado', data: DIA, iniciadaEm: as('07:02').toISOString(), autenticacao: 'facial' }
  await banco.gravar(`${RAIZ}/rondas_execucoes/do-isolado`, ronda)
  expect((await presencasAs('07:45')).at(-1)).toBeNull()
})

test('o turno publicado que depois deixou de valer não acusa ninguém', async () => {
  const dia = '2020-04-07'
  await banco.gravar(`${RAIZ}/postos/loja`, { nome: 'Loja', fechaNoFeriado: true })
  await banco.gravar(`${RAIZ}/dispositivos/loja`, { postoId: 'loja', ativo: true })
  // Hired on 13 April, after the shift of the 7th, so this shift does not count and raises no
  // alarm.
  await banco.gravar(`${RAIZ}/funcionarios/adiado`, { nome: 'Rui', admissao: '2020-04-13' })
  await publicar('loja', dia, 'da-loja')
  await publicar('com-relogio', dia, 'adiado')
  await publicar('com-relogio', dia, 'outro')
  const presencas = async () => {
    await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${dia}T08:00:00-03:00`))
    const lugares = { 'da-loja': 'loja', adiado: 'com-relogio', outro: 'com-relogio' }
    const turnos = Object.entries(lugares).map(([quem, posto]) => banco.ler<Turno>(caminhoDoTurno(posto, dia, quem)))
    return (await Promise.all(turnos)).map(presencaDoTurno)
  }
  expect(await presencas()).toEqual(['nao-apareceu', null, 'nao-apareceu'])
  // O dia de ponte só se escreveu com a semana publicada.
  await banco.gravar(`${RAIZ}/config/dp`, { feriadosExtras: [dia] })
  // The same hour is run again. The extra holiday closes `loja`, whose post has fechaNoFeriado,
  // and clears its alarm; `outro`, at a post without that setting, stays accused.
  expect(await presencas()).toEqual([null, null, 'nao-apareceu'])
})

test('quem bate noutro posto não chegou a este, até se dizer que era aqui', async () => {
  const dia = '2020-05-05'
  for (const quem of ['trocado', 'cobriu']) await publicar('com-relogio', dia, quem)
  const entrada = { tipo: 'Entrada', data: `${dia}T10:02:00.000Z`, postoId: 'outro' }
  // The punch was made at `outro`, but `cobertura` names `com-relogio` as the post it was for, and
  // that is what counts as arrival.
  const cobertura = { postoId: 'com-relogio', dia, noLugarDeId: null, noLugarDeNome: null }
  await banco.gravar(`${RAIZ}/pontos/trocado`, { ...entrada, funcionarioId: 'trocado' })
  await banco.gravar(`${RAIZ}/pontos/cobriu`, { ...entrada, funcionarioId: 'cobriu', cobertura })
  await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${dia}T08:30:00-03:00`))
  const presencas = async () => {
    // After the first run the routine is not called again: the later changes reach the shift
    // through the triggers on the punch, so they must finish before the read.
    await servidor.gatilhos.esperar()
    const turnos = ['trocado', 'cobriu'].map(quem => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, quem)))
    return (await Promise.all(turnos)).map(turno => [presencaDoTurno(turno), textoDaPresenca(turno!)])
  }
  const noVizinho = ['nao-apareceu', 'Bateu noutro posto às 07:02']
  const chegou = [null, null]
  expect(await presencas()).toEqual([noVizinho, chegou])
  // Moving the punch to this post clears the alarm, and moving it back must restore both the alarm
  // and the text with the other post's hour.
  await banco.atualizar(`${RAIZ}/pontos/trocado`, { postoId: 'com-relogio' })
  expect(await presencas()).toEqual([chegou, chegou])
  await banco.atualizar(`${RAIZ}/pontos/trocado`, { postoId: 'outro' })
  expect(await presencas()).toEqual([noVizinho, chegou])
})

test('de um posto sem relógio também se sabe que lá não está quem entrou noutro; quem só foi para ele depois pode ter feito o turno', async () => {
  const dia = '2020-05-19'
  // The shift starts at 07:00. An entry elsewhere at 07:02 shows the person was not here, while
  // one at 14:55, almost eight hours in, leaves room for having worked here first.
  const entradas = { ajudou: '07:02', dobrou: '14:55' }
  for (const [funcionarioId, hora] of Object.entries(entradas)) {
    await publicar('sem-relogio', dia, funcionarioId)
    const batida = { funcionarioId, tipo: 'Entrada', data: `${dia}T${hora}:00-03:00`, postoId: 'outro' }
    await banco.gravar(`${RAIZ}/pontos/noutro-${funcionarioId}`, batida)
  }
  const lerTurnos = async () => {
    await servidor.gatilhos.esperar()
    const turnos = Object.keys(entradas).map(quem => banco.ler<Turno>(caminhoDoTurno('sem-relogio', dia, quem)))
    return (await Promise.all(turnos)).map(turno => turno && textoDaPresenca(turno))
  }
  const semFonte = 'Sem como confirmar a presença'
  // Run at 16:00, when both punches are already in the past.
  await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${dia}T16:00:00-03:00`))
  expect(await lerTurnos()).toEqual(['Bateu noutro posto às 07:02', semFonte])
  // Dias depois, o DP diz que a batida não era dela, e volta atrás.
  await banco.atualizar(`${RAIZ}/pontos/noutro-ajudou`, { desconsiderada: { por: 'Rita', em: 'agora' } })
  // With the punch disregarded, nothing places the person elsewhere, so the text falls back to
  // having no source. Setting the field to null brings the punch back into account.
  expect(await lerTurnos()).toEqual([semFonte, semFonte])
  await banco.atualizar(`${RAIZ}/pontos/noutro-ajudou`, { desconsiderada: null })
  expect(await lerTurnos()).toEqual(['Bateu noutro posto às 07:02', semFonte])
})

test('quem se chama com o turno já a correr tem uma hora para chegar', async () => {
  const dia = '2020-05-12'
  // Published almost two hours after the 07:00 start. For the one-off call the hour counts from
  // here and ends at 09:52, hence silence at 09:30 and an alarm at 10:00.
  const publicadoEm = `${dia}T08:52:00-03:00`
  await publicar('com-relogio', dia, 'chamado', { origem: 'avulso', publicadoEm })
  // O da escala já se esperava, publicado ou não.
  await publicar('com-relogio', dia, 'da-escala', { publicadoEm })
  const presencasAs = async (hora: string) => {
    await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${dia}T${hora}:00-03:00`))
    const turnos = ['chamado', 'da-escala'].map(quem => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, quem)))
    return (await Promise.all(turnos)).map(presencaDoTurno)
  }
  expect(await presencasAs('09:30')).toEqual([null, 'nao-apareceu'])
  expect(await presencasAs('10:00')).toEqual(['nao-apareceu', 'nao-apareceu'])
})

test('a saída da noite não prova que se veio ao turno da manhã, nem quando ele se revê no dia seguinte', async () => {
  const [vespera, dia, seguinte] = ['2020-06-09', '2020-06-10', '2020-06-11']
  await publicar('com-relogio', dia, 'saiu-cedo', { horario: '06:00–18:00' })
  // The exit at 06:04 falls four minutes after this shift's 06:00 start, close enough to pass for
  // an arrival if the kind of punch and the night's entry were not weighed.
  for (const [tipo, data] of [
    ['Entrada', `${vespera}T18:00:00-03:00`],
    ['Saída', `${dia}T06:04:00-03:00`],
  ])
    await banco.gravar(`${RAIZ}/pontos/${tipo}-da-noite`, { funcionarioId: 'saiu-cedo', tipo, data })
  // The second round runs the routine a day later, when the shift is yesterday's and is looked at
  // once more. Inside the loop `hoje` is a date string and hides the imported function.
  for (const hoje of [dia, seguinte]) {
    await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date(`${hoje}T09:00:00-03:00`))
    const turno = await banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, 'saiu-cedo'))
    expect(presencaDoTurno(turno)).toBe('nao-apareceu')
  }
})

test('na volta de um servidor parado, quem faltou em cada um desses dias fica marcado', async () => {
  const dias = ['2020-01-08', '2020-01-10', '2020-01-12', '2020-01-13']
  for (const dia of dias) await publicar('com-relogio', dia, 'ausente')
  // Tells the routine it last ran at noon on the 10th. The run on the 13th has to make up for the
  // days between, so the 10th and 12th are marked along with the 13th, and the 8th, before the
  // gap, is left alone.
  await banco.gravar(`${RAIZ}/vezes_das_rotinas/alarmeDeFalta`, { feita: Date.parse('2020-01-10T12:00:00-03:00') })
  await servidor.rotinas.rodar('alarmeDeFalta', AMBIENTE_DE_TESTE, new Date('2020-01-13T09:00:00-03:00'))
  const turnos = await Promise.all(dias.map(dia => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, 'ausente'))))
  expect(turnos.map(presencaDoTurno)).toEqual([null, 'nao-apareceu', 'nao-apareceu', 'nao-apareceu'])
})

test('a batida que um aparelho sem sinal só entrega dias depois desfaz o alarme daquele dia, também o da noite; desconsiderada, ele volta', async () => {
  // The shifts are published with their stamps already set, so no routine runs in this test: all
  // that changes comes from the triggers.
  const em = `${DIA}T12:00:00.000Z`
  await publicar('com-relogio', DIA, 'longe', { semComparecimento: { em } })
  await publicar('com-relogio', DIA, 'noite', { semComparecimento: { em }, horario: '23:50–07:00' })
  await publicar('com-relogio', DIA, 'tarde', { semFonteDePresenca: { em } })
  const entrada = { tipo: 'Entrada', metodo: 'facial', chegouTarde: true }
  // For `noite`, 02:55 UTC on the 4th is 23:55 on the 3rd, five minutes after the 23:50 start. The
  // punch carries another UTC date than its shift and must still be matched to it.
  for (const [funcionarioId, data] of Object.entries({
    longe: as('07:02').toISOString(),
    noite: '2020-03-04T02:55:00.000Z',
    tarde: as('08:00').toISOString(),
  }))
    await banco.gravar(`${RAIZ}/pontos/dias-${funcionarioId}`, { ...entrada, funcionarioId, data })
  await servidor.gatilhos.esperar()
  const presencas = () =>
    Promise.all(
      ['longe', 'noite', 'tarde'].map(quem =>
        banco.ler<Turno>(caminhoDoTurno('com-relogio', DIA, quem)).then(presencaDoTurno),
      ),
    )
  expect(await presencas()).toEqual([null, null, 'chegou-atrasado'])
  // O DP diz depois que não eram dessas pessoas.
  const desconsiderada = { por: 'Rita', em: 'agora' }
  for (const quem of ['noite', 'tarde']) await banco.atualizar(`${RAIZ}/pontos/dias-${quem}`, { desconsiderada })
  await servidor.gatilhos.esperar()
  // Each alarm returns as what it was: `noite` had a no-show stamp, `tarde` one for lack of a
  // source, even though it had become a late arrival in between.
  expect(await presencas()).toEqual([null, 'nao-apareceu', 'sem-fonte'])
  // E a de outra era de quem trabalhou no posto ao lado.
  await banco.atualizar(`${RAIZ}/pontos/dias-longe`, { postoId: 'outro' })
  await servidor.gatilhos.esperar()
  const longe = await banco.ler<Turno>(caminhoDoTurno('com-relogio', DIA, 'longe'))
  // `longe` was cleared by its punch; once that punch belongs to another post, the alarm is back
  // and names the hour it was made there.
  expect(textoDaPresenca(longe!)).toBe('Bateu noutro posto às 07:02')
})

test('o atestado que chega dias depois desfaz o alarme, entre por onde entrar; tirado, ele volta', async () => {
  const dia = '2020-06-10'
  // Each key is at once the collection to write to and the id of the person absent, so one loop
  // covers the three ways in. The `ocorrencias` and `ferias` entries start before the shift's day
  // and must be recognised by their span.
  const portas = {
    frequencia_ajustes: { data: dia, status: 'atestado' },
    ocorrencias: { data: '2020-06-08', dataFim: '2020-06-12', status: 'Atestado', motivo: 'atestado' },
    ferias: { inicio: '2020-06-01', fim: '2020-06-30', diasGozados: 30 },
  }
  const semComparecimento = { em: `${dia}T12:00:00.000Z` }
  for (const porta of Object.keys(portas)) await publicar('com-relogio', dia, porta, { semComparecimento })
  const presencas = async () => {
    await servidor.gatilhos.esperar()
    const turnos = Object.keys(portas).map(quem => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, quem)))
    return (await Promise.all(turnos)).map(presencaDoTurno)
  }
  for (const [porta, dados] of Object.entries(portas))
    await banco.gravar(`${RAIZ}/${porta}/${porta}_${dia}`, { ...dados, funcionarioId: porta })
  expect(await presencas()).toEqual([null, null, null])
  // Deleting the document must wake the triggers as well as writing it does, or the alarm would
  // stay undone.
  for (const porta of Object.keys(portas)) await banco.apagar(`${RAIZ}/${porta}/${porta}_${dia}`)
  expect(await presencas()).toEqual(Array(3).fill('nao-apareceu'))
})

test('de quem só depois se soube que já deixara o posto não se diz que faltou nele; desfeito, volta a dizer-se', async () => {
  const dia = daqui(-4)
  const semComparecimento = { em: `${dia}T12:00:00.000Z` }
  // Both changes take effect five days ago, the day before the shift, so it no longer belongs to
  // the person there. The second of each pair puts the posting back at `com-relogio`.
  const voltas: Record<string, [foi: object, voltou: object]> = {
    encerrada: [
      { status: 'Inativo', alteracaoDaEscala: { encerradaEm: daqui(-5) } },
      { status: 'Ativo', alteracaoDaEscala: {} },
    ],
    transferida: [
      { postoId: 'garagem', valeDesde: daqui(-5) },
      { postoId: 'com-relogio', valeDesde: daqui(-5) },
    ],
  }
  for (const quem of Object.keys(voltas)) {
    // The shift's own day is the base of the 12x36 pattern, so the posting expects the person on
    // it whenever it stands.
    await lotar(quem, 'com-relogio', dia)
    await publicar('com-relogio', dia, quem, { semComparecimento })
  }
  const presencas = async (vez: 0 | 1) => {
    for (const [quem, mudancas] of Object.entries(voltas))
      await banco.atualizar(`${RAIZ}/escalas/${quem}`, mudancas[vez])
    await servidor.gatilhos.esperar()
    const turnos = Object.keys(voltas).map(quem => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, quem)))
    return (await Promise.all(turnos)).map(presencaDoTurno)
  }
  expect(await presencas(0)).toEqual([null, null])
  expect(await presencas(1)).toEqual(Array(2).fill('nao-apareceu'))
})

test('desfeita a falta, o alarme sabe da batida que chegou enquanto ela estava lançada', async () => {
  const dia = '2020-06-11'
  const semComparecimento = { em: `${dia}T12:00:00.000Z` }
  await publicar('com-relogio', dia, 'veio', { semComparecimento, estado: 'recusado', respondidoPelaCentral: true })
  const batida = { funcionarioId: 'veio', tipo: 'Entrada', data: `${dia}T10:01:00.000Z`, postoId: 'com-relogio' }
  await banco.gravar(`${RAIZ}/pontos/veio`, batida)
  // This wait lets the punch's triggers finish while the shift is still refused. Without it they
  // might run after the shift is reinstated, and the test would no longer show that the change to
  // the shift itself looks for the punch.
  await servidor.gatilhos.esperar()
  await banco.atualizar(caminhoDoTurno('com-relogio', dia, 'veio'), {
    estado: 'publicado',
    respondidoPelaCentral: false,
  })
  await servidor.gatilhos.esperar()
  expect(presencaDoTurno(await banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, 'veio')))).toBeNull()
})

test('mudado o horário com a semana publicada, quem chega às horas novas não chega atrasado, também nos dias que passaram', async () => {
  const antiga = { horaEntrada: '07:00', horaSaida: '19:00' }
  await lotar('gil', 'com-relogio', DIA)
  await banco.atualizar(`${RAIZ}/escalas/gil`, antiga)
  // Of two consecutive days, one is an even number of days from DIA, and that one is a working day
  // in the 12x36 pattern based on it.
  const porVir = [2, 3].map(daqui).find(dia => diasEntre(DIA, dia)! % 2 === 0)!
  // A late arrival under the old hours: expected at 07:00, accused at 07:15, arrived at 09:00.
  const tarde = { em: as('07:15').toISOString(), chegouEm: as('09:00').toISOString() }
  const dias: Record<string, Partial<Turno>> = {
    '2020-02-28': { semComparecimento: tarde },
    '2020-03-01': { origem: 'avulso' },
    [DIA]: { semComparecimento: tarde, estado: 'confirmado' },
    [porVir]: {},
  }
  for (const [dia, campos] of Object.entries(dias)) await publicar('com-relogio', dia, 'gil', campos)
  await banco.gravar(`${RAIZ}/pontos/gil`, { funcionarioId: 'gil', tipo: 'Entrada', data: tarde.chegouEm })
  // The old hours stay valid up to 29 February, so the shift of the 28th keeps them and its late
  // mark. From 1 March the new ones apply: on DIA the 09:00 arrival is on time and the
  // confirmation is kept. The one-off shift of 1 March keeps the hours it was called for.
  await banco.atualizar(`${RAIZ}/escalas/gil`, {
    ...{ horaEntrada: '09:00', horaSaida: '21:00' },
    jornadasAnteriores: [{ ate: '2020-02-29', tipoJornada: '12x36', diaBase: DIA, ...antiga }],
  })
  await servidor.gatilhos.esperar()
  const turnos = await Promise.all(
    Object.keys(dias).map(dia => banco.ler<Turno>(caminhoDoTurno('com-relogio', dia, 'gil'))),
  )
  expect(turnos.map(turno => [turno!.horario, turno!.estado, presencaDoTurno(turno)])).toEqual([
    ['07:00–19:00', 'publicado', 'chegou-atrasado'],
    ['07:00–19:00', 'publicado', null],
    ['09:00–21:00', 'confirmado', null],
    ['09:00–21:00', 'publicado', null],
  ])
})

test('as vagas de amanhã ficam guardadas, e o e-mail só se diz enviado quando saiu', async () => {
  // Four guards on 12x36 make two a day, since each works every other day. With `rui` posted on
  // the 4th, one place is left open.
  const previstos = [{ funcao: 'Vigilante', quantidade: 4, escala: '12x36' }]
  await banco.gravar(`${RAIZ}/postos/doca`, { nome: 'Doca', previstos })
  await lotar('rui', 'doca', '2020-03-04')
  const resumir = async () => {
    await servidor.rotinas.rodar('vagasDeAmanha', AMBIENTE_DE_TESTE, as('18:00'))
    return banco.ler<ResumoDasVagas>(`${RAIZ}/escalas_resumos/2020-03-04`)
  }
  expect(await resumir()).toMatchObject({
    totalVagos: 1,
    porPosto: [{ postoId: 'doca', nome: 'Doca', vagos: 1, horarios: [{ vagos: 1 }] }],
    email: { ok: false, motivo: 'sem-email' },
  })
  // No address existed before, which is why the first run reported 'sem-email'.
  await banco.gravar(`${RAIZ}/config/escalas`, { emailDoResumo: 'central@exemplo.com.br' })
  await resumir()
  expect((await resumir())!.email).toEqual({ ok: true })
  // Two runs with the address set send a single letter: the second finds it already sent. The
  // count also relies on no earlier test having had an address to write to.
  expect(smtp.cartas).toHaveLength(1)
})

test('sem contrato nenhum, o plantão do porteiro de férias é também uma vaga, na carta e no início, até se chamar alguém', async () => {
  // An organisation of its own, so that posts from the other tests do not enter the total.
  const raiz = 'orgs/condominio'
  await banco.gravar(`${raiz}/postos/portaria`, { nome: 'Portaria', clienteId: 'condominio' })
  // `nilo` works on the 1st, 3rd and 5th of December, `rui` on the days between. The night of the
  // 3rd falls within nilo's holidays, and the post has no `previstos`, so the vacancy can come
  // just from his own posting.
  for (const [id, diaBase] of Object.entries({ nilo: '2026-12-01', rui: '2026-12-02' })) {
    await banco.gravar(`${raiz}/funcionarios/${id}`, { nome: id, cargo: 'Porteiro' })
    const jornada = { tipoJornada: '12x36', diaBase, horaEntrada: '19:00', horaSaida: '07:00' }
    await banco.gravar(`${raiz}/escalas/${id}`, { funcionarioId: id, postoId: 'portaria', status: 'Ativo', ...jornada })
  }
  const ferias = { funcionarioId: 'nilo', inicio: '2026-11-30', fim: '2026-12-29', status: 'Programada' }
  await banco.gravar(`${raiz}/ferias/f`, ferias)
  await banco.gravar(`${raiz}/config/escalas`, { emailDoResumo: 'sindico@exemplo.com.br' })
  const vagos = async () => {
    await servidor.rotinas.rodar('vagasDeAmanha', 'condominio', new Date('2026-12-02T18:00:00-03:00'))
    return (await banco.ler<ResumoDasVagas>(`${raiz}/escalas_resumos/2026-12-03`))!.totalVagos
  }
  expect(await vagos()).toBe(1)
  expect(smtp.cartas.at(-1)!.texto).toMatch(/: 1 vaga aberta\.\s+Portaria — 1 vaga\s/)
  const turno = { postoId: 'portaria', data: '2026-12-03', funcionarioId: 'ivo', horario: '19:00–07:00' }
  // A one-off shift by someone with no posting there fills nilo's place on that night.
  await banco.gravar(`${raiz}/turnos/t`, { ...turno, origem: 'avulso', estado: 'publicado' })
  expect(await vagos()).toBe(0)
})

test('na véspera do Natal, ninguém se pede no lugar de quem nele folga, e o porteiro que falta, sim', async () => {
  // Two porters on 12x36 make one a day: `dora` on the 24th, `elias` on the 25th.
  const todosOsDias = { funcao: 'Porteiro', quantidade: 2, escala: '12x36' }
  const previstos = [todosOsDias, { funcao: 'Auxiliar de Limpeza', quantidade: 1, escala: '5x2' }]
  await banco.gravar(`${RAIZ}/postos/condominio`, { nome: 'Condomínio', previstos })
  const cargos = { dora: 'Porteiro', elias: 'Porteiro', fabia: 'Auxiliar de Limpeza' }
  for (const [id, cargo] of Object.entries(cargos))
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, cargo })
  await lotar('dora', 'condominio', '2026-12-24')
  await lotar('elias', 'condominio', '2026-12-25')
  await lotar('fabia', 'condominio', '')
  // `lotar` writes 12x36, so the pattern is changed afterwards. The 25th is a Friday in 2026, and
  // a 5x2 worker is off on it because of the holiday, not the weekend.
  await banco.atualizar(`${RAIZ}/escalas/fabia`, { tipoJornada: '5x2' })
  const vagosNoNatal = async () => {
    await servidor.rotinas.rodar('vagasDeAmanha', AMBIENTE_DE_TESTE, new Date('2026-12-24T18:00:00-03:00'))
    const resumo = await banco.ler<ResumoDasVagas>(`${RAIZ}/escalas_resumos/2026-12-25`)
    // Filtered to this post because the organisation holds others with vacancies. A post with none
    // is missing from the list, so the result is [] and not [0].
    return resumo!.porPosto.filter(({ postoId }) => postoId === 'condominio').map(({ vagos }) => vagos)
  }
  expect(await vagosNoNatal()).toEqual([])
  await banco.atualizar(`${RAIZ}/escalas/elias`, { status: 'Inativo' })
  expect(await vagosNoNatal()).toEqual([1])
})

// Each summary exists once for the whole day and once per post, with the post in the id. A person
// limited to some posts or clients gets the per-post ones alone, since the day's document counts
// every post. An empty list sets no limit.
test.each([
  ['postosPermitidos', ['cais'], ['2020-03-06_cais']],
  ['clientesPermitidos', ['porto'], ['2020-03-06_cais']],
  ['postosPermitidos', [], ['2020-03-06', '2020-03-06_cais', '2020-03-06_doca']],
])('com %s %j, recebe das vagas de amanhã só %j', async (limite, ids, esperados) => {
  const previstos = [{ funcao: 'Vigilante', quantidade: 4, escala: '12x36' }]
  for (const [id, clienteId] of Object.entries({ cais: 'porto', doca: 'estaleiro' }))
    await banco.gravar(`${RAIZ}/postos/${id}`, { nome: id, clienteId, previstos })
  await servidor.rotinas.rodar('vagasDeAmanha', AMBIENTE_DE_TESTE, new Date('2020-03-05T18:00:00-03:00'))
  // Written before the person is loaded, so the actor carries the limit. The last case follows one
  // that set clientesPermitidos and expects nothing left of it.
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { [limite]: ids } })
  const { token } = await servidor.entrar('Operacional')
  const pessoa = await servidor.pessoas.obter(await servidor.contas.conferirToken(token))
  pessoa.soltar()
  // The query uses the filters the access table itself gives for this actor, so the test covers
  // the table's rule and not a copy of it.
  const filtros = tabelaDeAcesso.escalas_resumos!.linhas!(pessoa.ator, false)
  const lidos = await banco.buscar(`${RAIZ}/escalas_resumos`, { filtros: [['data', '==', '2020-03-06'], ...filtros] })
  expect(lidos.map(({ id }) => id).sort()).toEqual(esperados)
})

test('a vaga que se cobre depois de contada deixa de se anunciar, e a que uma falta abre passa a anunciar-se, sem outra carta', async () => {
  // The real tomorrow and not a fixed date, because the triggers, unlike the routine, take no
  // instant from the test.
  const amanha = daqui(1)
  await banco.gravar(`${RAIZ}/postos/guarita`, {
    nome: 'Guarita',
    previstos: [{ funcao: 'Vigilante', quantidade: 4, escala: '12x36' }],
  })
  await lotar('noel', 'guarita', amanha)
  await banco.gravar(`${RAIZ}/config/escalas`, { emailDoResumo: 'central@exemplo.com.br' })
  await servidor.rotinas.rodar('vagasDeAmanha', AMBIENTE_DE_TESTE, new Date())
  const cartas = smtp.cartas.length
  // Each reading also checks that the post's own summary agrees with the day's, that the e-mail is
  // still marked as sent and that no further letter left.
  const naGuarita = async () => {
    await servidor.gatilhos.esperar()
    const resumo = await banco.ler<ResumoDasVagas>(`${RAIZ}/escalas_resumos/${amanha}`)
    const doPosto = await banco.ler<ResumoDasVagas>(`${RAIZ}/escalas_resumos/${amanha}_guarita`)
    // A fully covered post drops out of the list, and counts here as 0.
    const vagos = resumo!.porPosto.find(({ postoId }) => postoId === 'guarita')?.vagos ?? 0
    expect([doPosto?.totalVagos ?? 0, resumo!.email, smtp.cartas.length]).toEqual([vagos, { ok: true }, cartas])
    return vagos
  }
  expect(await naGuarita()).toBe(1)
  await publicar('guarita', amanha, 'ivo', { origem: 'avulso' })
  expect(await naGuarita()).toBe(0)
  // The certificate starts today and reaches past tomorrow, so noel's place opens again even
  // though the absence is not dated on that day.
  await banco.gravar(`${RAIZ}/ocorrencias/do-noel`, {
    funcionarioId: 'noel',
    data: hoje(),
    dataFim: daqui(2),
    status: 'Atestado',
  })
  expect(await naGuarita()).toBe(1)
  await lotar('olga', 'guarita', amanha)
  expect(await naGuarita()).toBe(0)
  await banco.apagar(caminhoDoTurno('guarita', amanha, 'ivo'))
  expect(await naGuarita()).toBe(1)
  const ajuste = `${RAIZ}/frequencia_ajustes/olga_${amanha}`
  // Two places a day: noel is away and ivo's shift is gone, so olga is the one person left and 1
  // is open. Any status that takes her away makes it 2; `presente` does not. The same document is
  // rewritten each time, so the statuses do not add up.
  for (const [status, vagos] of Object.entries({ falta: 2, abono: 2, presente: 1, atestado: 2, folga: 2 })) {
    await banco.gravar(ajuste, { funcionarioId: 'olga', data: amanha, status })
    expect([status, await naGuarita()]).toEqual([status, vagos])
  }
})

test('o que se cobre enquanto a carta das vagas sai já não se anuncia; uma confirmação não as conta outra vez', async () => {
  const amanha = daqui(1)
  const previstos = [{ funcao: 'Vigilante', quantidade: 1, escala: '7x0' }]
  await banco.gravar(`${RAIZ}/postos/farol`, { nome: 'Farol', previstos })
  // The previous test already counted tomorrow and sent its letter. Without its summary, the
  // routine prepares the letter again, which is the moment this test needs.
  await banco.apagar(`${RAIZ}/escalas_resumos/${amanha}`)
  const { ler: lerDoBanco } = banco
  // Reading the communication document marks the point where the vacancies are counted but the
  // letter has not left. The shift is published in that gap, and its triggers finish before the
  // read goes on.
  const aoPrepararACarta = vi.spyOn(banco, 'ler').mockImplementation(async caminho => {
    if (caminho.endsWith(DOCUMENTO_DA_COMUNICACAO)) {
      // Restored first, so the reads made by those triggers go to the real method and this branch
      // runs once.
      aoPrepararACarta.mockRestore()
      await publicar('farol', amanha, 'ulisses', { origem: 'avulso' })
      await servidor.gatilhos.esperar()
    }
    return lerDoBanco.call(banco, caminho) as never
  })
  await servidor.rotinas.rodar('vagasDeAmanha', AMBIENTE_DE_TESTE, new Date())
  const ler = async () => {
    await servidor.gatilhos.esperar()
    return (await banco.ler<ResumoDasVagas>(`${RAIZ}/escalas_resumos/${amanha}`))!
  }
  const contadas = await ler()
  expect(contadas.porPosto.map(({ postoId }) => postoId)).not.toContain('farol')
  await banco.atualizar(caminhoDoTurno('farol', amanha, 'ulisses'), { estado: 'confirmado' })
  // An unchanged `em` shows that the summary was not written anew: a confirmed shift covers the
  // place just as a published one did.
  expect((await ler()).em).toBe(contadas.em)
})
