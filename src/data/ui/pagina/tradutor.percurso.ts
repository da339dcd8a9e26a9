/*
 * Walks through two editors and a paged table while a translator is at work on the page, and
 * checks that neither the screen nor the stored data suffers. The table must still follow its
 * buttons, and what is published or saved must match what was typed in Portuguese. For both
 * editors the proof is read from the database, since the screen shows translated text.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { ModeloGuardado } from '@/documentos/modelos/modelo'
import type { ModeloDeApresentacao } from '@/vendas/apresentacao/resolverApresentacao'

const MODELO = 'modelo-declaracao-de-vinculo'

percurso(
  'traduzida, a lista muda de página, e um modelo e um slide guardam-se em português',
  async ({ abrir, servidor }) => {
    const admin = await abrir('admin', '/app/contratos', { tradutor: 'antes' })
    const paginas = admin.getByRole('navigation', { name: 'Páginas da tabela' })
    const vistas = paginas.getByRole('status')
    // A visible font element proves the translation has reached the counter; paging before that
    // would test an untranslated table.
    await expect(vistas.locator('font').first()).toBeVisible()
    const daPrimeira = (await vistas.textContent())!
    await paginas.getByRole('button', { name: 'Próxima página' }).click()
    // The second page starts at row 26, so the first holds 25. Going back must give the exact text
    // noted before.
    await expect(vistas).toHaveText(/^26–/)
    await paginas.getByRole('button', { name: 'Página anterior' }).click()
    await expect(vistas).toHaveText(daPrimeira)

    const blocos = async () => {
      const modelo = await servidor.meios.banco.ler<ModeloGuardado>(`${RAIZ}/modelos_documentos/${MODELO}`)
      return JSON.stringify(modelo!.blocos)
    }
    // Read before the edit, since publishing changes the stored template. The later comparison
    // covers all the blocks, so a translated sentence saved in any of them fails, not just a lost
    // X.
    const antes = await blocos()
    await navegar(admin, `/app/modelos-documentos?modelo=${MODELO}`)
    const texto = admin.getByRole('textbox', { name: 'Texto' }).first()
    await texto.click()
    await admin.keyboard.press('Control+End')
    await admin.keyboard.type('X')
    await admin.getByRole('button', { name: 'Publicar' }).click()
    await expect(admin.getByText('Modelo publicado. Já pode ser emitido.')).toBeVisible()
    expect(await blocos()).toBe(antes.replace('presente declaração.', 'presente declaração.X'))

    await navegar(admin, '/app/central-propostas')
    await admin.getByRole('button', { name: 'Abrir no estúdio' }).first().click()
    const titulo = admin.locator('[data-folha] [data-espaco=titulo]')
    const noComeco = { position: { x: 10, y: 10 } }
    await titulo.click(noComeco)
    await titulo.click(noComeco)
    await admin.keyboard.type('Uma declaração')
    // O tempo de o tradutor a ver.
    await admin.waitForTimeout(300)
    await admin.keyboard.press('Enter')
    await expect(titulo).toHaveText('Uma declaración')
    // Without exact, the name would also match longer labels that contain "Salvar".
    await admin.getByRole('button', { name: 'Salvar', exact: true }).click()
    await expect(admin.getByText('Apresentação da empresa salva')).toBeVisible()
    const daEmpresa = await servidor.meios.banco.ler<ModeloDeApresentacao>(`${RAIZ}/propostas_apresentacoes/_empresa`)
    expect(daEmpresa!.deck.slides[0]!.espacos.titulo).toEqual({ t: 'texto', v: 'Uma declaração' })
  },
)
