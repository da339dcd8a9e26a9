/*
 * Walks through the console as a team member in a real browser: sends the sealing certificate,
 * restricts changes to sealed documents and sets a spending limit for clients. The stages share
 * one page and one server, so they run in this order, and the first one expects no certificate to
 * be stored yet.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { criarConta } from '@/contador/paraTestes'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'

percurso('a equipe guarda o certificado do lacre e vê quanto cada cliente usa', async ({ abrir, servidor }) => {
  const conta = await criarConta(servidor.meios, 'equipe@plataforma.example', { equipe: true })
  const equipe = await abrir(conta, '/console?secao=lacre')
  const { pfxBase64, senha } = certificadoDeTeste('11.222.333/0001-81')
  await expect(equipe.getByText('Sem certificado — documentos saem sem o selo ICP-Brasil')).toBeVisible()
  await equipe.getByLabel('Arquivo A1 (.pfx ou .p12)').setInputFiles({
    name: 'plataforma.pfx',
    mimeType: 'application/x-pkcs12',
    buffer: Buffer.from(pfxBase64, 'base64'),
  })
  // A wrong password on purpose, to see the refusal before the valid attempt.
  await equipe.getByLabel('Senha do certificado').fill('outra')
  await equipe.getByRole('button', { name: 'Enviar o certificado' }).click()
  await expect(equipe.getByRole('alert')).toContainText('A senha não abre este certificado.')
  // Only the password is filled again: a refused attempt empties that field but keeps the chosen
  // file.
  await equipe.getByLabel('Senha do certificado').fill(senha)
  await equipe.getByRole('button', { name: 'Enviar o certificado' }).click()
  await expect(equipe.getByText(/^Válido até/).first()).toBeVisible()
  await expect(equipe.getByLabel('Senha do certificado')).toHaveValue('')

  await navegar(equipe, '/console?secao=assinatura')
  await escolher(equipe, 'O que se pode mudar num documento lacrado (DocMDP)', 'Nenhuma mudança')
  await expect(equipe.getByText('Guardado. Vale para os próximos documentos lacrados.')).toBeVisible()

  await navegar(equipe, '/console/fluxo-de-dados')
  // No dia 1º, este mês ainda não tem uso nenhum.
  await equipe.getByRole('button', { name: 'Mês anterior' }).click()
  const cliente = equipe.getByRole('row', { name: /^Demonstração/ })
  await expect(cliente).toBeVisible()
  await equipe.getByRole('button', { name: 'Ajustes' }).click()
  // Zero must be refused, with the dialog still open for the next value.
  await equipe.getByLabel('Limite padrão por cliente (R$ por mês)').fill('0')
  await equipe.getByRole('button', { name: 'Salvar' }).click()
  await expect(equipe.getByText('O limite padrão tem de ser maior que zero.').first()).toBeVisible()
  // One cent is low enough for the client's use in the previous month to exceed it, which the last
  // check relies on.
  await equipe.getByLabel('Limite padrão por cliente (R$ por mês)').fill('0,01')
  await equipe.getByRole('button', { name: 'Salvar' }).click()
  await expect(cliente).toContainText('acima do limite')
})
