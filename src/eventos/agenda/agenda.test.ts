/*
 * Pins down the rules for an event night: which alerts appear at which moment, what the card shows
 * and to whom, how places take their prices from the table, and how hand-typed hours become
 * instants. Nearly all cases start from one sample night with its people and one check-in,
 * changing a field or the clock through copies. The clock and the day are passed in as arguments,
 * so results do not depend on when the tests run.
 */
import { describe, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { horariosDoLancamento, momentoDaNoite } from '../lancar/foraDaHora'
import { cobrarPelaTabela, definirQuantidadeDaVaga, precosDaCasa, vagasPorConferir } from '../montar/formularioDoEvento'
import { numerosDoEvento } from '../noite/contasDaNoite'
import type { Evento, PrecoDeEvento, Vaga } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { alertasDoEvento, gravesPrimeiro } from './alertas'
import { barrasDoCartao, numerosDoCartao } from './numerosDoCartao'

/**
 * The night crosses midnight: call at 21:00 on the 20th, end at 04:00 on the 21st. Of two places,
 * Ana has confirmed and Beto has refused, so one stays open.
 */
const noite: Evento = {
  id: 'e',
  nome: 'Baile',
  localId: 'l',
  localNome: 'Clube',
  clienteId: null,
  status: 'Confirmado',
  data: '2026-10-20',
  horaChegada: '21:00',
  horaInicio: '22:00',
  horaFim: '04:00',
  horaLiberaSaida: '',
  vagas: [{ funcao: 'Vigilante', quantidade: 2, diariaCentavos: 15000, cobradoCentavos: 25000 }],
  escalados: [
    { prestadorId: 'ana', nome: 'Ana', funcao: 'Vigilante', confirmacao: 'confirmado' },
    { prestadorId: 'beto', nome: 'Beto', funcao: 'Vigilante', confirmacao: 'recusado' },
  ],
}
/**
 * Ana's CNV expired the day before the night. Beto has no CNV date, yet no expected list holds
 * 'sem-cnv', because having refused he is not counted in the places. Neither has a PIX key, which
 * matters once someone checks in.
 */
const pessoas = new Map<string, Prestador>([
  ['ana', { id: 'ana', nome: 'Ana', funcoes: ['Vigilante'], cnvValidade: '2026-10-19' }],
  ['beto', { id: 'beto', nome: 'Beto', funcoes: ['Vigilante'] }],
])
/**
 * Takes day and hour together, at three hours behind UTC: as('20T21:00') is midnight UTC of the
 * 21st, the very instant of the sample check-in below.
 */
const as = (hora: string) => Date.parse(`2026-10-${hora}:00-03:00`)
/**
 * Ana arriving exactly at the call. There is no exit time, so she counts as still inside. The cast
 * allows leaving out the fields these cases do not need.
 */
const presenca = {
  id: 'p',
  eventoId: 'e',
  prestadorId: 'ana',
  funcao: 'Vigilante',
  entradaEm: '2026-10-21T00:00:00Z',
} as PresencaDeEvento

describe('o que ameaça a noite', () => {
  // Reduces each alert to its kind: the key is event, kind and day joined by "|", so index 1 is
  // the kind. The order of the list is kept and compared too.
  const alertas = (agora: number, evento = noite, presencas: PresencaDeEvento[] = [], hoje = '2026-10-20') =>
    alertasDoEvento(evento, numerosDoEvento(evento, presencas), { hoje, agora, pessoas }).map(
      a => a.chave.split('|')[1],
    )
  // The call is at 21:00, so 21:30 without a check-in brings 'faltantes' and 'sem-checkin'. Once
  // Ana is in, 'recusas' goes away, since it requires that nobody has checked in, and her missing
  // PIX key starts to count. At 05:00 the 04:00 end has passed and she is still inside, hence
  // 'sem-saida'.
  test.each([
    ['antes da chamada', as('20T20:00'), [], ['recusas', 'cnv']],
    ['passada a chamada, sem ninguém', as('20T21:30'), [], ['faltantes', 'sem-checkin', 'recusas', 'cnv']],
    ['com gente dentro', as('20T23:00'), [presenca], ['cnv', 'sem-pix']],
    ['depois do fim, sem saída', as('21T05:00'), [presenca], ['sem-saida', 'cnv', 'sem-pix']],
  ])('%s', (_, agora, presencas, especies) => expect(alertas(agora, noite, presencas)).toEqual(especies))
  test('a resposta ao convite só se cobra até a equipe ter de se apresentar', () => {
    const convidada = { ...noite, escalados: [{ ...noite.escalados[0]!, confirmacao: 'convidado' as const }] }
    // One minute around the limit: at 20:59 the answer is still asked for, and at 21:00 sharp the
    // call already counts as passed.
    const cobra = ['20T20:59', '20T21:00', '21T09:00'].map(hora =>
      alertas(as(hora), convidada).includes('sem-confirmar'),
    )
    expect(cobra).toEqual([true, false, false])
  })
  test('encerrada, cobra a assinatura da casa; a carteira vencida é a de ontem, não a de hoje', () => {
    const encerrada = { ...noite, encerradoEm: 'x', escalados: [] }
    // With no one on the roster, the CNV alerts have nobody to name, so only the missing signature
    // remains.
    expect(alertas(as('21T09:00'), encerrada, [], '2026-10-21')).toEqual(['sem-aceite'])
    // Here today is the 19th, the expiry day itself. The comparison is strict, so the CNV is still
    // valid on that day.
    expect(alertas(as('20T09:00'), noite, [], '2026-10-19')).not.toContain('cnv')
  })
  test('antes da noite, diz quem a porta não deixará entrar; depois, por que a fatura não saiu', () => {
    const todos = (evento: Evento, fichas = pessoas) =>
      alertasDoEvento(evento, numerosDoEvento(evento, []), {
        hoje: '2026-10-20',
        agora: as('20T09:00'),
        pessoas: fichas,
      })
        .map(({ texto }) => texto)
        .join('\n')
    // new Map copies the entries before Ana's is replaced, so the shared pessoas stays intact for
    // the other tests.
    const bloqueada = new Map(pessoas).set('ana', { ...pessoas.get('ana')!, status: 'Bloqueado' })
    expect(todos(noite)).not.toContain('a porta não deixa entrar')
    expect(todos(noite, bloqueada)).toContain('Ana com o cadastro bloqueado ou inativo — a porta não deixa entrar.')
    const faturamentoAuto = { gerada: false, motivo: 'Escolha a empresa que emite.' }
    const assinaturaLocal = {
      nome: 'Rita',
      cargo: 'Gerente',
      documento: '',
      totalConferido: 1,
      em: '2026-10-21T09:00:00Z',
      hash: '',
    }
    // The alert needs both the signature and a stated reason. The night is not marked as closed
    // here, which shows that closing is not a condition.
    const semFatura = { ...noite, faturamentoAuto, assinaturaLocal }
    expect(todos(semFatura)).toContain('a fatura NÃO foi emitida: Escolha a empresa que emite.')
  })
  test('diminuídas as vagas, diz quem já não cabe, até a noite começar', () => {
    const confirmados = noite.escalados.map(e => ({ ...e, confirmacao: 'confirmado' as const }))
    const umaVaga = { ...noite, vagas: [{ ...noite.vagas[0]!, quantidade: 1 }], escalados: confirmados }
    const acima = (evento: Evento, presencas?: PresencaDeEvento[]) =>
      alertas(as('20T09:00'), evento, presencas).includes('sobram')
    // Two confirmed people fit in two places, but not in one or in none. The last case has the
    // same excess as the second, and is silent because someone has already checked in.
    expect([acima(noite), acima(umaVaga), acima({ ...umaVaga, vagas: [] }), acima(umaVaga, [presenca])]).toEqual([
      false,
      true,
      true,
      false,
    ])
  })
  test('quem trabalhou numa função sem vaga com preço não se cobra, e diz-se a quem vê dinheiro', () => {
    const semVaga = { ...noite, vagas: [] }
    const aviso = (evento: Evento, veValores: boolean) =>
      alertasDoEvento(evento, numerosDoEvento(evento, [presenca]), {
        hoje: '2026-10-21',
        agora: as('21T05:00'),
        pessoas,
        veValores,
      }).find(({ texto }) => texto.includes('a casa não é cobrada por'))
    const comPreco = { ...noite, vagas: noite.vagas.map(v => ({ ...v, cobradoCentavos: 25000 })) }
    // Two ways of staying silent: the function has a priced place, or the reader may not see
    // values. In the second case a missing price says nothing about the night.
    expect([aviso(comPreco, true), aviso(semVaga, false)]).toEqual([undefined, undefined])
    expect(aviso(semVaga, true)!.texto).toContain(`${presenca.prestadorNome} (${presenca.funcao})`)
  })
  test('cancelada, só diz quem já lá estava e o tablet ainda não tinha contado', () => {
    // Cancelled at 00:30 UTC, which is 21:30 local time, half an hour after Ana's check-in.
    const cancelada: Evento = { ...noite, status: 'Cancelado', canceladoEm: '2026-10-21T00:30:00Z' }
    // criadoEm is when the record arrived, as opposed to entradaEm, when the person came in. Only
    // the arrival is varied here.
    const contada = (criadoEm: string, campos: Partial<PresencaDeEvento> = {}) =>
      ({ ...presenca, ...campos, criadoEm: new Date(criadoEm) }) as unknown as PresencaDeEvento
    const contado = contada('2026-10-21T00:00:00Z')
    const tarde = contada('2026-10-23T12:00:00Z')
    // The record that arrived at 00:00 was there before the cancellation, so it says nothing; the
    // one from the 23rd is reported; the same late one already paid is left out.
    expect(
      [[contado], [tarde], [{ ...tarde, pagamento: 'pago' as const }]].map(p => alertas(as('23T10:00'), cancelada, p)),
    ).toEqual([[], ['cancelada'], []])
  })
  test('as graves vêm antes, na ordem em que se calculam', () => {
    // In calculation order 'sem-saida' comes before 'cnv', but only the second is grave, so
    // sorting must bring it to the front. The text also shows the prefix made of house and event
    // name.
    const todos = alertasDoEvento(noite, numerosDoEvento(noite, [presenca]), {
      hoje: '2026-10-21',
      agora: as('21T05:00'),
      pessoas,
    })
    expect(gravesPrimeiro(todos)[0]!.texto).toBe(
      'Clube (Baile): Ana com CNV VENCIDA — vigilante não pode trabalhar (fiscalização da PF).',
    )
  })
})

test('o cartão mostra custo e lucro só a quem pode, e diz quando estão incompletos', () => {
  // One of two places is confirmed and Ana is inside. Beto refused, so he is not counted among
  // those who failed to appear.
  const numeros = numerosDoEvento(noite, [presenca])
  const contexto = { hoje: '2026-10-20', agora: as('20T23:00'), lido: true }
  expect(numerosDoCartao(noite, numeros, { ...contexto, veValores: false }).map(n => `${n.valor} ${n.rotulo}`)).toEqual(
    ['1/2 confirmados p/ as vagas', '1 presentes', '1 no local agora', '0 não apareceram'],
  )
  expect(numerosDoCartao(noite, numeros, { ...contexto, veValores: true }).at(-1)!.rotulo).toBe(
    'lucro — CUSTO INCOMPLETO',
  )
  // Antes de se lerem as presenças, ninguém faltou nem veio.
  const semLer = numerosDoCartao(noite, numerosDoEvento(noite, []), { ...contexto, veValores: false, lido: false })
  // The confirmations come from the event itself and can be shown at once. The three numbers that
  // depend on check-ins show a dash, since a 0 would state something not yet known.
  expect(semLer.map(n => n.valor)).toEqual(['1/2', '—', '—', '—'])
  expect(barrasDoCartao(numeros)[0]!.texto).toBe('1/1 · 100%')
})

describe('montar pela tabela', () => {
  // A standard price, tied to no client and active; mais is spread last, so each case overrides
  // only what it is about.
  const preco = (id: string, mais: Partial<PrecoDeEvento> = {}): PrecoDeEvento => ({
    id,
    funcao: 'Vigilante',
    rotulo: '',
    diariaCentavos: 15000,
    cobradoCentavos: 25000,
    refeicaoCentavos: 0,
    comissaoCentavos: 0,
    clienteId: null,
    ativo: true,
    ...mais,
  })
  // Fractions are cut and not rounded, 2.7 giving 2; negatives and text that is not a number
  // become 0.
  test.each([
    [2.7, 2],
    ['-3', 0],
    ['abc', 0],
  ])('%s são %i vagas', (digitado, quantas) => {
    const vagas = definirQuantidadeDaVaga([{ funcao: '', quantidade: 0 }], preco('a'), digitado)
    // Blank lines are dropped before comparing. With 0 no line with a function may remain, so the
    // expected list is empty and not [0].
    expect(vagas.filter(v => v.funcao).map(v => v.quantidade)).toEqual(quantas ? [quantas] : [])
  })
  test('a casa com preço próprio não vê o padrão da mesma função', () => {
    const tabela = [
      preco('a'),
      preco('b', { clienteId: 'c1' }),
      preco('c', { funcao: 'Copa' }),
      preco('d', { ativo: false }),
    ]
    const { proprios, padrao } = precosDaCasa(tabela, 'c1')
    // The client's own 'b' hides 'a', which has the same function. 'c' stays, because the client
    // has no price of its own for Copa, and the inactive 'd' appears on neither side.
    expect([proprios.map(p => p.id), padrao.map(p => p.id)]).toEqual([['b'], ['c']])
  })
  test('a festa que vai para outra casa pode cobrar pela tabela dela, e paga às pessoas o combinado', () => {
    // The arena has two prices for Vigilante, told apart by the daily pay. The place pays 16,000,
    // so 'a' is the one that matches and not 'de-dia', although that comes first.
    const tabela = [
      preco('de-dia', { clienteId: 'arena', diariaCentavos: 10_000, cobradoCentavos: 18_000 }),
      preco('a', { clienteId: 'arena', diariaCentavos: 16_000, cobradoCentavos: 28_000, refeicaoCentavos: 900 }),
      preco('b', { funcao: 'Copa', cobradoCentavos: 20_000 }),
    ]
    const vaga = (funcao: string, cobradoCentavos: number) => ({
      funcao,
      quantidade: 1,
      diariaCentavos: 16_000,
      cobradoCentavos,
      refeicaoCentavos: 0,
      comissaoCentavos: 0,
    })
    const vagas = [vaga('Vigilante', 33_600), vaga('Copa', 20_000), vaga('Bombeiro', 40_000)]
    const naArena = (guardada: Pick<Evento, 'clienteId'> | null, quais: readonly Vaga[] = vagas) =>
      vagasPorConferir(guardada, { clienteId: 'arena' }, quais, tabela)
    const fora = naArena({ clienteId: 'clube' })
    // Only Vigilante is left to check: Copa already charges the 20,000 of the standard price, and
    // Bombeiro has no price in the table.
    expect([...fora].map(([{ funcao }, { id }]) => [funcao, id])).toEqual([['Vigilante', 'a']])
    const mudadas = cobrarPelaTabela(vagas, fora)
    // The charge goes from 33,600 to 28,000 and the meal from 0 to 900, while the daily pay stays
    // at 16,000. The other two places come out unchanged.
    expect(mudadas).toEqual([{ ...vagas[0], cobradoCentavos: 28_000, refeicaoCentavos: 900 }, vagas[1], vagas[2]])
    // Once the prices are applied nothing differs from the table, so a second check finds nothing.
    expect(naArena({ clienteId: 'clube' }, mudadas).size).toBe(0)
    // A cópia de uma noite da casa traz os preços de antes de a tabela dela subir; na própria noite, são os combinados.
    expect([naArena(null), naArena({ clienteId: 'arena' })].map(um => um.size)).toEqual([1, 0])
  })
})

describe('lançar à mão uma presença', () => {
  // 22:10 on the 20th is 01:10 UTC on the 21st. An exit at 04:05 is earlier on the clock than the
  // entry, so it falls on the next day. An exit left out stays null.
  test.each([
    ['22:10', '04:05', ['2026-10-21T01:10:00.000Z', '2026-10-21T07:05:00.000Z']],
    ['23:00', null, ['2026-10-21T02:00:00.000Z', null]],
  ])('das %s às %s', (entrada, saida, [entradaEm, saidaEm]) =>
    expect(horariosDoLancamento(noite, entrada, saida)).toEqual({ entradaEm, saidaEm }),
  )
  // Equal hours are refused and not read as a stay of 24 hours.
  test('a saída na hora da entrada não serve', () =>
    expect(horariosDoLancamento(noite, '23:00', '23:00')).toMatchObject({
      erro: expect.stringContaining('ANTES da entrada'),
    }))
  // The call minute already counts as during, and one minute after the 04:00 end counts as after.
  test('o momento vai da chamada ao fim previsto', () =>
    expect([as('20T20:59'), as('20T21:00'), as('21T04:01')].map(agora => momentoDaNoite(noite, agora))).toEqual([
      'antes',
      'durante',
      'depois',
    ]))
})
