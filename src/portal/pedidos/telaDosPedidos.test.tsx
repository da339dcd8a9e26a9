// @vitest-environment happy-dom

import { ErroDaNuvem } from '@nuvem/comum/erros'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { FonteDoPortal, PedidoAoPortal } from '../moldura/fonteDoPortal'
import { ProvedorDoPortal } from '../moldura/ProvedorDoPortal'
import { memoriaVazia } from '../moldura/parteDoPortal'
import { TelaDosPedidos } from './TelaDosPedidos'

test('a resposta que não saiu continua escrita, ainda que nem o pedido se consiga reler', async () => {
  const dito = vi.spyOn(console, 'error').mockImplementation(() => {})
  let comRede = true
  let estado = 'devolvido'
  const pedir = vi.fn(async ({ acao }: PedidoAoPortal) => {
    if (!comRede) throw new ErroDaNuvem('unavailable', '')
    if (acao === 'responder') estado = 'recebido'
    return { id: 'p', titulo: 'Dúvida', protocolo: '1', estado, dados: [], linha: [], anexos: [], resposta: '' }
  })
  const fonte = { pedir, ler: async () => ({ ok: false, motivo: { codigo: '' } }) } as unknown as FonteDoPortal
  const nada = () => {}
  render(
    <ProvedorDoPortal
      fonte={fonte}
      guardado={memoriaVazia()}
      compartilhado={false}
      navegar={nada}
      perdeuAcesso={nada}
      sair={nada}
      base="/portal/alfa"
      caminho="pedidos/p"
      consulta=""
    >
      <TelaDosPedidos />
    </ProvedorDoPortal>,
  )
  const campo = await screen.findByLabelText<HTMLTextAreaElement>('A sua resposta')
  fireEvent.change(campo, { target: { value: 'Às 19h.' } })
  comRede = false
  fireEvent.click(screen.getByRole('button', { name: 'Responder' }))
  expect((await screen.findByRole('alert')).textContent).toContain('Sem internet')
  await vi.waitFor(() => expect(dito).toHaveBeenCalled())
  await act(async () => {})
  expect(screen.getByLabelText<HTMLTextAreaElement>('A sua resposta').value).toBe('Às 19h.')

  comRede = true
  fireEvent.click(screen.getByRole('button', { name: 'Responder' }))
  expect(await screen.findByText('Recebido pela empresa')).toBeTruthy()
})
