/*
 * Checks the rules for changing many allocations at once: validating the change, planning who is
 * included, skipped or blocked, counting the past days it rewrites, and undoing it. planejar
 * builds a plan over test registers, aplicar turns it into a batch plus the allocations as they
 * would stand afterwards, and planoDeDesfazerLote receives both, often after mudar has added a
 * later change. The expected numbers hang on one fixed day, HOJE, and on the default test
 * allocation, a 6x1 from 07:00 to 15:20 with an hour of break. The last tests cover the weekly
 * limit.
 */
import { expect, test } from 'vitest'
import { MENSAGEM_FOLGA_NOS_SETE_DIAS } from '../jornada/escalaLei'
import { historicoDaJornada, jornadaNaData } from '../jornada/jornadaPorData'
import type { Jornada, Lotacao, LoteDeEscala } from '../tipos'
import type { Cadastros } from './cadastros'
import { porQueNaoReabre } from './conferirLotacao'
import { escalaQueCabe, planoDoLimiteLegal } from './limiteLegal'
import { type MudancaEmLote, validarMudancaEmLote } from './mudancaEmLote'
import { membroDaEquipe } from './novaLotacao'
import { cadastrosDeTeste, lotacaoDeTeste as lotacao } from './paraTestes'
import { efeitoDaDataNoLote, janelaDoPassado, passadoDaLotacao } from './passado'
import { planoDeDesfazerLote } from './planoDeDesfazer'
import { montarLoteDeEscala, planoDoLote } from './planoDoLote'

const HOJE = '2027-03-20'
const ATO = { motivo: '', autor: { uid: 'u' }, em: HOJE }
const DE_NOITE = { horario: { entrada: '22:00', saida: '06:00' } }

/**
 * Selects the allocations in the registers given and takes the previous month as open, so a start
 * date in February still counts.
 */
const planejar = (cadastros: Cadastros, mudanca: MudancaEmLote) =>
  planoDoLote({
    ids: new Set(cadastros.escalas.map(({ id }) => id)),
    mudanca,
    cadastros,
    hoje: HOJE,
    mesAnteriorAberto: () => true,
  })

/**
 * Mimics a save. The history is worked out from the allocation before the change, because it must
 * record the schedule being replaced; an empty date means the change has none.
 */
const mudar = (atual: Lotacao, campos: Jornada, aPartirDe = ''): Lotacao => ({
  ...atual,
  ...campos,
  ...historicoDaJornada(atual, campos, aPartirDe),
})

/**
 * Pairs the plan's items with the allocations by position, so it needs a plan in which nobody is
 * skipped or blocked; a gap would give one person another's change or fail on a missing item.
 */
function aplicar(escalas: Lotacao[], mudanca: MudancaEmLote): [LoteDeEscala, Lotacao[]] {
  const cadastros = cadastrosDeTeste(escalas)
  const plano = planejar(cadastros, mudanca)
  const lote = { id: 'l', ...montarLoteDeEscala(plano, mudanca, { ...ATO, motivo: ' x ' }, cadastros.nomeDoPosto) }
  return [lote, escalas.map((atual, i) => mudar(atual, plano.itens[i]!.depois, mudanca.aPartirDe))]
}

// null means the change is accepted. Clearing differs from an unreadable value: a null break and
// an empty base day pass, while NaN and 30 February are refused.
test.each<[MudancaEmLote, string | null]>([
  [{ aPartirDe: HOJE }, 'Escolha o que mudar.'],
  [{ encerrar: true, ...DE_NOITE }, 'Encerrar a lotação não se mistura com outra mudança — faça em dois lotes.'],
  [
    { horario: { entrada: '07:00', saida: '7' } },
    'O horário novo está incompleto ou ilegível (use hh:mm nos dois campos).',
  ],
  [{ horario: { entrada: '07:00', saida: '07:00' } }, 'Entrada e saída iguais não são um horário de trabalho.'],
  [{ intervaloMin: Number.NaN }, 'O intervalo novo é ilegível.'],
  [{ intervaloMin: null }, null],
  [{ tipoJornada: 'lunar' }, 'Tipo de escala desconhecido: "lunar".'],
  [{ diaBase: '' }, null],
  [{ diaBase: '2027-02-30' }, 'O dia-base novo não é uma data válida.'],
  [{ diaBase: HOJE, trocarTurma: true }, 'Escolha um dia-base OU a troca de turma — os dois juntos se anulam.'],
  [{ diasFolga: [0, 1, 2, 3, 4, 5, 6] }, MENSAGEM_FOLGA_NOS_SETE_DIAS],
  [{ postoId: 'sumiu' }, 'O posto escolhido não existe mais.'],
  [{ postoId: 'doca' }, 'O posto "Doca" está desativado — escolha um posto ativo.'],
])('a mudança %j', (mudanca, erro) => expect(validarMudancaEmLote(mudanca, cadastrosDeTeste([]).postoDe)).toBe(erro))

test('o plano separa quem muda, quem fica de fora e quem é barrado', () => {
  // One person for each outcome: 'ana' changes, 'bia' is ended, 'caio' is already as asked, 'davi'
  // is 17 and cannot work nights, 'eva' is limited to one clock. Starting on HOJE touches no lived
  // day, so passado is null.
  const escalas = [
    lotacao('ana', { diasFolga: [3] }),
    lotacao('bia', { status: 'Inativo' }),
    lotacao('caio', { tipoJornada: '5x2', horaEntrada: '22:00', horaSaida: '06:00', postoId: 'garagem' }),
    lotacao('davi'),
    lotacao('eva', { dispositivosPermitidos: ['r1'] }),
  ]
  const cadastros = cadastrosDeTeste(escalas, { davi: { dataNasc: '2010-01-01' } })
  expect(planejar(cadastros, { ...DE_NOITE, tipoJornada: '5x2', postoId: 'garagem', aPartirDe: HOJE })).toMatchObject({
    itens: [
      {
        antes: { tipoJornada: '6x1', diasFolga: [3], postoId: 'portaria' },
        resumo:
          'horário 07:00–15:20 → 22:00–06:00 · jornada 6x1 → 5x2 · folgas quarta → pela regra do tipo · posto Portaria → Garagem',
      },
    ],
    pulados: [{ motivo: 'a lotação já está encerrada' }, { motivo: 'já está assim' }],
    bloqueados: [{ motivo: expect.stringContaining('menor de 18') }, { motivo: expect.stringContaining('relógios') }],
    passado: null,
  })
})

test('o lote e a equipe não passam do limite da semana, como a lotação de uma pessoa só', () => {
  const cadastros = cadastrosDeTeste([lotacao('ana'), lotacao('bia', { tipoJornada: '12x36', diaBase: HOJE })])
  expect(planejar(cadastros, { horario: { entrada: '07:00', saida: '19:00' } })).toMatchObject({
    bloqueados: [{ escalaId: 'ana', travas: ['semana-acima-do-limite'], postoId: 'portaria' }],
    itens: [{ escalaId: 'bia' }],
  })
  // The 6x1 already makes 44 hours, 7h20 on six days, above the 42 allowed, but a change of post
  // alone leaves the hours as they are and is not blocked.
  expect(planejar(cadastros, { postoId: 'garagem' }).bloqueados).toEqual([])
  // Joining through the team gets no such leave: the default 6x1 is refused, and a 5x2 with the
  // same hours passes at 36h40.
  const naEquipe = (campos: Jornada) => membroDaEquipe(lotacao('caio', campos), cadastros, HOJE).bloqueio
  expect(naEquipe({})).toMatch(/^passa de 42 h/)
  expect(naEquipe({ tipoJornada: '5x2' })).toBe('')
  expect(naEquipe({ tipoJornada: 'Escala Especial' })).toMatch(/^Falta marcar as folgas/)
})

// The old hour of break would eat into a shorter shift, so the plan clears it with null unless the
// change names one. undefined means the field is not touched: 08:00 to 16:20 lasts 8h20, as
// before.
test.each<[string, MudancaEmLote, number | null | undefined]>([
  ['meio turno', { horario: { entrada: '08:00', saida: '12:00' } }, null],
  ['meio turno, com o intervalo que se disse', { horario: { entrada: '08:00', saida: '14:00' }, intervaloMin: 30 }, 30],
  ['outro dia inteiro', { horario: { entrada: '08:00', saida: '16:20' } }, undefined],
])('quem um lote passa a %s não deve horas a menos pelo intervalo de antes', (_, mudanca, intervaloMin) => {
  const { itens } = planejar(cadastrosDeTeste([lotacao('ana', { tipoJornada: '5x2' })]), mudanca)
  expect(itens[0]!.depois.intervaloMin).toBe(intervaloMin)
})

test('não se reabre a lotação de quem saiu da empresa', () => {
  const ana = lotacao('ana', { status: 'Inativo' })
  const cadastros = cadastrosDeTeste([ana], { ana: { status: 'Desligado', desligamentoEm: '2027-03-01' } })
  expect(porQueNaoReabre(ana, cadastros, HOJE)).toBe('não reabri: a pessoa já saiu da empresa.')
  expect(porQueNaoReabre(ana, cadastrosDeTeste([ana]), HOJE)).toBeNull()
})

test('quem está em dois postos não fica duas vezes no novo por os dois irem no mesmo lote', () => {
  const manha = { funcionarioId: 'ana', tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '11:00', intervaloMin: 0 }
  const tarde = { ...manha, horaEntrada: '13:00', horaSaida: '16:00', postoId: 'doca' }
  // The first of the two allocations in order takes the place at the new post and the second is
  // blocked, without stopping the other person's.
  const cadastros = cadastrosDeTeste([lotacao('manha', manha), lotacao('tarde', tarde), lotacao('bia')])
  expect(planejar(cadastros, { postoId: 'garagem' })).toMatchObject({
    itens: [{ escalaId: 'manha' }, { escalaId: 'bia' }],
    bloqueados: [{ escalaId: 'tarde', motivo: 'outra lotação desta pessoa já vai neste lote para o posto novo' }],
  })
})

test('a troca de turma inverte os dias do 12x36, e só dele', () => {
  const plano = planejar(
    cadastrosDeTeste([lotacao('ana', { tipoJornada: '12x36', diaBase: '2027-01-01' }), lotacao('bia')]),
    { trocarTurma: true, aPartirDe: '2027-03-16' },
  )
  // Moving the base day by one swaps work and rest. From the 16th to the 19th there are four lived
  // days, two each way.
  expect(plano).toMatchObject({
    itens: [{ depois: { diaBase: '2027-01-02' } }],
    pulados: [{ escalaId: 'bia' }],
    passado: { viramTrabalho: 2, viramFolga: 2 },
  })
})

test('acima de 900 lotações, ou do que cabe num registro, o lote é recusado; dos que ficam de fora guardam-se 400', () => {
  const muitas = (n: number) => cadastrosDeTeste(Array.from({ length: n }, (_, i) => lotacao(`p${i}`)))
  expect(planejar(muitas(901), DE_NOITE).erro).toContain('o limite de um lote é 900')
  const igual = { tipoJornada: '6x1' }
  // The 450 are skipped because they are already 6x1, and the saved record lists 400 of them.
  expect(montarLoteDeEscala(planejar(muitas(450), igual), igual, ATO, () => '').foraDoLote).toHaveLength(400)

  // Twelve history entries make each item heavy, so 900 allocations are within the count limit and
  // still fail on size, while 400 fit.
  const jornadasAnteriores = Array.from({ length: 12 }, (_, i) => ({
    ate: `2026-${String(i + 1).padStart(2, '0')}-10`,
    tipoJornada: '6x1',
    horaEntrada: '07:00',
    horaSaida: '15:20',
  }))
  const comHistorico = (n: number) =>
    planejar(cadastrosDeTeste(Array.from({ length: n }, (_, i) => lotacao(`p${i}`, { jornadasAnteriores }))), DE_NOITE)
  expect(comHistorico(900)).toMatchObject({ itens: [], erro: expect.stringContaining('Divida pelo filtro') })
  expect(comHistorico(400).erro).toBeNull()
})

// null for the previous month leaves it unknown: the window takes February too, 28 + 19 = 47 days,
// and is marked incerto. When it is closed, a start on 10 February is cut to 1 March, 19 days. On
// the first day of a month, with the previous one closed, nothing is left.
test.each([
  ['2027-03-01', false, undefined, null],
  [HOJE, null, undefined, { de: '2027-02-01', ate: '2027-03-19', dias: 47, mesAnterior: '2027-02', incerto: true }],
  [HOJE, false, '2027-02-10', { de: '2027-03-01', ate: '2027-03-19', dias: 19, mesAnterior: null, incerto: false }],
  [HOJE, true, HOJE, null],
])('a janela do passado em %s, mês anterior aberto: %s, desde %s', (hoje, aberto, desde, janela) =>
  expect(janelaDoPassado(hoje, aberto, desde)).toEqual(janela),
)

test('só contam os dias vividos, desde a data e a admissão, que mudam de lado', () => {
  const antes = lotacao('ana', { escalaZerada: [{ id: 'z', inicio: '2027-03-13', fim: '2027-03-14' }] })
  const troca = { antes, depois: { tipoJornada: '5x2' }, hoje: HOJE, mesAnteriorAberto: true, aPartirDe: '2027-02-10' }
  // Saturdays are what turns from work to rest between a 6x1 and a 5x2. From 10 February to 19
  // March there are five: 13, 20 and 27 February, 6 and 13 March. The last falls in the zeroed
  // period, leaving 4.
  expect(passadoDaLotacao(troca)).toMatchObject({
    viramTrabalho: 0,
    viramFolga: 4,
    naZerada: 1,
    chave: 'ana|0|4|2027-02-10|2027-03-19|5x2||',
    texto: expect.stringMatching(
      /^Isto reescreve o passado de 1 lotação \(10\/02\/2027 a 19\/03\/2027\): 4 dias de trabalho viram folga.*\. 1 dia que mudaria de lado fica como está/,
    ),
  })
  // With admission on 1 March, the Saturdays 6 and 13 remain, and the second is zeroed.
  expect(passadoDaLotacao({ ...troca, admissao: '2027-03-01' })?.viramFolga).toBe(1)
  expect(passadoDaLotacao({ ...troca, depois: { horaSaida: '16:00' } })).toBeNull()
  expect(efeitoDaDataNoLote({ ...DE_NOITE, aPartirDe: '2027-03-10' }, HOJE, true)).toContain('que já passou')
  expect(efeitoDaDataNoLote({ postoId: 'garagem' }, HOJE, true)).toBeNull()
})

test('desfazer devolve o histórico que uma data antiga tinha encurtado', () => {
  const antes = mudar(lotacao('ana'), { tipoJornada: '5x2' }, '2027-03-11')
  // antes keeps the 6x1 in its history up to the 10th. The batch from the 5th shortens that entry
  // to the 4th, and undoing must bring back the full stretch.
  const [lote, [depois]] = aplicar([antes], { tipoJornada: '44h semanais', aPartirDe: '2027-03-05' })
  const { patch } = planoDeDesfazerLote(lote, cadastrosDeTeste([depois!]), HOJE).restaurar[0]!
  expect({ ...depois, ...patch }).toEqual(antes)
})

test('desfazer não apaga a mudança com data que veio depois do lote', () => {
  const [lote, [depois]] = aplicar([lotacao('ana')], { ...DE_NOITE, aPartirDe: '2027-03-05' })
  // The later change carries the batch's night hours along with its own day off. Undoing has to
  // take the hours out and keep the day off from the 15th on.
  const atual = mudar(depois!, { diasFolga: [3] }, '2027-03-15')
  const desfeita = { ...atual, ...planoDeDesfazerLote(lote, cadastrosDeTeste([atual]), HOJE).restaurar[0]!.patch }
  const em = (dia: string) => [jornadaNaData(desfeita, dia).horaEntrada, jornadaNaData(desfeita, dia).diasFolga]
  expect(['2027-03-01', '2027-03-10', '2027-03-15'].map(em)).toEqual([
    ['07:00', undefined],
    ['07:00', undefined],
    ['07:00', [3]],
  ])
})

test('com outro lote por cima de uma mudança que o primeiro antecipou, desfaz-se antes o mais novo', () => {
  const antes = mudar(lotacao('ana'), { tipoJornada: '5x2' }, '2027-03-18')
  const [primeiro, [comUm]] = aplicar([antes], { ...DE_NOITE, aPartirDe: '2027-03-05' })
  const desfazer = (lote: LoteDeEscala, atual: Lotacao) => planoDeDesfazerLote(lote, cadastrosDeTeste([atual]), HOJE)
  // With or without a date, the second batch blocks the undoing of the first, which had brought
  // the 5x2 of the 18th forward to the 5th. Undone newest first, the two give back exactly antes.
  for (const aPartirDe of ['2027-03-10', '']) {
    const [segundo, [comDois]] = aplicar([comUm!], { intervaloMin: 30, aPartirDe })
    expect(desfazer(primeiro, comDois!)).toMatchObject({
      restaurar: [],
      ficam: [
        { motivo: expect.stringContaining('tinha antecipado a mudança de 18/03/2027 — desfaça antes a mais nova') },
      ],
    })
    const soOPrimeiro = { ...comDois!, ...desfazer(segundo, comDois!).restaurar[0]!.patch }
    expect({ ...soOPrimeiro, ...desfazer(primeiro, soOPrimeiro).restaurar[0]!.patch }).toEqual(antes)
  }
})

test('o que outros mudaram com data anterior à do lote fica, e só ele sai desses dias', () => {
  const antes = mudar(lotacao('ana'), { tipoJornada: '5x2' }, '2027-03-12')
  const [lote, [comOLote]] = aplicar([antes], { ...DE_NOITE, aPartirDe: '2027-03-15' })
  const depois = (atual: Lotacao) =>
    mudar(mudar(atual, { intervaloMin: 30 }, '2027-03-05'), { diasFolga: [3] }, '2027-03-15')
  const atual = depois(comOLote!)
  const { patch } = planoDeDesfazerLote(lote, cadastrosDeTeste([atual]), HOJE).restaurar[0]!
  // The expected result is the same later changes applied to antes, as though the batch had not
  // happened.
  expect({ ...atual, ...patch }).toEqual(depois(antes))
})

test('desfeito o lote sem data, os dias que uma mudança com data guardou no histórico também voltam', () => {
  const [lote, [depois]] = aplicar([lotacao('ana')], DE_NOITE)
  // The dated change files the night hours in the history up to the 14th, so restoring the current
  // fields alone would leave them on the earlier days.
  const atual = mudar(depois!, { intervaloMin: 30 }, '2027-03-15')
  const desfeita = { ...atual, ...planoDeDesfazerLote(lote, cadastrosDeTeste([atual]), HOJE).restaurar[0]!.patch }
  expect(['2027-03-01', '2027-03-15'].map(dia => jornadaNaData(desfeita, dia).horaEntrada)).toEqual(['07:00', '07:00'])
})

test('desfazer deixa como está quem mudou, sumiu, saiu ou não pode voltar', () => {
  const nomes = ['ana', 'bia', 'caio', 'davi', 'eva', 'fabi', 'gil']
  // The hole in the destructuring drops 'caio', who then counts as deleted; outras holds the four
  // that follow.
  const [lote, [ana, bia, , ...outras]] = aplicar(
    nomes.map(nome => lotacao(nome, nome === 'fabi' ? { postoId: 'doca' } : {})),
    { encerrar: true },
  )
  const agora = [
    ana!,
    { ...bia!, status: 'Ativo' as const },
    ...outras,
    lotacao('nova', { funcionarioId: 'davi', postoId: 'garagem' }),
  ]
  const cadastros = cadastrosDeTeste(agora, {
    eva: { status: 'Desligado' },
    gil: { cargo: 'Vigilante', cnvValidade: '2027-01-01' },
  })
  const { restaurar, ficam } = planoDeDesfazerLote(lote, cadastros, HOJE)
  expect(restaurar).toEqual([{ escalaId: 'ana', funcionarioNome: 'ana', patch: { status: 'Ativo' }, valeDesde: HOJE }])
  // The reasons come out in the order of the batch, from 'bia' to 'gil', one cause for each
  // person.
  expect(ficam.map(({ motivo }) => motivo)).toEqual([
    'mudou depois do lote (situação agora: ativa) — fica como está',
    'a lotação foi apagada depois do lote',
    'já tem outra lotação ativa (Garagem) — reabrir deixaria em dois postos',
    'saiu da empresa depois do lote — não volta ao posto (encerre a lotação)',
    'o posto "Doca" foi desativado depois do lote — voltar poria a pessoa num posto fechado',
    expect.stringMatching(/^a régua da lei barra voltar: A carteira/),
  ])
  expect(planoDeDesfazerLote({ ...lote, desfeitoEm: HOJE }, cadastros, HOJE).erro).toBe('Este lote já foi desfeito.')

  // Lotada outra vez na portaria depois de o lote a levar de lá, ficaria duas vezes nela.
  const [mudou, [ida]] = aplicar([lotacao('ida')], { postoId: 'garagem' })
  const outraVez = cadastrosDeTeste([ida!, lotacao('nova', { funcionarioId: 'ida' })])
  expect(planoDeDesfazerLote(mudou, outraVez, HOJE)).toMatchObject({
    restaurar: [],
    ficam: [{ motivo: 'já tem outra lotação ativa no posto a que voltaria' }],
  })
})

test('o plano do limite legal junta as jornadas iguais e propõe uma saída, ou outra escala', () => {
  const longa = { tipoJornada: '5x2', horaSaida: '17:00' }
  // The two with equal hours form one group; the one with no break recorded gets its own, under a
  // key ending in presumido. The ended one and the 12x36 appear in none of the lists checked.
  const escalas = [
    lotacao('presumido', { ...longa, intervaloMin: null }),
    ...['a', 'b'].map(id => lotacao(id, longa)),
    lotacao('cabe', { ...longa, horaSaida: '16:24' }),
    lotacao('encerrada', { ...longa, status: 'Inativo' }),
    lotacao('sem-horario', { ...longa, horaSaida: '' }),
    lotacao('seis'),
    lotacao('plantao', { tipoJornada: '12x36', horaSaida: '19:00' }),
  ]
  expect(planoDoLimiteLegal(escalas, '2026-10-16')).toBeNull()
  // 42 hours over five days are 504 minutes a day. From 07:00 to 17:00 less the break is 540,
  // hence 36 over, and leaving at 16:24 gives exactly 504.
  expect(planoDoLimiteLegal(escalas, HOJE)).toMatchObject({
    limiteSemanalHoras: 42,
    grupos: [
      { pessoas: 2, excessoMin: 36, saidaNova: '16:24' },
      { chave: '5x2|07:00|17:00|presumido', saidaNova: '16:24' },
    ],
    mudarDeEscala: [{ escalaIds: ['seis'], propostaSaida: '16:24', propostaCargaMin: 504 }],
    semProposta: [{ escalaId: 'sem-horario' }],
  })
})

// On a 5x2 from 08:00, leaving at 17:48 makes 44 hours, so the exit comes forward 24 minutes. A
// 6x1 is offered a 5x2 instead of a shorter day. undefined covers both a schedule that already
// fits and one without hours.
test.each([
  ['6x1', '07:00', '15:20', 'Cabe: 5x2, 07:00 às 16:24.'],
  ['5x2', '08:00', '17:48', 'Cabe: saída às 17:24.'],
  ['5x2', '07:00', '16:24', undefined],
  ['6x1', '', '', undefined],
])('em lugar de %s, das %s às %s: %s', (tipoJornada, horaEntrada, horaSaida, frase) => {
  expect(escalaQueCabe({ tipoJornada, horaEntrada, horaSaida }, HOJE)?.frase).toBe(frase)
})
