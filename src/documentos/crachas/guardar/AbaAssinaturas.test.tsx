// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { CrachasConfig } from '../tipos'
import { AbaAssinaturas } from './AbaAssinaturas'

/**
 * The session must exist before anything renders; `servidor` then serves to seed and to inspect
 * the stored documents.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const CONFIG = `orgs/${AMBIENTE_DE_TESTE}/config`

test('a assinatura de Eventos que ainda não se leu espera-se: não se diz que não há', async () => {
  const assinaturaEmpresa = { nome: 'Helena', rubricaDataUrl: 'data:image/png;base64,AA==' }
  // Only Eventos has a signature at the start, so what later appears in the badge config can only
  // come from the button.
  await servidor.banco.gravar(`${CONFIG}/eventos`, { assinaturaEmpresa })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <AbaAssinaturas config={null} empresas={[{ id: 'e1', nome: 'Atalaia', cnpj: '' }]} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Clicked right after rendering, without waiting for the Eventos config: the click has to hold
  // until that read arrives.
  fireEvent.click(screen.getByRole('button', { name: 'Aproveitar a de Eventos' }))
  // The write happens some time after the click, so the stored document is read again until it
  // matches.
  await waitFor(async () => {
    const guardada = await servidor.banco.ler<CrachasConfig>(`${CONFIG}/crachas`)
    expect(guardada?.assinaturas?.e1).toMatchObject(assinaturaEmpresa)
  })
})
