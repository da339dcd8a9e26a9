// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FatorDeConfirmacao, Signatario } from '../../tipos'
import { DetalheDoDocumento } from './DetalheDoDocumento'
import { FaixaDaLixeira } from './FaixaDaLixeira'
import { ListaDeEvidencias } from './ListaDeEvidencias'

// Keeps the real exports of the module and replaces only useDoc. Vitest hoists this call above the
// imports, so the components under test receive the replaced hook.
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // A reading that has finished without an error but found no data and no copy on the device. The
  // last case relies on it to tell "not on this device" from "no longer exists".
  useDoc: () => ({ data: null, carregando: false, erro: null, semCopia: true }),
}))
afterEach(cleanup)

/**
 * The clock stands two days before apagarEm, from 29 to 31 December, hence the "2 dias" expected
 * below. The same dates with guardado true must show no countdown.
 */
const lixeira = (guardado: boolean) => (
  <FaixaDaLixeira
    lixeira={{ em: '2026-12-01T12:00:00.000Z', apagarEm: '2026-12-31T12:00:00.000Z' } as never}
    agoraIso="2026-12-29T12:00:00.000Z"
    guardado={guardado}
    ehAdmin
    ocupado={false}
    aoRestaurar={() => {}}
  />
)
/**
 * An empty, fully loaded list with one signer, so the requested factors alone decide the message.
 */
const semEvidencias = (...fatores: FatorDeConfirmacao[]) => (
  <ListaDeEvidencias
    evidencias={[]}
    signatarios={[{ id: 'p1', fatores } as Partial<Signatario> as Signatario]}
    nomesNaHora={new Map()}
    carregando={false}
    erro={null}
  />
)

// Each row gives the case name, the screen, a text that must appear and one that must not. The
// second text guards against a message that contradicts what is known.
test.each<[string, ReactNode, string, string]>([
  ['o que está na lixeira', lixeira(false), 'apagado de vez em 2 dias', 'não será apagado'],
  ['o que um processo guarda', lixeira(true), 'não será apagado', 'apagado de vez em'],
  ['só com o código', semEvidencias('cpf'), 'só o código de confirmação foi pedido', 'ainda'],
  ['com uma selfie por chegar', semEvidencias('selfie'), 'Nenhuma evidência neste documento', 'só o código'],
  [
    'sem sinal, o que não está no aparelho',
    <DetalheDoDocumento key="d" id="d1" aoVoltar={() => {}} />,
    'Sem sinal, este documento não está neste aparelho.',
    'não existe mais',
  ],
])('%s diz o que se sabe, e nada ao contrário', (_, tela, diz, naoDiz) => {
  // Takes the text of the whole container, so a phrase matches even when it is split between
  // elements.
  const { textContent } = render(tela).container
  expect(textContent).toContain(diz)
  expect(textContent).not.toContain(naoDiz)
})
