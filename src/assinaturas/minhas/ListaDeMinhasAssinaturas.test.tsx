// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { comDerivados } from '../servidor/naMesa'
import type { Envelope, Signatario } from '../tipos'
import { ListaDeMinhasAssinaturas } from './ListaDeMinhasAssinaturas'

/**
 * Awaited at the top of the module, so the session exists before the test renders. Its uid for RH
 * is what ties the signatory below to the person signed in.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('o documento que se assinou noutra aba já não pede a assinatura a quem volta a esta', async () => {
  // Writes to the same path both times, so the second call replaces the pending document with the
  // answered one. comDerivados is applied again at each write.
  const guardar = (resposta?: Partial<Signatario>) => {
    const eu = { id: 'rh', usuarioId: servidor.uids.RH, papel: 'assinar', canais: [], fatores: [], ...resposta }
    const envelope = { id: 'e1', titulo: 'Contrato', situacao: 'em_curso', signatarios: [eu] } as unknown as Envelope
    return servidor.banco.gravar(`orgs/${lerOrgIdAtual()}/assinaturas/e1`, comDerivados(envelope, agoraEmISO()))
  }
  await guardar()
  render(
    <MemoryRouter>
      <ProvedorDeAvisos>
        <ListaDeMinhasAssinaturas />
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )
  // Waits for the pending state before changing it; otherwise the first reading might already find
  // the answer, and the test would prove nothing.
  await screen.findByText('Para responder (1)')
  await guardar({ resposta: 'assinou', respondeuEm: agoraEmISO() })
  // Stands for coming back to the tab: no button is pressed, so the focus event has to bring the
  // new reading.
  dispatchEvent(new Event('focus'))
  await screen.findByText('Já respondidos (1)')
  // The wait above guarantees that the new list is on screen, so the absence can be checked at
  // once.
  expect(screen.queryByText('Para responder (1)')).toBeNull()
})
