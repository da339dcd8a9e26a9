/*
 * Opens the home screen as a client and as an employee and compares what each sees with the
 * records in the test database. Expected values are read from the database first, so the scenario
 * follows the demonstration data instead of fixed counts.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Cliente } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Posto } from '@/escalas/tipos'
import type { Ponto } from '@/ponto/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('o cliente e o colaborador têm a sua tela inicial, sem nada dos outros', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const { id: clienteId } = (await banco.buscar<Cliente>(`${RAIZ}/clientes`)).find(({ nome }) =>
    nome.startsWith(QUEM_ENTRA.cliente.nome),
  )!
  const dele = (await banco.buscar<Posto>(`${RAIZ}/postos`)).filter(posto => posto.clienteId === clienteId)
  const cliente = await abrir('cliente', '/app/dashboard')
  const auditorias = cliente.getByRole('listitem').filter({ hasText: '% conformidade' })
  // allInnerTexts does not wait, so without this line the loop could run over an empty list and
  // pass.
  await expect(auditorias.first()).toBeVisible()
  for (const texto of await auditorias.allInnerTexts())
    expect(dele.map(({ nome }) => nome)).toContain(texto.split('\n')[0])

  const { funcionarioId } = QUEM_ENTRA.colaborador
  const batidas = await banco.buscar<Ponto>(`${RAIZ}/pontos`, { filtros: [['funcionarioId', '==', funcionarioId]] })
  // The day is taken in the calendar's time zone, because the punch is an instant and its UTC date
  // may differ.
  const deHoje = batidas.filter(({ data }) => diaNoFuso(data) === '2026-11-30')
  const colaborador = await abrir('colaborador', '/app/dashboard')
  await expect(colaborador.getByText('Mural de Avisos (RH)')).toBeVisible()
  await expect(colaborador.getByRole('listitem').filter({ hasText: /\d{2}:\d{2}:\d{2}/ })).toHaveCount(deHoje.length)
  const oQueFazer = colaborador.getByRole('navigation', { name: 'O que fazer' }).getByRole('link')
  // With an array, toHaveText demands exactly these links in this order, so an extra one fails
  // too.
  await expect(oQueFazer).toHaveText(['Abrir o App de Campo', 'Bater ponto'])
})
