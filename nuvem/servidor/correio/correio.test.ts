import { afterAll, beforeEach, expect, test } from 'vitest'
import { abrirServidorDosTestes } from '../paraTestes'
import { Correio } from './correio'
import { abrirSmtpDeTeste } from './paraTestes'

const smtp = await abrirSmtpDeTeste()
const { correio, banco } = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
afterAll(smtp.fechar)
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita' }))

const CARTA = { para: 'ana@cliente.example', assunto: 'Medição de março', texto: 'Segue a medição.' }
const correioCom = (variaveis: Record<string, string>) => new Correio(banco, { variaveis }, () => {})

test('a carta chega com os acentos e os bytes do anexo, e quem foi recusado é dito', async () => {
  const anexo = { nome: 'relatório.pdf', tipo: 'application/pdf', bytes: Uint8Array.from({ length: 256 }, (_, i) => i) }
  const para = [CARTA.para, 'inexistente@cliente.example']
  expect(await correio.enviar({ ...CARTA, para, anexos: [anexo] })).toEqual({ recusados: [para[1]] })
  expect(smtp.cartas).toMatchObject([{ para: [CARTA.para], assunto: CARTA.assunto, anexos: [anexo] }])
  await expect(correio.enviar({ ...CARTA, para: para[1]! })).rejects.toThrow('recusou a mensagem')
})

test('a rotina repetida, mesmo em dois servidores de uma vez, manda uma carta só; outro ambiente manda a sua', async () => {
  await Promise.all([correio, correioCom(smtp.variaveis)].map(c => c.enviarUmaVez('alfa', 'vagas/2026-03-01', CARTA)))
  expect(await correio.enviarUmaVez('alfa', 'vagas/2026-03-01', CARTA)).toEqual({ ok: true })
  expect(smtp.cartas).toHaveLength(1)
  await correio.enviarUmaVez('beta', 'vagas/2026-03-01', CARTA)
  expect(smtp.cartas).toHaveLength(2)
})

test.each([
  ['não configurado', correioCom({}), CARTA],
  ['sem-email', correio, { ...CARTA, para: [' '] }],
  ['o servidor de e-mail não respondeu', correioCom({ ...smtp.variaveis, SMTP_URL: 'smtp://127.0.0.1:1' }), CARTA],
  ['o servidor de e-mail recusou a mensagem', correio, CARTA],
])('a carta que não saiu (%s) sai na vez seguinte', async (motivo, primeiro, carta) => {
  smtp.modo = 'recusa'
  expect(await primeiro.enviarUmaVez('alfa', motivo, carta)).toEqual({ ok: false, motivo })
  smtp.modo = 'aceita'
  expect(await correio.enviarUmaVez('alfa', motivo, CARTA)).toEqual({ ok: true })
  expect(smtp.cartas).toHaveLength(1)
})

test('se a ligação cai depois de a carta ir inteira, ela não se repete nem se dá por enviada', async () => {
  const incerta = { ok: false, motivo: 'o servidor de e-mail não confirmou o envio' }
  smtp.modo = 'cai'
  expect(await correio.enviarUmaVez('alfa', 'cobrança', CARTA)).toEqual(incerta)
  smtp.modo = 'aceita'
  expect(await correio.enviarUmaVez('alfa', 'cobrança', CARTA)).toEqual(incerta)
  expect(smtp.cartas).toHaveLength(1)
})
