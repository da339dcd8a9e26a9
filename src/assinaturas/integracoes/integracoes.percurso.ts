/*
 * Walks the integration from the browser: an admin creates a key on the page, a plain fetch uses
 * it to create a document, and the stored document is then read from the database. The secret is
 * taken off the screen, so the page has to show it for the rest to work.
 */
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { expect } from '@playwright/test'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { percursoComCorreio } from '../../../ferramentas/percursos/correio'
import { RAIZ } from '../../../ferramentas/percursos/percurso'
import type { Envelope } from '../tipos'

const percurso = percursoComCorreio.extend({
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})

percurso('com a chave que o Admin cria, outro sistema manda um contrato para assinar', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/assinaturas-integracoes')
  await admin.getByLabel('Nome da chave').fill('Sistema de vendas')
  await admin.getByRole('button', { name: 'Criar chave' }).click()
  const segredo = await admin.getByText('A chave nova').locator('..').locator('code').innerText()

  // The signature line has the signer's name under it. The request names no field, so the one
  // expected below was placed by the server.
  const pdf = pdfDeExemplo(['CONTRATO', '', '', '________________________________________', 'Ana Lima'])
  // Sent without an Idempotency-Key, in which case the endpoint makes up an id of its own.
  const resposta = await fetch(servidor.endereco + rotaDaFuncao('assinaturaApi'), {
    method: 'POST',
    headers: { authorization: `Bearer ${segredo}` },
    body: JSON.stringify({
      titulo: 'Contrato de fora',
      documentos: [{ nome: 'contrato.pdf', conteudo: Buffer.from(pdf).toString('base64') }],
      pessoas: [{ nome: 'Ana Lima', email: 'ana@fora.example' }],
    }),
  })
  const { id } = await resposta.json()
  const envelope = await servidor.meios.banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`)
  // The first person in the list gets the id p1, from the position 0 + 1.
  expect(envelope?.campos).toMatchObject([{ tipo: 'assinatura', signatarioId: 'p1' }])

  await admin.getByRole('button', { name: 'Já guardei' }).click()
  await expect(admin.getByText('Nunca usada')).toBeVisible()
})
