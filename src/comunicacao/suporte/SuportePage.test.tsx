// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje, paraISO } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { SuportePage } from './SuportePage'
import type { PedidoDeSuporte } from './tipos'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
afterEach(cleanup)

/**
 * Sixty days back falls outside the period the page shows by default, which is what keeps
 * 'resolvido há muito' off the lists below.
 */
const HA_DOIS_MESES = paraISO(`${somarDias(hoje(), -60)}T12:00:00`)
/**
 * The document id is the subject with hyphens for spaces, so two fixtures with the same subject
 * would share one path. The defaults describe an open, unread request from RH in alfa, and dados
 * overrides what a case needs.
 */
const guardar = (assunto: string, dados: Partial<PedidoDeSuporte> = {}) =>
  banco.gravar(`pedidos_de_suporte/${assunto.replaceAll(' ', '-')}`, {
    orgId: 'alfa',
    autorUid: uids.RH,
    autorNome: 'Rosa',
    numero: 101,
    assunto,
    categoria: 'erro',
    urgencia: 'normal',
    situacao: 'novo',
    ultimaMensagemEm: HA_DOIS_MESES,
    naoLidoPeloCliente: true,
    ...dados,
  })
await guardar('aberto há muito')
await guardar('parado', { urgencia: 'parou' })
await guardar('resolvido agora', { situacao: 'resolvido', resolvidoEm: new Date().toISOString() })
await guardar('resolvido há muito', { situacao: 'resolvido', resolvidoEm: HA_DOIS_MESES })
await guardar('de outra pessoa', { autorUid: uids.Financeiro })
await guardar('de outra empresa', { orgId: 'beta' })

async function abrirTela(papel: 'RH' | 'Admin', endereco = '') {
  await entrarNoTeste(servidor, papel)
  render(
    <MemoryRouter initialEntries={[`/app/suporte${endereco}`]}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <SuportePage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
}
/**
 * Finds the subject by the break-words class that LinhaDoPedido puts on it, so changing that class
 * there empties these results.
 */
const naLista = () =>
  [...screen.getByRole('navigation', { name: 'Pedidos' }).querySelectorAll('button')].map(
    linha => linha.querySelector('.break-words')!.textContent,
  )

// In the second case the period starts today and ends yesterday, so no day fits and the resolved
// request drops out while the open ones stay. 'parado' comes first although its last message is as
// old as the others'. The request from beta appears for neither role.
test.each([
  ['RH', '', ['parado', 'aberto há muito', 'resolvido agora']],
  ['RH', `?de=${hoje()}&ate=${somarDias(hoje(), -1)}`, ['parado', 'aberto há muito']],
  ['Admin', '', ['parado', 'aberto há muito', 'de outra pessoa', 'resolvido agora']],
] as const)(
  'os pedidos que %s vê em "%s": os abertos sempre, os resolvidos só no período',
  async (papel, endereco, vistos) => {
    await abrirTela(papel, endereco)
    // The list is absent at first and getByRole throws until it is drawn, so waitFor keeps trying.
    // toEqual checks the order as well as the contents.
    await waitFor(() => expect(naLista()).toEqual(vistos))
    // Só quem pediu tem uma resposta por ler.
    expect(screen.queryAllByRole('img', { name: 'Resposta nova' })).toHaveLength(papel === 'RH' ? vistos.length : 0)
  },
)
