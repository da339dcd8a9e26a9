// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import { BLOQUEIO_DA_REMESSA_PELO_RECIBO, CONFIG_DO_RECIBO } from '../recibo/chaveDoRecibo'
import { pagarDiariasPorFora } from './chamadas'
import { JanelaDoPagamento } from './JanelaDoPagamento'

// The mock stands in for the download and records its arguments, so a test can read the file's
// content from the first one. Its calls are not reset between tests: the single call counted in
// the second test holds because the first one downloads nothing.
vi.mock('@/data/csv/baixarArquivoDeTexto', () => ({ baixarArquivoDeTexto: vi.fn() }))

/**
 * One session and one database serve the three tests, which run in order. What a test leaves
 * written is there for the next: the last one builds on the event and on Gil's diária from the
 * second.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const DIA = '2026-03-14'

/**
 * Reads the day through the real hook instead of receiving fixed data, so what a test writes to
 * the database reaches the open window. Until the event arrives it renders nothing.
 */
function DaNoite() {
  const dados = useDadosDosEventos({ de: DIA, ate: DIA })
  const [evento] = dados.eventos
  return evento ? <JanelaDoPagamento evento={evento} dados={dados} aoFechar={() => {}} /> : null
}

const abrir = () =>
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <DaNoite />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )

test('a diária sem valor, que segura a noite inteira, corrige-se dali mesmo', async () => {
  const noite = { nome: '', localId: 'l', localNome: 'Arena', data: DIA, vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, status: 'Encerrado' })
  await banco.gravar(`${RAIZ}/prestadores/rui`, { nome: 'Rui', pixChave: 'rui@x.example', pixTipo: 'email' })
  // Zero cents on a diária still pending is what counts as having no value, and it puts both the
  // sentence and the pencil on screen.
  await banco.gravar(`${RAIZ}/eventos_presencas/n__rui`, {
    ...{ eventoId: 'n', localId: 'l', localNome: 'Arena', data: DIA, prestadorId: 'rui', prestadorNome: 'Rui' },
    ...{ diariaCentavos: 0, saidaEm: `${DIA}T08:00:00.000Z`, pagamento: 'pendente' },
  })
  const { unmount } = abrir()
  const frase = 'Rui está sem valor: corrija no lápis, em "Diárias a pagar".'
  await screen.findByText(frase)
  fireEvent.click(screen.getByRole('button', { name: 'Corrigir o valor desta diária (Rui)' }))
  fireEvent.change(await screen.findByLabelText(/^Valor da diária/), { target: { value: '150,00' } })
  fireEvent.change(screen.getByLabelText(/^Motivo/), { target: { value: 'Faltava o preço' } })
  fireEvent.click(screen.getByRole('button', { name: 'Corrigir' }))
  // The sentence leaves when the corrected record comes back through the reading, not at the
  // click, hence the wait. The typed 150,00 is stored as 15_000 cents.
  await waitFor(() => expect(screen.queryByText(frase)).toBeNull())
  expect(await banco.ler(`${RAIZ}/eventos_presencas/n__rui`)).toMatchObject({ diariaCentavos: 15_000 })
  // Rui's diária is deleted so that the next test, on the same event and day, finds Gil's alone.
  unmount()
  await banco.apagar(`${RAIZ}/eventos_presencas/n__rui`)
})

test('com o recibo, a planilha de quem paga à mão diz o que se dá depois por pago: a diária sem o INSS', async () => {
  await banco.mesclar(RAIZ, { centralContador: { acesso: true } })
  await banco.gravar(`${RAIZ}/config/${CONFIG_DO_RECIBO}`, { ligada: true })
  const noite = { nome: '', localId: 'l', localNome: 'Arena', data: DIA, vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, status: 'Encerrado' })
  await banco.gravar(`${RAIZ}/prestadores/gil`, { nome: 'Gil', pixChave: 'gil@x.example', pixTipo: 'email' })
  await banco.gravar(`${RAIZ}/eventos_presencas/n__gil`, {
    ...{ eventoId: 'n', localId: 'l', localNome: 'Arena', data: DIA, prestadorId: 'gil', prestadorNome: 'Gil' },
    ...{ diariaCentavos: 15_000, saidaEm: `${DIA}T08:00:00.000Z`, pagamento: 'pendente' },
  })
  abrir()
  // Que a casa passou a ter contador, a página só o sabe daí a um instante.
  await screen.findByText(BLOQUEIO_DA_REMESSA_PELO_RECIBO)
  fireEvent.click(await screen.findByRole('button', { name: 'Baixar a lista em planilha' }))
  await waitFor(() => expect(baixarArquivoDeTexto).toHaveBeenCalled())
  // 150,00 less 16,50 of INSS (11%) gives the 133,50 that closes Gil's row.
  expect(vi.mocked(baixarArquivoDeTexto).mock.calls[0]![0]).toMatch(/"133,50";"OK"$/)

  // Um colega cancela a noite com a janela aberta.
  await banco.mesclar(`${RAIZ}/eventos/n`, { status: 'Cancelado' })
  await screen.findByText(/^O evento foi cancelado/)
  fireEvent.click(screen.getByRole('button', { name: 'Baixar a lista em planilha' }))
  // Two matches are expected: the notice inside the window and the refusal raised by the click.
  await waitFor(() => expect(screen.getAllByText(/^O evento foi cancelado/)).toHaveLength(2))
  // Still the one call from before the cancellation: the refused click produced no file.
  expect(baixarArquivoDeTexto).toHaveBeenCalledOnce()
  await banco.mesclar(`${RAIZ}/eventos/n`, { status: 'Encerrado' })

  await pagarDiariasPorFora({ presencaIds: ['n__gil'], dia: '2026-03-16', motivo: 'Pix pelo celular' })
  // The recorded total is the same net value the spreadsheet showed, 13_350 cents, not the 15_000
  // of the diária.
  expect(await banco.buscar(`${RAIZ}/eventos_remessas`)).toMatchObject([{ totalCentavos: 13_350 }])
})

test('quem só consulta lê as diárias, sem os botões que o servidor lhe recusa', async () => {
  const so = { inserir: false, editar: false, excluir: false }
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { acoes: so } })
  // The previous test left this diária paid. Pending again and with zero value, it would show the
  // pencil to someone who edits, so its absence below does say something about permission.
  await banco.mesclar(`${RAIZ}/eventos_presencas/n__gil`, { diariaCentavos: 0, pagamento: 'pendente' })
  await entrarNoTeste(servidor, 'Financeiro')
  // Takes down the window still mounted from the previous test, so that the queries below see just
  // the one opened under the new session.
  cleanup()
  abrir()
  await screen.findByText('Gil')
  // The absences are checked after the name and the download button appear; on a window still
  // loading, they would pass for the wrong reason.
  await screen.findByRole('button', { name: 'Baixar a lista em planilha' })
  for (const name of ['Gerar a remessa', 'Contas bancárias', 'Corrigir o valor desta diária (Gil)'])
    expect(screen.queryByRole('button', { name }), name).toBeNull()
})
