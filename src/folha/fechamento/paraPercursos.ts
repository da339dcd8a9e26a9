import { escolherEmpresa } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

/** Como se a empresa tivesse sido escolhida no cabeçalho. */
export async function abrirNaEmpresa(pagina: Page, empresaId: string, endereco: string): Promise<void> {
  await escolherEmpresa(pagina, empresaId)
  await pagina.goto(endereco)
}

/** Aceita as faltas e as ressalvas que houver, e para na janela do dia do pagamento. */
export async function irAteAJanelaDeFechar(pagina: Page): Promise<void> {
  const botao = pagina.getByRole('button', { name: /^Fechar (assim mesmo|com as ressalvas|sem a data)$/ })
  // Enquanto algo do mês ainda chega, o fechamento pede que se tente de novo.
  await expect(async () => {
    if (!(await botao.isVisible()))
      await pagina.getByRole('button', { name: 'Fechar a competência', exact: true }).click({ timeout: 5_000 })
    await botao.waitFor({ timeout: 5_000 })
  }).toPass()
  for (let rotulo = await botao.innerText(); rotulo !== 'Fechar sem a data'; rotulo = await botao.innerText()) {
    await botao.click()
    await expect(pagina.getByRole('button', { name: rotulo })).toBeHidden()
  }
}

/** `pagamento` em dd/mm/aaaa. Aceita também o que só o servidor ressalva. */
export async function fecharNaPrevia(pagina: Page, pagamento: string): Promise<void> {
  await irAteAJanelaDeFechar(pagina)
  await pagina.getByRole('textbox', { name: 'Dia do pagamento' }).fill(pagamento)
  await pagina.getByRole('button', { name: 'Fechar com esta data' }).click()
  const fechada = pagina.getByText('A partir de agora ela para de se recalcular.')
  const asDoServidor = pagina.getByRole('button', { name: 'Fechar com as ressalvas' })
  await expect(fechada.or(asDoServidor)).toBeVisible()
  if (await asDoServidor.isVisible()) await asDoServidor.click()
  await expect(fechada).toBeVisible()
}
