/*
 * Walks through the release of individual salaries with two sessions open at once. The accountant
 * first sees the payroll totals without the people, the administrator releases the salaries, the
 * accountant consults again and downloads both formats, and after the administrator closes the
 * release the people are gone again. The steps build on each other, since each consultation
 * depends on what the administrator has just done.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import { EMPRESA_DO_CONTADOR } from '../convidar/demonstracao/contadores'
import { abrirComoContador } from '../paraPercursos'

percurso(
  'a folha mostra os totais, e as pessoas só enquanto os salários estão liberados',
  async ({ servidor, abrir }) => {
    const { banco } = servidor.meios
    const folhas = await banco.buscar(`${RAIZ}/folhas_fechadas`, {
      filtros: [['empresaId', '==', EMPRESA_DO_CONTADOR]],
    })
    // Needs a closed payroll that was not reopened. If the demonstration data had none, the
    // destructuring would throw here, before a page is opened.
    const { competencia } = (folhas as CabecalhoDaFolha[]).find(({ reabertaEm }) => !reabertaEm)!
    const { nome } = (await banco.ler(`${RAIZ}/empresas/${EMPRESA_DO_CONTADOR}`)) as unknown as { nome: string }
    const endereco = `/contador/consultas?aba=folha&competencia=${competencia}`
    const contadora = await abrirComoContador({ servidor, abrir }, 'contador', 'demonstracao', endereco)
    const pessoas = contadora.getByRole('region', { name: 'Folha por pessoa' })
    // Goes to the invoices and back to force a new consultation. Waiting for the totals to
    // disappear matters: otherwise the last check could pass on the old result still on screen.
    async function consultarDeNovo() {
      await contadora.getByRole('radio', { name: 'Faturas' }).click()
      await expect(contadora.getByText('Totais da folha')).toBeHidden()
      await contadora.getByRole('radio', { name: 'Folha' }).click()
      await expect(contadora.getByText('Totais da folha')).toBeVisible()
    }
    // The totals are awaited first, so that the hidden region means the people were withheld and
    // not that the page was still loading.
    await expect(contadora.getByText('Totais da folha')).toBeVisible()
    await expect(pessoas).toBeHidden()

    const admin = await abrir('admin', '/app/central-contador?aba=contadores')
    const empresa = admin.getByRole('listitem').filter({ hasText: nome }).last()
    await empresa.getByLabel('Motivo da liberação').fill('Conferência do IRRF do ano.')
    await empresa.getByRole('button', { name: 'Liberar' }).click()
    // Waiting for the confirmation makes sure the release is in place before the accountant
    // consults again.
    await expect(empresa).toContainText(/Liberado em .* para 2 contadores, até/)
    await consultarDeNovo()
    for (const [formato, extensao] of Object.entries({ PDF: 'pdf', Excel: 'xlsx' })) {
      // Starts listening before the click, since a download that began earlier than the listener
      // would be missed.
      const baixando = contadora.waitForEvent('download')
      await pessoas.getByRole('button', { name: formato }).click()
      expect((await baixando).suggestedFilename()).toBe(`folha-por-pessoa-${competencia}.${extensao}`)
    }

    await empresa.getByRole('button', { name: 'Fechar de novo' }).click()
    await expect(empresa).toContainText('Fechado: o contador vê só os totais.')
    await consultarDeNovo()
    await expect(pessoas).toBeHidden()
  },
)
