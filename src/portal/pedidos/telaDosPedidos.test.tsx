// @vitest-environment happy-dom

import { ErroDaNuvem } from '@nuvem/comum/erros'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { TelaMeusDados } from '../dados/TelaMeusDados'
import { PapeisQueFaltam } from '../documentos/PapeisQueFaltam'
import type { FonteDoPortal, PedidoAoPortal } from '../moldura/fonteDoPortal'
import { ProvedorDoPortal } from '../moldura/ProvedorDoPortal'
import { memoriaVazia } from '../moldura/parteDoPortal'
import { assuntosAbertos } from './assuntos'
import { normalizarConfigDosPedidos } from './configuracao'
import { TelaDosPedidos } from './TelaDosPedidos'
import { TelaPedir } from './TelaPedir'

afterEach(cleanup)

const nada = () => {}
interface NoPortal {
  /**
   * Loosely typed so that each test supplies just the functions its screen calls; `noPortal` casts
   * it to the full source.
   */
  fonte: object
  caminho?: string
  consulta?: string
  navegar?: (para: string | -1) => void
}
/**
 * Gives each render a fresh empty memory and a fixed base, `/portal/alfa`, which the navigation
 * test later strips from the paths.
 */
const noPortal = (tela: ReactNode, { fonte, caminho = '', consulta = '', navegar = nada }: NoPortal) =>
  render(
    <ProvedorDoPortal
      fonte={fonte as FonteDoPortal}
      guardado={memoriaVazia()}
      compartilhado={false}
      navegar={navegar}
      perdeuAcesso={nada}
      sair={nada}
      base="/portal/alfa"
      caminho={caminho}
      consulta={consulta}
    >
      {tela}
    </ProvedorDoPortal>,
  )

test('a resposta que não saiu continua escrita, ainda que nem o pedido se consiga reler', async () => {
  // Silences the expected error output and also serves as the signal, further down, that a failure
  // has been logged.
  const dito = vi.spyOn(console, 'error').mockImplementation(() => {})
  let comRede = true
  let estado = 'devolvido'
  // Reads `comRede` and `estado` at call time, so the test can cut the network between two clicks.
  // Just a successful `responder` moves the state to `recebido`, which makes the final text proof
  // that the second attempt got through.
  const pedir = vi.fn(async ({ acao }: PedidoAoPortal) => {
    if (!comRede) throw new ErroDaNuvem('unavailable', '')
    if (acao === 'responder') estado = 'recebido'
    return { id: 'p', titulo: 'Dúvida', protocolo: '1', estado, dados: [], linha: [], anexos: [], resposta: '' }
  })
  // `ler` fails throughout, so the request shown on screen has to come from `pedir`.
  const fonte = { pedir, ler: async () => ({ ok: false, motivo: { codigo: '' } }) }
  noPortal(<TelaDosPedidos />, { fonte, caminho: 'pedidos/p' })
  const campo = await screen.findByLabelText<HTMLTextAreaElement>('A sua resposta')
  fireEvent.change(campo, { target: { value: 'Às 19h.' } })
  comRede = false
  fireEvent.click(screen.getByRole('button', { name: 'Responder' }))
  expect((await screen.findByRole('alert')).textContent).toContain('Sem internet')
  await vi.waitFor(() => expect(dito).toHaveBeenCalled())
  // Lets pending updates settle before looking at the field; checking earlier could pass before a
  // late redraw had the chance to erase the text.
  await act(async () => {})
  expect(screen.getByLabelText<HTMLTextAreaElement>('A sua resposta').value).toBe('Às 19h.')

  comRede = true
  fireEvent.click(screen.getByRole('button', { name: 'Responder' }))
  expect(await screen.findByText('Recebido pela empresa')).toBeTruthy()
})

const RG = 'Documento de identidade'
/**
 * The subjects offered under an empty configuration, shared by the two tests below.
 */
const abertos = assuntosAbertos(normalizarConfigDosPedidos({}))

test('a foto de um papel sai sem uma palavra escrita', async () => {
  const pedir = vi.fn(async (_: PedidoAoPortal) => ({ id: 'p', recado: '', prazo: '' }))
  const ler = async () => ({ ok: true, dados: { abertos, lista: [], haMais: false } })
  const consulta = `assunto=documento&sobre=${RG}`
  noPortal(<TelaPedir />, { fonte: { pedir, ler }, caminho: 'pedir/duvida', consulta })
  const enviar = await screen.findByRole('button', { name: 'Enviar' })
  // With neither text nor file, this click must produce the alert. Adding the file then makes the
  // text optional and clears the alert without another click.
  fireEvent.click(enviar)
  expect(screen.getByRole('alert').textContent).toBe('Preencha "Conte o que você precisa".')
  const papel = new File(['%PDF-1.4'], 'rg.pdf', { type: 'application/pdf' })
  fireEvent.change(screen.getByLabelText('Foto ou documento'), { target: { files: [papel] } })
  expect(await screen.findByLabelText('Conte o que você precisa (se quiser)')).toBeTruthy()
  expect(screen.queryByRole('alert')).toBeNull()
  fireEvent.click(enviar)
  expect(await screen.findByText('Pedido enviado')).toBeTruthy()
  // The outer array must match in length, so this also proves that the first, refused click sent
  // nothing.
  expect(pedir.mock.calls).toMatchObject([
    [{ dados: { assunto: 'documento', sobre: RG }, anexos: [{ nome: 'rg.pdf' }] }],
  ])
})

test('a linha de um papel que já foi abre o pedido em que foi; a de outro, um pedido novo', async () => {
  const ir = vi.fn()
  // Matches the identity document through `sobre` and carries an attachment from the person's
  // side, so its lines should lead to this request instead of a new one.
  const enviado = { id: '1-A', estado: 'enviado', dados: { sobre: RG }, anexos: [{ lado: 'pessoa' }] }
  const validade = { validade: null, situacao: 'vencida', texto: 'Vencido' }
  const partes: Record<string, object> = {
    pedidos: { abertos, lista: [enviado], haMais: false },
    meusDados: { falta: [RG, 'Telefone'], validades: [{ ...validade, oQue: 'CNV' }], grupos: [] },
  }
  // Answers by the name of the part asked for; a part absent from `partes` comes back as a failed
  // read.
  const ler = async (acao: string) => (partes[acao] ? { ok: true, dados: partes[acao] } : { ok: false, motivo: {} })
  const papel = { porque: '', situacao: 'falta', validade: null } as const
  // Both screens share one provider, and so one list of requests, which lets the test compare how
  // each treats the same paper.
  const telas = (
    <>
      <PapeisQueFaltam papeis={[RG, 'ASO'].map(nome => ({ ...papel, papel: nome }))} />
      <TelaMeusDados pedirSaida={nada} />
    </>
  )
  noPortal(telas, { fonte: { ler }, navegar: ir })
  // Waits for the personal data to load first; otherwise the search below could settle for the
  // lines of the first screen alone.
  await screen.findByText('Telefone')
  for (const linha of await screen.findAllByRole('button', { name: /identidade|ASO|Telefone|CNV/ }))
    fireEvent.click(linha)
  // Clicks follow screen order: two missing papers, then identity document, phone and CNV from the
  // personal data. The identity document appears on both screens and leads to `1-A` twice. Paths
  // are decoded to compare readable text.
  expect(ir.mock.calls.map(([para]) => decodeURIComponent(para).replace('/portal/alfa/', ''))).toEqual([
    'pedidos/1-A',
    'pedir/duvida?assunto=documento&sobre=Entregar: ASO',
    'pedidos/1-A',
    'pedir/duvida?assunto=outro&sobre=Minha ficha: Telefone',
    'pedir/duvida?assunto=documento&sobre=CNV: mandar a nova',
  ])
})
