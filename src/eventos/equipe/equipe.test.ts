/*
 * Checks how one night's roster, answers and presences turn into the situation groups, the live
 * view of the house and the printed papers. All the tests share one invented night, with its
 * people chosen so that each falls into a different case: confirmed, refused but present, absent,
 * replaced, invited, or outside the roster. The same data is read on the day of the night and on
 * the day after, because several results change once it is over. Expected hours are local, three
 * hours behind the UTC instants in the data.
 */
import { expect, test } from 'vitest'
import { horaDoInstante } from '@/data/calendario/fuso'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import {
  equipeDaLista,
  type PedidoDoPapelDaEquipe,
  papelDaConferenciaDaCasa,
  papelDaEquipe,
  papelDaSituacaoDaEquipe,
} from './papeisDaEquipe'
import { contagemDaCasaPorFuncao, linhasDaCasa, resumoDaCasa } from './quemEstaNaCasa'
import { detalheDaSituacao, hojeDaNoite, situacaoDaEquipe } from './situacaoDaEquipe'

/**
 * The id doubles as the name, so the expected lists can be read directly against the data.
 */
const escalado = (prestadorId: string, mais: Partial<Escalado> = {}): Escalado => ({
  prestadorId,
  nome: prestadorId,
  funcao: 'Copa',
  ...mais,
})
const confirmado = { confirmacao: 'confirmado', respondidoEm: '2026-03-10T15:00:00.000Z' } as const
/**
 * By default someone who entered at 22:10 local time and hasn't left; each case overrides only
 * what it is about. The cast lets the object leave out fields these tests don't use.
 */
const presenca = (prestadorId: string, mais: Partial<PresencaDeEvento> = {}): PresencaDeEvento =>
  ({
    id: `n__${prestadorId}`,
    eventoId: 'n',
    prestadorId,
    prestadorNome: prestadorId,
    cpf: '',
    funcao: 'Copa',
    entradaEm: '2026-03-15T01:10:00.000Z',
    saidaEm: null,
    ...mais,
  }) as PresencaDeEvento

/**
 * `ana` is on the roster twice, with opposite answers, and must be counted once. `edu` and `fabi`
 * are the two sides of one replacement. `ana` and `hugo` also offered themselves but entered, so
 * only `gil` remains among those not called.
 */
const noite = {
  id: 'n',
  nome: 'Baile <b>',
  localNome: 'Clube',
  data: '2026-03-14',
  horaChegada: '21:00',
  horaInicio: '22:00',
  horaFim: '04:00',
  status: 'Confirmado',
  vagas: [{ funcao: 'Copa', quantidade: 6 }],
  escalados: [
    escalado('ana', confirmado),
    escalado('bia', { confirmacao: 'recusado', motivoRecusa: 'viagem' }),
    escalado('caio', { ...confirmado, viaLink: true }),
    escalado('dani', { convidadoEm: '2026-03-10T12:00:00.000Z', confirmacao: 'convidado' }),
    escalado('edu', { ...confirmado, substituidoPorNome: 'Fabi' }),
    escalado('fabi', { ...confirmado, substituiuNome: 'Edu' }),
    escalado('ana', { confirmacao: 'recusado' }),
  ],
  disponiveis: [
    { prestadorId: 'gil', nome: 'gil', funcao: 'Copa', em: '2026-03-10T12:00:00.000Z', descartado: true },
    { prestadorId: 'ana', nome: 'ana', funcao: 'Copa', em: '' },
    { prestadorId: 'hugo', nome: 'hugo', funcao: 'Copa', em: '' },
  ],
} as unknown as Evento
/**
 * The last presence belongs to another event: `caio` must still appear as absent from this night.
 * `bia` had refused and came anyway, and `hugo` isn't on the roster.
 */
const presencas = [
  presenca('ana', { saidaEm: '2026-03-15T07:05:00.000Z', checkinPorCpf: true }),
  presenca('bia'),
  presenca('fabi', { saidaJustificada: 'passou mal' }),
  presenca('hugo', { lancadaPelaCoordenacao: true }),
  presenca('caio', { eventoId: 'outra' }),
]

test('cada pessoa da noite está num grupo só, e diz de onde ele vem', () => {
  // The day after the night's date, so the phase is "depois" and absences can be named as such.
  const { fase, grupos, contagem, respostas, vagas } = situacaoDaEquipe(noite, presencas, '2026-03-15')
  // Answers are counted apart from attendance: ana, caio and fabi confirmed, dani didn't reply,
  // bia refused. The replaced `edu` is in none of the three.
  expect({ fase, vagas, respostas }).toEqual({
    fase: 'depois',
    vagas: 6,
    respostas: { confirmado: 3, sem_resposta: 1, recusou: 1 },
  })
  // `recusou` is 0 although bia refused, because she came and the presence outweighs the answer.
  expect(contagem).toMatchObject({ trabalhou: 4, substituido: 1, recusou: 0, sem_resposta: 0 })
  expect(
    grupos.map(({ rotulo, linhas }) => [rotulo, linhas.map(l => `${l.nome}: ${detalheDaSituacao(l, horaDoInstante)}`)]),
  ).toEqual([
    [
      'Trabalharam',
      [
        'ana: check-in 22:10 · check-out 04:05 · pelo CPF',
        'bia: check-in 22:10 · sem check-out · veio sem ter confirmado',
        'fabi: check-in 22:10 · saída justificada',
        'hugo: check-in 22:10 · sem check-out · lançado pela coordenação · fora da escala',
      ],
    ],
    ['Confirmaram e não vieram', ['caio: confirmou 12:00 · pelo link']],
    ['Não confirmaram e não vieram', ['dani: convite enviado, sem resposta']],
    ['Substituídos na porta', ['edu: no lugar dele(a) entrou Fabi']],
    ['Ofereceram-se e não foram escalados', ['gil: marcou disponível 09:00 · a coordenação dispensou']],
  ])
})

test('até a noite acabar, quem não chegou não faltou', () => {
  // Even with no presence at all, on the day itself the confirmed are still confirmed and dani
  // still hasn't replied.
  expect(situacaoDaEquipe(noite, [], '2026-03-14').contagem).toMatchObject({ confirmado: 3, sem_resposta: 1 })
  // The night ends at 04:00 local, which is 07:00 UTC: one minute before, the day is still the
  // 14th, and at the exact end it becomes the 15th. A night closed early moves on at once, though
  // at 02:00 UTC the local clock still shows 23:00 on the 14th.
  const em = (instante: string, mais: Partial<Evento> = {}) => hojeDaNoite({ ...noite, ...mais }, Date.parse(instante))
  expect(em('2026-03-15T06:59:00Z')).toBe('2026-03-14')
  expect(em('2026-03-15T07:00:00Z')).toBe('2026-03-15')
  expect(em('2026-03-15T02:00:00Z', { encerradoEm: '2026-03-15T01:00:00Z' })).toBe('2026-03-15')
})

test('na casa está quem entrou e ainda não tem a hora da saída', () => {
  // `linhasDaCasa` receives no event id, so the presence from the other event is cut off here by
  // hand.
  const linhas = linhasDaCasa({ escalados: noite.escalados, presencas: presencas.slice(0, 4) })
  // Fabi stays in the house: a justified exit has no hour, so she isn't counted as having left.
  // Edu has no row, because Fabi took the place.
  expect(linhas.map(l => [l.nome, l.situacao])).toEqual([
    ['bia', 'na_casa'],
    ['fabi', 'na_casa'],
    ['hugo', 'fora_da_escala'],
    ['caio', 'nao_chegou'],
    ['dani', 'nao_chegou'],
    ['ana', 'ja_saiu'],
  ])
  expect(linhas.find(l => l.nome === 'fabi')).toMatchObject({ substituindo: 'Edu' })
  // Hugo counts towards filling the vacancies though he is off the roster: 5 expected plus 1
  // outside make 6, so 7 vacancies leave 1 to fill.
  expect(contagemDaCasaPorFuncao(linhas, [{ funcao: 'Copa', quantidade: 7 }, ...noite.vagas.slice(1)])).toEqual([
    {
      funcao: 'Copa',
      previstos: 5,
      naCasa: 2,
      jaSairam: 1,
      naoChegaram: 2,
      foraDaEscala: 1,
      vagas: 7,
      faltaEscalar: 1,
    },
  ])
  // The 3 in the house are the 2 from the roster plus Hugo. Nobody works in "Bar", so its one
  // vacancy stays open, and the people in "Copa" don't fill it.
  expect(resumoDaCasa(linhas, [{ funcao: 'Bar', quantidade: 1 }])).toBe(
    '3 na casa agora · 2 ainda não chegaram · 1 já saíram · 1 vaga sem ninguém escalado.',
  )
  // With nobody and no vacancies, the parts that would be zero are left out, except the count in
  // the house.
  expect(resumoDaCasa([], [])).toBe('0 na casa agora.')
})

/**
 * Only `caio` has a record with a CPF, so the masking can be checked on a single number.
 */
const pedido: PedidoDoPapelDaEquipe = {
  evento: noite,
  presencas,
  prestadores: [{ id: 'caio', cpf: '529.982.247-25' }],
  hojeISO: '2026-03-14',
  layout: { nomeExibicao: 'Alfa', corPrimaria: '#123456', logoDataUrl: null, slogan: '' } as never,
  empresa: null,
}

test('a casa recebe quem confirmou ou já entrou; depois da noite, só quem passou pela porta', () => {
  // On the 14th dani is missing for not having confirmed and edu for having been replaced. On the
  // 15th caio goes too, as he confirmed but never entered.
  const nomes = (hojeISO: string) => equipeDaLista(noite, presencas, hojeISO, () => null).pessoas.map(p => p.nome)
  expect(nomes('2026-03-14')).toEqual(['ana', 'bia', 'caio', 'fabi', 'hugo'])
  expect(nomes('2026-03-15')).toEqual(['ana', 'bia', 'fabi', 'hugo'])
  // Without vacancies the contracted number is 0, yet the four who worked are still counted.
  const semVagas = { ...noite, vagas: [] }
  expect(equipeDaLista(semVagas, presencas, '2026-03-15', () => null)).toMatchObject({
    contratado: 0,
    totalDaEquipe: 4,
  })

  const antes = papelDaEquipe(pedido)
  // Only the middle six digits may reach the house; the next check makes sure that the opening
  // ones don't appear anywhere else in the paper.
  expect(antes).toContain('***.982.247-**')
  expect(antes).not.toContain('529.982')
  expect(antes).toContain('Copa — 5 de 6 contratado(s)')
  // The event's name contains a tag on purpose: it must be printed as text and not become part of
  // the page.
  expect(antes).toContain('Baile &lt;b&gt;')
  const depois = papelDaEquipe({ ...pedido, hojeISO: '2026-03-15' })
  expect(depois).toContain('Equipe que trabalhou')
  expect(depois).toContain('saída justificada')
  // Each exception names one person: ana typed the CPF, hugo was entered by the coordination, and
  // fabi had the exit justified.
  expect(depois).toContain(
    '(reconhecimento facial com GPS, exceto para 1 pessoa(s), que digitaram o CPF e foram fotografadas, e para 1 pessoa(s), com o horário lançado pela coordenação, e para 1 pessoa(s), com a saída justificada pela coordenação).',
  )
  // The event still has people who offered themselves, and they must not turn up on the list given
  // to the house.
  expect(papelDaEquipe({ ...pedido, evento: { ...semVagas, escalados: [] }, presencas: [] })).toContain(
    'Ninguém na lista até a emissão.',
  )
})

test('a situação é da coordenação, e a conferência diz o recorte', () => {
  expect(papelDaSituacaoDaEquipe(pedido)).toContain('Uso interno — não entregar à casa')
  const linhas = linhasDaCasa({ escalados: noite.escalados, presencas: presencas.slice(0, 4) })
  const conferencia = { ...pedido, todas: linhas, linhas, recorte: 'quem não chegou' }
  // Dani hasn't confirmed and is still listed: this paper goes by who is expected, unlike the list
  // for the house.
  expect(papelDaConferenciaDaCasa(conferencia)).toContain('<b>Ainda não chegaram (2):</b> caio (Copa) · dani (Copa).')
  // Numa evacuação, também se procura quem entrou sem estar na escala.
  for (const conta of ['3 na casa<', 'Copa — 6 na lista · 3 na casa ·', '3 na casa neste momento'])
    expect(papelDaConferenciaDaCasa(conferencia)).toContain(conta)
  // The filter leaves no rows, but `todas` is still complete, so the summary must match the one
  // made from the whole house.
  const vazia = papelDaConferenciaDaCasa({ ...conferencia, linhas: [] })
  expect(vazia).toContain('Nenhuma pessoa neste recorte.')
  expect(vazia).not.toContain('Total geral')
  // Quem o filtro esconde não deixa a vaga aberta.
  expect(vazia).toContain(resumoDaCasa(linhas, noite.vagas))
})
