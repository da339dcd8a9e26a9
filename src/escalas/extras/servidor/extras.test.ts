/*
 * Writes shifts, people, absences, punches and prices to the test server and checks what becomes
 * of the extra that shares its id with the shift: whether it exists, its price, its cancellation
 * and its alerts once sent. Most steps rely on the triggers that gravar waits for, while some run
 * a routine or a sweep to reach what was told late. Several tests read diarias_do_mes instead, the
 * days of a month that are paid by diária and so stay out of the payroll. The database is shared
 * and the tests run in order, so prices, people and posts written by one are still there for the
 * next.
 */
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { DiariasReunidas } from '@/ponto/frequencia/diariasReunidas'
import type { Extra } from '../../tipos'
import { acertarExtrasDeQuemNaoVem } from './acertarExtra'

const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

/**
 * Null deletes the document; an object merges into it, so fields from earlier writes survive
 * unless overwritten. Because of the wait, extras can be read right after the call.
 */
async function gravar(caminho: string, dados: object | null) {
  await (dados ? banco.mesclar(`${RAIZ}/${caminho}`, dados) : banco.apagar(`${RAIZ}/${caminho}`))
  await gatilhos.esperar()
}
const extra = (id: string) => banco.ler<Extra>(`${RAIZ}/extras/${id}`)
/**
 * The function's name is the document id, so a second call for the same function replaces its
 * price. Values are in cents: 16_000 is 160.00.
 */
const valer = (funcao: string, valorCentavos: number) => gravar(`extras_tabela/${funcao}`, { funcao, valorCentavos })

await gravar('postos/p', { nome: 'Portaria', clienteId: 'c' })
await gravar('funcionarios/freela', { nome: 'Ivo', vinculo: 'Freelancer', empresaId: 'e1' })
await gravar('funcionarios/clt', { nome: 'Ana', vinculo: 'CLT - Prazo Indeterminado', cargo: 'Zelador' })
/**
 * The base for many shifts below: a one-off cover, published, with no function and no hours. Where
 * neither the shift nor the person supplies a function no price is found, hence the sem_valor
 * expected in several tests.
 */
const COBERTURA = { postoId: 'p', data: '2026-03-02', funcionarioId: 'freela', origem: 'avulso', estado: 'publicado' }

test.each([
  [
    'a cobertura de um freelancer',
    {},
    { vinculo: 'freelancer', avisoClt: false, empresaDaPessoa: 'e1', clienteId: 'c' },
  ],
  [
    'a de um empregado, paga por diária',
    { funcionarioId: 'clt', avisoClt: true },
    { vinculo: 'clt', funcao: 'Zelador' },
  ],
  ['a de um empregado dado por freelancer', { funcionarioId: 'clt', vinculo: 'freelancer' }, { avisoClt: true }],
  ['a de um empregado, que vai para a folha', { funcionarioId: 'clt' }, null],
  ['um remanejo', { remanejoId: 'r' }, null],
  ['um turno da própria lotação', { origem: null }, null],
  ['um dia que o freelancer lotado aceitou', { origem: null, estado: 'confirmado' }, { vinculo: 'freelancer' }],
  ['um dia em que o freelancer lotado esteve', { origem: null, presencaManual: 'agora' }, { vinculo: 'freelancer' }],
  ['um dia que o empregado confirmou', { origem: null, estado: 'confirmado', funcionarioId: 'clt' }, null],
])('o extra de %s', async (caso, turno, esperado) => {
  // Keeps only unaccented letters, digits and underscores, so 'um remanejo' becomes 'umremanejo'.
  // Titles must still differ after that, or two cases would write to the same shift.
  const id = caso.replace(/\W/g, '')
  await gravar(`turnos/${id}`, { ...COBERTURA, ...turno })
  // A null expectation means that no extra may exist at all, which is not the same as a cancelled
  // one.
  expect(await extra(id)).toEqual(esperado && expect.objectContaining(esperado))
})

test('a tabela só preenche quem esperava; o valor atravessa a recusa, e só muda num lançamento novo', async () => {
  // The capitals and the trailing space must not keep this shift from matching the price filed
  // under 'Porteiro'.
  const turno = { ...COBERTURA, funcao: 'PORTEIRO ' }
  await gravar('turnos/t', turno)
  expect(await extra('t')).toMatchObject({ status: 'sem_valor', valorCentavos: null })
  await valer('Porteiro', 16_000)
  // The first price fills the extra that was waiting for one; this second finds it already at
  // 16_000 and leaves it alone.
  await valer('Porteiro', 20_000)
  await gravar('turnos/t', { estado: 'recusado' })
  expect(await extra('t')).toMatchObject({ status: 'cancelado', valorAnterior: { valorCentavos: null } })
  await gravar('turnos/t', { estado: 'confirmado' })
  expect(await extra('t')).toMatchObject({ status: 'a_pagar', valorCentavos: 16_000, motivoDoCancelamento: null })
  // Deleting the shift and writing it again is a new entry, so it takes the current 20_000 and
  // keeps the 16_000 in valorAnterior. A refusal followed by a confirmation is not, which is why
  // the old value came back above.
  await gravar('turnos/t', null)
  await gravar('turnos/t', turno)
  expect(await extra('t')).toMatchObject({ valorCentavos: 20_000, valorAnterior: { valorCentavos: 16_000 } })
})

test('a diária trabalhada antes de a pessoa ser empregada continua a pagar; a de depois vai para a folha', async () => {
  await valer('Ronda', 16_000)
  await gravar('funcionarios/eva', { nome: 'Eva', vinculo: 'Freelancer' })
  const turno = { ...COBERTURA, funcionarioId: 'eva', funcao: 'Ronda', origem: null, estado: 'confirmado' }
  const dias = { antes: '2026-11-10', depois: '2026-11-25' }
  for (const [id, data] of Object.entries(dias)) await gravar(`turnos/${id}`, { ...turno, data })
  await gravar('funcionarios/eva', { vinculo: 'CLT - Prazo Indeterminado', valeDesde: '2026-11-20' })
  // Touching the hours runs the shift's trigger again, now with the changed record. Day 10 is
  // judged by the record as it stood then, still freelancer; day 25 comes after the change on day
  // 20 and belongs to the payroll.
  for (const id of Object.keys(dias)) await gravar(`turnos/${id}`, { horario: '07:00–19:00' })
  expect(await extra('antes')).toMatchObject({ status: 'a_pagar', vinculo: 'freelancer', valorCentavos: 16_000 })
  expect(await extra('depois')).toMatchObject({ status: 'cancelado' })

  // Handing the shift to an employee changes the person on the extra but not the vinculo already
  // recorded there, so the day stays payable.
  await gravar('turnos/antes', { funcionarioId: 'clt' })
  expect(await extra('antes')).toMatchObject({ status: 'a_pagar', vinculo: 'freelancer', funcionarioId: 'clt' })
})

test('admitido depois desde um dia com a diária já enviada, avisa-se de que a folha também o paga; desfeita a admissão, já não', async () => {
  await valer('Escolta', 16_000)
  await gravar('funcionarios/leo', { nome: 'Leo', vinculo: 'Freelancer' })
  const dias = ['2026-11-10', '2026-11-25']
  for (const data of dias) {
    await gravar(`turnos/leo${data}`, {
      ...COBERTURA,
      funcionarioId: 'leo',
      funcao: 'Escolta',
      vinculo: 'freelancer',
      data,
    })
    // Puts the extra in the sent state directly. From then on its status no longer follows the
    // shift, and what goes wrong shows up as an alert.
    await gravar(`extras/leo${data}`, { status: 'enviado' })
  }
  const avisos = async () =>
    (await Promise.all(dias.map(data => extra(`leo${data}`)))).map(um => um?.alertaDepoisDoEnvio?.texto ?? null)
  const desde = { valeDesde: '2026-11-20' }
  // Admission is on day 20. Day 10 lies before it and gets no alert; day 25 is now also paid by
  // the salary, and as the diária has already been sent, the extra is flagged and not cancelled.
  await gravar('funcionarios/leo', { vinculo: 'CLT - Prazo Indeterminado', admissao: '2026-11-20', ...desde })
  expect(await avisos()).toEqual([
    null,
    'A admissão passou a incluir este dia, que a folha também paga, depois do envio para pagamento. O valor não mudou: confira com o financeiro.',
  ])
  await gravar('funcionarios/leo', { vinculo: 'Freelancer', admissao: '', ...desde })
  expect(await avisos()).toEqual([null, null])
})

test('o enviado nunca volta a ser pago', async () => {
  const turno = { ...COBERTURA, funcao: 'Vigia' }
  await valer('Vigia', 18_000)
  await gravar('turnos/v', turno)
  await gravar('extras/v', { status: 'enviado' })
  await valer('Vigia', 30_000)
  // A sent extra outlives its shift: it keeps its status and gains an alert. When the shift
  // returns the alert goes, and the value is still 18_000, not the 30_000 set in between.
  await gravar('turnos/v', null)
  expect((await extra('v'))?.alertaDepoisDoEnvio?.texto).toContain('tirado da escala')
  await gravar('turnos/v', turno)
  expect(await extra('v')).toMatchObject({ status: 'enviado', valorCentavos: 18_000, alertaDepoisDoEnvio: null })

  // O da própria lotação, recusado antes de sair da escala.
  await gravar('turnos/lotado', { ...turno, origem: null, estado: 'confirmado' })
  await gravar('extras/lotado', { status: 'enviado' })
  // Refused first, so by the time it is deleted the shift was no longer going to be paid. The
  // trigger's condition accepts a former state of recusado for this reason, and the alert can then
  // speak of the removal.
  await gravar('turnos/lotado', { estado: 'recusado' })
  await gravar('turnos/lotado', null)
  expect((await extra('lotado'))?.alertaDepoisDoEnvio?.texto).toContain('tirado da escala')
})

test('quem passou a outro posto depois de enviada a diária do dia não a recebe outra vez sem que se avise', async () => {
  await valer('Mudança', 18_000)
  const turno = { ...COBERTURA, funcao: 'Mudança', data: '2026-03-09' }
  const aviso = async () => (await extra('no-certo'))?.alertaDepoisDoEnvio?.texto
  await gravar('turnos/no-errado', turno)
  await gravar('extras/no-errado', { status: 'enviado' })
  // Two covers in one day may both be real work, so this one gets no alert while the shift already
  // sent still stands.
  await gravar('turnos/no-certo', { ...turno, postoId: 'q' })
  expect(await aviso()).toBeUndefined()
  // Deleting a shift makes the trigger go over the person's other extras of that day. That is how
  // 'no-certo' gets its alert without being touched itself.
  await gravar('turnos/no-errado', null)
  expect(await aviso()).toContain('Portaria, já foi para pagamento')
  await gravar('turnos/no-errado', turno)
  expect(await aviso()).toBeUndefined()
  // The same situation by another route: both shifts are gone before the right one is entered
  // again, so the alert has to be there as soon as that extra is payable once more.
  await gravar('turnos/no-certo', null)
  await gravar('turnos/no-errado', null)
  await gravar('turnos/no-certo', { ...turno, postoId: 'q' })
  expect(await aviso()).toContain('Portaria, já foi para pagamento')
})

test('a cobertura marcada para depois da saída não se paga, salvo a quem veio; desfeita a saída, volta como estava', async () => {
  await valer('Copa', 15_000)
  await gravar('funcionarios/lia', { nome: 'Lia', vinculo: 'Freelancer', status: 'Ativo' })
  const turno = { ...COBERTURA, funcionarioId: 'lia', funcao: 'Copa', horario: '07:00–19:00' }
  const dias = { antes: '2026-11-10', veio: '2026-11-12', depois: '2099-11-20', enviado: '2099-11-21' }
  for (const [id, data] of Object.entries(dias)) await gravar(`turnos/lia-${id}`, { ...turno, data })
  await gravar('extras/lia-enviado', { status: 'enviado' })
  // Punch times are in UTC: 09:58Z is 06:58 at -03:00, two minutes before the shift starts.
  await gravar('pontos/b', { funcionarioId: 'lia', tipo: 'Entrada', data: '2026-11-12T09:58:00.000Z' })
  // Raised after the extras got their 15_000, so that the end of the test can tell a restored
  // value from one looked up again.
  await valer('Copa', 30_000)

  const situacoes = async () => Promise.all(Object.keys(dias).map(async id => (await extra(`lia-${id}`))?.status))
  await gravar('funcionarios/lia', { status: 'Desligado', desligamentoEm: '2026-11-11' })
  // The person left on day 11. Day 10 comes before that, day 12 comes after but has a punch, the
  // far-off cover is cancelled, and the sent one keeps its status and gets an alert.
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar', 'cancelado', 'enviado'])
  expect((await extra('lia-enviado'))?.alertaDepoisDoEnvio?.texto).toContain('saída')
  // O de uma versão anterior ainda espera pagamento.
  await gravar('extras/lia-depois', { status: 'a_pagar' })
  // The sweep takes pending extras dated today or later, which is why these days lie far in the
  // future. It cancels the one forced back to a_pagar although neither the shift nor the person
  // has changed.
  await acertarExtrasDeQuemNaoVem(banco)
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar', 'cancelado', 'enviado'])
  await gravar('funcionarios/lia', { status: 'Ativo', desligamentoEm: '' })
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar', 'a_pagar', 'enviado'])
  expect(await extra('lia-depois')).toMatchObject({ valorCentavos: 15_000, motivoDoCancelamento: null })
  expect((await extra('lia-enviado'))?.alertaDepoisDoEnvio).toBeNull()
})

test('quem adoece no dia da cobertura não a recebe, se não veio; tirado o atestado, faltando a outro posto ou de folga do seu, recebe', async () => {
  await valer('Doca', 15_000)
  const turno = { ...COBERTURA, funcao: 'Doca', horario: '07:00–19:00' }
  for (const dia of ['10', '11']) await gravar(`turnos/d${dia}`, { ...turno, data: `2026-10-${dia}` })
  await gravar('pontos/d11', { funcionarioId: 'freela', tipo: 'Entrada', data: '2026-10-11T09:58:00.000Z' })
  const situacoes = async () => [(await extra('d10'))?.status, (await extra('d11'))?.status]
  const atestado = { funcionarioId: 'freela', status: 'Atestado', data: '2026-10-10', dataFim: '2026-10-11' }
  await gravar('ocorrencias/o', atestado)
  // The certificate covers both days. Nothing shows the person there on day 10, so it is
  // cancelled; on day 11 the punch at 06:58 local time outweighs the certificate.
  expect(await situacoes()).toEqual(['cancelado', 'a_pagar'])
  await gravar('ocorrencias/o', null)
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar'])
  // Neither of these is an absence from this cover: a Falta at another post says nothing about
  // this one, and a day off from one's own job is a day on which one can cover.
  for (const fora of [{ status: 'Falta', postoId: 'outro' }, { folga: true }]) {
    await gravar('ocorrencias/o', { ...atestado, ...fora })
    expect(await situacoes()).toEqual(['a_pagar', 'a_pagar'])
  }
})

test.each([
  ['tirada', null],
  ['encurtada', { dataFim: '2026-09-09' }],
  ['passada para outros dias', { data: '2026-09-20', dataFim: '2026-09-22' }],
  ['recusada', { aprovacao: 'recusada' }],
])('a cobertura marcada a quem já tinha uma ausência paga-se, pelo valor de então, se ela é %s', async (como, muda) => {
  const id = como.replace(/\W/g, '')
  // Set again at the start because the previous row leaves this price at 30_000.
  await valer('Cais', 15_000)
  await gravar('ocorrencias/ja', {
    funcionarioId: 'freela',
    status: 'Atestado',
    data: '2026-09-08',
    dataFim: '2026-09-12',
  })
  await gravar(`turnos/${id}`, { ...COBERTURA, funcao: 'Cais', data: '2026-09-10', horario: '07:00–19:00' })
  // The absence runs from day 8 to 12 and the cover is on day 10, so it is cancelled from the
  // start. The extra is stored all the same, and that record is what keeps the 15_000 for later.
  expect(await extra(id)).toMatchObject({ status: 'cancelado', funcionarioNome: 'Ivo' })
  await valer('Cais', 30_000)
  // Whichever change is made, day 10 becomes free: the absence is gone, ends on day 9, runs from
  // day 20 to 22, or has been refused.
  await gravar('ocorrencias/ja', muda)
  expect(await extra(id)).toMatchObject({ status: 'a_pagar', valorCentavos: 15_000, motivoDoCancelamento: null })
  await gravar('ocorrencias/ja', null)
})

test('também se paga a cobertura de que, por haver já uma ausência, não se tinha guardado nada', async () => {
  await gravar('ocorrencias/antiga', { funcionarioId: 'freela', status: 'Atestado', data: '2026-07-10' })
  await gravar('turnos/antiga', { ...COBERTURA, vinculo: 'freelancer', data: '2026-07-10' })
  // Leaves the shift as the sole trace of the cover. Once the absence is deleted, the day is still
  // found because acertarExtrasDe also takes shifts that lancadoComoDiaria accepts, not just
  // existing extras.
  await gravar('extras/antiga', null)
  await gravar('ocorrencias/antiga', null)
  expect(await extra('antiga')).toMatchObject({ status: 'sem_valor', funcionarioNome: 'Ivo' })
})

test('a cobertura que um empregado recebeu na folha não passa a diária porque ele, depois, ficou como freelancer', async () => {
  await gravar('funcionarios/rui', { nome: 'Rui', vinculo: 'CLT - Prazo Indeterminado' })
  await gravar('turnos/rui', { ...COBERTURA, funcionarioId: 'rui', vinculo: 'clt', data: '2026-11-10' })
  await gravar('escalas/rui', { funcionarioId: 'rui', postoId: 'p', status: 'Ativo', tipoJornada: 'Freelancer' })
  const batida = { funcionarioId: 'rui', tipo: 'Entrada', metodo: 'manual', data: '2026-11-10T10:00:00.000Z' }
  await gravar('pontos/rui', batida)
  // The shift is recorded as 'clt' with no avisoClt, so the payroll has it. Neither the Freelancer
  // escala added afterwards nor the typed punch may open a diária, or the day would be paid twice.
  expect(await extra('rui')).toBeNull()
})

test('o empregado que passa a trabalhar também por diária: o que fez antes, e no seu posto, é da folha; o resto, só diária', async () => {
  // The creation time is what separates the days before the person also worked by diária from
  // those after: day 10 falls before it and day 25 after it.
  const desde = { criadoEm: Instante.deData(new Date('2026-11-20T12:00:00-03:00')), status: 'Ativo' }
  const diarias = async () => (await banco.ler<DiariasReunidas>(`${RAIZ}/diarias_do_mes/teo_2026-11`))?.diarias ?? []
  const turno = { ...COBERTURA, funcionarioId: 'teo', vinculo: 'clt' }
  // Three days with different answers: the first comes before the diária escala, the second is a
  // shift at the person's own 12x36 post, and the third is a cover after the start. Just the third
  // becomes an extra.
  const dele = { antes: '2026-11-10', seu: '2026-11-24', depois: '2026-11-25' }
  await gravar('funcionarios/teo', { nome: 'Téo', vinculo: 'CLT - Prazo Indeterminado' })
  await gravar('escalas/teo', { funcionarioId: 'teo', postoId: 'seu', status: 'Ativo', tipoJornada: '12x36' })
  await gravar('turnos/teo-antes', { ...turno, data: dele.antes })
  await gravar('escalas/teo-diaria', { ...desde, funcionarioId: 'teo', postoId: 'q', tipoJornada: 'Freelancer' })
  await gravar('turnos/teo-seu', { ...turno, data: dele.seu, postoId: 'seu', origem: null, estado: 'confirmado' })
  await gravar('turnos/teo-depois', { ...turno, data: dele.depois })
  const situacoes = async () => Promise.all(Object.keys(dele).map(async id => (await extra(`teo-${id}`))?.status))
  // The hours change in each round so that the trigger runs again. Recalculating must give the
  // same answer three times over, and the two payroll days must not slip into diárias.
  for (const horario of ['07:00–19:00', '07:00–18:00', '07:00–19:00']) {
    for (const id of Object.keys(dele)) await gravar(`turnos/teo-${id}`, { horario })
    expect(await situacoes()).toEqual([undefined, undefined, 'sem_valor'])
  }
  expect(await diarias()).toMatchObject([{ data: dele.depois }])

  // Fechado ou reaberto o mês, é sempre a diária que o paga.
  for (const [reabertaEm, horario] of [
    [null, '07:00–18:00'],
    ['ontem', '07:00–19:00'],
  ]) {
    // A null reabertaEm leaves the month closed and a filled one reopens it. The month's list has
    // to take up the new hours in both cases.
    await gravar('meses_fechados/2026-11', { competencia: '2026-11', reabertaEm })
    await gravar('turnos/teo-depois', { horario })
    expect(await diarias()).toMatchObject([{ data: dele.depois, horario }])
  }

  // Lançada que esteja uma diária também para o turno do seu posto, paga-se uma vez só.
  const doSeu = {
    funcionarioId: 'teo',
    data: dele.seu,
    vinculo: 'freelancer',
    status: 'a_pagar',
    valorCentavos: 15_000,
  }
  // Written directly, as a diária already entered for the shift at the employee's own post. It
  // then counts next to the other one, and each day appears once in the list.
  await gravar('extras/teo-seu', doSeu)
  await gravar('turnos/teo-seu', { horario: '07:00–18:00' })
  expect((await diarias()).map(({ data }) => data).sort()).toEqual([dele.seu, dele.depois])
  await gravar('extras/teo-seu', null)

  // Tirada a escala de diária, a que já se lançou continua a pagar-se uma vez só.
  await gravar('escalas/teo-diaria', null)
  // Without the diária escala nothing new would qualify, but the extra already opened stays, and
  // recalculating its shift neither drops nor doubles it.
  await gravar('turnos/teo-depois', { horario: '07:00–18:00' })
  expect([await situacoes(), (await diarias()).length]).toEqual([[undefined, undefined, 'sem_valor'], 1])
})

test.each(['CLT - Prazo Indeterminado', ''])(
  'quem também trabalha por diária no posto do seu emprego só a recebe nas folgas; vínculo na ficha: "%s"',
  async vinculo => {
    const id = vinculo ? 'ivan' : 'iris'
    const dela = { funcionarioId: id, postoId: 'p', status: 'Ativo' }
    const diarias = async () =>
      (await banco.ler<DiariasReunidas>(`${RAIZ}/diarias_do_mes/${id}_2026-11`))?.diarias ?? []
    await gravar(`funcionarios/${id}`, { nome: id, vinculo })
    // Days off are counted with Sunday as 0, so they are Sunday and Saturday. Day 8 is a Sunday,
    // outside the salary, and pays a diária; day 9 is a Monday at the person's own post, which the
    // salary already covers.
    await gravar(`escalas/${id}`, { ...dela, demo: true, tipoJornada: '5x2', diasFolga: [0, 6] })
    await gravar(`escalas/${id}-diaria`, { ...dela, demo: true, tipoJornada: 'Freelancer' })
    for (const data of ['2026-11-08', '2026-11-09'])
      await gravar(`turnos/${id}${data}`, { ...dela, data, horario: '07:00–19:00', estado: 'confirmado' })
    expect(await extra(`${id}2026-11-09`)).toBeNull()
    expect(await extra(`${id}2026-11-08`)).toMatchObject({ vinculo: 'freelancer' })
    expect(await diarias()).toMatchObject([{ data: '2026-11-08' }])
  },
)

test('recusada a diária de quem era empregado nesse dia e depois ficou só freelancer, as horas voltam à folha', async () => {
  const dela = { funcionarioId: 'lea', postoId: 'p' }
  const diarias = async () => (await banco.ler<DiariasReunidas>(`${RAIZ}/diarias_do_mes/lea_2026-11`))?.diarias ?? []
  await gravar('funcionarios/lea', { nome: 'Léa', vinculo: 'CLT - Prazo Indeterminado' })
  await gravar('escalas/lea', { ...dela, status: 'Ativo', tipoJornada: 'Freelancer' })
  await gravar('turnos/lea', { ...dela, data: '2026-11-10', horario: '07:00–19:00', estado: 'confirmado' })
  expect(await diarias()).toHaveLength(1)
  await gravar('funcionarios/lea', { vinculo: 'Freelancer', valeDesde: '2026-11-20' })
  // The shift is on day 10, when the person was still an employee, and the freelancer record
  // starts on day 20. Refusing it must also take the day out of the month's list, or the payroll
  // would go on leaving those hours out.
  await gravar('turnos/lea', { estado: 'recusado' })
  expect([(await extra('lea'))?.status, await diarias()]).toEqual(['cancelado', []])
})

test('as férias da pessoa também contam, e quem afinal veio recebe, ainda que a batida só chegue dias depois', async () => {
  await valer('Garagem', 15_000)
  await gravar('turnos/g', { ...COBERTURA, funcao: 'Garagem', data: '2026-12-10', horario: '07:00–19:00' })
  const ferias = { funcionarioId: 'freela', inicio: '2026-12-01', fim: '2026-12-20', status: 'Programada' }
  await gravar('ferias/f', ferias)
  expect(await extra('g')).toMatchObject({ status: 'cancelado' })
  await gravar('ferias/f', { status: 'Cancelada' })
  expect(await extra('g')).toMatchObject({ status: 'a_pagar' })

  await gravar('ocorrencias/g', { funcionarioId: 'freela', status: 'Falta', data: '2026-12-10' })
  // This Falta names no post. It still counts here because the cover is the person's one shift of
  // that day.
  expect(await extra('g')).toMatchObject({ status: 'cancelado' })
  await gravar('pontos/g', { funcionarioId: 'freela', tipo: 'Entrada', data: '2026-12-10T09:58:00.000Z' })
  // The routine runs as if 60 days after the shift, inside the 62 of DIAS_A_REVER, so a punch that
  // turns up this late can still win the diária back.
  const rever = () => rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date('2027-02-08T12:00:00-03:00'))
  await rever()
  expect(await extra('g')).toMatchObject({ status: 'a_pagar', valorCentavos: 15_000 })

  // Já paga quando se lançou a falta, e o telefone só entregou a batida depois.
  await gravar('pontos/g', null)
  await gravar('extras/g', { status: 'enviado' })
  // Adding a remark is enough for the absence to be looked at again. The extra is already sent, so
  // it gets an alert where a pending one would be cancelled, and the second punch later removes
  // that alert.
  await gravar('ocorrencias/g', { observacao: 'não veio' })
  expect((await extra('g'))?.alertaDepoisDoEnvio?.texto).toContain('ausência')
  await gravar('pontos/g2', { funcionarioId: 'freela', tipo: 'Entrada', data: '2026-12-10T09:58:00.000Z' })
  await rever()
  expect(await extra('g')).toMatchObject({ status: 'enviado', alertaDepoisDoEnvio: null })
})

test('a falta que o RH escreve em Frequência tira a diária de quem só tinha aquele turno no dia; tirada, devolve-a', async () => {
  await valer('Saguão', 16_000)
  await gravar('funcionarios/bruno', { nome: 'Bruno', vinculo: 'Freelancer' })
  const turno = { ...COBERTURA, funcionarioId: 'bruno', funcao: 'Saguão', data: '2026-11-18' }
  await gravar('turnos/de-manha', { ...turno, horario: '06:00–14:00' })
  const lancar = (status: string | null) =>
    gravar('frequencia_ajustes/bruno_2026-11-18', status ? { funcionarioId: 'bruno', data: turno.data, status } : null)
  const situacoes = async () => [(await extra('de-manha'))?.status, (await extra('de-noite'))?.status]
  // The adjustment is about a whole day and names no post. With a single shift that day,
  // 06:00–14:00, it can only mean that one.
  await lancar('falta')
  expect(await situacoes()).toEqual(['cancelado', undefined])
  await lancar(null)
  expect(await extra('de-manha')).toMatchObject({ status: 'a_pagar', valorCentavos: 16_000 })
  // De quem cobria dois, não se sabe a qual faltou.
  await gravar('turnos/de-noite', { ...turno, postoId: 'q', horario: '18:00–23:00' })
  // Now there is a second shift at another post, 18:00–23:00. The adjustment does not say which
  // was missed, so neither loses its diária.
  await lancar('falta')
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar'])
})

test('a diária de quem confirmou, e o alarme diz que não apareceu, pede que se confira enquanto ele o disser', async () => {
  const turno = { ...COBERTURA, origem: null, estado: 'confirmado', funcao: 'Saguão', data: '2026-11-19' }
  await gravar('turnos/sumiu', turno)
  // The field is left out until the alarm first reports something. After the report is withdrawn
  // it stays on the extra as false.
  expect(await extra('sumiu')).not.toHaveProperty('naoApareceu')
  await gravar('turnos/sumiu', { semComparecimento: { em: '2026-11-19T10:15:00.000Z' } })
  // The alarm does not take the diária away: the status remains a_pagar and the flag asks for
  // someone to look.
  expect(await extra('sumiu')).toMatchObject({ status: 'a_pagar', naoApareceu: true })
  await gravar('turnos/sumiu', { semComparecimento: null })
  expect(await extra('sumiu')).toMatchObject({ status: 'a_pagar', naoApareceu: false })
})

test('quem se chama ao seu próprio posto recebe a diária se está de férias; senão, o dia é do salário', async () => {
  await valer('Cancela', 16_000)
  const dela = { funcionarioId: 'rita' }
  await gravar('funcionarios/rita', { nome: 'Rita', vinculo: 'CLT - Prazo Indeterminado', admissao: '2026-01-05' })
  // Counting from a base on day 1, the working days are one in two. Days 5 and 11 are 4 and 10
  // days later, so both are the person's own working days.
  const plantao = { tipoJornada: '12x36', diaBase: '2026-11-01', horaEntrada: '07:00', horaSaida: '19:00' }
  await gravar('escalas/rita', { ...dela, ...plantao, postoId: 'p', status: 'Ativo' })
  await gravar('ferias/rita', { ...dela, inicio: '2026-11-10', fim: '2026-11-19', status: 'Programada' })
  const pagas = []
  for (const data of ['2026-11-05', '2026-11-11']) {
    const turno = { ...COBERTURA, ...dela, funcao: 'Cancela', avisoClt: true, data, horario: '07:00–19:00' }
    // With a punch at the post on both days, absence cannot explain the difference. Day 5 is
    // ordinary work under the salary and is cancelled; day 11 falls in the holiday from day 10 to
    // 19, so the diária is owed.
    await gravar(`pontos/rita${data}`, { ...dela, postoId: 'p', tipo: 'Entrada', data: `${data}T10:00:00.000Z` })
    await gravar(`turnos/rita${data}`, turno)
    pagas.push((await extra(`rita${data}`))?.status)
  }
  expect(pagas).toEqual(['cancelado', 'a_pagar'])
})

// The times are UTC. The shift starts at 19:00 local time, 22:00Z, and the central enters the
// absence at 23:00Z. A punch at 21:58 shows the person was already there; one at 23:40 came after
// the decision and does not undo it, nor does one made at another post.
test.each([
  ['já lá estava, e o telefone só entregou a batida dias depois', '21:58', 'p', 'a_pagar'],
  ['já tinha batido, sem se saber onde', '21:58', null, 'a_pagar'],
  ['só chegou depois de lançada', '23:40', 'p', 'cancelado'],
  ['foi trabalhar a outro posto', '21:58', 'q', 'cancelado'],
])('a falta que a central lançou a quem %s', async (como, hora, postoId, status) => {
  await valer('Virada', 15_000)
  const chamado = como.replace(/\W/g, '')
  const lotado = `${chamado}-lotado`
  // Each case runs for someone called in for the day and for someone posted there, whose shift has
  // a null origem. The same proof has to help both.
  for (const id of [chamado, lotado]) {
    const dela = { funcionarioId: id }
    const turno = { ...COBERTURA, ...dela, funcao: 'Virada', data: '2026-12-31', horario: '19:00–07:00' }
    await gravar(`funcionarios/${id}`, { nome: 'Ivo', vinculo: 'Freelancer' })
    await gravar(`turnos/${id}`, { ...turno, ...(id === lotado && { origem: null }) })
    await gravar(`ocorrencias/${id}`, { ...dela, postoId: 'p', status: 'Falta', data: '2026-12-31' })
    const falta = { estado: 'recusado', respondidoPelaCentral: true, respondidoEm: '2026-12-31T23:00:00.000Z' }
    await gravar(`turnos/${id}`, falta)
    // At this point no punch has arrived. The person called in already had an extra, which is now
    // cancelled; the posted one never had any, because an unanswered day does not open one.
    expect((await extra(id))?.status).toBe(id === lotado ? undefined : 'cancelado')
    await gravar(`pontos/${id}`, { ...dela, postoId, tipo: 'Entrada', data: `2026-12-31T${hora}:00.000Z` })
  }
  await rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date('2027-01-03T12:00:00-03:00'))
  // The routine can write veioAfinal on a shift, and that write fires the shift's own trigger,
  // which must finish before the extras are read.
  await gatilhos.esperar()
  expect(await extra(chamado)).toMatchObject({ status, valorCentavos: 15_000 })
  // Where the absence stands, the posted person still has no extra, so the status is undefined and
  // not 'cancelado'.
  expect((await extra(lotado))?.status).toBe(status === 'a_pagar' ? status : undefined)
})

test('o freelancer lotado que não respondeu ao dia, e bateu o ponto no posto, recebe-o', async () => {
  // Sets the price again, since an earlier test left this function at 30_000.
  await valer('Cais', 15_000)
  // The entries give the person's vinculo, the post where they punched and the hours of the shift.
  // None of the four answered, so the punch is all there is to go by.
  const casos = {
    'bateu-ali': ['Freelancer', 'p', '19:00–07:00'],
    'sem-horario': ['Freelancer', 'p', ''],
    'bateu-noutro': ['Freelancer', 'q', '19:00–07:00'],
    empregado: ['CLT - Prazo Indeterminado', 'p', '19:00–07:00'],
  }
  for (const [id, [vinculo, postoId, horario]] of Object.entries(casos)) {
    const dela = { funcionarioId: id }
    await gravar(`funcionarios/${id}`, { nome: id, vinculo })
    const turno = { ...COBERTURA, ...dela, origem: null, funcao: 'Cais', data: '2026-12-31', horario }
    await gravar(`turnos/${id}`, turno)
    const batida = { ...dela, postoId, tipo: 'Entrada', metodo: 'facial', data: '2026-12-31T21:58:00.000Z' }
    await gravar(`pontos/${id}`, batida)
  }
  await rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date('2027-01-03T12:00:00-03:00'))
  await gatilhos.esperar()
  const situacoes = async () => Promise.all(Object.keys(casos).map(async id => (await extra(id))?.status))
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar', undefined, undefined])
  // The punch was the one proof behind this extra, so discarding it cancels the extra. The others,
  // with punches of their own, are unchanged.
  await gravar('pontos/bateu-ali', { desconsiderada: { por: 'Rita', em: 'agora' } })
  expect(await situacoes()).toEqual(['cancelado', 'a_pagar', undefined, undefined])
})

test('digitadas pelo DP as batidas de um dia em cada um de dois postos, o freelancer recebe os dois', async () => {
  await valer('Doca', 16_000)
  await gravar('funcionarios/dois', { nome: 'Duda', vinculo: 'Freelancer' })
  const dias = { 'dois-p': '2026-08-11', 'dois-q': '2026-08-12' }
  for (const [id, data] of Object.entries(dias)) {
    const dela = { funcionarioId: 'dois', postoId: id }
    await gravar(`postos/${id}`, { nome: id })
    await gravar(`escalas/${id}`, { ...dela, status: 'Ativo', tipoJornada: 'Freelancer' })
    await gravar(`turnos/${id}`, { ...dela, funcao: 'Doca', data, horario: '07:00–19:00', estado: 'publicado' })
  }
  for (const data of Object.values(dias)) {
    // The typed punch names no post, although the person is posted to two. The day has one shift,
    // and that is the one to be paid.
    const digitada = { funcionarioId: 'dois', tipo: 'Entrada', metodo: 'manual', data: `${data}T10:00:00.000Z` }
    await gravar(`pontos/dois-${data}`, digitada)
  }
  for (const id of Object.keys(dias))
    expect(await extra(id)).toMatchObject({ status: 'a_pagar', valorCentavos: 16_000 })
})

test('a confirmação que só chega depois do turno paga-se, mas pede que se confira; a batida dispensa-o', async () => {
  await valer('Guarita', 15_000)
  const confirmar = async (id: string, data: string) => {
    await gravar(`funcionarios/${id}`, { nome: id, vinculo: 'Freelancer' })
    const dela = { funcionarioId: id, postoId: 'p', funcao: 'Guarita' }
    await gravar(`turnos/${id}`, { ...dela, data, horario: '07:00–19:00', estado: 'publicado' })
    // Confirming is a write of its own because the trigger marks lateness on the change to
    // confirmado, when it comes after the end of the shift. The day in the first call is far
    // ahead; the one in the second must already be over by the real clock.
    await gravar(`turnos/${id}`, { estado: 'confirmado' })
    return extra(id)
  }
  expect(await confirmar('a-tempo', '2099-03-02')).not.toHaveProperty('confirmadoTarde')
  expect(await confirmar('tarde', '2026-03-04')).toMatchObject({ status: 'a_pagar', confirmadoTarde: true })
  const entrada = { funcionarioId: 'tarde', tipo: 'Entrada', metodo: 'manual', data: '2026-03-04T10:00:00.000Z' }
  // A punch at the post proves the day without relying on the late answer. The flag turns false
  // and the diária stays payable.
  await gravar('pontos/da-tarde', { ...entrada, postoId: 'p' })
  expect(await extra('tarde')).toMatchObject({ status: 'a_pagar', confirmadoTarde: false })
})

test('também o recebe quem entretanto foi contratado, e quem bateu num relógio cujo arquivo só se importa no mês seguinte', async () => {
  // Fakes the date alone, so real timers go on working while the server is awaited. The restore is
  // registered at once and therefore also runs if an expectation fails.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-03T12:00:00-03:00') })
  onTestFinished(() => void vi.useRealTimers())
  await valer('Molhe', 15_000)
  for (const [id, data] of [
    ['contratado', '2026-12-31'],
    ['do-arquivo', '2026-12-05'],
  ]) {
    const dela = { funcionarioId: id, postoId: 'p' }
    await gravar(`funcionarios/${id}`, { nome: id, vinculo: 'Freelancer' })
    await gravar(`turnos/${id}`, { ...dela, funcao: 'Molhe', data, horario: '07:00–19:00', estado: 'publicado' })
    // Stored with the triggers off, so the punch sits there without any extra having been
    // recalculated. What follows has to find it by itself.
    await banco
      .semGatilhos()
      .mesclar(`${RAIZ}/pontos/${id}`, { ...dela, tipo: 'Entrada', data: `${data}T09:58:00.000Z` })
  }
  // The contract starts on day 1 of the next month and the shift was the day before, so it is
  // still judged as a freelancer's.
  const contratacao = { vinculo: 'CLT - Prazo Indeterminado', valeDesde: '2027-01-01', admissao: '2027-01-01' }
  await gravar('funcionarios/contratado', contratacao)
  await rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date('2027-01-03T12:00:00-03:00'))
  await gatilhos.esperar()
  const lote = {
    tipo: 'importacao',
    inicio: '2026-12-01',
    fim: '2026-12-31',
    pessoas: [{ funcionarioId: 'do-arquivo' }],
  }
  await gravar('pontos_lotes/dezembro', { ...lote, gravados: 0 })
  // The routine has already run and did not bring this one up, and a batch with gravados at 0 has
  // not delivered its punches. Once the count reaches 1, the batch's people are looked over for
  // its whole period.
  expect(await extra('do-arquivo')).toBeNull()
  await gravar('pontos_lotes/dezembro', { gravados: 1 })
  for (const id of ['contratado', 'do-arquivo']) {
    // A marca que a folha lê não desmente a batida.
    await gravar(`turnos/${id}`, { horario: '07:00–18:00' })
    expect(await extra(id)).toMatchObject({ status: 'a_pagar', vinculo: 'freelancer', valorCentavos: 15_000 })
  }
})

test('a batida que o DP desconsidera já não prova que a pessoa veio, nem a cobertura que só ela dizia', async () => {
  await valer('Pátio', 15_000)
  const turno = { ...COBERTURA, funcao: 'Pátio', data: '2026-08-10', horario: '07:00–19:00' }
  const desconsiderar = (id: string) => gravar(`pontos/${id}`, { desconsiderada: { por: 'Rita', em: 'agora' } })
  await gravar('turnos/patio', turno)
  await gravar('ocorrencias/patio', { funcionarioId: 'freela', status: 'Atestado', data: '2026-08-10' })
  await gravar('pontos/patio', { funcionarioId: 'freela', tipo: 'Entrada', data: '2026-08-10T09:58:00.000Z' })
  // Changing the hours forces a recalculation with both the certificate and the punch in place.
  // The punch wins, and so the diária depends on it alone when it is discarded next.
  await gravar('turnos/patio', { horario: '07:00–18:00' })
  expect(await extra('patio')).toMatchObject({ status: 'a_pagar' })
  await desconsiderar('patio')
  expect(await extra('patio')).toMatchObject({ status: 'cancelado' })
  // Digitada a certa, muito depois, volta a valer.
  const digitada = { funcionarioId: 'freela', tipo: 'Entrada', metodo: 'manual' }
  await gravar('pontos/certa', { ...digitada, data: '2026-08-10T10:05:00.000Z' })
  expect(await extra('patio')).toMatchObject({ status: 'a_pagar', valorCentavos: 15_000 })

  const noSeuPosto = { ...digitada, metodo: 'facial', postoId: 'outro' }
  // The punch is made at the person's own post but declares a cover at p. That declaration puts a
  // shift on the roster, with an id made of the post, the day and the person.
  await gravar('pontos/dita', {
    ...noSeuPosto,
    data: '2026-08-20T09:58:00.000Z',
    cobertura: { origem: 'relogio', postoId: 'p', dia: '2026-08-20', noLugarDeId: null, noLugarDeNome: null },
  })
  expect(await extra('p_2026-08-20_freela')).toMatchObject({ status: 'sem_valor' })
  await gravar('pontos/noutro', { ...noSeuPosto, data: '2026-08-20T10:00:00.000Z' })
  // With the declaration discarded, nobody ever published this cover and it falls. The punch at
  // 10:00Z does not save it, because it names the other post.
  await desconsiderar('dita')
  expect(await extra('p_2026-08-20_freela')).toMatchObject({ status: 'cancelado' })
  // O DP só lhe corrigia a hora.
  await gravar('pontos/hora', { ...digitada, data: '2026-08-20T10:30:00.000Z' })
  expect(await extra('p_2026-08-20_freela')).toMatchObject({ status: 'sem_valor' })
})

test('a cobertura de um posto que fecha não se paga; reaberto, volta com o valor combinado', async () => {
  await valer('Cancela', 15_000)
  await gravar('postos/fecha', { nome: 'Obra', status: 'Ativo' })
  const turno = { ...COBERTURA, postoId: 'fecha', funcao: 'Cancela', horario: '07:00–19:00' }
  const dias = { antes: '2026-03-02', depois: '2099-03-02' }
  for (const [id, data] of Object.entries(dias)) await gravar(`turnos/obra-${id}`, { ...turno, data })
  const situacoes = async () => Promise.all(Object.keys(dias).map(async id => (await extra(`obra-${id}`))?.status))
  // Foi para outro posto nesse dia, e disse-o ao relógio: recebe por esse.
  const cobertura = { origem: 'relogio', postoId: 'p', dia: dias.depois, noLugarDeId: null, noLugarDeNome: null }
  const batida = { funcionarioId: 'freela', tipo: 'Entrada', metodo: 'facial', data: `${dias.depois}T09:58:00.000Z` }
  // The person declares to the clock a cover at p for the day of the second shift, so that punch
  // must not count as presence at the post about to close.
  await gravar('pontos/noutro-posto', { ...batida, cobertura })
  // No closing date is given. The shift already past stays payable, while the one in the far
  // future is cancelled.
  await gravar('postos/fecha', { status: 'Inativo' })
  expect(await situacoes()).toEqual(['a_pagar', 'cancelado'])
  await valer('Cancela', 30_000)
  await gravar('postos/fecha', { status: 'Ativo' })
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar'])
  // Reopening brings back the value agreed at first, 15_000, and not the 30_000 the function costs
  // by then.
  expect(await extra('obra-depois')).toMatchObject({ valorCentavos: 15_000 })
})

// The middle column gives the documents that tell the news for a given person, and the last a
// piece of text the cancellation reason must contain. In the second row the shift, the new posting
// and the punch are at three different posts.
test.each<[string, (quem: string) => Record<string, object>, string]>([
  ['era feriado, e o posto fecha', () => ({ 'config/dp': { feriadosExtras: ['2026-10-13'] } }), 'feriado'],
  [
    'já estava noutro posto, e a essa hora bateu num terceiro',
    quem => ({
      [`pontos/${quem}`]: { funcionarioId: quem, postoId: 'q', tipo: 'Entrada', data: '2026-10-13T10:05:00.000Z' },
      [`escalas/${quem}`]: { postoId: 'p', valeDesde: '2026-10-12' },
    }),
    'noutro posto',
  ],
  ['só entrava depois', quem => ({ [`funcionarios/${quem}`]: { admissao: '2026-10-19' } }), 'admissão'],
])(
  'o dia que o freelancer lotado aceitou, se depois se soube que %s, só se paga a quem veio',
  async (_, oQueHouve, porque) => {
    // The date is the day after the shift, so the facts below arrive once the day is over.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-10-14T12:00:00-03:00') })
    onTestFinished(() => void vi.useRealTimers())
    await gravar('postos/loja', { nome: 'Loja', fechaNoFeriado: true })
    const pessoas = ['veio', 'nao-veio'].map(quem => `${quem}-${porque.replace(/\W/g, '')}`)
    for (const funcionarioId of pessoas) {
      const dela = { funcionarioId, postoId: 'loja' }
      await gravar(`funcionarios/${funcionarioId}`, { nome: 'Ivo', vinculo: 'Freelancer' })
      await gravar(`escalas/${funcionarioId}`, { ...dela, status: 'Ativo', tipoJornada: 'Freelancer' })
      const turno = { ...COBERTURA, ...dela, origem: null, estado: 'confirmado', horario: '07:00–19:00' }
      await gravar(`turnos/${funcionarioId}`, { ...turno, data: '2026-10-13' })
    }
    const batida = { funcionarioId: pessoas[0], postoId: 'loja', tipo: 'Entrada', data: '2026-10-13T09:58:00.000Z' }
    // Just the first person punches at the shop, at 06:58 local time. In the second row both also
    // punch elsewhere at 07:05, and the punch at the shift's own post has to prevail.
    await gravar('pontos/loja', batida)
    for (const quem of pessoas)
      for (const [caminho, dados] of Object.entries(oQueHouve(quem))) await gravar(caminho, dados)
    const [veio, naoVeio] = await Promise.all(pessoas.map(extra))
    // The one who came gets sem_valor because the shift has no function to price, yet the diária
    // remains open. The other is cancelled.
    expect([veio?.status, naoVeio?.status]).toEqual(['sem_valor', 'cancelado'])
    expect(naoVeio?.motivoDoCancelamento).toContain(porque)
    // The holiday list belongs to the whole organisation, so it is emptied before the next row.
    await gravar('config/dp', { feriadosExtras: [] })
  },
)

test('as horas de um empregado que foi cobrir outro posto voltam à folha quando a diária do que fechou não se paga', async () => {
  const [data, diaria] = [
    '2099-04-06',
    { funcionarioId: 'clt', avisoClt: true, vinculo: 'clt', horario: '07:00–19:00' },
  ]
  const diarias = async () => (await banco.ler<DiariasReunidas>(`${RAIZ}/diarias_do_mes/clt_2099-04`))?.diarias ?? []
  await gravar('postos/obra', { nome: 'Obra', status: 'Ativo' })
  await gravar('turnos/clt-obra', { ...COBERTURA, ...diaria, postoId: 'obra', data })
  const cobertura = { origem: 'relogio', postoId: 'p', dia: data, noLugarDeId: null, noLugarDeNome: null }
  // The employee says at the clock that this day is a cover at p. The diária for the other post
  // still stands while that post is open.
  await gravar('pontos/clt-p', { funcionarioId: 'clt', tipo: 'Entrada', data: `${data}T09:58:00.000Z`, cobertura })
  expect(await diarias()).toHaveLength(1)
  await gravar('postos/obra', { status: 'Inativo' })
  // Once the post closes, the cancelled diária must also leave the month's list; otherwise the
  // hours worked at p would be paid neither as diária nor in the payroll.
  expect([(await extra('clt-obra'))?.status, await diarias()]).toEqual(['cancelado', []])
  await gravar('postos/obra', { status: 'Ativo' })
  expect([(await extra('clt-obra'))?.status, (await diarias()).length]).toEqual(['sem_valor', 1])
  // A que já foi para pagamento continua fora da folha.
  await gravar('extras/clt-obra', { status: 'enviado' })
  // The same closing has a different effect after sending: the money has gone out, so the day
  // stays in the list and the payroll does not pay it again.
  await gravar('postos/obra', { status: 'Inativo' })
  expect(await diarias()).toHaveLength(1)
})

test('do posto que fechou antes de se lembrar quando, paga-se a quem lá trabalhou', async () => {
  // Already inactive when first written, with no date for the closing. Nothing then shows that the
  // post was closed on the day of the cover, so it is paid.
  await gravar('postos/antigo', { nome: 'Obra velha', status: 'Inativo' })
  // Expecting a_pagar here depends on the price that an earlier test left for this function, since
  // this one sets none.
  await gravar('turnos/antigo', { ...COBERTURA, postoId: 'antigo', funcao: 'Cancela' })
  expect(await extra('antigo')).toMatchObject({ status: 'a_pagar' })
  await gravar('postos/antigo', { status: 'Ativo' })
  await gravar('turnos/antigo', { horario: '07:00–19:00' })
  expect(await extra('antigo')).toMatchObject({ status: 'a_pagar' })
})

test('quem tem a escala zerada não recebe a cobertura a que não veio, também a de antes desta regra; cancelado o período, recebe', async () => {
  await valer('Cofre', 15_000)
  await gravar('funcionarios/rui', { nome: 'Rui', vinculo: 'CLT - Prazo Indeterminado' })
  const turno = { ...COBERTURA, funcionarioId: 'rui', avisoClt: true, funcao: 'Cofre' }
  // The period starts on day 1 of the month: the first shift is the day before it, and the other
  // two fall inside. One of those has a presence marked, which is what keeps it payable.
  const dias = { antes: '2099-05-31', zerado: '2099-06-10', presente: '2099-06-11' }
  for (const [id, data] of Object.entries(dias)) await gravar(`turnos/rui-${id}`, { ...turno, data })
  await gravar('turnos/rui-presente', { presencaManual: 'agora' })
  const situacoes = async () => Promise.all(Object.keys(dias).map(async id => (await extra(`rui-${id}`))?.status))
  const periodo = { id: 'z', inicio: '2099-06-01', fim: null, motivo: 'inss-doenca' }
  // The period goes both on the escala and into a document of its own. The first write merges into
  // the escala this person got in an earlier test, so what that one held is still there.
  const zerar = async (dele: object) => {
    await gravar('escalas/rui', { funcionarioId: 'rui', escalaZerada: [dele] })
    await gravar('escalas_zeradas/z', { funcionarioId: 'rui', ...dele })
  }
  await zerar(periodo)
  expect(await situacoes()).toEqual(['a_pagar', 'cancelado', 'a_pagar'])
  // Forces the cancelled extra back to pending with the shift untouched. The sweep has to cancel
  // it again and leave the other two as they are.
  await gravar('extras/rui-zerado', { status: 'a_pagar' })
  await acertarExtrasDeQuemNaoVem(banco)
  expect(await situacoes()).toEqual(['a_pagar', 'cancelado', 'a_pagar'])
  // Cancelling the period voids it from its start and not just from the day of cancelling, so the
  // shift on day 10 is payable again.
  await zerar({ ...periodo, canceladoEm: '2099-06-02' })
  expect(await situacoes()).toEqual(['a_pagar', 'a_pagar', 'a_pagar'])
})
