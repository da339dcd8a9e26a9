/*
 * Exercises assumirConversa against the test server, with the confirmation dialog replaced by a
 * mock so that the test decides each answer. A single conversation passes from nobody to Marta,
 * then Bia, then Caio, and each step starts from the owner left by the previous one.
 */
import { expect, test, vi } from 'vitest'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { conversaNaCaixa } from '../../conversas/conversaNaCaixa'
import type { Atendente, ConversaWhatsApp } from '../../tipos'
import { assumirConversa } from './assumirConversa'

vi.mock('@/data/ui/janelas/perguntas', () => ({ pedirConfirmacao: vi.fn() }))

const { servidor } = await entrarNoAmbienteDeTeste()
const { banco, uids } = servidor
const CAMINHO = 'orgs/alfa/wa_conversas/551133334444'
const eu = { uid: uids.Admin, nome: 'Marta' }
const bia = { uid: 'bia', nome: 'Bia' }
const caio = { uid: 'caio', nome: 'Caio' }
const passarPara = (atribuidoA: Atendente | null) => banco.atualizar(CAMINHO, { atribuidoA })
const dono = async () => (await banco.ler<ConversaWhatsApp>(CAMINHO))?.atribuidoA ?? null

test('de dois que assumem a mesma conversa, o segundo é avisado de quem a tem agora', async () => {
  const nova = {
    chave: '551133334444',
    telefone: '5511933334444',
    naoLidas: 0,
    status: 'aberta',
    visivelPara: ['fila'],
  }
  await banco.gravar(CAMINHO, nova)
  // É como a tela a viu: de ninguém.
  const vista = conversaNaCaixa('oficial', { id: '551133334444' })
  expect(await assumirConversa(vista, eu, true)).toBe(true)
  expect(await dono()).toEqual(eu)
  expect(pedirConfirmacao).not.toHaveBeenCalled()

  await passarPara(bia)
  // The first yes arrives after the conversation has moved from Bia to Caio, so that attempt rests
  // on an outdated owner and is redone; the second question names Caio and gets a no.
  vi.mocked(pedirConfirmacao)
    .mockImplementationOnce(async () => {
      await passarPara(caio)
      return true
    })
    .mockResolvedValueOnce(false)
  expect(await assumirConversa(vista, eu, true)).toBe(false)
  expect(vi.mocked(pedirConfirmacao).mock.calls.map(([pedido]) => pedido)).toMatchObject([
    { mensagem: expect.stringContaining('Bia') },
    { mensagem: expect.stringContaining('Caio') },
  ])
  // Releasing what someone else holds asks nothing and changes nothing.
  await assumirConversa(vista, eu, false)
  expect(await dono()).toEqual(caio)
})
