/*
 * Moves a faked clock from day to day, runs the 'lembrarImplantacoes' routine on a test server and
 * reads the addressees from a test mailbox. Server, mailbox and clock are shared by the whole
 * file, and the days must run in this order, since each expectation rests on what the earlier runs
 * left behind.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { caminhoDaImplantacao } from '../colecoes'
import { abrirLinkDeTeste, comecarImplantacao } from '../paraTestes'

const SEXTA = '2026-08-28T15:00:00Z'
const SEGUNDA = '2026-08-31T12:00:00Z'
const QUARTA = '2026-09-02T12:00:00Z'
const FERIADO = '2026-09-07T12:00:00Z'
// Date alone is faked, so the real timers still drive the waits of the server and the mail. The
// links are opened on this Friday.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date(SEXTA) })
afterAll(() => vi.useRealTimers())

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({
  variaveis: smtp.variaveis,
  enderecoPublico: 'https://sistema.example',
})
const pessoa = (nome: string) => ({ nome, email: `${nome.toLowerCase()}@x.com`, whatsapp: '' })

async function lembrarEm(dia: string): Promise<string[]> {
  vi.setSystemTime(new Date(dia))
  // Without this, the letters of earlier days would be counted again.
  smtp.cartas.length = 0
  await servidor.rotinas.rodar('lembrarImplantacoes')
  return smtp.cartas.flatMap(({ para }) => para).sort()
}

test('a pessoa de cada link é lembrada uma vez por parada, em dia útil, com um link que abre', async () => {
  await servidor.banco.gravar('orgs/um', { nome: 'Um' })
  await comecarImplantacao(servidor, 'um', 'Um')
  await abrirLinkDeTeste(servidor, 'um', 'unificado', { responsavel: pessoa('Ana') })
  await abrirLinkDeTeste(servidor, 'um', 'dp', { responsavel: pessoa('Bia') })
  await abrirLinkDeTeste(servidor, 'um', 'fiscal')

  expect(await lembrarEm(SEGUNDA)).toEqual([])
  expect(await lembrarEm(QUARTA)).toEqual(['ana@x.com', 'bia@x.com'])
  const daBia = smtp.cartas.find(({ para }) => para.includes('bia@x.com'))!
  expect(daBia.texto).toContain('Falta terminar: DP e RH.')
  const token = /implantacao\/(\w+)/.exec(daBia.texto)?.[1] ?? ''
  expect(await servidor.links.conferir('implantacao', token, 'origem')).toMatchObject({ alvo: 'um_dp' })
  expect(await lembrarEm('2026-09-03T12:00:00Z')).toEqual([])

  // Moving andouEm to Wednesday starts a new pause: the holiday stays silent, and Tuesday reminds
  // both people again.
  await servidor.banco.atualizar(caminhoDaImplantacao('um'), { andouEm: QUARTA })
  expect(await lembrarEm(FERIADO)).toEqual([])
  expect(await lembrarEm('2026-09-08T12:00:00Z')).toEqual(['ana@x.com', 'bia@x.com'])
})
