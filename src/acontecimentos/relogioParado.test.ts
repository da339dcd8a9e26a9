/*
 * Puts twelve people through the same stopped clock, one per shift and way of accounting for the
 * lost days, and checks the alarms, the pay and the questions the folha asks. All tests share one
 * house and run in order: the first leaves the days unexplained, the second types in the paper,
 * and the later ones change one fact each. Some of those undo their change, because the next test
 * counts the people still in doubt. The helpers at the top decide who works on which day, write
 * the punches and let the routines run hour by hour.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje, instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { idDoTurno, type PresencaDoTurno, presencaDoTurno } from '@/escalas/agenda/turno'
import type { Extra, Lotacao, Turno } from '@/escalas/tipos'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { assinaturaDasLinhas, linhaAFechar, planoDoFechamento } from '@/folha/fechamento/planoDoFechamento'
import { fecharFolha } from '@/folha/fechamento/usePedidoDoFechamento'
import { checkupDoMes } from '@/folha/previa/checkupDoMes'
import { correcoesDoDia } from '@/ponto/corrigir/correcaoDoDia'
import { gravarAjusteDoDia, removerAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import { gravarBatidasImportadas, gravarLoteExterno } from '@/ponto/lotes/gravarLote'
import type { Ponto, TipoDeBatida } from '@/ponto/tipos'
import { abrirCasa } from './paraTestes'

/*
 * O relógio do posto anda uma semana sete minutos adiantado, e depois fica dois dias desligado. O papel desses dias digita-se na semana
 * seguinte, de quatro modos: quem trabalhou o mesmo recebe o mesmo, ou a folha diz o que lhe falta, e ninguém fica acusado de faltar.
 */

const MARTA = { uid: 'marta', nome: 'Marta' }

const casa = await abrirCasa('2026-10-01')
const { gravar, ler, em, rotina, banco, raiz } = casa
const [TERCA, QUARTA] = ['2026-11-10', '2026-11-11']
const ADIANTADO = { de: '2026-11-02', ate: '2026-11-08' }

const DE_DIA: [TipoDeBatida, string][] = [
  ['Entrada', '08:00'],
  ['Saída Almoço', '12:00'],
  ['Retorno Almoço', '13:00'],
  ['Saída', '17:00'],
]
/**
 * Hours are counted from the start of the shift's day, so 31:00 is 07:00 of the next morning and
 * both punches belong to the evening they started on.
 */
const DE_NOITE: [TipoDeBatida, string][] = [
  ['Entrada', '19:00'],
  ['Saída', '31:00'],
]
/**
 * parados lists the days each shift loses. The night shift has only Tuesday, because 12x36 counted
 * from TERCA leaves Wednesday free.
 */
const TURNOS = {
  dia: {
    batidas: DE_DIA,
    parados: [TERCA, QUARTA],
    jornada: { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
  },
  noite: {
    batidas: DE_NOITE,
    parados: [TERCA],
    jornada: { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: TERCA },
  },
}
type Turnos = keyof typeof TURNOS
const COMO_SE_CONTOU = ['sempre bateu', 'horários', 'presente', 'externo', 'planilha', 'nada'] as const
/**
 * The number in the id is the position in COMO_SE_CONTOU: dia-0 and noite-0 always punched, dia-5
 * and noite-5 are the ones nobody typed anything for. Later tests use these ids directly.
 */
const pessoas = (Object.keys(TURNOS) as Turnos[]).flatMap(turno =>
  COMO_SE_CONTOU.map((como, i) => ({ id: `${turno}-${i}`, turno, como, ...TURNOS[turno] })),
)
type Pessoa = (typeof pessoas)[number]

const FERIADOS = ['2026-10-12', '2026-11-02', '2026-11-20']
/**
 * Nights fall on every second day from TERCA, before it as well as after: a negative even
 * difference gives -0, which still equals 0. For the day shift, % 6 is zero on both weekend days,
 * 0 and 6.
 */
const trabalha = ({ turno }: Pessoa, dia: Dia): boolean =>
  turno === 'noite' ? diasEntre(dia, TERCA)! % 2 === 0 : diaDaSemana(dia) % 6 > 0 && !FERIADOS.includes(dia)
const batidasDe = ({ id, batidas }: Pessoa, dia: Dia, adiantoMin = 0) =>
  batidas.map(([tipo, hora]) => {
    const [horas, minutos] = hora.split(':').map(Number) as [number, number]
    return { funcionarioId: id, tipo, data: paraISO(instanteDoDia(dia, horas * 60 + minutos + adiantoMin)) }
  })

/**
 * Runs on through every call of baterDe, so a later batch never reuses the number of an earlier
 * punch, which is also its document id.
 */
let nsr = 0
async function baterDe(de: Dia, ate: Dia) {
  // Written as one batch with triggers off, so nothing reacts to these punches until a routine
  // runs.
  const lote = banco.semGatilhos().lote()
  for (let dia = de; dia <= ate; dia = somarDias(dia, 1))
    for (const pessoa of pessoas.filter(uma => trabalha(uma, dia))) {
      // On the stopped days only those who 'sempre bateu' leave a punch; the others have a gap
      // that the paper must fill.
      if (pessoa.como !== 'sempre bateu' && pessoa.parados.includes(dia)) continue
      // In the fast week 08:00 is recorded as 08:07 for everybody, including the people who serve
      // as reference for the pay.
      const adianto = dia >= ADIANTADO.de && dia <= ADIANTADO.ate ? 7 : 0
      // Quem sempre bateu, naqueles dias bateu pelo celular.
      const aparelho = pessoa.parados.includes(dia) ? 'cel-1' : 'relogio'
      for (const batida of batidasDe(pessoa, dia, adianto))
        lote.criar(`${raiz}/pontos/${++nsr}`, {
          ...batida,
          metodo: 'facial',
          postoId: 'p',
          dispositivoId: aparelho,
          nsr,
        })
    }
  await banco.semGatilhos().escrever(lote)
}

await gravar('empresas/e', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('postos/p', { nome: 'Posto', clienteId: 'c', regimeEscala: 'escala' })
await gravar('dispositivos/relogio', { postoId: 'p', ativo: true })
for (const { id, turno, jornada, parados } of pessoas) {
  const ficha = { nome: id, cargo: 'Porteiro', status: 'Ativo', empresaId: 'e', vinculo: 'CLT - Prazo Indeterminado' }
  await gravar(`funcionarios/${id}`, {
    ...ficha,
    admissao: '2026-10-01',
    pontoDesde: '2026-10-01',
    salarioCentavos: 2200_00,
  })
  await gravar(`escalas/${id}`, {
    funcionarioId: id,
    postoId: 'p',
    status: 'Ativo',
    intervaloMin: turno === 'dia' ? 60 : 0,
    ...jornada,
  })
  // Shifts are published only for the lost days: two for the day shift and one for the night. That
  // is why presencas gives three answers for each way of accounting.
  for (const data of parados)
    await gravar(`turnos/${idDoTurno('p', data, id)}`, {
      ...{ postoId: 'p', data, funcionarioId: id, estado: 'publicado', publicadoEm: '2026-10-01T12:00:00Z' },
      horario: `${jornada.horaEntrada}–${jornada.horaSaida}`,
    })
}
await baterDe('2026-10-01', somarDias(TERCA, -1))
// An hour before Tuesday begins, so the tablet was last heard of on Monday at 23:00 and the
// silence covers both stopped days.
await gravar('aparelhos/tablet', {
  ...{ dispositivoTipo: 'ponto', dispositivoPareadoId: 'relogio' },
  ultimoAcesso: paraISO(instanteDoDia(TERCA, -60)),
})

/** O servidor confere os relógios e os turnos enquanto passam estas horas. */
async function passar(dia: Dia, das: number, as: number) {
  // Steps of half an hour, so das and as must fall on the hour or the half: 14.5 starts at 14:30.
  // The clock checks run at each step, the absence alarm once, at the last hour.
  for (let minutos = das * 60; minutos <= as * 60; minutos += 30) {
    em(dia, `${String(Math.floor(minutos / 60)).padStart(2, '0')}:${minutos % 60 || '00'}`)
    await rotina('saudeDosRelogios')
  }
  await rotina('alarmeDeFalta')
}
/**
 * The answers come in reading order and do not say whose they are; where they differ, the caller
 * has to sort them.
 */
async function presencas(como: (typeof COMO_SE_CONTOU)[number]): Promise<(PresencaDoTurno | null)[]> {
  const turnos = await ler<Turno>('turnos')
  const ids = pessoas.filter(pessoa => pessoa.como === como).map(({ id }) => id)
  return turnos.filter(({ funcionarioId }) => ids.includes(funcionarioId)).map(presencaDoTurno)
}

/** O papel desta pessoa, digitado do modo dela. */
async function digitarOPapel(pessoa: Pessoa, escalas: readonly Lotacao[]) {
  const { id, como, parados } = pessoa
  // Shared by the two ways that go in as a batch. previstos and dias follow the person's own lost
  // days, so they are 1 for the night shift although the period spans two.
  const lote = { inicio: TERCA, fim: QUARTA, motivo: 'relógio desligado', filtro: '', previstos: parados.length }
  const noLote = { funcionarioId: id, nome: id, dias: parados.length }
  const escala = escalas.find(({ funcionarioId }) => funcionarioId === id)!
  if (como === 'horários')
    for (const dia of parados) {
      // Read again for each day, because correcting the first day has already added punches.
      const batidas = await banco.buscar<Ponto>(`${raiz}/pontos`, { filtros: [['funcionarioId', '==', id]] })
      // The form takes clock times, so the night exit is 07:00 here and not 31:00, and the lunch
      // fields stay empty.
      const [entrada = '', saidaAlmoco = '', retornoAlmoco = '', saida = ''] =
        pessoa.turno === 'dia' ? DE_DIA.map(([, hora]) => hora) : ['19:00', '', '', '07:00']
      const correcoes = correcoesDoDia(batidas, dia, { entrada, saidaAlmoco, retornoAlmoco, saida }, escala)
      await gravarCorrecoes({ id }, correcoes as Exclude<typeof correcoes, string>, 'Marta', { dia, batidas })
    }
  if (como === 'presente') for (const dia of parados) await gravarAjusteDoDia(id, dia, 'presente', '', MARTA)
  if (como === 'externo') await gravarLoteExterno({ ...lote, pessoas: [{ ...noLote, escalaIds: [escala.id] }] })
  if (como === 'planilha') {
    const batidas = parados.flatMap(dia => batidasDe(pessoa, dia))
    const arquivo = { nome: 'papel.xlsx', tamanho: 1, sha256: 'a'.repeat(64), origem: 'planilha' as const }
    await gravarBatidasImportadas({ ...lote, pessoas: [{ ...noLote, batidas: batidas.length }], arquivo, batidas })
  }
}

test('o relógio desligado não acusa ninguém, nem depois de voltar', async () => {
  // Split in two so that the alarm runs at 14:00, in the middle of the day shift, and again at
  // 20:00, after the night shift has begun.
  await passar(TERCA, 6, 14)
  await passar(TERCA, 14.5, 20)
  await baterDe(TERCA, QUARTA)
  await passar(QUARTA, 8, 9)
  expect(await presencas('nada')).toEqual(['sem-fonte', 'sem-fonte', 'sem-fonte'])
  // Se afinal só lhe faltava a rede, o que os colegas bateram nele diz quem não veio.
  const doColega = { funcionarioId: 'colega', tipo: 'Entrada', data: paraISO(instanteDoDia(TERCA, 475)), postoId: 'p' }
  // Minute 475 is 07:55, just before the day shift, on the very clock that seemed to be off. It
  // speaks for Tuesday's day shift alone, so one of the three answers becomes 'nao-apareceu',
  // while the night and Wednesday stay in doubt.
  await gravar('pontos/colega', { ...doColega, dispositivoId: 'relogio', metodo: 'facial', nsr: 9999 })
  await rotina('alarmeDeFalta')
  expect((await presencas('nada')).sort()).toEqual(['nao-apareceu', 'sem-fonte', 'sem-fonte'])
  // The verdict has to be reversible: with the punch gone, the next alarm must go back to not
  // knowing. It also clears the house for the tests that follow.
  await banco.apagar(`${raiz}/pontos/colega`)
  await rotina('alarmeDeFalta')
  // The clock works again from here, and its new punches must not turn the lost days into
  // absences.
  await baterDe('2026-11-12', '2026-11-12')
  await passar('2026-11-12', 8, 9)
  expect(await presencas('nada')).toEqual(['sem-fonte', 'sem-fonte', 'sem-fonte'])
  expect(await presencas('sempre bateu')).toEqual([null, null, null])
})

test('o papel digitado na outra semana paga o mesmo, seja como for que se digite, ou a folha diz o que falta', async () => {
  // The rest of the month is filled so that November differs between people only by the two lost
  // days.
  await baterDe('2026-11-13', '2026-11-30')
  em('2026-11-18')
  const escalas = await ler<Lotacao>('escalas')
  for (const pessoa of pessoas) await digitarOPapel(pessoa, escalas)
  // Quem entretanto mudou de posto também devia ter batido naquele relógio.
  await gravar('postos/outro', { nome: 'Outro', clienteId: 'outro', regimeEscala: 'escala' })
  // dia-5 changes post after the stopped days. The shifts at 'p' remain, and the folha must still
  // count this person there.
  await gravar('escalas/dia-5', { postoId: 'outro' })
  await casa.servidor.gatilhos.esperar()
  for (const como of COMO_SE_CONTOU)
    expect([como, await presencas(como)]).toEqual([como, Array(3).fill(como === 'nada' ? 'sem-fonte' : null)])

  em('2026-12-01')
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
    competencia: '2026-11',
    empresaId: 'e',
    hoje: hoje(),
  })
  const mes = await calcularMes(contexto)
  const liquidos = (turno: Turnos) =>
    pessoas
      .filter(pessoa => pessoa.turno === turno)
      .map(({ id }) => mes.pessoas.find(({ func }) => func.id === id)!.r.liquido)
  // liquidos keeps the order of COMO_SE_CONTOU, so the first value is the one who always punched.
  // The last, 'nada', is cut off, because nobody has explained those days yet.
  const [deDia, ...osDeDia] = liquidos('dia')
  expect(osDeDia.slice(0, -1)).toEqual(Array(4).fill(deDia))
  // Typed hours and the spreadsheet give the night its punches back and pay the same. 'presente'
  // and 'externo' only say that the person came, and pay less.
  const [deNoite, comHorarios, presente, externo, planilha] = liquidos('noite')
  expect([comHorarios, planilha]).toEqual([deNoite, deNoite])
  expect(presente).toBe(externo)
  expect(presente).toBeLessThan(deNoite!)
  const { achados, ressalvas } = await checkupDoMes(contexto, mes)
  // The lower pay may not go unnoticed: the checkup has to name exactly noite-2 and noite-3.
  expect(achados.find(({ chave }) => chave === 'noites-sem-batidas')?.casos).toEqual(
    pessoas.filter(({ turno, como }) => turno === 'noite' && /presente|externo/.test(como)).map(({ id }) => id),
  )

  // De quem ninguém digitou nada, só o relógio parado diz que faltou.
  const plano = planoDoFechamento(contexto)
  // The signature comes from the same plan and lines, and the keys already shown by the checkup
  // are handed back. The closing must still be refused, with the question about the stopped clock.
  const fechamento = fecharFolha({
    ...{ competencia: '2026-11', empresaId: 'e', pagamentoEm: '04/12/2026' },
    assinatura: assinaturaDasLinhas(mes.pessoas.map(pessoa => linhaAFechar(plano, pessoa))),
    ressalvas: ressalvas.map(({ chave }) => chave),
  })
  // These are dia-5 and noite-5, the two people counted in the key 'relogio-parado:2'. The dates
  // in the text join the lost days of both.
  const porDigitar = pessoas.filter(({ como }) => como === 'nada').map(({ id }) => id)
  await expect(fechamento).rejects.toMatchObject({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({
          chave: 'relogio-parado:2',
          texto: expect.stringContaining(`sem sinal: ${porDigitar.join(', ')}, em Posto (10/11, 11/11).`),
        }),
      ]),
    },
  })
})

/**
 * Tries to close the folha and returns the keys it is refused for. As the refusal leaves November
 * open, the tests can ask again after each change.
 */
const perguntas = () =>
  casa
    .fecharFolha('2026-11', 'e', '2026-12-04')
    .catch(erro => erro.details.ressalvas.map(({ chave }: { chave: string }) => chave))

test('de quem já tinha outra pessoa no lugar, a folha pergunta uma coisa só', async () => {
  expect(await perguntas()).toContain('relogio-parado:2')
  // With dia-5 covered on both days, that absence is asked about as 'falta-coberta' and leaves the
  // clock question, whose count drops from 2 to 1.
  const cobre = { funcionarioId: 'dia-5', nome: 'dia-5', motivo: 'outro', grupoId: 'g' }
  for (const data of [TERCA, QUARTA])
    await gravar(`turnos/${idDoTurno('p', data, 'colega')}`, {
      ...{ postoId: 'p', data, funcionarioId: 'colega', horario: '08:00–17:00', origem: 'avulso', cobre },
      ...{ estado: 'publicado', publicadoEm: '2026-11-09T12:00:00Z' },
    })
  expect(await perguntas()).toEqual(expect.arrayContaining(['relogio-parado:1', 'falta-coberta']))
  // Puts the count back to two people, which the next test starts from.
  for (const data of [TERCA, QUARTA]) await banco.apagar(`${raiz}/turnos/${idDoTurno('p', data, 'colega')}`)
})

test('de quem já pediu a batida pelo portal, a folha não pergunta também pelo relógio', async () => {
  // The other person in doubt, noite-5, has asked for the punch of TERCA, so the folha asks about
  // the request and the clock question keeps only dia-5.
  const pedir = { tipo: 'ponto_esquecido', estado: 'enviado', aberto: true, funcionarioId: 'noite-5' }
  await banco.semGatilhos().gravar(`${raiz}/portal_pedidos/pedido`, { ...pedir, dados: { dia: TERCA } })
  const feitas = await perguntas()
  expect(feitas).toEqual(expect.arrayContaining(['relogio-parado:1', 'batida-pedida:1']))
  await banco.apagar(`${raiz}/portal_pedidos/pedido`)
})

test('tirado o que se lançou, volta a não se saber se veio', async () => {
  // Undoes what digitarOPapel did for dia-2 and noite-2. Their shifts must go back to unknown,
  // neither confirmed nor absent.
  for (const { id, como, parados } of pessoas)
    if (como === 'presente') for (const dia of parados) await removerAjusteDoDia(id, dia)
  await casa.servidor.gatilhos.esperar()
  expect(await presencas('presente')).toEqual(['sem-fonte', 'sem-fonte', 'sem-fonte'])
})

test('o freelancer dado por presente na ficha recebe a diária, e não a recebe se isso se tira', async () => {
  await gravar('funcionarios/ivo', { nome: 'Ivo', cargo: 'Vigia', status: 'Ativo', vinculo: 'Freelancer' })
  await gravar('escalas/ivo', { funcionarioId: 'ivo', postoId: 'p', status: 'Ativo', tipoJornada: 'Freelancer' })
  await gravar('extras_tabela/Vigia', { funcao: 'Vigia', valorCentavos: 160_00 })
  await gravar(`turnos/${idDoTurno('p', TERCA, 'ivo')}`, {
    ...{ postoId: 'p', data: TERCA, funcionarioId: 'ivo', funcao: 'Vigia', horario: '08:00–17:00' },
    ...{ estado: 'publicado', publicadoEm: '2026-10-01T12:00:00Z' },
  })
  // Waits for the triggers first, since the diária is made and cancelled by them. It reads every
  // extra in the house, so the exact lists below also prove that nobody else got one.
  const diarias = async () => {
    await casa.servidor.gatilhos.esperar()
    return (await ler<Extra>('extras')).map(({ status, valorCentavos }) => [status, valorCentavos])
  }
  expect(await diarias()).toEqual([])
  await gravarAjusteDoDia('ivo', TERCA, 'presente', '', MARTA)
  expect(await diarias()).toEqual([['a_pagar', 160_00]])
  await removerAjusteDoDia('ivo', TERCA)
  // The diária is cancelled and not erased: the record stays, with its 160,00.
  expect(await diarias()).toEqual([['cancelado', 160_00]])
})

test('o relógio que se remove não leva consigo o que a folha pergunta dos dias em que esteve parado', async () => {
  // The count is left open because the previous tests have changed how many people are in doubt;
  // what matters is that the questions are the same before and after.
  const antes = await perguntas()
  expect(antes).toContainEqual(expect.stringMatching(/^relogio-parado:/))
  // Comes last because the clock is not put back, and the tests above depend on it.
  await banco.apagar(`${raiz}/dispositivos/relogio`)
  await rotina('saudeDosRelogios')
  expect(await perguntas()).toEqual(antes)
})
