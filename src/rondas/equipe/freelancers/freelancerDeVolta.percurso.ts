/*
 * Walks one path end to end: HR types the name and CPF of a dismissed employee into the
 * new-freelancer dialog, is told that the person already worked here, brings them back, and then
 * finds the old exit date among the previous contracts. The person is picked from the records in
 * the server's database.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('o RH traz de volta, como freelancer, quem já foi empregado', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // The dates compare as text: '2026-10-31' passes, while any day of November 2026 sorts after
  // '2026-11' and is left out. The assertion at the end needs at least one such person with a CPF.
  const saiu = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`)).find(
    ({ desligamentoEm, status, cpf }) =>
      cpf && status === 'Desligado' && !!desligamentoEm && desligamentoEm < '2026-11',
  )!
  const rh = await abrir('rh', '/app/freelancers')
  await rh.getByRole('button', { name: 'Novo freelancer' }).click()
  const janela = rh.getByRole('dialog', { name: 'Novo freelancer' })
  await janela.getByLabel('Nome').fill(saiu.nome)
  await janela.getByLabel('CPF').fill(saiu.cpf!)
  await janela.getByRole('button', { name: 'Salvar' }).click()
  await expect(rh.getByText(`${saiu.nome} já trabalhou aqui, até`)).toBeVisible()
  await rh.getByRole('button', { name: 'Trazer de volta' }).click()
  await expect(rh.getByRole('button', { name: `Escalar de ${saiu.nome}` })).toBeVisible()

  const linha = rh.getByRole('row').filter({ hasText: saiu.nome })
  await linha.getByRole('link', { name: 'Abrir a ficha' }).click()
  await rh.getByRole('radio', { name: 'Saída', exact: true }).click()
  await expect(rh.getByRole('list', { name: 'Contratos anteriores' })).toContainText(diaBr(saiu.desligamentoEm))
})
