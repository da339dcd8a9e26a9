// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { type Contracheque, idDoContracheque } from '../contracheque'
import { contrachequeDeExemplo } from '../contrachequeDeExemplo'
import { modeloDeFabrica } from '../papel/modelosDaEmpresa'
import { linhaDaCentral } from './entrega'
import { itemConferido } from './itemDaCentral'
import { JanelaDoContracheque } from './JanelaDoContracheque'

/**
 * Collects the text of each paper in the order it was opened, which the final comparison relies
 * on.
 */
const abertos: string[] = []
// Vitest hoists this call above the imports, so the array may only be touched inside the function,
// which runs later. Tags and repeated spaces are removed to let the assertions match plain text.
// Returning undefined tells the caller that the paper opened without a problem.
vi.mock('@/data/papel/abrir', () => ({
  papelNaPropriaTela: () => true,
  abrirPapel: (html: string) => void abertos.push(html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')),
}))

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const MES = '2026-09'
const ID = idDoContracheque('e', MES, 'mensal', 'ana')
afterEach(cleanup)

test('fechado de novo com outro valor e conferido outra vez, os dois contracheques se imprimem com a resposta', async () => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
  const exemplo = contrachequeDeExemplo('mensal', { nome: 'Alfa' }, MES)
  // Values are in cents, so 100_00 is R$ 100,00. Net pay and total earnings rise together, which
  // keeps the document's sums consistent.
  const comMais = { ...exemplo, liquido: exemplo.liquido + 100_00, totalProventos: exemplo.totalProventos + 100_00 }
  // The null acknowledgement is written first and the answer comes in a separate update, so each
  // round goes through an unanswered state. The triggers must finish before the next round
  // overwrites the same id, as the earlier copy is expected to remain available.
  async function publicar(documento: typeof exemplo, hash: string, dia: string) {
    const ciencia = { uid: 'ana', em: Instante.deMillis(Date.parse(`${dia}T17:32:00Z`)), hash }
    const dados = { funcionarioId: 'ana', empresaId: 'e', competencia: MES, tipo: 'mensal', documento, hash }
    await servidor.banco.gravar(`${RAIZ}/contracheques/${ID}`, { ...dados, ciencia: null })
    await servidor.banco.atualizar(`${RAIZ}/contracheques/${ID}`, { ciencia })
    await servidor.gatilhos.esperar()
  }
  await publicar(exemplo, '3f9a01c27be4aa', '2026-10-06')
  await publicar(comMais, '77777777777777', '2026-10-20')
  // Read after both rounds, so it holds the higher amount and the second acknowledgement.
  const publicado = (await servidor.banco.ler<Contracheque>(`${RAIZ}/contracheques/${ID}`))!
  await entrarNoTeste(servidor, 'RH')
  const item = itemConferido({
    funcionarioId: 'ana',
    ficha: null,
    empresaId: 'e',
    fechamentoId: 'f',
    contracheque: comMais,
  })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter>
          <JanelaDoContracheque
            linha={linhaDaCentral(item, new Map([[ID, publicado]]))}
            modelo={modeloDeFabrica('mensal')}
            oQue="contracheque"
            quando="setembro de 2026"
            aoFechar={() => {}}
          />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // The instants were stored at 17:32 UTC and are expected on screen as 14:32, three hours behind.
  const linha = async (quando: string) => (await screen.findByText(`Recebeu e conferiu em ${quando}`)).closest('li')!
  const [nova, antiga] = [await linha('20/10/2026 às 14:32'), await linha('06/10/2026 às 14:32')]
  // The current payslip is printed by two routes, the last "Imprimir" button on the screen and the
  // one in its own row. Both must give the same paper, so their relative order does not matter.
  for (const botao of [screen.getAllByRole('button', { name: 'Imprimir' }).at(-1)!, within(nova).getByRole('button')])
    fireEvent.click(botao)
  fireEvent.click(within(antiga).getByRole('button'))
  // Papers arrive asynchronously because a row rereads the stored record before printing.
  await waitFor(() => expect(abertos).toHaveLength(3))
  // Each pair is the net amount and the printed code. The code is the first 12 characters of the
  // hash: 3f9a01c27be4aa appears as 3f9a01c27be4. The older paper must keep its own amount, R$
  // 100,00 lower.
  expect(abertos.map(papel => /líquido R\$ (\S+) .*Código (\w+)/.exec(papel)?.slice(1))).toEqual([
    ['3.106,81', '777777777777'],
    ['3.106,81', '777777777777'],
    ['3.006,81', '3f9a01c27be4'],
  ])
  // An acknowledged payslip must not print the blank declaration and date meant for signing by
  // hand.
  expect(abertos.join()).not.toMatch(/Declaro ter recebido|Data ____/)
})
