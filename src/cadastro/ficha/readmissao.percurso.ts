/*
 * Walks through a readmission in the browser as HR: open the record of someone who left, readmit,
 * look at the settlement of the earlier contract, then undo it and find the record ready to
 * readmit again.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'o RH readmite quem saiu, ainda vê o acerto do contrato anterior, e desfaz o engano',
  async ({ abrir, servidor }) => {
    // Needs at least one confirmed termination dated before the day set above; the first one found
    // is used, and with none the destructuring throws.
    const [{ funcionarioId }] = (await servidor.meios.banco.buscar<Rescisao>(`${RAIZ}/rescisoes`)).filter(
      ({ situacao, dtDeslig }) => situacao === 'confirmada' && dtDeslig < '2026-11-30',
    ) as [Rescisao]
    const rh = await abrir('rh', `/app/funcionarios?ficha=${funcionarioId}&aba=rescisao`)
    await rh.getByRole('button', { name: 'Readmitir' }).click()
    const janela = rh.getByRole('dialog', { name: 'Readmitir' })
    // Submitting without a new matrícula must keep the dialog open with the error, since the same
    // dialog is filled in next.
    await janela.getByRole('button', { name: 'Readmitir' }).click()
    await expect(janela.getByText('Informe a matrícula nova.')).toBeVisible()
    await janela.getByLabel('Nova admissão').fill('01/12/2026')
    await janela.getByLabel('Nova matrícula').fill('9001')
    await janela.getByRole('button', { name: 'Readmitir' }).click()

    const anteriores = rh.getByRole('list', { name: 'Contratos anteriores' })
    await anteriores.getByRole('button', { name: 'Ver o acerto' }).click()
    const acerto = rh.getByRole('dialog', { name: 'Acerto de contas' })
    await expect(acerto.getByText('Líquido a receber')).toBeVisible()
    await acerto.getByRole('button', { name: 'Fechar' }).click()
    await rh.getByRole('button', { name: 'Desfazer a readmissão' }).click()
    // The confirmation button repeats the page button's name, so it is looked up inside the
    // dialog.
    await rh.getByRole('dialog').getByRole('button', { name: 'Desfazer a readmissão' }).click()
    await expect(rh.getByRole('button', { name: 'Readmitir' })).toBeVisible()
  },
)
