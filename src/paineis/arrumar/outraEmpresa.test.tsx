// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { blocosDoPainel } from '../quadro/arranjo/blocos'
import { CatalogoDeBlocos } from '../televisao/montar/CatalogoDeBlocos'
import { AcrescentarCartoes } from './AcrescentarCartoes'
import type { EdicaoDaLista } from './useEdicaoDaLista'

// Unmounts between cases; otherwise buttons left by the first case would be counted in the second.
afterEach(cleanup)

const nada = () => {}
const catalogo = blocosDoPainel(null)
const blocos = new Map(catalogo.map(bloco => [bloco.id, bloco]))

// The last column is how many add buttons each catalogue should still offer, given the one id
// already placed.
test.each([
  ['preso a uma empresa, pode ter outro ao lado, da outra', 'presenca-agora@limpa', 1],
  ['que segue a do cabeçalho, não se repete', 'presenca-agora', 0],
])('o cartão %s', (_, id, vezes) => {
  // Carries just the fields this test supplies, hence the double cast.
  const edicao = { pecas: [{ id }], blocos, mudar: nada, anunciar: nada } as unknown as EdicaoDaLista
  render(
    <>
      <AcrescentarCartoes edicao={edicao} />
      <CatalogoDeBlocos
        catalogo={catalogo}
        naParede={[id]}
        selecionada=""
        aoSelecionar={nada}
        aoAcrescentar={nada}
        aoArrastar={nada}
      />
    </>,
  )
  // Both catalogues are on screen together, so each is found by its own label wording.
  // queryAllByRole returns an empty list for zero matches, where getAllByRole would throw.
  expect(screen.queryAllByRole('button', { name: 'Pôr Presença agora no painel' })).toHaveLength(vezes)
  expect(screen.queryAllByRole('button', { name: /^Pôr .*: Presença agora$/ })).toHaveLength(vezes)
})
