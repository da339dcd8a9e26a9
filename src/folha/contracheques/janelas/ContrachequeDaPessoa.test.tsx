// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { calcularMesDeUmaVez } from '../../calculo/calcularMes'
import { contextoDoAcervo } from '../../calculo/contextoDoAcervo'
import { linhasDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { idDoContracheque } from '../contracheque'
import { contrachequesDaPrevia } from '../holeritesDaPrevia'
import { ContrachequeDaPessoa } from './ContrachequeDaPessoa'

/**
 * Vitest lifts vi.mock above the imports, so the array its factory uses has to be created through
 * vi.hoisted to exist by then.
 */
const papeis = vi.hoisted(() => [] as string[])
// push returns the new length, which is never zero here, so abrirPapel stores the page and returns
// null.
vi.mock('@/data/papel/abrir', () => ({
  papelNaPropriaTela: () => true,
  abrirPapel: (html: string) => papeis.push(html) && null,
}))

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * Builds a one-employee preview through the real calculation, so the net amount the tests expect
 * comes from the same line the component receives.
 */
function naTela(salarioCentavos: number, carregando: boolean, congelada = false) {
  const acervo = {
    empresas: [{ id: 'e1', nome: 'Alfa' }],
    funcionarios: [{ id: 'ana', nome: 'Ana', empresaId: 'e1', admissao: '2024-03-04', salarioCentavos }],
  }
  // Collections that acervo does not have read as empty, leaving the company and the salary as the
  // only stored input.
  const contexto = contextoDoAcervo(colecao => (acervo[colecao as keyof typeof acervo] ?? []) as never, {
    competencia: '2026-11',
    empresaId: 'e1',
    hoje: '2026-12-02',
  })
  const previa = {
    ...contexto,
    ...calcularMesDeUmaVez(contexto),
    contexto,
    faltasEmAberto: [],
    carregando,
    erro: null,
  } as unknown as Previa
  // Overrides the flag directly, which gives a frozen line without having to close the month.
  const linha = { ...linhasDaPrevia(previa).linhas[0]!, congelada }
  return {
    liquido: formatarCentavosSemMoeda(linha.r.liquido),
    tela: <ContrachequeDaPessoa previa={previa} linha={linha} />,
    documento: contrachequesDaPrevia(contexto, []).contrachequeDaPessoa(linha),
  }
}

const wrapper = ({ children }: { children: React.ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

test('o holerite pedido enquanto a conta se refaz sai com os números novos; o que já se pagou sai logo', async () => {
  await entrarNoTeste(servidor, 'RH')
  const [antes, depois] = [naTela(3000_00, true), naTela(4000_00, false)]
  const { rerender } = render(antes.tela, { wrapper })
  ;(await screen.findByRole('button', { name: 'Imprimir holerite' })).click()
  // Gives a print that failed to wait a chance to show up before the list is checked for being
  // empty.
  await Promise.resolve()
  expect(papeis).toEqual([])
  // The click happened at 3000,00 while loading; the page must come out only now, with the net for
  // 4000,00.
  rerender(depois.tela)
  await expect.poll(() => papeis).toHaveLength(1)
  expect(papeis[0]).toContain(depois.liquido)
  expect(papeis[0]).not.toContain(antes.liquido)

  // Still loading, but the line is frozen, so this click must not wait for the calculation.
  rerender(naTela(4000_00, true, true).tela)
  screen.getByRole('button', { name: 'Imprimir holerite' }).click()
  await expect.poll(() => papeis).toHaveLength(2)
})

test('do mês reaberto ainda se imprime o contracheque que a pessoa conferiu; e é ele o holerite, se os valores não mudaram', async () => {
  const { documento, tela } = naTela(3000_00, false)
  const hash = '3f9a01c27be4aaaa'
  // 17:32 in UTC is the 14:32 expected on screen, three hours behind.
  const ciencia = { uid: 'u', em: '2026-12-06T17:32:00Z', hash }
  const publicado = { funcionarioId: 'ana', empresaId: 'e1', competencia: '2026-11', tipo: 'mensal', documento, hash }
  // The component looks the payslip up by this same id, so the stored path has to be built with
  // the same function.
  const id = idDoContracheque('e1', '2026-11', 'mensal', 'ana')
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/contracheques/${id}`, { ...publicado, ciencia })
  await entrarNoTeste(servidor, 'RH')
  // The first test left two pages behind. The array is emptied in place because the mock keeps
  // pushing to this very object.
  papeis.length = 0
  const { rerender } = render(tela, { wrapper })
  await screen.findByText('Recebeu e conferiu em 06/12/2026 às 14:32')
  screen.getByRole('button', { name: 'Imprimir holerite' }).click()
  await expect.poll(() => papeis).toHaveLength(1)
  // The higher salary makes the values differ from those the person confirmed, so the next payslip
  // must come out without the confirmed code.
  rerender(naTela(4000_00, false).tela)
  screen.getByRole('button', { name: 'Imprimir holerite' }).click()
  await expect.poll(() => papeis).toHaveLength(2)
  // A string name matches the whole label, so this finds the confirmed copy's button and not
  // 'Imprimir holerite'.
  screen.getByRole('button', { name: 'Imprimir' }).click()
  await expect.poll(() => papeis).toHaveLength(3)
  // In order: the confirmed copy while values agree, the current statement after they change, and
  // the confirmed copy asked for directly.
  expect(papeis.map(papel => papel.includes('Código 3f9a01c27be4'))).toEqual([true, false, true])
})
