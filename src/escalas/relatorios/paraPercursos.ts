import type { Locator, Page } from '@playwright/test'
import type { Dia } from '@/data/calendario/dias'

/** O papel que este botão abre. */
export async function papelDoBotao(botao: Locator): Promise<Page> {
  const [papel] = await Promise.all([botao.page().waitForEvent('popup'), botao.click()])
  await papel.locator('.folha').first().waitFor()
  return papel
}

/** O que o quadro impresso diz da pessoa em dias de um mesmo mês; nada, se ela não está nele. Não mexe em `pagina`. */
export async function letrasNoQuadro(pagina: Page, postoNome: string, nome: string, dias: Dia[]): Promise<string[]> {
  const aba = await pagina.context().newPage()
  await aba.goto(new URL(`/app/relatorios-escala?ver=papeis&mes=${dias[0]!.slice(0, 7)}`, pagina.url()).href)
  await aba.getByRole('combobox', { name: 'Posto' }).click()
  await aba.getByRole('option', { name: postoNome }).first().click()
  const papel = await papelDoBotao(aba.getByRole('button', { name: 'Quadro do posto' }))
  const linha = papel.getByRole('row').filter({ has: papel.getByRole('rowheader', { name: new RegExp(`^${nome}`) }) })
  const letras = await linha.locator('[data-dia]').allTextContents()
  await Promise.all([papel.close(), aba.close()])
  return letras.length ? dias.map(dia => letras[Number(dia.slice(8)) - 1]!) : []
}
