/*
 * Walks two sessions, financeiro and admin, through the same five accounts to show that they go
 * out in a single file. Both open the preview before either generates; financeiro then generates,
 * while admin is refused, downloads the same file again and takes the accounts out of it. The
 * order of the steps matters, because later ones read the state that earlier ones left in the
 * database.
 */
import { readFileSync } from 'node:fs'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect, type Page } from '@playwright/test'
import { fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import type { Despesa } from '@/data/lancamentos/despesa'

const CONTAS = [
  'Jaquetas impermeáveis',
  'Bordado dos uniformes novos',
  'Reparo no quadro de luz da base',
  'Livros de ocorrência',
  'Exames periódicos do semestre',
]

/**
 * A new search replaces the last one, so the ticks have to survive the filter; the total at the
 * end shows that they did.
 */
async function marcarAsCinco(pagina: Page): Promise<void> {
  for (const conta of CONTAS) {
    await pagina.getByPlaceholder('Descrição, fornecedor ou nº').fill(conta)
    // Enquanto a busca não acaba, a linha ainda muda de lugar.
    await expect(pagina.getByText(/ 1 conta\(s\)/)).toBeVisible()
    await pagina.getByRole('checkbox', { name: `Escolher ${conta}`, exact: true }).check({ force: true })
  }
  await pagina.getByRole('button', { name: 'Gerar arquivo Pix' }).click()
  await expect(pagina.getByText('Entram no arquivo: 2 pagamento(s) · R$ 5.727,90')).toBeVisible()
}

percurso('de cinco contas sai um arquivo Pix, e um só', async ({ abrir, servidor, nuvemDe }) => {
  const [financeiro, admin] = await Promise.all([abrir('financeiro', '/app/despesas'), abrir('admin', '/app/despesas')])
  // Both previews must be ready before the first file exists, or admin would not be holding an
  // outdated selection.
  await Promise.all([marcarAsCinco(financeiro), marcarAsCinco(admin)])
  await expect(financeiro.getByRole('list', { name: 'Ficam de fora' }).getByRole('listitem')).toHaveCount(2)
  for (const motivo of ['não tem chave PIX nem dados bancários', 'aguarda aprovação de Financeiro'])
    await expect(financeiro.getByRole('list', { name: 'Ficam de fora' })).toContainText(motivo)

  // A chave que muda com a janela aberta confere-se antes.
  const { banco } = await nuvemDe('admin')
  const uniformes = documentoPorCaminho(banco, `${RAIZ}/fornecedores/${fornecedorDeExemplo('uniformes').fornecedorId}`)
  await atualizarDocumento(uniformes, { chavePix: 'outra@uniformes.example' })
  // Without this tick the server refuses the file, because the changed key would be missing from
  // chavesConferidas.
  await financeiro.getByRole('checkbox', { name: 'recebe em outra@uniformes.example' }).check({ force: true })

  // The wait for the download starts before the click, so a fast one is not missed.
  const [baixado] = await Promise.all([
    financeiro.waitForEvent('download'),
    financeiro.getByRole('button', { name: 'Gerar o arquivo' }).click(),
  ])
  await expect(financeiro.getByText('1 fornecedor(es) com mais de um título saíram num pagamento só.')).toBeVisible()
  const arquivo = readFileSync(await baixado.path(), 'latin1')
  // Eight lines: file header, lot header, segments A and B for two payments, and two trailers.
  // Reading as latin1 gives one character per byte, so 3 + 237 checks records of 240 bytes.
  expect(arquivo).toMatch(/^(341[ -~]{237}\r\n){8}$/)
  // One payment of R$ 5.087,90, written in cents with 15 digits; the other makes up the remaining
  // R$ 640,00 of the preview.
  expect(arquivo).toContain('000000000508790')
  const remessaDe = async (id: string) => (await servidor.meios.banco.ler<Despesa>(`${RAIZ}/despesas/${id}`))?.remessa
  const { etiqueta } = (await remessaDe('conta-a-vencer'))!
  // The two accounts carry the same etiqueta because they left as one payment.
  expect(await remessaDe('conta-a-vencer-2')).toMatchObject({ etiqueta, nsa: 2, arquivo: baixado.suggestedFilename() })

  await expect(admin.getByText('Ficam de fora: 5')).toBeVisible()
  await admin.getByRole('button', { name: 'Gerar o arquivo' }).click()
  await expect(admin.getByText('Nenhuma das despesas marcadas pode entrar no arquivo')).toBeVisible()

  await admin.getByRole('button', { name: 'Cancelar' }).click()
  const [segundaVia] = await Promise.all([
    admin.waitForEvent('download'),
    admin.getByRole('button', { name: 'Baixar o arquivo de novo' }).click(),
  ])
  expect(readFileSync(await segundaVia.path(), 'latin1')).toBe(arquivo)
  await admin.getByRole('button', { name: 'Tirar da remessa' }).click()
  await admin.getByRole('dialog').getByLabel('Motivo').fill('O banco recusou o arquivo')
  await admin.getByRole('button', { name: 'Tirar 3 conta(s)' }).click()
  await expect(admin.getByText('3 conta(s) voltaram para o lote de pagamento.')).toBeVisible()
  expect(await remessaDe('conta-a-vencer')).toBeUndefined()
})
