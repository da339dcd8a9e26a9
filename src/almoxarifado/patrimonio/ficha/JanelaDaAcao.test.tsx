// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ativo } from '../../tipos'
import type { Acervo } from '../useAcervo'
import type { AcaoDaFicha } from './acoesDaFicha'
import { JanelaDaAcao } from './JanelaDaAcao'

/**
 * Awaited at the top level so that the environment is ready before any test renders. The servidor
 * it gives is read later to check what was really recorded.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
afterEach(cleanup)

const RADIO: Ativo = {
  id: 'radio',
  patrimonio: 'PAT-1',
  categoria: 'Rádio HT',
  estado: 'disponivel',
  posseTipo: 'almoxarifado',
}
/**
 * Only a few fields are filled in, hence the cast; the state of the orders reading is added in
 * abrir.
 */
const acervo = { pessoas: [], postosAbertos: [], postoPorId: new Map(), config: null } as unknown as Acervo

/**
 * Returns the element without rendering it. Passing it to render and then to rerender keeps the
 * same window mounted while its item changes, as happens when a colleague's record arrives.
 */
const abrir = (acao: AcaoDaFicha, ativo: Ativo, lendoAsOrdens = false) => (
  <ContextoDeQuemEntrou value={{ ator: null } as ContextoDaPagina}>
    <ProvedorDeAvisos>
      <JanelaDaAcao
        acao={acao}
        ativo={ativo}
        acervo={{ ...acervo, leituraDasOrdens: { carregando: lendoAsOrdens, erro: null } }}
        ordemAberta={null}
        eventos={[]}
        aoFechar={() => {}}
      />
    </ProvedorDeAvisos>
  </ContextoDeQuemEntrou>
)
/**
 * The same id as RADIO, now held by a person, so the window sees one item that changed and not
 * another one.
 */
const COM_A_ANA: Ativo = { ...RADIO, estado: 'em-uso', posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }

/**
 * Checks both halves of a refusal: the person is told why, and the events collection is still
 * empty.
 */
async function nadaSeRegistrou() {
  expect((await screen.findByRole('alert')).textContent).toContain('Um colega registrou outra coisa deste bem')
  expect(await servidor.banco.buscar(`orgs/${lerOrgIdAtual()}/ativos_eventos`)).toEqual([])
}

test('o bem que um colega entregou com a janela aberta não se dá por perdido', async () => {
  // The window opens on an available item, which changes hands before the click.
  const { rerender } = render(abrir('extravio', RADIO))
  rerender(abrir('extravio', COM_A_ANA))
  fireEvent.click(screen.getByRole('button', { name: 'Registrar' }))
  await nadaSeRegistrou()
})

test('nem volta do conserto o que um colega entregou enquanto o pedido esperava pelas ordens', async () => {
  const noConserto: Ativo = { ...RADIO, estado: 'manutencao', posseTipo: 'terceiro' }
  // Here the click comes first, while the orders are still loading. The rerender then ends the
  // loading and changes the holder at once, so the waiting request must look at the item as it is
  // now, not as it was when clicked.
  const { rerender } = render(abrir('manutencao-retorno', noConserto, true))
  fireEvent.click(screen.getByRole('button', { name: 'Registrar' }))
  rerender(abrir('manutencao-retorno', COM_A_ANA))
  await nadaSeRegistrou()
})
