/*
 * Walks through the agenda with two sessions open at once, the accountant's and the
 * administrator's, and checks that what one does shows up in the other. The accountant marks an
 * overdue obligation, then the administrator attaches and removes its receipt.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { abrirComoContador } from '../paraPercursos'

percurso(
  'o contador marca a obrigação vencida; do comprovante, só fica sabendo que existe',
  async ({ servidor, abrir }) => {
    const contadora = await abrirComoContador({ servidor, abrir }, 'contador', 'demonstracao', '/contador/agenda')
    const admin = await abrir('admin', '/app/central-contador?aba=agenda')
    const vencida = contadora.getByRole('row').filter({ hasText: 'Vencida' }).filter({ hasText: 'EFD-Reinf' })
    // Read before marking, because `vencida` stops matching once the row is no longer overdue.
    // From here on `linha` finds the same obligation in either page by name and competência.
    const competencia = await vencida.getByText(/^Competência/).innerText()
    const linha = (pagina: typeof admin) =>
      pagina.getByRole('row').filter({ hasText: 'EFD-Reinf' }).filter({ hasText: competencia })
    await vencida.getByText('EFD-Reinf: entrega').click()
    await contadora.getByRole('button', { name: 'Marcar como feita' }).click()
    await expect(linha(admin)).toContainText('Feita')

    const guia = { name: 'recibo.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4\n') }
    await linha(admin).locator('input[type=file]').setInputFiles(guia)
    await expect(linha(admin).getByRole('button', { name: 'Ver o anexo recibo.pdf' })).toBeVisible()
    await linha(contadora).getByText('Comprovante anexado').click()
    await expect(contadora.getByRole('dialog')).toContainText('Comprovante anexado pela empresa.')
    // Looks at the whole page, not just the dialog, and only after the receipt's notice has
    // appeared: the file name must be nowhere in it.
    expect(await contadora.content()).not.toContain('recibo.pdf')

    await linha(admin).getByRole('button', { name: 'Retirar' }).click()
    // The dialog was never closed, so this also proves that it follows the removal live.
    await expect(contadora.getByRole('dialog')).toContainText('quem anexa é o administrador')
  },
)
