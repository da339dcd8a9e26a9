/*
 * Checks the invitation rules through their public functions, with a fixed clock and small
 * factories for chosen people, guests and people on record. The expected texts are written out in
 * full in many cases, so changing a message in the modules breaks the matching test here. No
 * database or network is involved.
 */
import { expect, test } from 'vitest'
import type { ConvidadoDoGrupo } from '../tipos'
import {
  contarConvidados,
  type Escolhido,
  limiteDeConvitesPorPessoa,
  limiteDePessoasPorGrupo,
  montarConvidados,
  naoEntraram,
  podeConvidarDeNovo,
  podeReenviarConvite,
} from './convidados'
import { publicoDePrestadores } from './prestadores'
import {
  type PessoaDoPublico,
  previaDoEnvioAutomatico,
  publicoDoGrupo,
  semOsMarcados,
  tetoDiarioDeConvites,
} from './publico'
import { estadoDoReserva } from './reserva'
import { estimativaDaFila, limitesDoRitmo, normalizarRitmo, ritmoPadrao } from './ritmo'

/**
 * Noon in the business time zone, which is why one hour later appears as 13:00 in the text about
 * the 24 h wait.
 */
const AGORA = Date.parse('2026-12-01T15:00:00Z')
/**
 * An instant the given number of hours before AGORA, in ISO form.
 */
const ha = (horas: number) => new Date(AGORA - horas * 3_600_000).toISOString()

/**
 * The telephone comes from the length of the id, so ids of equal length share a mobile. Tests that
 * care about the number pass their own.
 */
const escolhido = (id: string, resto: Partial<Escolhido> = {}): Escolhido => ({
  tipo: 'colaborador',
  classe: 'funcionario',
  id,
  nome: id,
  telefone: `(21) 98888-00${id.length}${id.length}`,
  ...resto,
})
const deFora = { tipo: 'prestador', classe: 'prestador' } as const

// The rows follow the order of the refusals in montarConvidados. The mixed list includes a
// prestador without telephone to show that classes are counted before impediments, and the last
// row has a valid classe but nobody able to receive.
test.each([
  ['ninguém', [], 'Escolha quem vai receber o convite.'],
  ['só outras espécies', [escolhido('a', { tipo: 'cliente' as never })], 'Escolha quem vai receber o convite.'],
  [
    'gente demais',
    Array.from({ length: limiteDePessoasPorGrupo + 1 }, (_, i) => escolhido(`p${i}`)),
    `No máximo ${limiteDePessoasPorGrupo} pessoas por grupo (a lista tem ${limiteDePessoasPorGrupo + 1}). Divida em dois grupos.`,
  ],
  [
    'funcionário e prestador, um deles sem telefone',
    [escolhido('ana'), escolhido('bia', { ...deFora, telefone: '' })],
    'Funcionário e prestador de eventos não podem ficar no mesmo grupo (risco de vínculo trabalhista). A lista tem 1 funcionário(s) e 1 prestador(es) de eventos — crie um grupo para cada.',
  ],
  [
    'fichas que já não existem',
    [escolhido('ana', { classe: null })],
    'Nenhum cadastro da lista foi encontrado. Atualize a página e escolha de novo.',
  ],
  [
    'ninguém que possa receber',
    [escolhido('ana', { saiu: true })],
    'Ninguém da lista pode receber o convite (sem celular válido, escreveu SAIR ou saiu da empresa).',
  ],
])('não se cria um grupo com %s', (_, escolhidos, motivo) =>
  expect(montarConvidados(escolhidos)).toEqual({ ok: false, motivo }),
)

// Six entries become five, since the second ana is a repeat and her empty telephone is ignored.
// The first person has an impediment and does not take the number, so ana gets it and irma is
// refused.
test('quem fica de fora diz por quê, e só quem é convidado ocupa o número', () => {
  const telefone = '(21) 97777-6666'
  // The telephone of irma is written without the ninth digit and must still be recognised as the
  // same mobile.
  const lista = montarConvidados([
    escolhido('saiu', { telefone, impedimento: 'Saiu da empresa.' }),
    escolhido('ana', { telefone }),
    escolhido('irma', { telefone: '21 7777-6666' }),
    escolhido('ana', { telefone: '' }),
    escolhido('sumiu', { classe: undefined }),
    escolhido('fixo', { telefone: '(21) 3333-4444' }),
  ])
  // Of the five people kept, one is invited and the other four stay in the list as left out.
  expect(lista).toMatchObject({ ok: true, classe: 'funcionario', aConvidar: 1, fora: 4 })
  const convidados = lista.ok ? Object.values(lista.convidados) : []
  expect(convidados.map(({ situacao, motivo }) => [situacao, motivo])).toEqual([
    ['fora', 'Saiu da empresa.'],
    ['aguardando', null],
    ['fora', 'Mesmo celular de ana — o convite vai uma vez só.'],
    ['fora', 'Cadastro não encontrado.'],
    ['fora', 'Sem celular válido no cadastro.'],
  ])
})

/**
 * By default a guest with one invitation sent 30 hours ago who never entered. There is no
 * ultimoEnvioEm, so the 24 h wait does not apply unless a test sets it.
 */
const convidado = (resto: Partial<ConvidadoDoGrupo> = {}): ConvidadoDoGrupo => ({
  tipo: 'colaborador',
  id: 'ana',
  nome: 'Ana',
  chave: '552188880011',
  final: '0011',
  situacao: 'enviado',
  motivo: null,
  itemId: null,
  envios: 1,
  enviadoEm: ha(30),
  entrouEm: null,
  ...resto,
})

test('os limites de cada pessoa', () => {
  expect(podeConvidarDeNovo(null, AGORA)).toEqual({ pode: true })
  // The last send was one hour ago, yet the reason is the limit: the count is checked before the
  // wait.
  expect(podeConvidarDeNovo({ envios: limiteDeConvitesPorPessoa, ultimoEnvioEm: ha(1) }, AGORA).motivo).toBe(
    `Já recebeu ${limiteDeConvitesPorPessoa} convites — o limite por pessoa.`,
  )
  // Sent 23 hours ago, so the wait ends one hour after AGORA.
  expect(podeConvidarDeNovo({ envios: 1, ultimoEnvioEm: ha(23) }, AGORA).motivo).toBe(
    'Recebeu convite há menos de 24 h — pode convidar de novo a partir de 01/12, 13:00.',
  )
  // The boundary itself: at exactly 24 h the person may be invited again.
  expect(podeConvidarDeNovo({ envios: 1, ultimoEnvioEm: ha(24) }, AGORA).pode).toBe(true)
})

// Each row gives the expected reason, the changes to the guest and, if needed, the changes to the
// moment; undefined means the resend is allowed. The last row entered five hours ago and left
// three hours ago, so no longer counts as being in the group.
test.each<[string | undefined, Partial<ConvidadoDoGrupo>, object?]>([
  ['Ficou de fora.', { situacao: 'fora' }],
  ['Já está no grupo.', { entrouEm: ha(2) }],
  ['O convite ainda está na fila.', { situacao: 'na_fila' }],
  ['O grupo ainda não tem link — clique em "Renovar link".', { situacao: 'aguardando' }, { temLink: false }],
  ['Escreveu SAIR — não recebe mensagem iniciada pela empresa.', {}, { saiu: true }],
  [undefined, { entrouEm: ha(5), saiuEm: ha(3) }],
])('reenviar: %s', (motivo, dele, momento = {}) =>
  expect(podeReenviarConvite(convidado(dele), { temLink: true, agoraMs: AGORA, ...momento }).motivo).toBe(motivo),
)

// Guest a adds to erros and noGrupo, b to enviados and sairam, and d, with an unknown situation,
// to total alone.
test('a contagem: quem está no grupo conta lá, qualquer que seja a situação', () => {
  const convidados = {
    a: convidado({ situacao: 'erro', entrouEm: ha(1) }),
    b: convidado({ entrouEm: ha(5), saiuEm: ha(1) }),
    c: convidado({ situacao: 'na_fila' }),
    d: convidado({ situacao: 'outra' as never }),
  }
  expect(contarConvidados(convidados)).toEqual({
    total: 4,
    naFila: 1,
    enviados: 1,
    erros: 1,
    fora: 0,
    noGrupo: 1,
    sairam: 1,
    peloLink: 0,
  })
  // Quem saiu não é chamado com os que nunca entraram.
  expect(naoEntraram({ ...convidados, e: convidado() })).toEqual([convidado()])
})

/**
 * The conversation key is built from the id, so two different people share a number only when a
 * test sets chaveTel.
 */
const pessoa = (id: string, resto: Partial<PessoaDoPublico> = {}): PessoaDoPublico => ({
  tipo: 'colaborador',
  classe: 'funcionario',
  id,
  nome: id,
  funcoes: [],
  postoIds: ['p1'],
  clienteIds: [],
  empresaId: '',
  situacao: 'Ativo',
  chaveTel: `5521${id}`,
  final: '',
  semTelefone: null,
  impedimento: null,
  ...resto,
})
const doPosto = { publico: { posto: 'p1' }, classe: 'funcionario' } as const

// Ten names reduce to eight: Ana is repeated, Outro belongs to another posto and Vaga to another
// classe. One of the eight is inside, and the seven missing include two new ones.
test('o público de um grupo, e quem nele é gente nova', () => {
  const convidados = {
    colaborador_dentro: convidado({ entrouEm: ha(1) }),
    colaborador_saiu: convidado({ entrouEm: ha(50), saiuEm: ha(40), ultimoEnvioEm: ha(60) }),
    colaborador_fora: convidado({ situacao: 'fora', envios: 0, motivo: 'Sem celular válido no cadastro.' }),
    colaborador_chamado: convidado({ situacao: 'incerta', motivo: 'sem resposta', ultimoEnvioEm: ha(2) }),
  }
  const pessoas = [
    ...['Zeca', 'dentro', 'saiu', 'fora', 'chamado', 'Ana', 'Ana'].map(id => pessoa(id)),
    pessoa('Mudo', { chaveTel: '', semTelefone: 'Sem celular no cadastro.' }),
    pessoa('Irmã', { chaveTel: convidado().chave }),
    pessoa('Outro', { postoIds: ['p2'] }),
    pessoa('Vaga', { tipo: 'prestador', classe: 'prestador' }),
  ]
  // Zeca has no record in the group, but his number is in the set of those who asked to leave.
  const { faltam, ...contas } = publicoDoGrupo(pessoas, { ...doPosto, convidados }, AGORA, new Set(['5521Zeca']))
  expect(contas).toEqual({ dentro: 1, publico: 8, novos: 2 })
  // A null motivo becomes undefined through the optional call. The person who left has no reason
  // against a new invitation, yet is not new; the one left out before is new, because the old
  // motivo does not block.
  expect(faltam.map(l => [l.pessoa.nome, l.situacao, l.nova, l.motivo?.slice(0, 22)])).toEqual([
    ['Ana', 'nunca', true, undefined],
    ['chamado', 'convidado', false, 'Recebeu convite há men'],
    ['fora', 'nunca', true, undefined],
    ['Irmã', 'nunca', false, 'O mesmo celular já foi'],
    ['Mudo', 'sem_celular', false, 'Sem celular no cadastr'],
    ['saiu', 'saiu', false, undefined],
    ['Zeca', 'nunca', false, 'Escreveu SAIR — não re'],
  ])
})

// Marking Bia leaves Caio, and marking Ana leaves Zeca: the other classe never enters the count.
test('ao criar um grupo, o envio automático só conta quem não se marcou e é da classe dos marcados', () => {
  const deFora = ['Bia', 'Caio'].map(id => pessoa(id, { tipo: 'prestador', classe: 'prestador' }))
  const todos = [pessoa('Ana'), pessoa('Zeca'), ...deFora]
  const nomes = (marcado: PessoaDoPublico) => semOsMarcados(todos, [marcado]).map(({ nome }) => nome)
  expect([nomes(deFora[0]!), nomes(todos[0]!)]).toEqual([['Caio'], ['Zeca']])
})

// Covers the three texts: nobody to invite, a queue measured in minutes, and a queue in hours that
// also exceeds what is left of the day.
test('a prévia do envio automático', () => {
  // The usage carries the same day as AGORA; with another day it would be ignored and the whole
  // ceiling would be free.
  const previa = (quantos: number, convites = 0) =>
    previaDoEnvioAutomatico(
      Array.from({ length: quantos }, (_, i) => pessoa(`p${i}`)),
      doPosto,
      AGORA,
      undefined,
      { usoDoDia: { dia: '2026-12-01', convites } },
    )
  expect(previa(0).texto).toMatch(/^Ao ligar, ninguém recebe convite agora/)
  expect(previa(1).texto).toBe(
    'Ao ligar, 1 pessoa recebe o convite: um de cada vez: cerca de 3 minuto(s) (das 21h às 8h a fila para e retoma de manhã). A rotina roda de hora em hora, das 8h às 21h, e leva no máximo 10 por grupo de cada vez.',
  )
  // With 5 places left of the 150, 30 people need 2 hours at 20 per hour and most of them wait for
  // the following days.
  expect(previa(30, tetoDiarioDeConvites - 5).texto).toContain(
    'Ao ligar, 30 pessoas recebem o convite: cerca de 20 por hora: umas 2 horas de fila (das 21h às 8h a fila para e retoma de manhã). Hoje cabem 5 (teto de 150 por dia no ambiente) — o resto sai nos dias seguintes.',
  )
})

test('o ritmo fica dentro dos limites, e diz quanto a fila demora', () => {
  expect(normalizarRitmo({ tetoPorHora: Number.NaN })).toEqual(ritmoPadrao)
  // The maximum is below the minimum and rises to meet it, and a ceiling of zero becomes 1, so the
  // hourly division never has zero below it.
  expect(normalizarRitmo({ intervaloMinMs: 200_000, intervaloMaxMs: 100_000, tetoPorHora: 0 })).toEqual({
    intervaloMinMs: 200_000,
    intervaloMaxMs: 200_000,
    tetoPorHora: 1,
  })
  // Values beyond both ends stop at the limits, and the fractional ceiling is rounded down.
  expect(normalizarRitmo({ intervaloMinMs: 1, intervaloMaxMs: 1e9, tetoPorHora: 12.9 })).toEqual({
    intervaloMinMs: limitesDoRitmo.intervaloMinMs,
    intervaloMaxMs: limitesDoRitmo.intervaloMaxMs,
    tetoPorHora: 12,
  })
  expect([0, -3, Number.NaN].map(n => estimativaDaFila(n))).toEqual(['', '', ''])
  // Exactly at the hourly ceiling the estimate is still in minutes; it changes to hours from 21
  // on.
  expect(estimativaDaFila(20)).toContain('20 convite(s), um de cada vez: cerca de 55 minuto(s)')
  expect(estimativaDaFila(41)).toContain('41 convites, cerca de 20 por hora: umas 3 horas de fila')
})

// Covers a missing record, an invitation without motivo, which uses the default explanation, and
// an unknown state, which reads as a failure.
test('o administrador reserva', () => {
  expect(estadoDoReserva(null)).toEqual({ estado: 'sem', texto: 'Administrador reserva: não colocado neste grupo.' })
  expect(estadoDoReserva({ estado: 'convite' })).toEqual({
    estado: 'pendente',
    texto:
      'Administrador reserva: pendente — o WhatsApp não deixou adicionar O link foi mandado ao número reserva; quando ele entrar, toque em "Colocar o reserva como administrador".',
  })
  expect(estadoDoReserva({ estado: 'outro' as never }).texto).toBe(
    'Administrador reserva: falhou — motivo não informado',
  )
})

// The second a has no telephone, but the first one wins and counts as having it. Then d is dropped
// by origem and b by status, leaving a and c, whose telephone is not a valid mobile.
test('os prestadores de uma lista filtrada, e o filtro por extenso', () => {
  const lista = [
    { id: 'a', origem: 'prestador', telefone: '(21) 98888-7777' },
    { id: 'a', origem: 'prestador' },
    { id: 'b', origem: 'prestador', status: 'Bloqueado' },
    { id: 'c', origem: 'prestador', telefone: '123' },
    { id: 'd', origem: 'colaborador' },
    { id: '' },
  ]
  expect(publicoDePrestadores(lista)).toEqual({
    ids: ['a', 'c'],
    comTelefone: 1,
    semTelefone: 1,
    descartadosColaboradores: 1,
    descartadosInativos: 1,
  })
})
