/*
 * Checks that an event which cannot be generated yet waits in esocial_por_gerar with the reason,
 * and becomes a draft once the missing data arrives, through the write triggers or the
 * eventosPorGerar routine. The tests share one database and run in order: ana, created in the
 * second, takes her holidays in the fourth, and the job list is put back by the third for those
 * that follow. Several expect the whole waiting list to be exact, so a test that leaves something
 * in it disturbs the next ones that read it.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CARGOS_COM_CBO, fichaPronta } from '../admissao/paraTestes'
import { empresaPronta } from '../empregador/paraTestes'
import { type EventoPorGerar, oQueFaltaParaGerar } from '../porGerar'
import type { EventoEsocial } from '../tipos'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const { banco, gatilhos, rotinas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Counts back from today, so a negative number is a future date: ha(2) is the day before yesterday
 * and ha(-3) is three days ahead.
 */
const ha = (dias: number) => somarDias(hoje(), -dias)

/**
 * Merges into the document and waits for the triggers to finish; without the wait, the
 * expectations would race against the generation of events.
 */
async function mudar(caminho: string, dados: object) {
  await banco.mesclar(`${RAIZ}/${caminho}`, dados)
  await gatilhos.esperar()
}

// The jobs, the company and its environment come before any person, because the triggers of a
// person's record need them to build an admission.
await mudar('config/dp', { cargos: CARGOS_COM_CBO })
await mudar('empresas/norte', empresaPronta())
await mudar('esocial_config/norte', { ambiente: 'falso' })

/**
 * Looks at drafts alone, so an approved or accepted event no longer counts. Without funcionarioId
 * it takes in the whole organisation, which is what the company tables need.
 */
const rascunhos = async (codigo: string, funcionarioId?: string) =>
  (await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`)).filter(
    um =>
      um.codigo === codigo &&
      um.situacao === 'rascunho' &&
      (!funcionarioId || um.referencia?.funcionarioId === funcionarioId),
  )

/**
 * Reduces each waiting entry to who and why, with the reason worked out by oQueFaltaParaGerar at
 * the moment of reading.
 */
const porGerar = async () =>
  (await banco.buscar<EventoPorGerar>(`${RAIZ}/esocial_por_gerar`)).map(um => [
    um.funcionarioId,
    oQueFaltaParaGerar(um),
  ])

const SEM_HORAS = 'S-2206: falta a média de horas por semana do contrato.'

/** Uma ficha a que falta tudo o que a lotação sabe dizer da jornada. */
const recemChegada = (id: string, resto: Partial<Funcionario> = {}) => {
  // Takes the working hours out of the ready record, so that they have to come from the posting in
  // escalas.
  const { jornada: _, ...esocial } = fichaPronta().esocial!
  return fichaPronta({ id, matricula: id, admissao: ha(2), esocial, ...resto })
}

test('a admissão de quem se grava com o posto nasce assim que a lotação chega; o freelancer não fica na lista', async () => {
  const novos = ['a', 'b', 'c', 'd', 'e', 'f']
  for (const id of novos) await mudar(`funcionarios/${id}`, recemChegada(id))
  await mudar('funcionarios/freela', recemChegada('freela', { vinculo: 'Freelancer' }))
  // The six are waiting for their hours. The freelancer went through the same write and is absent,
  // which is what tells "not due" from "due but incomplete".
  expect((await porGerar()).map(([quem]) => quem).sort()).toEqual(novos)
  const lotacao = { postoId: 'p', status: 'Ativo', tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00' }
  for (const id of novos) await mudar(`escalas/${id}`, { funcionarioId: id, ...lotacao })
  // Six drafts and an empty list together prove that each entry moved from waiting to generated,
  // with no duplicate and nothing left behind.
  expect(await rascunhos('S-2200')).toHaveLength(6)
  expect(await porGerar()).toEqual([])
})

test('o aumento sem as horas da semana diz o que falta, e nasce quando elas chegam; o rascunho do salário velho sai', async () => {
  await mudar('funcionarios/ana', fichaPronta({ admissao: ha(400), matricula: 'ana' }))
  // The admission is requested and then approved so that it stops being a draft; the raise below
  // then has to come out as an S-2206 of its own instead of a correction to the pending S-2200.
  await pedirAoEsocial<typeof import('../eventos/servidor/gerar.acao')>({
    acao: 'gerar',
    empresaId: 'norte',
    codigo: 'S-2200',
    referencia: { tipo: 'pessoa', funcionarioId: 'ana' },
  })
  const eventoIds = (await rascunhos('S-2200', 'ana')).map(({ id }) => id)
  await pedirAoEsocial<typeof import('../eventos/servidor/aprovar.acao')>({ acao: 'aprovar', eventoIds })
  await gatilhos.esperar()
  // The current salary and the dated change must agree, so both take the same number; the change
  // took effect five days ago, coming from 212_540.
  const aumento = (salarioCentavos: number) => ({
    salarioCentavos,
    vigenciasContratuais: [
      { aPartirDe: ha(5), em: 'x', motivo: 'aumento', antes: { salarioCentavos: 212_540 }, muda: { salarioCentavos } },
    ],
  })
  const semHoras = { jornada: { tpJornada: '5', qtdHrsSem: null } }
  await mudar('funcionarios/ana', aumento(230_000))
  expect(await rascunhos('S-2206', 'ana')).toHaveLength(1)
  // The salary and the hours change in the same write. The draft of 230_000 no longer matches the
  // record and the new one cannot be built, so the old one must go rather than be sent with the
  // wrong pay.
  await mudar('funcionarios/ana', { ...aumento(240_000), esocial: semHoras })
  expect(await rascunhos('S-2206', 'ana')).toEqual([])
  expect(await porGerar()).toEqual([['ana', SEM_HORAS]])
  // Desfeito, já não é devido; refeito, volta a faltar.
  await mudar('funcionarios/ana', { salarioCentavos: 212_540, vigenciasContratuais: [] })
  expect(await porGerar()).toEqual([])
  await mudar('funcionarios/ana', aumento(240_000))
  expect(await porGerar()).toEqual([['ana', SEM_HORAS]])
  await mudar('funcionarios/ana', { esocial: { jornada: { qtdHrsSem: 44 } } })
  // The draft that comes back carries 240_000, not the 230_000 of the first one, and keeps the
  // date of the raise, not the day on which the hours were filled in.
  expect(await rascunhos('S-2206', 'ana')).toMatchObject([
    { entrada: { dtAlteracao: ha(5), contrato: { salarioCentavos: 240_000, horario: { qtdHrsSem: 44 } } } },
  ])
  expect(await porGerar()).toEqual([])
})

test('o que se corrige fora da ficha gera o evento na manhã seguinte, por mais tarde que seja', async () => {
  // Replaces the job list with one whose only job has no CBO, which blocks the admission below for
  // a reason that lies outside the person's record.
  await mudar('config/dp', { cargos: [{ nome: 'Vigilante' }] })
  await mudar('funcionarios/bia', fichaPronta({ id: 'bia', matricula: 'bia', admissao: ha(2) }))
  expect(await porGerar()).toEqual([
    ['bia', 'S-2200: falta o CBO (6 dígitos) do cargo "Vigilante", em Cargos, Setores & Grupos.'],
  ])
  // Moves the admission 60 days back without waking the triggers, so the routine meets an old
  // pending entry and must neither drop it nor generate it.
  await banco.semGatilhos().mesclar(`${RAIZ}/funcionarios/bia`, { admissao: ha(60) })
  await rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
  expect(await porGerar()).toHaveLength(1)
  await mudar('config/dp', { cargos: CARGOS_COM_CBO })
  // The correction was made in the job list, not in the person's record; the routine is what goes
  // over the waiting entries again.
  await rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
  expect(await rascunhos('S-2200', 'bia')).toHaveLength(1)
  expect(await porGerar()).toEqual([])
})

test('as férias sem período aquisitivo esperam por ele; canceladas, já não se cobram', async () => {
  // The dates run from 30 to 59 days ahead, both included, which makes the 30 days of diasGozados.
  const feriasDaAna = { funcionarioId: 'ana', status: 'Programada', inicio: ha(-30), fim: ha(-59), diasGozados: 30 }
  await mudar('ferias/f', feriasDaAna)
  expect(await porGerar()).toEqual([['ana', 'S-2230: falta o período aquisitivo das férias.']])
  await mudar('ferias/f', { status: 'Cancelada' })
  expect(await porGerar()).toEqual([])
  await mudar('ferias/f', { status: 'Programada' })
  // From 400 to 36 days ago, both ends included, is 365 days, starting on the day ana was
  // admitted.
  await mudar('ferias/f', { aquisitivoDe: ha(400), aquisitivoAte: ha(36) })
  expect(await rascunhos('S-2230', 'ana')).toHaveLength(1)
  expect(await porGerar()).toEqual([])
})

test('a tabela da empresa que perdeu o rascunho por falta de um dado volta com ele', async () => {
  await pedirAoEsocial<typeof import('../eventos/servidor/gerar.acao')>({
    acao: 'gerar',
    empresaId: 'norte',
    codigo: 'S-1000',
  })
  // Kept before it is erased, so that the end of the test can give the company back the same
  // value.
  const { classTrib } = empresaPronta().esocial!
  await mudar('empresas/norte', { esocial: { classTrib: '' }, valeDesde: SEMPRE })
  expect(await rascunhos('S-1000')).toEqual([])
  // The first item is null because a company table belongs to no employee.
  expect(await porGerar()).toMatchObject([[null, expect.stringMatching(/^S-1000: /)]])
  // Touches another field while classTrib is still empty: the entry must stay and must not be
  // doubled.
  await mudar('empresas/norte', { esocial: { iniValid: '2025-01' }, valeDesde: SEMPRE })
  expect(await porGerar()).toHaveLength(1)
  await mudar('empresas/norte', { esocial: { classTrib }, valeDesde: SEMPRE })
  expect(await rascunhos('S-1000')).toHaveLength(1)
  expect(await porGerar()).toEqual([])
})

test('a saída sem rubricas que respondam pelas verbas dela fica à espera, e nasce na manhã seguinte a tê-las', async () => {
  await mudar('funcionarios/rui', fichaPronta({ id: 'rui', matricula: 'rui', admissao: ha(400) }))
  // The settlement is frozen first because confirming the dismissal needs its result as origem.
  const origem = await congelarAcerto(banco, 'rui', { motivo: 'pedido-demissao', desligamento: ha(2) })
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    ...{ acao: 'confirmarDesligamento', funcionarioId: 'rui', origem },
  })
  expect(await porGerar()).toEqual([['rui', expect.stringMatching(/^S-2299: nenhuma rubrica da empresa/)]])
  await pedirAoEsocial<typeof import('../rubricas/servidor/montarDoPadrao.acao')>({
    ...{ acao: 'montarDoPadrao', empresaId: 'norte' },
  })
  // Setting up the rubrics is not expected to release the exit by itself, so the routine runs
  // before the draft is looked for.
  await rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
  expect(await rascunhos('S-2299', 'rui')).toMatchObject([{ entrada: { dtDeslig: ha(2) } }])
  expect(await porGerar()).toEqual([])
})

test('a saída de quem ainda não se deixou admitir espera pela admissão: o governo não a conhece', async () => {
  // Sets racaCor aside: semRaca blocks the admission now, and the value is handed back later to
  // unblock it.
  const { racaCor, ...semRaca } = fichaPronta().esocial!
  await mudar('funcionarios/nina', fichaPronta({ id: 'nina', matricula: 'nina', admissao: ha(20), esocial: semRaca }))
  const origem = await congelarAcerto(banco, 'nina', { motivo: 'pedido-demissao', desligamento: ha(2) })
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    ...{ acao: 'confirmarDesligamento', funcionarioId: 'nina', origem },
  })
  await gatilhos.esperar()
  // Each event has its own entry and its own reason, and the order counts here: the admission
  // comes before the exit that depends on it.
  expect(await porGerar()).toEqual([
    ['nina', expect.stringMatching(/^S-2200: falta a raça/)],
    ['nina', 'S-2299: falta a admissão desta pessoa: complete primeiro os dados dela.'],
  ])
  // One write to the record must release both, the admission for having its data and the exit for
  // having an admission.
  await mudar('funcionarios/nina', { esocial: { racaCor } })
  expect([...(await rascunhos('S-2200', 'nina')), ...(await rascunhos('S-2299', 'nina'))]).toHaveLength(2)
  expect(await porGerar()).toEqual([])
})

test('a saída de quem o governo já admitiu não espera pela correção da admissão', async () => {
  await mudar('funcionarios/gil', fichaPronta({ id: 'gil', matricula: 'gil', admissao: ha(20) }))
  const [admissao] = await rascunhos('S-2200', 'gil')
  // Plays the part of the government: the draft becomes an accepted event with a receipt, with no
  // real sending.
  await mudar(`esocial_eventos/${admissao?.id}`, { situacao: 'aceito', recibo: `1.1.${'1'.repeat(19)}` })
  // The new job has no CBO in the list, so the correction of the admission gets stuck while the
  // accepted one remains.
  await mudar('funcionarios/gil', { cargo: 'Jardineiro' })
  const origem = await congelarAcerto(banco, 'gil', { motivo: 'pedido-demissao', desligamento: ha(2) })
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    ...{ acao: 'confirmarDesligamento', funcionarioId: 'gil', origem },
  })
  // The correction still waits, yet the exit already has its draft: what counts is the accepted
  // admission, not the pending change to it.
  expect(await porGerar()).toEqual([['gil', expect.stringMatching(/^S-2200: falta o CBO/)]])
  expect(await rascunhos('S-2299', 'gil')).toHaveLength(1)
})

test('a admissão do freelancer contratado vai ao governo, e segue o começo que se adia ou se antecipa', async () => {
  await mudar('funcionarios/ivo', { ...fichaPronta({ matricula: 'ivo', vinculo: 'Freelancer' }), admissao: '' })
  const eventos = async () =>
    (await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`)).filter(um => um.referencia?.funcionarioId === 'ivo')
  // toMatchObject also compares the length of the list, so this demands exactly one event: a moved
  // date must rewrite the draft, not add a second S-2200.
  const admitidoEm = (dtAdm: string) => [{ codigo: 'S-2200', situacao: 'rascunho', entrada: { contrato: { dtAdm } } }]
  expect(await eventos()).toEqual([])
  await mudar('funcionarios/ivo', { vinculo: 'CLT - Prazo Indeterminado', admissao: ha(4), valeDesde: ha(4) })
  // Goes later, then earlier, then into the future, and back to the first date, so the draft is
  // seen to follow in each direction.
  for (const admissao of [ha(2), ha(6), ha(-3), ha(4)]) {
    await mudar('funcionarios/ivo', { admissao })
    expect(await eventos()).toMatchObject(admitidoEm(admissao))
  }
  // O vínculo que só chega depois, como quando os gatilhos correm por outra ordem.
  await banco.semGatilhos().mesclar(`${RAIZ}/funcionarios/ivo`, { admissao: ha(6) })
  // The date was already stored with the triggers off, so this write brings the contract type and
  // the validity moving from ha(4) to ha(6); the draft must still catch up with the new admission.
  await mudar('funcionarios/ivo', { vinculo: 'CLT - Prazo Indeterminado', valeDesde: ha(6), valiaDesde: ha(4) })
  expect(await eventos()).toMatchObject(admitidoEm(ha(6)))
})

test('quem já estava afastado quando a empresa passou a enviar por aqui só tem a volta a informar, e depois de chegar', async () => {
  // The month of the switch is the one that holds the day 40 days ago, and vespera is the last day
  // before it. If today were 2025-06-20, virada would be 2025-05 and vespera 2025-04-30.
  const virada = ha(40).slice(0, 7)
  const vespera = somarDias(`${virada}-01`, -1)
  const jaNoGoverno = { desde: '2020-01', quemEnvia: 'este', primeiraCompetencia: virada }
  await mudar('empresas/sul', empresaPronta({ jaNoGoverno }, { id: 'sul', cnpj: '11.444.777/0001-61' }))
  await mudar('esocial_config/sul', { ambiente: 'producao' })
  // The receipt marks the admission as already known to the government, so these people can have a
  // return reported without an S-2200 from here.
  const esocial = { ...fichaPronta().esocial, admissaoNoGoverno: { recibo: '1' } }
  // Three ends around the limit: one day before the eve, the eve itself and 20 days from now. The
  // one-day gap between the first two pins down where the duty to report begins.
  const voltas = { antes: somarDias(vespera, -1), naVirada: vespera, porVir: ha(-20) }
  for (const [id, fim] of Object.entries(voltas)) {
    await mudar(`funcionarios/${id}`, fichaPronta({ id, matricula: id, empresaId: 'sul', admissao: ha(900), esocial }))
    const periodo = { funcionarioId: id, motivo: 'inss-doenca', inicio: somarDias(vespera, -90) }
    await mudar(`escalas_zeradas/${id}`, { ...periodo, fim, fimBusca: fim })
  }
  // Keeps the company sul alone, since the holidays of ana also left an S-2230 draft in this
  // database.
  const informadas = async () =>
    (await rascunhos('S-2230'))
      .filter(({ empresaId }) => empresaId === 'sul')
      .map(({ referencia, entrada }) => [referencia?.funcionarioId, entrada?.inicio, entrada?.fim])
  // The start is null because the leave began before the switch; the draft carries just its end.
  const naVirada = ['naVirada', null, { dtTermAfast: vespera }]
  expect(await informadas()).toEqual([naVirada])

  // A volta que se digitou antes chega sem ninguém gravar nada; adiada, deixa de se informar.
  const [chegou, adiada] = [ha(1), ha(-5)].map(fim => ({ fim, fimBusca: fim }))
  await banco.semGatilhos().mesclar(`${RAIZ}/escalas_zeradas/porVir`, chegou!)
  // The end moved to yesterday with the triggers off, so it takes the routine to notice that the
  // return has happened.
  await rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
  expect(await informadas()).toEqual(expect.arrayContaining([naVirada, ['porVir', null, { dtTermAfast: ha(1) }]]))
  await mudar('escalas_zeradas/porVir', adiada!)
  expect(await informadas()).toEqual([naVirada])

  // A saída marcada para antes dela espera que o governo a tenha de volta.
  await mudar('funcionarios/porVir', { desligamentoEm: ha(-4), motivoDesligamento: 'sem-justa-causa' })
  // The leave would end five days from now and the exit is set for four, so the return is brought
  // forward to the eve of the exit, three days from now, and is drafted although that day has not
  // come.
  expect(await informadas()).toEqual(expect.arrayContaining([naVirada, ['porVir', null, { dtTermAfast: ha(-3) }]]))
})
