/*
 * Drives both batch actions through the browser as an 'rh' user, against a seeded company in the
 * 'falso' ambiente. The steps depend on each other: the second click on generate needs the drafts
 * left by the first, and the marking uses the person the batch left out.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { fichaPronta } from '../../admissao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('o lote gera só quem está pronto, uma vez, e marca quem já está no governo', async ({ abrir, servidor }) => {
  const gravar = (caminho: string, dados: object) => servidor.meios.banco.gravar(`${RAIZ}/${caminho}`, dados)
  await gravar('empresas/norte', empresaPronta())
  await gravar('esocial_config/norte', { ambiente: 'falso' })
  // Cris gets an empty CPF and so is not ready, which is why the button further down offers 2 and
  // not 3.
  for (const id of ['Ana', 'Bia', 'Cris']) {
    const pessoa = { id, nome: `${id} Lima`, matricula: id, pis: '17033259504', nomeMae: 'Rosa Lima' }
    await gravar(`funcionarios/${id}`, fichaPronta({ ...pessoa, ...(id === 'Cris' && { cpf: '' }) }))
  }
  const rh = await abrir('rh', '/app/esocial?aba=pessoas&empresa=norte')
  const gerar = rh.getByRole('button', { name: 'Gerar as admissões (S-2200)' })
  await gerar.click()
  await rh.getByRole('button', { name: 'Gerar 2' }).click()
  await expect(rh.getByText('2 admissões geradas como rascunho.')).toBeVisible()
  // Nothing was sent in between, so this shows that a mere draft already keeps a person out of the
  // next batch.
  await gerar.click()
  await expect(rh.getByText('Todos os 2 prontos já têm a admissão')).toBeVisible()

  await rh.getByLabel('Escolher Cris Lima').check()
  await rh.getByRole('button', { name: 'Admissão já no governo (1)' }).click()
  await rh.getByLabel('Digite 1').fill('1')
  await rh.getByRole('button', { name: 'Marcar 1' }).click()
  await expect(rh.getByText('1 pessoa marcada')).toBeVisible()
  const cris = await servidor.meios.banco.ler<Funcionario>(`${RAIZ}/funcionarios/Cris`)
  // The marking never writes `sexo`; finding it here proves that the update left the rest of
  // `esocial` in place. The recibo is null because none was on the record.
  expect(cris?.esocial).toMatchObject({ sexo: 'F', admissaoNoGoverno: { recibo: null } })
})
