// @vitest-environment happy-dom

import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '../avisos/toasts'
import { BotaoDeExportar } from './BotaoDeExportar'

test('uma exportação que falha diz por quê', async () => {
  // Being async, it rejects instead of throwing at the click, which is the path the component's
  // await has to catch.
  const exportar = async () => {
    throw new Error('A leitura parou no meio.')
  }
  render(
    <ProvedorDeAvisos>
      <BotaoDeExportar exportar={exportar} feito="Lista exportada!" />
    </ProvedorDeAvisos>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Exportar CSV' }))
  // The notice appears only after the rejection settles, hence the waiting query; the absence
  // below is checked after it.
  expect(await screen.findByText('A leitura parou no meio.')).toBeTruthy()
  expect(screen.queryByText('Lista exportada!')).toBeNull()
})
