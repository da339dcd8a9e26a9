/*
 * Checks the conversation rules with fixed inputs: phone normalisation, the 24-hour window and
 * sending hours, visibility labels, the choice of number for a reply, and the labels shown on
 * screen. The functions are called directly, with no server or rendering. Times count back from
 * one constant instant, so results do not depend on the day the tests run.
 */
import { expect, test } from 'vitest'
import type { ConversaWhatsApp } from '../tipos'
import { conversaNaCaixa } from './conversaNaCaixa'
import { duracaoCurta, janelaDoCliente, podeSairAgora, silencioDaJanela } from './janelas'
import { rotaDaResposta } from './rotaDaResposta'
import { assinarMensagem, itemDeEnvioLigado, rotuloDoStatusDoModelo } from './rotulos'
import { depoisDeMandar } from './tela/porMandar'
import {
  celularDaFicha,
  celularValido,
  chaveDaConversa,
  formatarTelefone,
  telefoneDaPlataforma,
  telefoneDeEnvio,
  telefoneGuardado,
  vinculoPeloTelefone,
} from './telefone'
import { etiquetasDeVisibilidade } from './visibilidade'

// Columns: what was typed, the conversation key, the number to send to, the readable form. The key
// leaves out the mobile's extra 9, so 21 99876-5432 and 21 9876-5432 share 552198765432, while the
// sending number has it. Without an area code, as in 998765432, there is no sending number.
test.each([
  ['(21) 99876-5432', '552198765432', '5521998765432', '(21) 99876-5432'],
  ['21998765432', '552198765432', '5521998765432', '(21) 99876-5432'],
  ['+55 21 99876-5432', '552198765432', '5521998765432', '(21) 99876-5432'],
  ['2198765432', '552198765432', '5521998765432', '(21) 9876-5432'],
  ['2133334444', '552133334444', '552133334444', '(21) 3333-4444'],
  ['998765432', '998765432', '', '998765432'],
  ['+51 987 654 321', '51987654321', '51987654321', '+51 987 654 321'],
  ['+1 415 555 2671', '14155552671', '14155552671', '+1 415 555 2671'],
  ['+47 12', '4712', '', '+47 12'],
  ['', '', '', ''],
])('telefone "%s"', (digitado, chave, envio, legivel) => {
  expect([chaveDaConversa(digitado), telefoneDeEnvio(digitado), formatarTelefone(digitado)]).toEqual([
    chave,
    envio,
    legivel,
  ])
  // Guardado e lido de volta, continua a ser o mesmo número.
  const guardado = telefoneGuardado(digitado)
  // Rows with no sending number are skipped, since they have nothing to send to after the round
  // trip.
  if (envio) expect([chaveDaConversa(guardado), telefoneDeEnvio(guardado)]).toEqual([chave, envio])
})

test('o número que a plataforma entrega sem o "+" não vira um celular daqui', () => {
  // These eleven digits could also be read as area code 51 plus a mobile. Coming from the
  // platform, 51 is the country code, so no 55 is put in front.
  expect(telefoneDeEnvio(telefoneDaPlataforma('51987654321'))).toBe('51987654321')
  expect(chaveDaConversa(telefoneDaPlataforma('555187654321'))).toBe('555187654321')
  // A landline gives an empty string; an old ten-digit mobile gains both the 55 and the 9.
  expect([celularValido('2133334444'), celularValido('5187654321')]).toEqual(['', '5551987654321'])
})

test('o dono de um número: primeiro o colaborador', () => {
  const pessoas = [
    { tipo: 'cliente', id: 'c', nome: 'Loja', telefone: '21998765432' },
    { tipo: 'funcionario', id: 'f', nome: 'Ana', telefone: '+55 21 9876-5432' },
  ] as const
  // The client comes first in the list and has the same number, yet the employee wins. Ana's
  // number lacks the 9 and still matches, so the comparison cannot be on raw digits.
  expect(vinculoPeloTelefone('(21) 99876-5432', pessoas)).toEqual({ tipo: 'funcionario', id: 'f', nome: 'Ana' })
  // Two empty phones must not count as a match, or a contact without a number would be tied to a
  // record without one.
  expect(vinculoPeloTelefone('', [{ ...pessoas[0], telefone: '' }])).toBeNull()
})

const DIA_MS = 86_400_000
/**
 * A fixed clock, passed to the functions as the current time.
 */
const AGORA = Date.parse('2026-12-01T12:00:00Z')
const ha = (ms: number) => new Date(AGORA - ms).toISOString()

test('a janela de 24 horas e as horas de cada envio', () => {
  expect(janelaDoCliente(ha(DIA_MS - 60_000), AGORA)).toEqual({ aberta: true, restanteMs: 60_000 })
  // At exactly 24 hours the remainder is 0 and the window is already closed; a missing or
  // unreadable start closes it too.
  for (const inicio of [ha(DIA_MS), '', 'ontem']) expect(janelaDoCliente(inicio, AGORA).aberta).toBe(false)
  expect([duracaoCurta(3_599_999), duracaoCurta(3_600_000)]).toEqual(['59min', '1h 0min'])
  // An unknown type falls back to the bulk hours, 8 to 21, so its silence runs from 21 to 8.
  expect([silencioDaJanela('outra'), silencioDaJanela('critica')]).toEqual([{ inicioH: 21, fimH: 8 }, null])
  const as = (hora: string) => Date.parse(`2026-12-01T${hora}:00-03:00`)
  // The closing hour is exclusive: 20:59 has hour 20 and goes out, 21:00 does not.
  expect(['07:30', '20:59', '21:00'].map(hora => podeSairAgora('transacional', as(hora)))).toEqual([true, true, false])
  expect([podeSairAgora('outra', as('07:30')), podeSairAgora('critica', as('03:00'))]).toEqual([false, true])
})

test('as etiquetas de cada um', () => {
  const crachas = Array.from({ length: 40 }, (_, i) => `c${i}`)
  const ana = { uid: 'ana', papel: 'Financeiro', ativo: true, grupoId: 'g', crachas, ehTriagem: true } as const
  expect(etiquetasDeVisibilidade(ana).slice(0, 3)).toEqual(['uid:ana', 'grupo:g', 'c0'])
  // Forty badges plus the other labels are cut to 30; the person's own and group labels come
  // first, so the cut spares them.
  expect(etiquetasDeVisibilidade(ana)).toHaveLength(30)
  expect(etiquetasDeVisibilidade({ ...ana, ativo: false })).toEqual([])
  expect(etiquetasDeVisibilidade({ uid: 'a', papel: 'Admin', ativo: true, ehTriagem: true })).toEqual([
    'admin',
    'uid:a',
    'fila',
  ])
})

const CONVERSA: Partial<ConversaWhatsApp> = {
  id: '552198765432',
  telefone: '5521998765432',
  nomePerfilWa: 'Ana',
  janelaClienteEm: ha(60_000),
}
const rota = (conversa: Partial<ConversaWhatsApp>, texto = ' Oi ') =>
  rotaDaResposta(conversaNaCaixa('oficial', conversa), texto, { orgId: 'org', agoraMs: AGORA })

test('a resposta vai pelo número da conversa, ou diz por que não vai', () => {
  expect(rota(CONVERSA)).toMatchObject({ ok: true, porta: 'whatsappEnviar', dados: { texto: 'Oi' } })
  // This phone's key differs from the conversation id, so the reply is refused rather than sent to
  // someone else.
  expect(rota({ ...CONVERSA, telefone: '5511988887777' })).toMatchObject({
    motivo: expect.stringContaining('não confere'),
  })
  expect(rota({ ...CONVERSA, janelaClienteEm: ha(DIA_MS) })).toMatchObject({
    motivo: expect.stringContaining('Janela de 24 h'),
  })
  expect(rota({ ...CONVERSA, id: '51987654321', telefone: '+51987654321' })).toMatchObject({ ok: true })
  // A contact that hides the number: its `lid_` id travels in the `telefone` field, and the key
  // comparison is skipped.
  const semNumero = { id: 'lid_BR.123', chave: 'lid_BR.123', telefone: '', janelaClienteEm: ha(0) }
  expect(rota(semNumero)).toMatchObject({ ok: true, dados: { telefone: 'lid_BR.123' } })
  expect(conversaNaCaixa('oficial', semNumero)).toMatchObject({ nome: 'Contato', telefoneLegivel: '' })
  // The digits in a group's address are not a phone, so none is shown and the person key stays
  // specific to this conversation.
  const doGrupo = conversaNaCaixa('qr', { id: 'g_1', tipo: 'grupo', jid: '123-4@grupo', nome: 'Posto' })
  expect(doGrupo).toMatchObject({ grupo: true, pessoa: 'qr:g_1', telefoneLegivel: '' })
  expect(rotaDaResposta(doGrupo, 'Oi', { orgId: 'org', agoraMs: AGORA })).toMatchObject({ porta: 'waQrAcao' })
  // The address is cut at the first ":" or "@", leaving 5521998765432.
  expect(conversaNaCaixa('qr', { id: '552198765432', jid: '5521998765432:3@x' })).toMatchObject({
    telefoneLegivel: '(21) 99876-5432',
    pessoa: 'tel:552198765432',
  })
})

test('assinatura, modelo e envios', () => {
  expect(assinarMensagem(' ana paula souza ', ' Oi ')).toBe('*ana P.:*\nOi')
  expect([assinarMensagem('', ' Oi '), assinarMensagem('Ana', 'Oi', false)]).toEqual(['Oi', 'Oi'])
  expect([rotuloDoStatusDoModelo(''), rotuloDoStatusDoModelo('PENDING'), rotuloDoStatusDoModelo('NOVO')]).toEqual([
    'Não existe na conta',
    'Em análise',
    'NOVO',
  ])
  // The general switch must be on as well as the item.
  expect([
    itemDeEnvioLigado({ ligado: true, itens: { a: true } }, 'a'),
    itemDeEnvioLigado({ itens: { a: true } }, 'a'),
  ]).toEqual([true, false])
})

test('o que se escreve enquanto a mensagem sai não se perde, nem deixa de ser uma nota', () => {
  expect(depoisDeMandar({ texto: 'Oi', nota: true }, 'Oi')).toEqual({ texto: '', nota: false })
  // Just the part already sent is removed; what remains is still a note.
  expect(depoisDeMandar({ texto: 'Oi\ne ainda', nota: true }, 'Oi')).toEqual({ texto: 'e ainda', nota: true })
  expect(depoisDeMandar({ texto: 'Outra', nota: false }, 'Oi')).toEqual({ texto: 'Outra', nota: false })
})

// The old `celular` field counts when `tel` is empty. A landline or two numbers in `tel` give an
// empty result instead of falling back to it.
test.each([
  ['(21) 98888-7777', '5521988887777'],
  ['', '5521900000000'],
  ['(21) 2222-3333', ''],
  ['(21) 98888-7777 / (21) 97777-6666', ''],
])('com o telefone "%s", o celular de uma ficha antiga só vale se ela não mostra outro número', (tel, vai) => {
  expect(celularDaFicha({ tel, celular: '21900000000' })).toBe(vai)
})
