// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { RotaAberta } from './campo/acompanhar/rota/RotaAberta'
import { RegistroAberto } from './campo/checklists/registros/RegistroAberto'
import { OrdemAberta } from './campo/ordens/aberta/OrdemAberta'
import { ProvedorDeAvisos } from './data/ui/avisos/toasts'
import { PontoCelularPage } from './ponto/bater/celular/PontoCelularPage'
import { PainelDoPedido } from './portal/pedidos/fila/PainelDoPedido'
import { DetalhesDaRonda } from './rondas/acompanhar/DetalhesDaRonda'

/**
 * Vitest moves `vi.mock` above the imports, so what the factories use has to be hoisted too. Tests
 * change the fields of this object and never replace it, because the mock keeps the reference.
 */
const leitura = vi.hoisted(() => ({ erro: null as Error | null, semCopia: false }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Spread on each call, so every render sees the current flags. No data and nothing loading is a
  // read that has ended without a document; `erro` and `semCopia` tell why.
  useDoc: () => ({ data: null, carregando: false, ...leitura }),
  useCollection: () => ({ data: [], carregando: false, erro: null }),
}))
const servidor = vi.hoisted(() => ({ responde: true }))
vi.mock('@/data/offline/useTemServidor', async original => ({
  ...(await original<object>()),
  // Read inside the function, so a test can switch it just before it renders.
  useTemServidor: () => servidor.responde,
}))
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ ator: null }),
}))
afterEach(cleanup)

const nada = () => {}

test.each<[string, ReactNode]>([
  ['a ordem de serviço', <OrdemAberta key="o" id="x" aoVoltar={nada} />],
  ['o checklist', <RegistroAberto key="c" id="x" aoFechar={nada} />],
  ['a rota', <RotaAberta key="r" id="x" aoVoltar={nada} />],
  ['a ronda', <DetalhesDaRonda key="v" execucaoId="x" ronda={undefined} agora={0} />],
  ['o pedido ao RH', <PainelDoPedido key="p" id="x" aoFechar={nada} />],
])('na rua, %s que não se conseguiu ler não aparece como se não existisse', (_, tela) => {
  // Both flags go back to their defaults before `como` is applied, so one state doesn't leak into
  // the next. The cleanup comes after the text is taken and empties the page for the following
  // render.
  const dizQueNaoExiste = (como: Partial<typeof leitura>) => {
    Object.assign(leitura, { erro: null, semCopia: false }, como)
    render(tela, { wrapper: ProvedorDeAvisos })
    const texto = document.body.textContent!
    cleanup()
    return /não existe/.test(texto)
  }
  // The document is null in all three reads. Only the first, with no error and no missing copy,
  // lets the screen say that the record doesn't exist; the other two must not say it.
  expect([{}, { semCopia: true }, { erro: new Error('caiu') }].map(dizQueNaoExiste)).toEqual([true, false, false])
})

test.each([
  [true, 'Nenhum rosto cadastrado'],
  [false, 'Sem sinal, o rosto de quem bate não está neste aparelho.'],
])('com servidor: %s, o telefone em que ninguém bateu o ponto diz "%s"', (responde, frase) => {
  servidor.responde = responde
  render(<PontoCelularPage />, { wrapper: ProvedorDeAvisos })
  expect(document.body.textContent).toContain(frase)
})
