// @vitest-environment happy-dom

import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '../inicio/AuthProvider'
import { LogsPage } from './LogsPage'

let servidor: ServidorDeTeste
let pagina: PaginaDeTeste

/**
 * Taken once when the module loads and set an hour back, so an entry stamped with the current time
 * later in the test is newer than all sixty.
 */
const HA_UMA_HORA = Date.now() - 3_600_000
/**
 * Entry `n` is `n` seconds older than entry 0, so counting up in `n` is reading from newest to
 * oldest. Five changed fields are one more than the row spells out, which gives the "+1" checked
 * below.
 */
const entrada = (n: number): RegistroDeAuditoria => ({
  quando: new Date(HA_UMA_HORA - n * 1000).toISOString(),
  quemUid: 'u',
  quemNome: 'Marta',
  quemEmail: 'marta@alfa.example',
  acao: 'alteracao',
  colecao: 'postos',
  setor: 'Operações',
  docId: `p${n}`,
  alvo: `Posto ${n}`,
  resumo: 'Alterou posto',
  mudancas: ['Nome', 'UF', 'Cerca', 'Regime', 'Cliente'].map(campo => ({ campo, antes: 'era', depois: 'ficou' })),
  funcionarioId: null,
})
/**
 * The batch id comes from the first record, so the list must not be empty.
 */
const guardar = (registros: RegistroDeAuditoria[]) =>
  servidor.armazem.gravar({
    id: `trilha-${registros[0]!.docId}`,
    escritas: registros.map(r => ({ op: 'gravar', caminho: `orgs/alfa/logs/${r.docId}`, dados: { ...r } })),
  })

beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  // Sixty entries fill one page of 50 and leave 10 for the second. The first two are taken out to
  // become the support and the server cases.
  const [primeira, segunda, ...outras] = Array.from({ length: 60 }, (_, n) => entrada(n))
  await guardar([
    { ...primeira!, modoSuporte: true, acao: 'exclusao', mudancas: [] },
    { ...segunda!, origem: 'servidor', mudancas: [], resumo: 'publicou 12 turnos da escala' },
    ...outras,
  ])
  pagina = await entrarComo(servidor)
})
afterEach(cleanup)
afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
})

test('mostra quem fez o quê, da mais nova para a mais antiga, e abre um detalhe por vez', async () => {
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <LogsPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  await screen.findByText('1–50 de 60')
  // The header row is skipped; the next three are p0, p1 and p2.
  const [, excluida, doServidor, comum] = screen.getAllByRole('row')
  for (const texto of ['Suporte do dono', 'Excluiu', 'registro removido']) within(excluida!).getByText(texto)
  for (const texto of ['Feito pelo servidor', 'publicou 12 turnos da escala', '—']) within(doServidor!).getByText(texto)
  within(comum!).getByText('Nome, UF, Cerca, Regime +1')

  // p0 and p1 have no changes and so offer no such button: the first one found belongs to p2, the
  // second to p3.
  const [primeiro, segundo] = screen.getAllByText('ver de→para ▼')
  fireEvent.click(primeiro!)
  expect(screen.getByText('referência técnica: postos / p2')).toBeTruthy()
  fireEvent.click(segundo!)
  expect(screen.queryByText('referência técnica: postos / p2')).toBeNull()
  // `getByText` throws on two matches, so this click also proves that a single detail is open.
  fireEvent.click(screen.getByText('esconder ▲'))
  expect(screen.queryByText(/referência técnica/)).toBeNull()

  fireEvent.click(screen.getByTitle('Mais antigas'))
  await screen.findByText('Posto 59')
  expect(screen.getByText('51–60 de 60')).toBeTruthy()
  expect((screen.getByTitle('Mais antigas') as HTMLButtonElement).disabled).toBe(true)

  // Quem está lendo não vê a lista andar: a entrada nova espera.
  await guardar([{ ...entrada(100), quando: new Date().toISOString(), alvo: 'Posto novo' }])
  // The button appears without a reload, and the list changes only after the click.
  fireEvent.click(await screen.findByText('1 registro novo — mostrar'))
  await screen.findByText('Posto novo')
  await waitFor(() => expect(screen.getByText('1–50 de 61')).toBeTruthy())
})
