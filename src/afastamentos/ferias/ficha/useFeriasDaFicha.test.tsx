// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { type PropsWithChildren, useEffect } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { LinhaDoAdiantamento } from '@/folha/adiantamento/tipos'
import { useAcoesDoAdiantamento } from '@/folha/adiantamento/useAcoesDoAdiantamento'
import type { ContextoDaFolha } from '@/folha/calculo/contexto'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Ferias } from '../../tipos'
import { useAcoesDasFerias } from './useFeriasDaFicha'

/**
 * Collects the HTML of each paper instead of opening it. The `vi.mock` below is hoisted above this
 * line, which works because the list is touched only when `abrirPapel` is called.
 */
const abertos: string[] = []
vi.mock('@/data/papel/abrir', () => ({
  papelNaPropriaTela: () => true,
  abrirPapel: (html: string) => void abertos.push(html),
}))

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * Only the fields these tests need; the cast covers the rest. The start date also serves as the
 * reference of the published notice.
 */
const AVISO = { inicio: '2026-02-02', diasGozados: 30, diasAbono: 0 } as Ferias
const FICHA_ABERTA = { parametros: {}, empresas: [], postos: [], lotacoes: [], pode: {} } as unknown as FichaAberta
/**
 * Holds back the hook until someone is signed in. Until then `result.current` stays null, which is
 * what the first test waits on.
 */
const SoDepoisDeEntrar = ({ children }: PropsWithChildren) => (useAuth().ator ? children : null)
const wrapper = ({ children }: PropsWithChildren) => (
  <AuthProvider>
    <ProvedorDeAvisos>
      <SoDepoisDeEntrar>{children}</SoDepoisDeEntrar>
    </ProvedorDeAvisos>
  </AuthProvider>
)

// The role changes from Assistente to Encarregada on 2026-12-01, and the file already shows the
// new one. Both papers belong to February 2026, before the change, so both must say Assistente.
test('o aviso de férias e o recibo do adiantamento dizem o cargo do seu mês, ainda que a pessoa já tenha outro', async () => {
  await entrarNoTeste(servidor, 'RH')
  const promocao = { aPartirDe: '2026-12-01', motivo: 'promocao', em: 'x', antes: { cargo: 'Assistente' } }
  const ana = {
    id: 'ana',
    nome: 'Ana',
    admissao: '2024-01-01',
    cargo: 'Encarregada',
    vigenciasContratuais: [{ ...promocao, muda: { cargo: 'Encarregada' } }],
  } as unknown as Funcionario
  const contexto = { competencia: '2026-02', empresas: [], quadro: new Map([['ana', ana]]) }
  const { result } = renderHook(
    () => ({
      ferias: useAcoesDasFerias(FICHA_ABERTA, ana),
      adiantamento: useAcoesDoAdiantamento(contexto as unknown as ContextoDaFolha, 'e'),
    }),
    { wrapper },
  )
  await waitFor(() => expect(result.current).not.toBeNull())
  const linha = { funcionarioId: 'ana', funcionarioNome: 'Ana', centavos: 1, baseCentavos: 1, pct: 40 }
  result.current.adiantamento.imprimirRecibos([linha as LinhaDoAdiantamento], '2026-02-20')
  result.current.ferias.imprimirAviso(AVISO)
  // Neither print function returns a promise to await, so the test waits for the two papers to
  // arrive.
  await waitFor(() => expect(abertos).toHaveLength(2))
  for (const papel of abertos) {
    expect(papel).toContain('Assistente')
    expect(papel).not.toContain('Encarregada')
  }
})

test('quem aperta "Imprimir" mal abre a ficha leva o aviso com a resposta da pessoa', async () => {
  await entrarNoTeste(servidor, 'RH')
  const bia = { id: 'bia', nome: 'Bia', admissao: '2024-01-01' } as Funcionario
  // Mounts the hook afresh and prints in its first effect, before the answered documents have had
  // time to arrive. The list is emptied first so that the paper returned is the one from this
  // mount.
  const imprimirAoAbrir = async () => {
    abertos.length = 0
    renderHook(
      () => {
        const { imprimirAviso } = useAcoesDasFerias(FICHA_ABERTA, bia)
        // biome-ignore lint/correctness/useExhaustiveDependencies: só ao abrir
        useEffect(() => imprimirAviso(AVISO), [])
      },
      { wrapper },
    )
    await waitFor(() => expect(abertos).toHaveLength(1))
    cleanup()
    return abertos[0]!
  }
  // With nothing answered yet, the paper is the one generated now. The same HTML is then stored as
  // the published copy.
  const html = await imprimirAoAbrir()
  expect(html).not.toContain('Recebeu o aviso')
  // The copy is matched by person, type and start date. The answer is given at midday UTC, so it
  // falls on 02/01/2026 in Brazil's time zones too.
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/documentos_publicados/aviso`, {
    funcionarioId: 'bia',
    tipo: 'aviso_ferias',
    referencia: AVISO.inicio,
    html,
    hash: 'abc',
    ciencia: { resposta: 'concordo', em: '2026-01-02T12:00:00Z' },
  })
  // Lets the work set off on the server by this write finish before printing again.
  await servidor.gatilhos.esperar()
  // A resposta ainda pode vir a caminho da página.
  await vi.waitFor(async () => expect(await imprimirAoAbrir()).toContain('Recebeu o aviso em 02/01/2026'))
})
