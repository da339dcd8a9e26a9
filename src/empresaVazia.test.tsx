// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import type { ComponentType } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { OcorrenciasPage } from '@/afastamentos/ausencias/OcorrenciasPage'
import { PedidosBeneficioPage } from '@/beneficios/central/lista/PedidosBeneficioPage'
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { CrachasPage } from '@/documentos/crachas/CrachasPage'
import { FaturamentoPage } from '@/faturamento/cobrar/lista/FaturamentoPage'
import { CreditosPage } from '@/faturamento/creditos/CreditosPage'
import { AbasDoContasAPagar } from '@/financeiro/pagar/AbasDoContasAPagar'
import { VistoriaFrotaPage } from '@/frota/conferir/VistoriaFrotaPage'
import { PontoAuditoriaPage } from '@/ponto/conferir/auditoria/PontoAuditoriaPage'
import { EspelhoPontoPage } from '@/ponto/espelho/EspelhoPontoPage'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'

const { servidor } = await entrarNoAmbienteDeTeste()
// Unmounts the screen after each test, so text left by one cannot satisfy the next.
afterEach(cleanup)

/**
 * The route matches any path, so the screen renders whatever the address; the address is there to
 * carry the query string.
 */
function abrir(Tela: ComponentType, endereco = '/') {
  const rotas = createMemoryRouter([{ path: '*', element: <Tela /> }], { initialEntries: [endereco] })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
}
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

// The two `PontoAuditoriaPage` rows differ just by address: `?ver=jornadas` selects the other
// list.
test.each<[string, ComponentType, string?]>([
  ['Nenhuma fatura ainda', FaturamentoPage],
  ['Nenhuma conta em aberto, nem paga neste mês', AbasDoContasAPagar],
  ['Ninguém na equipe neste mês', EspelhoPontoPage],
  ['Nenhuma marcação neste período.', PontoAuditoriaPage],
  ['Nenhuma jornada neste período.', PontoAuditoriaPage, '/?ver=jornadas'],
  ['Nenhuma ausência neste período.', OcorrenciasPage],
  ['Nenhum pedido ainda. Monte o primeiro em "Novo pedido".', PedidosBeneficioPage],
  ['Nenhum uso neste período.', VistoriaFrotaPage],
  ['Ninguém na equipe ainda.', CrachasPage],
  ['Nenhum crédito de INSS ainda', CreditosPage],
])('numa empresa sem nada, a lista diz "%s", e não culpa um filtro', async (frase, Tela, endereco) => {
  abrir(Tela, endereco)
  // Compares the beginning, so a phrase may be followed by more text in the same element.
  await screen.findByText(texto => texto.startsWith(frase))
  // The absences are checked after the phrase has appeared; before that they would also hold on a
  // screen still loading.
  expect(screen.queryByRole('button', { name: 'Limpar filtros' })).toBeNull()
  expect(screen.queryByText(/^Mostrando \d/)).toBeNull()
})

// Writes to the server the whole file shares, so it has to stay after the empty-company cases:
// with an invoice stored, their starting point is gone.
test('o que existe e não está à vista não passa por "nenhuma ainda"', async () => {
  // Paga há tanto tempo que a tela não a lê.
  await gravar('faturas/antiga', { status: 'Paga', valorCentavos: 1, dataVencimento: somarMeses(hoje(), -40) })
  // The invoice fell due 40 months ago, so the list is empty although an invoice exists.
  abrir(FaturamentoPage)
  await screen.findByText('Nenhuma fatura neste filtro.')
  cleanup()

  // No expense is stored yet; the start date in the address is enough for the message to speak of
  // a filter.
  abrir(AbasDoContasAPagar, `/?venceDe=${somarDias(hoje(), -90)}`)
  await screen.findByText(/^Nenhuma conta neste filtro/)
  cleanup()

  // Now the opposite: no filter in the address, but an expense that exists and was paid today.
  await gravar('despesas/luz', { descricao: 'Luz', status: 'Pago', valorCentavos: 1, dataPagamento: hoje() })
  abrir(AbasDoContasAPagar)
  await screen.findByText(/^Nenhuma conta neste filtro/)
})
