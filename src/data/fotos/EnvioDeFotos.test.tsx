// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, onTestFinished, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { caminhoDaFotoDaVistoria } from '@/frota/fotos/caminhos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EnvioDeFotos } from './EnvioDeFotos'
import { descartarDaFila, guardarFotosNaFila } from './filaDeFotos'
import { tamanhoMaximoDaFoto } from './limites'

/**
 * One server and one signed-in environment serve both rows of the test.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
afterEach(cleanup)

// Each row gives the state of the device, the photo's name in the path and the advice the notice
// must carry.
test.each([
  ['com espaço', 'porta', 'O aparelho continua a guardar'],
  ['cheio', 'teto', 'Não feche esta página'],
])('a foto que não sobe, no aparelho %s, diz por quê em qualquer tela', async (aparelho, parte, cuidado) => {
  await entrarNoTeste(servidor, 'Operacional')
  if (aparelho === 'cheio') {
    // A failing `put` imitates a full disk, leaving the queue unable to persist the photo, which
    // changes the advice.
    const cheio = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('cheio', 'QuotaExceededError')
    })
    // Restores `put` even if an assertion fails, so the failure does not leak into other tests.
    onTestFinished(() => cheio.mockRestore())
  }
  const caminho = caminhoDaFotoDaVistoria(lerOrgIdAtual(), servidor.uids.Operacional, 'v1', parte)
  // Exactly the limit is already too much, because the queue refuses sizes equal to or above it.
  const grande = Buffer.alloc(tamanhoMaximoDaFoto).toString('base64')
  await guardarFotosNaFila([{ caminho, dataUrl: `data:image/jpeg;base64,${grande}` }])
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <EnvioDeFotos />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  await screen.findByText(new RegExp(`ainda não sub.* \\(a foto passou do tamanho máximo.*${cuidado}`))
  // Empties the queue, so this photo is not counted in the next row.
  await descartarDaFila([caminho])
})
