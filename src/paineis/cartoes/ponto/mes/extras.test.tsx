// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { noPainel } from '../../../quadro/paraTestes'
import { CartaoExtrasENoturno } from './CartaoExtrasENoturno'

/**
 * vi.mock factories are moved above the imports, so the state they read has to be created by
 * vi.hoisted.
 */
const mundo = vi.hoisted(() => ({
  lidas: {
    funcionarios: [{ id: 'ana' }, { id: 'bia' }],
    postos_risco: [],
    diarias_do_mes: [],
    lancamentos_previa: [],
  } as Record<string, object[]>,
  dados: {} as object,
  contadas: [] as string[],
}))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Returns the same array on each render; a fresh one would rebuild the card's memos and make
  // everyone look changed.
  useColecaoConferida: (colecao: string) => ({ data: mundo.lidas[colecao], carregando: false, erro: null }),
}))
const CONFIG = vi.hoisted(() => ({ config: {} }))
vi.mock('@/cadastro/parametros', () => ({ useParametrosDP: () => CONFIG }))
/**
 * With chave false, the card treats the conventions as read.
 */
const SEM_CONVENCOES = vi.hoisted(() => ({ convencoes: [], regua: null, chave: false, carregando: false, erro: null }))
vi.mock('@/cadastro/parametros/useConvencoes', () => ({ useConvencoes: () => SEM_CONVENCOES }))
vi.mock('@/beneficios/useReguaSindical', () => ({ useReguaSindical: () => SEM_CONVENCOES }))
vi.mock('./useContaDoMes', async original => ({
  ...(await original<object>()),
  useDadosDoMes: () => ({ dados: mundo.dados, estado: { carregando: false, erro: null } }),
}))
vi.mock('./contasDoMes', () => ({
  contarVariaveis:
    () =>
    ({ id }: { id: string }) => {
      // Records who was counted, and in what order, which is what the test really checks.
      mundo.contadas.push(id)
      return { extraMin: 60, noturnoMin: 0, horasNoturnas: 0, centavos: { extra: 1, noturno: 0 }, temSalario: true }
    },
}))

test('uma batida nova só refaz a conta de quem a bateu', async () => {
  const pontos = new Map([
    ['ana', [{}]],
    ['bia', [{}]],
  ])
  const ponto = { pontos, ocorrencias: new Map(), ajustes: new Map(), ferias: new Map() }
  const dados = { mes: '2026-03', postos: new Map(), escalas: new Map(), ponto }
  mundo.dados = dados
  const funcionarios = [{ id: 'ana' }, { id: 'bia' }] as never
  const cartao = () => noPainel({ funcionarios }, <CartaoExtrasENoturno />)
  const { rerender, container } = render(cartao())
  // Two people at 60 minutes each make 2h00, which shows that the first full count is over.
  await waitFor(() => expect(container.textContent).toContain('2h00 de extra'))
  mundo.contadas = []
  // Copying the map keeps ana's array by reference, while bia gets a new one with two punches
  // instead of one.
  mundo.dados = { ...dados, ponto: { ...ponto, pontos: new Map(pontos).set('bia', [{}, {}]) } }
  rerender(cartao())
  // The exact comparison also fails if ana is counted again.
  await waitFor(() => expect(mundo.contadas).toEqual(['bia']))
})
