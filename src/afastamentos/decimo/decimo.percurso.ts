/*
 * Walks a browser through HR closing both parcels of the 13º, finding a wrong salary, then
 * reopening the full parcel and closing it again. The employee and the salary correction are
 * written straight to the test database, while closing and reopening go through the screen, so
 * each step needs the one before it. The last checks read the same second parcel on the 13º page
 * and on the payslips.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'o RH fecha as duas parcelas do 13º, reabre e fecha de novo; o contracheque diz o mesmo',
  async ({ abrir, servidor }) => {
    const ficha = `${RAIZ}/funcionarios/nova`
    await servidor.meios.banco.gravar(ficha, {
      nome: 'Zélia Prado',
      empresaId: VIGILANCIA,
      vinculo: 'CLT - Prazo Indeterminado',
      status: 'Ativo',
      admissao: '2025-02-10',
      salarioCentavos: 140_000,
    })
    const rh = await abrir('rh', '/app/decimo-terceiro', { empresa: VIGILANCIA })
    const completo = rh.getByRole('region', { name: '13º completo (2ª parcela)' })
    await rh.getByRole('button', { name: 'Fechar a 1ª parcela' }).click()
    await expect(rh.getByRole('region', { name: '1ª parcela (adiantamento)' })).toContainText('Fechada por')
    await completo.getByRole('button', { name: 'Fechar o 13º completo' }).click()
    await expect(completo).toContainText('Pagamento em 20/12/2026')

    // The raise comes after both closings and only the full parcel is reopened, so the first keeps
    // half of the old R$ 1,400.00. The second absorbs the whole R$ 200.00 of difference, and INSS
    // falls on the full new gross: 120.00, not 60.00.
    await servidor.meios.banco.atualizar(ficha, { salarioCentavos: 160_000 })
    await completo.getByRole('button', { name: 'Reabrir' }).click()
    await rh.getByLabel('Por que reabrir?').fill('Salário errado')
    await rh.getByRole('dialog').getByRole('button', { name: 'Reabrir' }).click()
    await expect(rh.getByText('Reaberto. Corrija e feche de novo.')).toBeVisible()
    await completo.getByRole('button', { name: 'Fechar o 13º completo' }).click()
    await expect(completo).toContainText(/Salário errado.*Fechada por/)

    // R$ 1.600, menos os R$ 700 já adiantados e 7,5% de INSS.
    await rh.getByPlaceholder('Buscar pelo nome…').fill('Zélia Prado')
    await rh.getByRole('row', { name: 'Zélia Prado' }).click()
    await expect(rh.getByRole('dialog')).toContainText(/2ª parcela\s*R\$\s780,00/)
    await rh.goto(new URL('/app/contracheques?entregar=decimo2&ano=2026', rh.url()).href)
    await rh.getByPlaceholder('Nome ou matrícula').fill('Zélia Prado')
    await expect(rh.getByRole('row', { name: 'Zélia Prado' })).toContainText('780,00')
  },
)
