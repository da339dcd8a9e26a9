/*
 * Table tests for three pure pieces of the day view: the actions offered for a person, the text of
 * the person's line, and the giving or withdrawing of a day off. The cases share one base person,
 * ANA, and three fixed days around HOJE, and each row overrides only what it is about. The current
 * time is passed in as data, so the results don't depend on the clock of the machine.
 */
import { expect, test } from 'vitest'
import type { Lotacao } from '../../tipos'
import type { PessoaNaCelula } from '../celulas'
import { acoesDaPessoaNoDia } from './acoesDaPessoaNoDia'
import { folgaNoDia } from './folgaNoDia'
import { situacaoDaLinha } from './textosDoDia'

/**
 * Consecutive ISO days, so comparing them as strings gives the date order the code relies on.
 */
const ONTEM = '2027-03-01'
const HOJE = '2027-03-02'
const AMANHA = '2027-03-03'
const ANA: PessoaNaCelula = {
  funcionarioId: 'ana',
  nome: 'Ana',
  funcao: 'Vigilante',
  horario: '07:00–19:00',
  horaEntrada: '07:00',
  afastadaPor: null,
  impedidaPor: null,
  vinculo: 'clt',
  jornada: '12x36',
  estado: 'publicado',
  presenca: null,
}
const PODE = {
  editar: true,
  marcarFalta: true,
  aprovarFalta: false,
  ajustarPonto: true,
  trocar: true,
  tirarTurno: true,
}
/**
 * The actions that depend on the lotação alone, in the order of the table; the test compares
 * ordered lists, so moving a key in ACOES breaks these rows.
 */
const DA_LOTACAO = 'trocar remanejar editar transferir escala-do-mes tirar-do-posto'

test.each<[string, Partial<PessoaNaCelula>, string, string]>([
  ['amanhã', {}, AMANHA, `falta folga-no-dia ${DA_LOTACAO}`],
  ['ontem', {}, ONTEM, `falta ajustar-ponto ${DA_LOTACAO}`],
  [
    'com a falta da central',
    { estado: 'recusado', respondidoPelaCentral: true },
    HOJE,
    `cobrir desfazer-falta ${DA_LOTACAO}`,
  ],
  ['que recusou no aplicativo', { estado: 'recusado' }, HOJE, `cobrir ${DA_LOTACAO}`],
  [
    'freelancer, avulsa, hoje',
    { vinculo: 'freelancer', avulso: true },
    HOJE,
    'falta presente escala-do-mes tirar-avulso',
  ],
  [
    'freelancer, de quem já se sabe que veio',
    { vinculo: 'freelancer', avulso: true, veioAfinal: true },
    HOJE,
    'falta escala-do-mes tirar-avulso',
  ],
])('ações de quem está na célula %s', (_, pessoa, data, acoes) => {
  // faltaPendente is true in all rows while PODE denies aprovarFalta, so each row also checks that
  // approving and refusing stay hidden without the right. lotada is true even for the avulso rows,
  // which shows that avulso alone removes the lotação actions.
  const pedido = {
    pessoa: { ...ANA, ...pessoa },
    lotada: true,
    faltaPendente: true,
    jaVeio: !!pessoa.veioAfinal,
    data,
    hoje: HOJE,
    pode: PODE,
  }
  expect(acoesDaPessoaNoDia(pedido).map(({ acao }) => acao)).toEqual(acoes.split(' '))
})

// Shift start 07:00 plus 5 minutes of tolerance gives 07:05, and that minute is still on time: at
// 07:05 the line reads "Entra às 07:00", at 07:06 "Sem batida". The same limit separates a punch
// at 07:05 from a late one at 07:06. The punch at 03:59 is not taken as this shift's entry, and of
// two punches listed out of order the earlier one is shown.
test.each<[string, string[], string, (string | null)?, PessoaNaCelula['vinculo']?]>([
  ['03-01T23:00', [], 'Escalado · presença pelo ponto'],
  ['03-02T07:05', [], 'Entra às 07:00'],
  ['03-02T07:06', ['03-02T03:59'], 'Sem batida'],
  ['03-02T09:00', ['03-02T07:30', '03-02T07:05'], 'Bateu às 07:05'],
  ['03-02T09:00', ['03-02T07:06'], 'Atrasado · bateu às 07:06'],
  ['03-02T09:00', ['03-02T07:02'], 'Bateu noutro posto às 07:02', 'outro'],
  ['03-02T09:00', ['03-02T07:02'], 'Presente', 'p', 'freelancer'],
  // Sem o posto, a batida não lhe dá a diária: ainda se pode marcá-lo presente.
  ['03-02T09:00', ['03-02T07:02'], 'Bateu às 07:02', null, 'freelancer'],
])('às %s, com as batidas %j: %s', (agora, batidas, texto, postoId = 'p', vinculo = ANA.vinculo) => {
  // The explicit offset fixes the instant, whatever the time zone of the machine. A null postoId
  // in the table stays null, since the default 'p' applies only to undefined.
  const em = (hora: string) => `2027-${hora}:00-03:00`
  const ponto = {
    postoId: 'p',
    data: HOJE,
    agora: Date.parse(em(agora)),
    toleranciaMin: 5,
    registros: {
      batidas: batidas.map(hora => ({
        id: hora,
        funcionarioId: 'ana',
        tipo: 'Entrada' as const,
        data: em(hora),
        postoId,
      })),
    },
  }
  const situacao = situacaoDaLinha({ ...ANA, vinculo }, ponto, { faltaPendente: false, postoSemFonte: false })
  // Só deste se propõe a falta sem justificativa.
  expect([situacao.texto, !!situacao.naoVeio]).toEqual([texto, texto === 'Sem batida'])
})

test.each<[string, Partial<PessoaNaCelula>, string, string]>([
  ['de férias', { afastadaPor: 'Férias' }, '09:00', 'Férias · Coberto por Marta'],
  ['que avisou que não vinha', {}, '09:00', 'Sem batida · Coberto por Marta'],
  ['que afinal veio', {}, '07:02', 'Bateu às 07:02'],
])('de quem está coberto lê-se por quem: alguém %s', (_, campos, entrou, texto) => {
  const data = `${HOJE}T${entrou}:00-03:00`
  // Hours with two digits compare correctly as strings: '07:02' yields one punch, '09:00' yields
  // none.
  const batidas =
    entrou < '08:00' ? [{ id: 'b', funcionarioId: 'ana', tipo: 'Entrada' as const, data, postoId: 'p' }] : []
  const agora = Date.parse(`${HOJE}T09:00:00-03:00`)
  const ponto = { postoId: 'p', data: HOJE, agora, toleranciaMin: 5, registros: { batidas } }
  // All three rows have a cover; the last shows no "Coberto por" because a punch on time means the
  // place is not empty.
  const ana = { ...ANA, ...campos, cobertaPor: 'Marta' }
  expect(situacaoDaLinha(ana, ponto, { faltaPendente: false, postoSemFonte: false }).texto).toBe(texto)
})

const por = { uid: 'u', nome: 'Rui', em: '' }
/**
 * por is what marks a day off as given by someone; TROCADO has none.
 */
const FOLGA = { data: HOJE, trabalha: false, por }
const TROCADO = { data: AMANHA, trabalha: true }
// With 12x36 starting on HOJE, today is a working day and AMANHA is off by the schedule. That is
// why withdrawing today's FOLGA leaves an empty list, while withdrawing one on AMANHA has to leave
// TROCADO, an explicit working day. The first row also checks that the new day off goes in before
// the later day, in date order.
test.each([
  ['num dia de trabalho', [TROCADO], HOJE, true, { dias: [FOLGA, TROCADO] }],
  ['na folga da escala', [], AMANHA, true, { erro: 'Pela escala a pessoa já folga neste dia.' }],
  ['duas vezes', [FOLGA], HOJE, true, { erro: 'A folga deste dia já está dada.' }],
  ['ontem', [], ONTEM, true, { erro: expect.stringContaining('já passou') }],
  ['retirada', [FOLGA], HOJE, false, { dias: [] }],
  ['retirada de um dia que veio de troca', [{ ...FOLGA, data: AMANHA }], AMANHA, false, { dias: [TROCADO] }],
  ['retirada sem ter sido dada', [], HOJE, false, { erro: 'Não há folga dada neste dia para desfazer.' }],
])('folga %s', (_, diasAjustados, dia, dar, resultado) => {
  const lotacao = { tipoJornada: '12x36', diaBase: HOJE, diasAjustados } as Lotacao
  expect(folgaNoDia(lotacao, { dia, hoje: HOJE, dar, por })).toEqual(resultado)
})
