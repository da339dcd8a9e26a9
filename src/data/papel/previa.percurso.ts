/*
 * Opens the DRE print preview at phone size and checks that the table's last column header is
 * visible and that no lettering is reported as failing to shrink.
 */
import { letrasQueNaoEncolhem } from '@ferramentas/percursos/defeitos'
import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('no celular, o papel da DRE mostra-se inteiro, até à última coluna', async ({ abrir }) => {
  const celular = await abrir('financeiro', '/app/dre', CELULAR)
  await celular.getByRole('button', { name: 'Mais', exact: true }).click()
  await celular.getByText('Imprimir', { exact: true }).click()
  const ultima = celular.getByRole('dialog').frameLocator('iframe').getByRole('columnheader').last()
  // A ratio of 0.99 asks for practically the whole header cell, so a column cut at the edge fails.
  await expect(ultima).toBeInViewport({ ratio: 0.99 })
  expect(await letrasQueNaoEncolhem(celular)).toEqual([])
})
