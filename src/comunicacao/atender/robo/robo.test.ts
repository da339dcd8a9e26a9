/*
 * Checks the bot's decisions without a server: a message, a state and the settings go in, and the
 * actions come out as a short line of text. Every case counts from the same fixed instant, so the
 * ages of menus and calls are exact and the limits can be tested right at their edge. The later
 * tests cover opening hours, opt-out and text marks directly.
 */
import { expect, test } from 'vitest'
import { atendimentoPadrao, dentroDoExpediente } from './atendimento'
import { decidirAtendimento, type EstadoDoRobo } from './decidirAtendimento'
import { ehPedidoDeSaida, querReceberMassa } from './fala'
import { marcasDoWhatsApp } from './marcasDoWhatsApp'
import { estadoDoRobo } from './roboNaConversa'

// Uma terça-feira.
const as = (hora: string, dia = '2026-12-01') => Date.parse(`${dia}T${hora}:00-03:00`)
const AGORA = as('12:00')
const padrao = atendimentoPadrao('Alfa')
/**
 * Only the 'rh' option gets a group; the others keep a null one.
 */
const config = {
  ...padrao,
  ativa: true,
  opcoes: padrao.opcoes.map(opcao => (opcao.id === 'rh' ? { ...opcao, setorId: 'g-rh' } : opcao)),
}
/**
 * Weekday 2 opens at 14:00, so at noon on that Tuesday it is closed.
 */
const fechado = { ...config, expediente: [{ dia: 2, de: '14:00', ate: '18:00' }] }
const comMenu: EstadoDoRobo = { existe: true, menuAbertoEm: new Date(AGORA - 60_000).toISOString() }
/**
 * Exactly 30 minutes old, the first instant at which the menu no longer counts as open.
 */
const friou: EstadoDoRobo = { existe: true, menuAbertoEm: new Date(AGORA - 30 * 60_000).toISOString() }

const tipos = (texto: string, estado: EstadoDoRobo, com = config) =>
  decidirAtendimento(texto, com, estado, AGORA)
    .map(acao => ('texto' in acao ? `${acao.tipo}:${nomeDo(acao.texto)}` : acao.tipo))
    .join(' ')
/**
 * Turns a text back into the name of the setting it came from. The menu is assembled, not stored,
 * so it is known by the first word of its call, 'Para'. Other texts come out as they are.
 */
const nomeDo = (texto: string) =>
  Object.entries(config).find(([, valor]) => valor === texto)?.[0] ?? (texto.startsWith('Para') ? 'opcoes' : texto)

// The rows pin the order of the cases as well. 'quero falar com o RH' asks for a person before
// 'rh' can pick the sector, and 'pare com isso' is no opt-out, because only the whole message
// counts.
test.each<[string, EstadoDoRobo, string]>([
  ['oi', {}, 'responder:saudacao menu:opcoes'],
  ['2', friou, 'responder:saudacao menu:opcoes'],
  ['menu', comMenu, 'menu:opcoes'],
  ['opção 1', comMenu, 'encaminhar chamar-humano responder:transferindo'],
  ['quero meu contracheque', comMenu, 'encaminhar chamar-humano responder:transferindo'],
  ['9', comMenu, 'responder:naoEntendi menu:opcoes'],
  ['quero falar com o RH', comMenu, 'responder:transferindo chamar-humano'],
  ['Pare.', comMenu, 'marcar-saida responder:confirmacaoSaida'],
  ['pare com isso', comMenu, 'responder:naoEntendi menu:opcoes'],
  ['oi', { ...comMenu, naoPerturbe: true }, 'silenciar'],
  ['voltar', { ...comMenu, naoPerturbe: true }, 'desmarcar-saida responder:saudacao menu:opcoes'],
  ['2', { ...comMenu, automaticasSeguidas: 5 }, 'chamar-humano silenciar'],
  ['atendente', { ...comMenu, automaticasSeguidas: 5 }, 'responder:transferindo chamar-humano'],
  ['1', { ...comMenu, temDono: true }, 'silenciar'],
])('"%s" com %o: %s', (texto, estado, acoes) => expect(tipos(texto, estado)).toBe(acoes))

// The menu opened six minutes ago and the call came five minutes ago, so '2' is meant for the
// person called. With a menu opened one minute ago, newer than the call, '2' is a choice again. At
// 30 minutes the wait is over.
test('depois de chamar alguém o robô espera, até o contato pedir outro menu', () => {
  const ha = (minutos: number) => new Date(AGORA - minutos * 60_000).toISOString()
  const robo = { menuAbertoEm: ha(6), chamouHumanoEm: ha(5) }
  const diz = (texto: string, memoria: object) =>
    tipos(texto, estadoDoRobo({ status: 'aberta', robo: { ...robo, ...memoria } }, texto, AGORA))
  expect(diz('2', {})).toBe('silenciar')
  expect(diz('menu', {})).toBe('menu:opcoes')
  expect(diz('2', { menuAbertoEm: ha(1) })).toBe('encaminhar chamar-humano responder:transferindo')
  expect(diz('oi', { chamouHumanoEm: ha(30), menuAbertoEm: ha(31) })).toBe('responder:saudacao menu:opcoes')
})

// Runs at 71 and 72 hours, the two sides of the limit. 'posso voltar amanhã?' stays silent because
// 'voltar' asks for the menu only as the whole message, while 'menu' does so inside a sentence
// too.
test('quem é atendido por gente só volta ao robô se o pedir, se a conversa se resolver ou depois de 72 horas', () => {
  const ha = (horas: number) => new Date(AGORA - horas * 3_600_000).toISOString()
  const diz = (texto: string, horas: number, status: 'aberta' | 'resolvida' = 'aberta') =>
    tipos(texto, estadoDoRobo({ status, robo: { equipeAtendeuEm: ha(horas) } }, texto, AGORA))
  expect(['segue o boleto', 'é do início de maio', 'posso voltar amanhã?'].map(texto => diz(texto, 71))).toEqual([
    'silenciar',
    'silenciar',
    'silenciar',
  ])
  const recomeca = 'responder:saudacao menu:opcoes'
  expect([diz('quero o menu', 1), diz('Voltar', 1), diz('oi', 1, 'resolvida'), diz('oi', 72)]).toEqual([
    recomeca,
    recomeca,
    recomeca,
    recomeca,
  ])
  expect(diz('Sair', 1)).toBe('marcar-saida responder:confirmacaoSaida')
})

test('fora do expediente, a opção avisa que está fechado no lugar de dizer que chama alguém', () => {
  // 'Outro assunto' goes to the general queue, so there is no 'encaminhar' among the actions.
  expect(tipos('outro assunto', comMenu, fechado)).toBe('chamar-humano responder:foraDeHorario')
  expect(tipos('atendente', comMenu, fechado)).toBe('responder:transferindo chamar-humano responder:foraDeHorario')
})

// With the first option off, '1' picks the second, which gives its ready answer and ends without
// calling anyone.
test('as opções desligadas não contam, e a que encerra só responde', () => {
  const [rh, escala, ...outras] = config.opcoes
  const opcoes = [
    { ...rh!, ativa: false },
    { ...escala!, destino: 'encerrar' as const, respostaPronta: 'Veja no portal.' },
    ...outras,
  ]
  expect(tipos('1', comMenu, { ...config, opcoes })).toBe('responder:Veja no portal. silenciar')
})

// 30 November 2026 is a Monday, day 1. Its band covers 23:30 and 05:00 of that same Monday, not
// 05:00 on Tuesday. 7 December is also a Monday, closed as a holiday.
test('a faixa que passa da meia-noite vale só no dia dela; o feriado fecha o dia', () => {
  const noite = { expediente: [{ dia: 1, de: '22:00', ate: '06:00' }], feriados: ['2026-12-07'] }
  const abre = (hora: string, dia: string) => dentroDoExpediente(noite, as(hora, dia))
  expect([abre('23:30', '2026-11-30'), abre('05:00', '2026-11-30'), abre('05:00', '2026-12-01')]).toEqual([
    true,
    true,
    false,
  ])
  expect(abre('23:30', '2026-12-07')).toBe(false)
  // '8h' cannot be read as a time, so the band opens nothing, even at noon.
  expect(dentroDoExpediente({ expediente: [{ dia: 2, de: '8h', ate: '18:00' }], feriados: [] }, AGORA)).toBe(false)
})

test('só a mensagem inteira tira alguém das listas, e só VOLTAR o traz de volta', () => {
  expect([ehPedidoDeSaida('ME DESCADASTRE'), ehPedidoDeSaida('quero sair daqui'), ehPedidoDeSaida('')]).toEqual([
    true,
    false,
    false,
  ])
  expect(['Sair!', 'Voltar', 'vocês erraram de pessoa', 'posso voltar?'].map(querReceberMassa)).toEqual([
    false,
    true,
    null,
    null,
  ])
})

test('os sinais do WhatsApp viram negrito e itálico', () =>
  expect(marcasDoWhatsApp('Diga *sair* ou _menu_.')).toEqual([
    { texto: 'Diga ' },
    { texto: 'sair', marca: 'negrito' },
    { texto: ' ou ' },
    { texto: 'menu', marca: 'italico' },
    { texto: '.' },
  ]))
