/*
 * Exercises the team map's rules with small hand-made data: how stops are grouped, how a trail
 * becomes a timeline, a drawing and a printed report, and how signal, battery and lateness become
 * alerts. The trail tests place points a chosen number of metres north of one origin and a chosen
 * number of minutes after one instant. The alert tests start from an empty snapshot and fill in
 * only what each case needs, with the clock fixed at AGORA.
 */
import { expect, test, vi } from 'vitest'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { EquipeDaRonda, Ronda } from '../tipos'
import { type ItemDeAtencao, juntarIguais, listaDeAtencao, type OQueSeVigia } from './atencao'
import { bateriasDaEquipe, frescorDa, semQuemSaiu } from './situacaoDaPosicao'
import { escalaDoDesenho, projecaoDoTrajeto } from './trajeto/desenho'
import { linhaDoTempoDoRastro } from './trajeto/linhaDoTempo'
import { enquadrar, trajetoNasRuas } from './trajeto/mapaDeRuas'
import { agruparParadasProximas, juntarParadasDaArea, marcarInicioEFim } from './trajeto/paradas'
import { montarRelatorioDeTrajeto } from './trajeto/relatorioDeTrajeto'
import { erroNoPeriodo, pontosDoPeriodo } from './useTrajeto'

const AQUI = { lat: -22.9, lng: -43.2 }
/**
 * One degree of latitude is taken as 111,195 m. Moving only north avoids the shrinking of
 * longitude degrees away from the equator.
 */
const GRAUS_POR_METRO = 1 / 111_195
/** A tantos metros ao norte de onde tudo começa. */
const a = (metros: number) => ({ lat: AQUI.lat + metros * GRAUS_POR_METRO, lng: AQUI.lng })
/**
 * This is 09:00 at UTC-3, so minute 40 appears as 09:40 in the printed report.
 */
const COMECO = Date.parse('2026-06-10T12:00:00Z')
const em = (minuto: number) => new Date(COMECO + minuto * 60_000).toISOString()
const parada = (metros: number, de: number, ate: number) => ({
  ...a(metros),
  deISO: em(de),
  ateISO: em(ate),
  minutos: ate - de,
})

// The first stop ends at minute 10. A second one 100 m away joins it when it begins 10 minutes
// later, but not 20 minutes later; at 300 m the short gap does not help.
test.each([
  ['perto e logo depois', parada(100, 20, 30), 1],
  ['perto, vinte minutos depois', parada(100, 30, 40), 2],
  ['longe', parada(300, 20, 30), 2],
])('duas paradas, a segunda %s', (_, segunda, areas) => {
  expect(juntarParadasDaArea([parada(0, 0, 10), segunda])).toHaveLength(areas)
})

test('uma área soma o tempo parado e diz até onde se andou dentro dela', () => {
  const juntas = juntarParadasDaArea([parada(0, 0, 10), parada(120, 15, 25), parada(30, 30, 40)])
  // The area lasts from minute 0 to 40, gaps included, while the three stops add up to 30 minutes.
  // The 120 m is the distance from the first stop to the second.
  expect(juntas).toMatchObject([{ paradas: 3, minutosNaArea: 40, minutosParado: 30, maiorDeslocamentoM: 120 }])
})

test('as voltas ao mesmo lugar ficam num marcador, com as pontas do caminho', () => {
  const longe = 5_000
  // The values 0, 10, 20 and 30 are the same place within a few metres and stand 1st, 4th, 7th and
  // 9th; the others lie 5 km apart.
  const lugares = [0, longe, 2 * longe, 10, 3 * longe, 4 * longe, 20, 5 * longe, 30]
  const grupos = agruparParadasProximas(lugares.map(metros => ({ ...a(metros), minutos: 5 })))
  // The label shows the first two visit numbers and how many more follow, here 7 and 9. Four
  // visits of 5 minutes make the 20.
  expect(grupos[0]).toMatchObject({ rotulo: '1·4+2', visitas: 4, minutos: 20, numeros: [1, 4, 7, 9] })
  // The trail starts 5 m from the first group, which gains the A, and ends on the second, which
  // gains the B.
  expect(
    marcarInicioEFim(grupos, a(5), a(longe))
      .map(({ rotulo }) => rotulo)
      .slice(0, 3),
  ).toEqual(['A·1·4+2', '2·B', '3'])
})

/** Seis minutos parado, um deslocamento, e mais seis parado. */
const andando = (metros: number) => [
  ...[0, 3, 6].map(minuto => ({ ...a(0), em: em(minuto), precisaoM: 8 })),
  ...[40, 43, 46].map(minuto => ({ ...a(metros), em: em(minuto), precisaoM: 8 })),
]

// The two cases bracket the limit: a shift of 50 m between stops is not reported as a move, one of
// 70 m is.
test.each([
  [50, ['inicio', 'parada', 'parada', 'fim']],
  [70, ['inicio', 'parada', 'deslocamento', 'parada', 'fim']],
])('andar %i m entre duas paradas', (metros, tipos) => {
  expect(linhaDoTempoDoRastro(andando(metros)).map(({ tipo }) => tipo)).toEqual(tipos)
})

test('num trajeto de vários dias, cada linha diz também o dia', () => {
  const horas = (...vezes: string[]) =>
    linhaDoTempoDoRastro(vezes.map(vez => ({ ...a(0), em: `2026-06-${vez}:00-03:00` }))).map(({ hora }) => hora)
  // Two points at one spot give three lines: start, stay and end.
  expect(horas('10T18:00', '10T18:10')).toEqual(['18:00', '18:00–18:10', '18:10'])
  // Once the trail crosses midnight the date goes on every line, including the end of the stay.
  expect(horas('10T18:00', '11T08:00')).toEqual(['10/06 18:00', '10/06 18:00–11/06 08:00', '11/06 08:00'])
})

test('do tempo em que o celular se calou, o papel não diz que a pessoa ficou ali', () => {
  // Index 1 is the stay, between the start line and the end line.
  const detalhe = (...minutos: number[]) =>
    linhaDoTempoDoRastro(minutos.map(minuto => ({ ...a(0), em: em(minuto) })))[1]?.detalhe
  expect(detalhe(0, 10, 20)).toBe('parado no mesmo local (raio de 40 m)')
  // Of the intervals 10, 120 and 10 minutes, only the 120 counts as silence, hence 2h00 and not
  // 2h20.
  expect(detalhe(0, 10, 130, 140)).toMatch(/ — sem notícia do celular em 2h00 deste tempo$/)
})

// The pixel length is the label divided by the scale: 500 m at 3 m per pixel is about 167, 25 m at
// 0.05 is 500, and 2 km at 20 is 100.
test.each([
  [3, '500 m', 500 / 3],
  [0.05, '25 m', 500],
  [20, '2 km', 100],
])('a escala de um desenho a %d m por ponto', (metrosPorPx, rotulo, px) => {
  expect(escalaDoDesenho(metrosPorPx)).toEqual({ rotulo, px: expect.closeTo(px, 1) })
})

test('um ponto só se desenha no meio de 50 m', () => {
  // A lone point has no extent to scale by, so 50 m is spread over the shorter side less both
  // margins: 560 - 2 × 64 = 432.
  expect(projecaoDoTrajeto([AQUI], 1000, 560, 64)).toMatchObject({
    pontos: [{ x: 500, y: 280 }],
    metrosPorPx: expect.closeTo(50 / 432),
  })
})

/**
 * The name carries markup on purpose, so the report test can tell whether it was escaped. The
 * address lies 10 m from the first stop, close enough to be matched to it.
 */
const PAPEL = {
  dia: '2026-06-10',
  diaAte: '2026-06-10',
  horaDe: '08:00',
  horaAte: '18:00',
  nome: 'Ana <b>Lima</b>',
  marca: { empresa: 'Exemplo', cor: '#4f46e5', logoDataUrl: null, sublinha: null },
  enderecos: [{ ...a(10), endereco: 'Rua das Laranjeiras, 100' }],
}

test('o papel traz cada parada com o endereço, e nada do que se digitou vira HTML', () => {
  const html = montarRelatorioDeTrajeto({ ...PAPEL, pontos: andando(900) })!
  expect(html).toContain('Parada 2 — ficou 6 min')
  expect(html).toContain('Rua das Laranjeiras, 100')
  expect(html).toContain('09:40–09:46')
  expect(html).not.toContain('<b>Lima</b>')
  // A point without a valid coordinate leaves nothing to report, and the answer is null instead of
  // an empty page.
  expect(montarRelatorioDeTrajeto({ ...PAPEL, pontos: [{ lat: Number.NaN, lng: 0, em: em(0) }] })).toBeNull()
})

test('o mapa de ruas cobre a folha inteira; sem um dos quadros, fica o desenho', async () => {
  const { quadros, projetar } = enquadrar([a(0), a(900)], 1000, 666)
  // Quadros are 256 wide. The leftmost must begin at or before 0 and the rightmost must end at or
  // after 1000, or a strip of paper would stay blank.
  expect(Math.min(...quadros.map(({ x }) => x))).toBeLessThanOrEqual(0)
  expect(Math.max(...quadros.map(({ x }) => x + 256))).toBeGreaterThanOrEqual(1000)
  // All the points share one longitude, so each falls at the middle of the 1000 width.
  expect(projetar(a(450)).x).toBeCloseTo(500)

  const trajeto = { pontos: andando(900), paradas: [] }
  const buscar = vi.fn(async () => 'data:image/png;base64,AA')
  expect(await trajetoNasRuas(trajeto, 1000, 666, buscar)).toContain('data:image/png')
  // Just one request fails and the rest succeed, yet the whole street map is given up.
  buscar.mockRejectedValueOnce(new Error('sem rede'))
  expect(await trajetoNasRuas(trajeto, 1000, 666, buscar)).toBeNull()
})

test('o período vale pelo relógio daqui, até o último segundo', () => {
  const ponto = (instante: string) => ({ uid: 'u', nome: '', ...AQUI, precisaoM: 5, dia: '2026-06-10', em: instante })
  // At UTC-3 these are 18:00:59.5, 07:59:59, 08:00:00 and 18:01:00. The period 08:00 to 18:00
  // includes the whole of its last minute, so the first and third stay, and they come back in time
  // order.
  const pontos = ['2026-06-10T21:00:59.500Z', '2026-06-10T10:59:59Z', '2026-06-10T11:00:00Z', '2026-06-10T21:01:00Z']
  expect(pontosDoPeriodo(pontos.map(ponto), PAPEL).map(p => p.em)).toEqual([pontos[2], pontos[0]])
  expect(erroNoPeriodo({ ...PAPEL, diaAte: '2026-06-09' })).toBe('A data final vem antes da inicial.')
  expect(erroNoPeriodo({ ...PAPEL, diaAte: '2026-12-09' })).toMatch(/^O histórico guarda 90 dias/)
})

// A lista de atenção

const NADA: OQueSeVigia = {
  rondas: [],
  execucoes: [],
  vistorias: [],
  checklists: [],
  checklistsFeitos: [],
  posicoes: [],
  rotas: [],
  baterias: new Map(),
  equipes: new Map(),
}
/** Quarta-feira, 15:00 no relógio daqui. */
const AGORA = Date.parse('2026-06-10T18:00:00Z')
/**
 * Builds a position whose last signal is the given number of minutes before AGORA.
 */
const sinalHa = (minutos: number): PosicaoAoVivo => ({
  uid: 'ana',
  nome: 'Ana',
  role: 'Colaborador',
  ...AQUI,
  precisaoM: 9,
  em: new Date(AGORA - minutos * 60_000).toISOString(),
})

// Covers both sides of the limits: 15 minutes is silent and 16 warns; 13 hours is past the window,
// so even 5% raises nothing; 14% is enough to explain a silence, but with a live signal it is low
// without being critical.
test.each([
  ['no limite', 15, null, null],
  ['sem sinal', 16, null, ['Ana sem sinal há 16 min (app fechado ou GPS desligado).', false]],
  ['de ontem', 13 * 60, 5, null],
  ['apagado', 70, 14, ['Ana sem sinal há 70 min — estava com 14% de bateria: provavelmente descarregou.', true]],
  ['quase', 5, 14, ['Ana está com 14% de bateria e não está carregando — avise para pôr no carregador.', false]],
])('um telefone %s', (_, minutos, nivel, esperado) => {
  const baterias = new Map(nivel === null ? [] : [['ana', { nivel, carregando: false }]])
  const itens = listaDeAtencao({ ...NADA, posicoes: [sinalHa(minutos)], baterias }, AGORA)
  expect(itens.map(({ texto, grave }) => [texto, grave])).toEqual(esperado ? [esperado] : [])
})

// Ninety minutes before 15:00 puts the last signal at 13:30. An exit at 13:29 or 14:40 explains
// the silence; one at 13:20 does not, because the phone was still seen ten minutes later.
// Returning, or only going to lunch, also keeps the person on the map.
test.each([
  ['foi para casa', 'E07:00 S13:29', true],
  ['saiu no relógio, com o telefone já calado', 'E07:00 S14:40', true],
  ['saiu, e voltou a entrar', 'E07:00 S13:29 E13:30', false],
  ['está no almoço', 'E07:00 A13:29', false],
  ['depois da saída ainda se via no mapa', 'E07:00 S13:20', false],
])('de quem %s, o silêncio há 90 minutos (%s)', (_, batidas, saiu) => {
  const posicao = { ...sinalHa(90), funcionarioId: 'ana' }
  expect(semQuemSaiu([posicao], batidasDoTexto(batidas, '2026-06-10'))).toEqual(saiu ? [] : [posicao])
})

test('o nome do responsável só acompanha o que não se fez à hora em que ele estava de serviço', () => {
  // The leave begins at 07:00, between the 06:00 and 14:00 voltas, so one ronda can show both
  // outcomes on the same day.
  const deFolga = { deMs: Date.parse('2026-06-10T07:00-03:00'), ateMs: Date.parse('2026-06-11T19:00-03:00') }
  const nara = { funcionarioId: 'nara', nome: 'Nara', lotada: true as const }
  const daNara = { postoId: 'p', funcionarioId: 'nara', funcionarioNome: 'Nara', status: 'Ativo' as const }
  const ronda = { ...daNara, id: 'r', nome: 'Muro', clienteId: null, checkpoints: [], horarios: ['06:00', '14:00'] }
  const checklist = { ...daNara, id: 'c', nome: 'Portaria', horaLimite: '14:00', criadoEm: '2026-01-01' }
  const ditos = (pessoas: EquipeDaRonda['pessoas']) =>
    listaDeAtencao(
      { ...NADA, rondas: [ronda], checklists: [checklist], equipes: new Map([['p', { id: 'p', pessoas }]]) },
      AGORA,
    ).map(({ texto }) => texto.endsWith(' — resp.: Nara.'))
  expect(ditos([nara])).toEqual([true, true, true])
  // The 06:00 volta precedes the leave and keeps the name; the 14:00 volta and the checklist due
  // at 14:00 fall inside it and lose the name.
  expect(ditos([{ ...nara, fora: [deFolga] }])).toEqual([true, false, false])
  // A known equipe with no people also drops the name, unlike a posto missing from the map, where
  // the recorded name stays.
  expect(ditos([])).toEqual([false, false, false])
})

test('a bateria é a do último telefone, e não a do computador', () => {
  const aparelho = (plataforma: string, bateria: number, hora: string) => ({
    usuarioUid: 'ana',
    plataforma,
    bateria,
    bateriaEm: `2026-06-10T${hora}:00Z`,
  })
  // The computer has the newest reading and is passed over; of the two phone readings, the 11:00
  // one wins with 30%.
  const dela = [aparelho('Android', 40, '10:00'), aparelho('Android', 30, '11:00'), aparelho('Windows', 90, '12:00')]
  expect(bateriasDaEquipe(dela as never)).toEqual(new Map([['ana', { nivel: 30, carregando: false }]]))
})

test('a cor do marcador', () => {
  // Each pair straddles a limit: up to 5 minutes is `agora`, up to 15 `ha-pouco`, and from 16
  // `parada`, the same minute at which the list starts reporting a lost signal.
  expect([5, 6, 15, 16].map(minutos => frescorDa(sinalHa(minutos), AGORA))).toEqual([
    'agora',
    'ha-pouco',
    'ha-pouco',
    'parada',
  ])
})

test('rondas, checklists e rotas atrasados entram, o grave primeiro', () => {
  const ronda = (nome: string, dados: Partial<Ronda>): Ronda => ({
    id: nome,
    nome,
    clienteId: null,
    postoId: null,
    funcionarioId: null,
    funcionarioNome: 'Beto',
    checkpoints: [],
    status: 'Ativo',
    ...dados,
  })
  const visita = (chegou: number, saiu: number) => ({
    postoId: 'p',
    chegadaEm: em(chegou),
    saidaEm: em(saiu),
    obrigacoes: [],
  })
  // With a minimum of 10, the 4-minute visit counts as relâmpago and the 20-minute one does not.
  const rota = { supervisorNome: 'Caio', horaInicio: '14:00', permanenciaMinMin: 10 }
  const itens = listaDeAtencao(
    {
      ...NADA,
      rondas: [
        ronda('Muro', { horarios: ['14:00', '15:00', '20:00'] }),
        ronda('Parada', { horarios: ['14:00'], status: 'Inativo' }),
        ronda('Antiga', { horaFim: '15:00' }),
      ],
      checklists: [
        { id: 'c1', nome: 'Portaria', postoId: 'a', horaLimite: '15:00', status: 'Ativo', criadoEm: '2026-01-01' },
        { id: 'c2', nome: 'Visita', horaLimite: '10:00', paraVisita: true, criadoEm: '2026-01-01' },
      ],
      // O supervisor usou-o noutro posto da rota.
      checklistsFeitos: [{ checklistId: 'c1', data: '2026-06-10', visitaPostoId: 'b', status: 'concluido' }] as never,
      rotas: [
        { rota, execucao: null },
        { rota, execucao: { status: 'em_andamento', visitas: [visita(0, 4), visita(10, 30)] } },
      ] as never,
    },
    AGORA,
  )
  // Left out are the 20:00 volta, still ahead, the inactive ronda and the checklist meant for
  // visits. The 15:00 volta comes last although rondas are built first, because it is the only
  // item that is not grave.
  expect(itens.map(({ texto }) => texto)).toEqual([
    'Volta das 14:00 da ronda "Muro" não foi realizada — resp.: Beto.',
    'Ronda "Antiga" (até 15:00) não foi concluída hoje — resp.: Beto.',
    'Checklist "Portaria" (até 15:00) não foi preenchido hoje.',
    'Rota de visitas de Caio (prevista 14:00) ainda não foi iniciada.',
    '⚡ Rota de Caio: 1 visita(s) relâmpago — ficou menos de 10min no posto.',
    'Volta das 15:00 da ronda "Muro" está na hora — aguardando o guarda iniciar.',
  ])
})

test('três alertas iguais ficam numa linha, no lugar do primeiro; dois, cada um na sua', () => {
  const item = (texto: string, especie?: ItemDeAtencao['especie']): ItemDeAtencao => ({
    assunto: 'checklist',
    texto,
    especie,
    grave: true,
  })
  // With the extra item added below there are two of rota, three of checklist and one without
  // especie, so each outcome of the grouping appears once.
  const itens = [item('a', 'rota'), item('b', 'checklist'), item('c'), item('d', 'checklist'), item('e', 'checklist')]
  expect(juntarIguais([...itens, item('f', 'rota')]).map(({ titulo, itens }) => titulo ?? itens[0]?.texto)).toEqual([
    'a',
    'f',
    '3 checklists não preenchidos',
    'c',
  ])
})
