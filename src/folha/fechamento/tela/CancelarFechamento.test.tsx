// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CancelarFechamento } from './CancelarFechamento'
import { useFechamentoDoMes } from './useFechamentoDoMes'

/**
 * Awaited at the top of the module, so the server is up before the test starts.
 */
const servidor = await abrirServidorDosTestes()

function Cancelar() {
  // Only id and nome are filled in; the cast covers the rest of the company.
  const mes = useFechamentoDoMes('2026-05', { id: 'e1', nome: 'Alfa' } as Empresa)
  return <CancelarFechamento mes={mes} id="2026-05__e1" aoFechar={() => {}} />
}

test('com o eSocial desligado depois de enviar, quem cancela o fechamento ainda fica sabendo do que o governo aceitou', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Company and month match those passed to the hook above; with others, the event would not
  // belong to this closing.
  const evento = { codigo: 'S-1200', situacao: 'aceito', ambiente: 'producao', empresaId: 'e1', competencia: '2026-05' }
  // The test itself writes only this event and nothing that turns the eSocial on, so the warning
  // has to come from the event.
  await servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/esocial_eventos/ana`, evento)
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <Cancelar />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Waits for the reads to arrive. The anchored "1" also checks the count: 0 or 11 would not
  // match.
  expect(await screen.findByText(/^1 remuneração\(ões\) deste mês já foram aceitas/)).toBeTruthy()
})
