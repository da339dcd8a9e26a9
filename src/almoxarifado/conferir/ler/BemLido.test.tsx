// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { setItem } from '@/data/gravacao/itens'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { montarEventoDoAtivo } from '../../bens/montarEvento'
import type { DestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import { regrasDoPatrimonio } from '../../patrimonio/regrasDoPatrimonio'
import type { Ativo } from '../../tipos'
import { BemLido } from './BemLido'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
afterEach(cleanup)

test('sem sinal, o bem que se acabou de entregar lê-se outra vez com quem o tem, e pode voltar', async () => {
  const radio: Ativo = { id: 'r1', patrimonio: 'PAT-1', categoria: 'Rádio HT', posseTipo: 'almoxarifado' }
  // The id goes in the document path, and the other fields make up its content.
  const { id, ...dados } = radio
  await servidor.banco.gravar(`orgs/${lerOrgIdAtual()}/ativos/${id}`, dados)
  // From here on nothing reaches the server, so the good stored there stays in the almoxarifado.
  pagina.semRede()
  const ana = { tipo: 'pessoa', id: 'ana', nome: 'Ana' } as const
  const entrega = montarEventoDoAtivo(radio, { tipo: 'entrega', destino: ana }, null, new Date().toISOString())
  // Not awaited, because offline the write may not settle while the test runs; the empty catch
  // keeps a late rejection from failing it.
  setItem('ativos_eventos', 'e1', entrega).catch(() => {})
  const nada = () => null
  // An empty object is enough: BemLido just hands destinos to the action form, which opens after a
  // button is pressed, and none is pressed here.
  const destinos = {} as DestinosDoAlmoxarifado
  // Holds the two session fields this test supplies, hence the cast through unknown.
  const quem = { ator: lerAtorAtual(), user: pagina.nuvem.autenticacao.usuario } as unknown as ContextoDaPagina
  render(
    <ContextoDeQuemEntrou value={quem}>
      <ProvedorDeAvisos>
        <BemLido
          bem={radio}
          regras={regrasDoPatrimonio(null)}
          destinos={destinos}
          imprimirTermo={async () => null}
          aoFechar={nada}
        />
      </ProvedorDeAvisos>
    </ContextoDeQuemEntrou>,
  )
  // The bem passed in still says almoxarifado, so Ana's name can come solely from the pending
  // delivery event. The 'Devolver' button shows that the allowed actions follow that same derived
  // state.
  expect(await screen.findByText('Com Ana')).toBeTruthy()
  expect(screen.getByRole('button', { name: 'Devolver' })).toBeTruthy()
})
