// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { LinhaDoAdiantamento } from '@/folha/adiantamento/tipos'
import { useAcoesDoAdiantamento } from '@/folha/adiantamento/useAcoesDoAdiantamento'
import type { ContextoDaFolha } from '@/folha/calculo/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Ferias } from '../../tipos'
import { useAcoesDasFerias } from './useFeriasDaFicha'

const abertos: string[] = []
vi.mock('@/data/papel/abrir', () => ({
  papelNaPropriaTela: () => true,
  abrirPapel: (html: string) => void abertos.push(html),
}))

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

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
  const wrapper = ({ children }: PropsWithChildren) => (
    <AuthProvider>
      <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
    </AuthProvider>
  )
  const contexto = { competencia: '2026-02', empresas: [], quadro: new Map([['ana', ana]]) }
  const { result } = renderHook(
    () => ({
      ferias: useAcoesDasFerias({ parametros: {}, empresas: [], pode: {} } as unknown as FichaAberta, ana),
      adiantamento: useAcoesDoAdiantamento(contexto as unknown as ContextoDaFolha, 'e'),
    }),
    { wrapper },
  )
  const linha = { funcionarioId: 'ana', funcionarioNome: 'Ana', centavos: 1, baseCentavos: 1, pct: 40 }
  result.current.adiantamento.imprimirRecibos([linha as LinhaDoAdiantamento], '2026-02-20')
  result.current.ferias.imprimirAviso({ inicio: '2026-02-02', diasGozados: 30, diasAbono: 0 } as Ferias)
  await waitFor(() => expect(abertos).toHaveLength(2))
  for (const papel of abertos) {
    expect(papel).toContain('Assistente')
    expect(papel).not.toContain('Encarregada')
  }
})
