/*
 * Walks through the health screens as the `rh` user: imports a spreadsheet of professionals, tries
 * the same one again, then prints the absence report. The second import depends on the records
 * left by the first.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

/**
 * The first two rows are one person: council 1 is read as CRM, "0052.123" as 52123 and "rj" as RJ.
 * With the dentist that gives 2 new and 1 repeated, and council 12 is the row in error.
 */
const PLANILHA = [
  'Nome;Conselho;Número;UF',
  'Irene Bastos;1;0052.123;rj',
  'Irene Bastos de novo;CRM;52123;RJ',
  'Davi Queiroz;Dentista;7001;SP',
  'Sem Conselho;12;4;RJ',
].join('\n')

percurso(
  'a mesma planilha de profissionais duas vezes não repete ninguém; o absenteísmo se imprime',
  async ({ abrir }) => {
    const rh = await abrir('rh', '/app/cadastros-saude')
    const janela = rh.getByRole('dialog')
    async function escolherAPlanilha() {
      await rh.getByRole('button', { name: 'Importar planilha' }).click()
      const arquivo = { name: 'profissionais.csv', mimeType: 'text/csv', buffer: Buffer.from(PLANILHA) }
      await janela.locator('input[type=file]').setInputFiles(arquivo)
    }
    await escolherAPlanilha()
    await expect(janela).toContainText(
      '2 novo(s) · 0 já cadastrado(s) (ficam como estão) · 1 repetido(s) na planilha · 1 com erro',
    )
    // The double click checks that an impatient user still imports 2 and not 4.
    await janela.getByRole('button', { name: 'Importar 2' }).dblclick()
    await expect(rh.getByText('2 profissional(is) importado(s).')).toBeVisible()
    await expect(rh.getByText('CRM 52123/RJ')).toHaveCount(1)
    await escolherAPlanilha()
    await expect(janela).toContainText('0 novo(s) · 2 já cadastrado(s)')
    await expect(janela.getByRole('button', { name: 'Importar 0' })).toBeDisabled()
    await janela.getByRole('button', { name: 'Fechar' }).last().click()

    await rh.getByRole('link', { name: 'Atestados' }).click()
    await rh.getByRole('radio', { name: 'Relatórios' }).click()
    await expect(rh.getByText('A tabela CID-10 não foi carregada neste servidor')).toBeVisible()
    // The wait starts before the click, otherwise the popup could open unnoticed.
    const [papel] = await Promise.all([
      rh.waitForEvent('popup'),
      rh.getByRole('button', { name: 'Imprimir o relatório' }).click(),
    ])
    // Demands at least one lost day and the sections in this order; the `s` flag lets the pattern
    // cross line breaks.
    await expect(papel.locator('body')).toContainText(
      /[1-9]\d* dias perdidos em \d+ dias previstos pela escala.*Por mês.*Por posto.*Por cliente.*Por empresa.*Fator de Bradford/s,
    )
  },
)
