/*
 * Checks the rules of requests as plain functions: reading hours, validating and cleaning answers,
 * filling in the configuration, ordering the queue and measuring response times. The day is passed
 * in as HOJE wherever a result depends on it, so the outcome doesn't change with the date of the
 * run. Queue tests send raw records through lerPedidosDoPortal first, because ordering, labels and
 * statistics work on what it returns. Messages are compared in full, so rewording one means
 * changing its case here.
 */
import { expect, test } from 'vitest'
import { normalizarConfigDosPedidos } from './configuracao'
import {
  linhasDosDados,
  normalizarHorarios,
  palavraAcusatoria,
  resumoDosDados,
  validarDadosDoPedido,
} from './dadosDoPedido'
import {
  estatisticasDosPedidos,
  lerPedidosDoPortal,
  ordenarPedidosDoPortal,
  pedidoNaVisao,
  rotuloDoPrazo,
} from './fila'
import type { PedidoDoPortal } from './tipos'

const HOJE = '2026-06-30'

// A colon with nothing after it reads as a full hour, so "07: 19:00" gives two times. "7:5" is
// refused instead of being guessed as 07:05 or 07:50, and nine hours in a row are refused as well.
test.each([
  ['7h, 19h30', '07:00, 19:30'],
  ['7', '07:00'],
  ['07: 19:00', '07:00, 19:00'],
  ['24:00', null],
  ['7:5', null],
  ['1 2 3 4 5 6 7 8 9', null],
  ['amanhã', null],
])('os horários "%s" se leem %s', (escrito, lido) => expect(normalizarHorarios(escrito)).toBe(lido))

/**
 * Valid as it stands, like MES below. Cases that change one field of it can fail only because of
 * that field.
 */
const PONTO = { dia: HOJE, horarios: '7h' }
const MES = { mes: '2026-06', problema: 'outro', texto: 'Faltou a extra' }
/**
 * Lacks the material: alone it must fail, and adding item is enough for it to pass.
 */
const PERDA = { dia: HOJE, texto: 'Ficou no ônibus' }

// The one-year limit includes its last day: from 2026-06-30, 2025-06-30 passes and 2025-06-29
// doesn't. 2026-02-30 has the right shape but isn't a real day. "__proto__" makes sure a name
// inherited by plain objects isn't taken for an option. An array instead of an object counts as
// having no answers, so the first missing field is reported.
test.each([
  ['ponto_esquecido', { ...PONTO, dia: '2025-06-30' }, null],
  ['ponto_esquecido', { ...PONTO, dia: '2025-06-29' }, '"Dia" passou de um ano. Fale com o RH.'],
  ['ponto_esquecido', { ...PONTO, dia: '2026-07-01' }, '"Dia" não pode ser depois de hoje.'],
  ['ponto_esquecido', { ...PONTO, dia: '2026-02-30' }, '"Dia" não é uma data que existe.'],
  ['ponto_esquecido', [], 'Preencha "Dia".'],
  ['pagamento', MES, null],
  ['pagamento', { ...MES, mes: '2026-07' }, '"De que mês" não pode ser um mês que ainda não chegou.'],
  ['pagamento', { ...MES, mes: '2026-13' }, 'Escolha o mês em "De que mês".'],
  ['pagamento', { ...MES, problema: '__proto__' }, 'Escolha uma opção em "O que aconteceu".'],
  ['pagamento', { ...MES, texto: 'oi, ' }, 'Conte um pouco mais em "Conte o que você viu".'],
  ['material_perda', PERDA, 'Escolha o material da lista ou escreva qual é.'],
  ['material_perda', { ...PERDA, item: 'Boné' }, null],
  ['material_perda', { ...PERDA, material: '../x' }, 'Escolha o material da lista.'],
] as const)('um pedido de %s com %o', (tipo, dados, erro) => {
  const conferido = validarDadosDoPedido(tipo, dados, HOJE)
  expect(conferido.ok ? null : conferido.erro).toBe(erro)
})

const PAPEL = { assunto: 'documento', sobre: 'Documento de identidade' }
const SEM_TEXTO = 'Preencha "Conte o que você precisa".'

// The third value says whether a file comes along. A file replaces the text only when sobre isn't
// blank and either assunto is documento or sobre starts with "Minha ficha: ", as in
// dispensaOTexto.
test.each([
  ['a foto do papel', PAPEL, true, null],
  ['a foto do papel com uma palavra', { ...PAPEL, texto: 'Foto' }, true, null],
  ['a foto do que falta na ficha', { assunto: 'outro', sobre: 'Minha ficha: Documento de identidade' }, true, null],
  ['o papel sem a foto', PAPEL, false, SEM_TEXTO],
  ['uma foto que não diz de que papel é', { assunto: 'documento', sobre: ' ' }, true, SEM_TEXTO],
  ['uma foto de outro assunto', { assunto: 'escala', sobre: 'Sábado' }, true, SEM_TEXTO],
])('quem manda %s escreve só se for preciso', (_, dados, comArquivo, erro) => {
  const conferido = validarDadosDoPedido('duvida', dados, HOJE, comArquivo)
  expect(conferido.ok ? null : conferido.erro).toBe(erro)
})

test('o que o tipo não pergunta fica de fora, e o que se guarda se lê', () => {
  // The type doesn't ask for x, so it is dropped, and "7h" is stored as "07:00". In texto, four
  // line breaks shrink to two, and the outer spaces and the invisible direction mark disappear.
  const pedido = validarDadosDoPedido(
    'ponto_esquecido',
    { ...PONTO, texto: ' a\r\n\r\n\r\n\r\nb\u202e ', x: '1' },
    HOJE,
  )
  expect(pedido).toEqual({ ok: true, dados: { dia: HOJE, horarios: '07:00', texto: 'a\n\nb' } })
  // A value outside the options is shown as stored, and an empty answer gives no line.
  expect(linhasDosDados('pagamento', { mes: '2026-06', problema: 'sumiu', texto: '' })).toEqual([
    { rotulo: 'De que mês', valor: 'junho de 2026' },
    { rotulo: 'O que aconteceu', valor: 'sumiu' },
  ])
  const troca = { material: 'almox_7', motivo: 'gasto' }
  expect(resumoDosDados('uniforme_troca', troca, { almox_7: 'Bota' })).toBe('Bota · Está gasto')
  // Without the map of names, the material is left out of the summary; its raw id isn't shown.
  expect(resumoDosDados('uniforme_troca', troca)).toBe('Está gasto')
  expect([palavraAcusatoria('Isso é MENTIRA.'), palavraAcusatoria('Não deu para confirmar.')]).toEqual([
    'MENTIRA',
    null,
  ])
})

test('a configuração sai inteira, seja o que for que se guardou', () => {
  // Gives u0 to u11. In decidem below, "u 1" is dropped, the repeated u0 counts once and the list
  // stops at ten, leaving u0 to u9.
  const ids = Array.from({ length: 12 }, (_, i) => `u${i}`)
  const { tipos, respostas, diasParaSubir } = normalizarConfigDosPedidos({
    tipos: {
      perda_do_celular: { ligado: false, aceitaAnexo: true },
      duvida: { ligado: false, prazoDias: 90, decidem: ['u 1', 'u0', ...ids] },
    },
    respostas: { duvida: [{ titulo: 'A', texto: 'a' }, { titulo: 'B' }, { titulo: 'C', texto: 'c' }], pagamento: [] },
  })
  // This type stays on and without attachments, whatever was saved for it.
  expect(tipos.perda_do_celular).toMatchObject({ ligado: true, aceitaAnexo: false })
  expect(tipos.duvida).toMatchObject({ ligado: false, prazoDias: 30, decidem: ids.slice(0, 10) })
  // Ids come from the saved position: the second answer has no text and is dropped, yet the third
  // is still r3.
  expect(respostas.duvida.map(({ id }) => id)).toEqual(['r1', 'r3'])
  // A list saved as empty stays empty, while the unreadable configuration below gets one default
  // answer.
  expect([respostas.pagamento, diasParaSubir]).toEqual([[], 1])
  expect(normalizarConfigDosPedidos('x').respostas.pagamento).toHaveLength(1)
})

const pedido = (id: string, mudancas: Partial<PedidoDoPortal>): Partial<PedidoDoPortal> => ({
  id,
  tipo: 'duvida',
  estado: 'recebido',
  aberto: true,
  criadoEm: '2026-06-29T10:00:00Z',
  ...mudancas,
})

test('na fila, o urgente e o que vence antes vêm primeiro, e o que espera a pessoa não está atrasado', () => {
  const fila = ordenarPedidosDoPortal(
    lerPedidosDoPortal([
      pedido('parado', { estado: 'devolvido', prazoEm: '2026-06-01' }),
      pedido('amanha', { prazoEm: '2026-07-02' }),
      pedido('vencido', { prazoEm: '2026-06-29', responsavelUid: 'eu' }),
      pedido('fechado', { estado: 'resolvido', aberto: false }),
      pedido('urgente', { urgente: true, estado: 'enviado', prazoEm: HOJE }),
      { id: 'estragado' },
    ]),
  )
  // The urgent request comes before one already overdue. The returned one sits after those with
  // running deadlines despite its older date, closed ones come last, and the record with only an
  // id never reaches the queue.
  expect(fila.map(({ id }) => id)).toEqual(['urgente', 'vencido', 'amanha', 'parado', 'fechado'])
  // 2026-06-30 is a Tuesday, so Thursday 2026-07-02 is two working days away.
  expect(fila.map(um => rotuloDoPrazo(um, HOJE).texto)).toEqual([
    'Vence hoje',
    'Venceu em 29/06/2026',
    '02/07/2026 · 2 dias úteis',
    'Parado: espera a pessoa',
    '',
  ])
  const na = (visao: 'vencidos' | 'novos' | 'meus') =>
    fila.filter(um => pedidoNaVisao(um, visao, HOJE, 'eu')).map(({ id }) => id)
  // The returned request isn't overdue although its date has passed, and neither is the one due
  // today. Only the request in the enviado state counts as new.
  expect([na('vencidos'), na('novos'), na('meus')]).toEqual([['vencido'], ['urgente'], ['vencido']])
})

test('quanto se demora a responder, pela mediana de baixo', () => {
  // Creation is at 10:00 UTC, so deciding at 10 + horas gives waits of 1, 2, 3 and 10 hours. Month
  // 5 is June, since Date.UTC counts from zero.
  const respondidos = [1, 2, 3, 10].map(horas =>
    pedido(String(horas), {
      estado: 'resolvido',
      aberto: false,
      decididoEm: new Date(Date.UTC(2026, 5, 29, 10 + horas)).toISOString(),
    }),
  )
  const numeros = estatisticasDosPedidos(lerPedidosDoPortal([...respondidos, pedido('x', { tipo: 'pagamento' })]))
  // With four values the median takes the lower middle one, 2, not the average of 2 and 3. The
  // pagamento request has no decision and stays out of respondidos.
  expect(numeros).toMatchObject({ respondidos: 4, medianaHoras: 2, maisPedido: { tipo: 'duvida', quantos: 4 } })
  // With no requests the figures are null, so an absent median can't be read as zero hours.
  expect(estatisticasDosPedidos([])).toMatchObject({ medianaHoras: null, maisPedido: null })
})
