/*
 * Drives the models page in a browser, from a refused save through field detection, a PDF swap and
 * a ready-made text, and reads the database to confirm what the saves stored. The steps share one
 * page and one model name, so each part builds on the state left by the part before it.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import type { ModeloDeAssinatura } from '../tipos'

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
/**
 * The page carries a single underscore rule with a label under it, which is why the search for
 * places is expected to find 1.
 */
const pdf = (name: string) => ({
  name,
  mimeType: 'application/pdf',
  buffer: Buffer.from(pdfDeExemplo(['TERMO', '', '', '________________________________________', 'Colaborador'])),
})

percurso(
  'um modelo com PDF guarda os campos de cada papel; com outro PDF nasce outro modelo, e o antigo é arquivado',
  async ({ abrir, servidor }) => {
    // Filters by name alone, so after the swap it brings both the archived model and its
    // successor.
    const lerModelos = () =>
      servidor.meios.banco.buscar<ModeloDeAssinatura>(`${RAIZ}/assinaturas_modelos`, {
        filtros: [['nome', '==', 'Termo de chaves']],
      })
    const rh = await abrir('rh', '/app/assinaturas-modelos')
    await botao(rh, 'Novo com PDF').click()
    await botao(rh, 'Salvar modelo').click()
    await expect(rh.getByText('Envie o PDF do modelo.').first()).toBeVisible()
    // The upper-case extension checks that the suggested name loses `.PDF` as well as `.pdf`.
    await rh.getByLabel('PDF do modelo').setInputFiles(pdf('Termo de chaves.PDF'))
    await expect(rh.getByRole('textbox', { name: 'Nome', exact: true })).toHaveValue('Termo de chaves')
    await botao(rh, 'Achar os lugares').click()
    await expect(rh.getByText(/Encontramos 1 lugar de assinatura/)).toBeVisible()
    await botao(rh, 'Salvar modelo').click()
    await botao(rh, 'Termo de chaves').click()
    const [primeiro] = await lerModelos()
    expect(primeiro).toMatchObject({ usos: 0, campos: [{ papelId: 'p1', tipo: 'assinatura' }] })
    expect(primeiro?.pdf?.caminho).toMatch(new RegExp(`/modelos/${primeiro?.id}\\.pdf$`))

    await expect(botao(rh, 'Trocar o PDF')).toBeVisible()
    await rh.getByLabel('PDF do modelo').setInputFiles(pdf('termo novo.pdf'))
    await expect(rh.getByText('O PDF foi trocado: os campos posicionados no anterior saíram')).toBeVisible()
    await botao(rh, 'Salvar modelo').click()
    // Two stored models now share this name, but the archived one stays out of the list, hence a
    // count of 1.
    await expect(rh.getByRole('list', { name: 'Modelos' }).getByText('Termo de chaves')).toHaveCount(1)
    // Sorting makes the result independent of read order: the archived model keeps its 1 field,
    // the new one starts with 0.
    await expect
      .poll(async () => (await lerModelos()).map(({ ativo, campos }) => [ativo, campos.length]).sort())
      .toEqual([
        [false, 1],
        [true, 0],
      ])

    await navegar(rh, '/app/assinaturas-modelos?aba=prontos')
    await botao(rh, 'Ver Termo de confidencialidade').click()
    await rh.getByRole('dialog').getByRole('button', { name: 'Usar este modelo' }).click()
    await expect(rh.getByLabel('Título do documento')).toHaveValue('Termo de confidencialidade')
  },
)
