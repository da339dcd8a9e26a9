import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('a lista das contas guarda as colunas escolhidas e vai para o papel', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/despesas?f=pagas')
  const coluna = pagina.getByRole('columnheader', { name: 'Classificação' })
  await expect(coluna).toBeVisible()
  await pagina.getByRole('button', { name: 'Colunas' }).click()
  await pagina.getByRole('group', { name: 'Mostrar nesta lista' }).getByText('Classificação').click()
  await pagina.reload()
  await pagina.getByRole('button', { name: 'Colunas · 2 de 3' }).click()
  await expect(coluna).toHaveCount(0)
  await pagina.getByRole('button', { name: 'Voltar ao padrão' }).click()
  await expect(coluna).toBeVisible()

  await pagina.getByRole('button', { name: 'Imprimir' }).click()
  const aberta = pagina.waitForEvent('popup')
  await pagina.getByRole('menuitem', { name: 'Por centro de custo' }).click()
  await expect((await aberta).getByText('Recorte deste relatório: Pagas')).toBeVisible()
})
