// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ativo } from '../../tipos'
import type { Acervo } from '../useAcervo'
import { JanelaDaAcao } from './JanelaDaAcao'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
afterEach(cleanup)

const RADIO: Ativo = {
  id: 'radio',
  patrimonio: 'PAT-1',
  categoria: 'Rádio HT',
  estado: 'disponivel',
  posseTipo: 'almoxarifado',
}
const acervo = { pessoas: [], postosAbertos: [], postoPorId: new Map(), config: null } as unknown as Acervo

test('o bem que um colega entregou com a janela aberta não se dá por perdido', async () => {
  const janela = (ativo: Ativo) => (
    <ContextoDeQuemEntrou value={{ ator: null } as ContextoDaPagina}>
      <ProvedorDeAvisos>
        <JanelaDaAcao
          acao="extravio"
          ativo={ativo}
          acervo={acervo}
          ordemAberta={null}
          deOndeSaiu={null}
          aoFechar={() => {}}
        />
      </ProvedorDeAvisos>
    </ContextoDeQuemEntrou>
  )
  const { rerender } = render(janela(RADIO))
  rerender(janela({ ...RADIO, estado: 'em-uso', posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }))
  fireEvent.click(screen.getByRole('button', { name: 'Registrar' }))
  expect((await screen.findByRole('alert')).textContent).toContain('Um colega registrou outra coisa deste bem')
  expect(await servidor.banco.buscar(`orgs/${lerOrgIdAtual()}/ativos_eventos`)).toEqual([])
})
