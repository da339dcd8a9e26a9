// @vitest-environment happy-dom

import { cleanup, render, screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { afterEach, expect, test } from 'vitest'
import { calcularMesDeUmaVez } from '../../calculo/calcularMes'
import { contextoDoAcervo } from '../../calculo/contextoDoAcervo'
import { lancamentoDeTeste } from '../../lancamentos/paraTestes'
import type { LancamentoDaPrevia } from '../../lancamentos/tipos'
import type { Previa } from '../../previa/tipos'
import { comoLinha } from '../planoDoFechamento'
import { JanelaDeFechar } from './JanelaDeFechar'

// janelaDeAbril returns the text of the whole body, so a window left over from one case would mix
// its phrases and buttons into the next.
afterEach(cleanup)

/**
 * Empty lists mean the reading ended and found nothing. With acertos null nobody knows yet, and
 * neither button works.
 */
const NADA_ACERTADO = { acertos: { lancamentos: [], complementares: [] }, erro: null }
const NINGUEM_MUDOU = 'Com o salário com que foi paga, a conta de ninguém mudou.'
/**
 * The name doubles as the id, which is why 'Ana' serves as funcionarioId further down. The salary
 * is in cents: 3000_00 is R$ 3.000,00.
 */
const pessoa = (nome: string, admissao: string) => ({
  ...{ id: nome, nome, admissao, empresaId: 'e1', status: 'Ativo', salarioCentavos: 3000_00 },
})

/** Abril, que se pagou a Ana, reaberto a 8 de maio. */
function janelaDeAbril(
  pagamentoEm: string | null,
  chegaram: object[] = [],
  acertados: ComponentProps<typeof JanelaDeFechar>['acertados'] = NADA_ACERTADO,
  lancados: LancamentoDaPrevia[] = [],
) {
  const id = '2026-04__e1'
  const reaberta = { id, competencia: '2026-04', empresaId: 'e1', pagamentoEm, reabertaEm: '2026-05-08T12:00:00Z' }
  const colecoes: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Alfa' }],
    funcionarios: [pessoa('Ana', '2024-01-10')],
  }
  // A function because it is called twice: once to work out what was paid, and again after the
  // collections have changed.
  const contextoDeAbril = () =>
    contextoDoAcervo(<T,>(colecao: string) => (colecoes[colecao] ?? []) as T[], {
      ...{ competencia: '2026-04', empresaId: 'e1', hoje: '2026-05-08' },
    })
  // Worked out before chegaram and lancados come in, so the paid lines hold Ana alone, without the
  // later entries.
  const linhas = calcularMesDeUmaVez(contextoDeAbril()).pessoas.map(comoLinha)
  colecoes.folhas_fechadas = [{ ...reaberta, linhasGuardadas: { versao: 'v', total: linhas.length } }]
  colecoes.folhas_fechadas_linhas = linhas.map(linha => ({
    registroId: id,
    versao: 'v',
    competencia: '2026-04',
    linha,
  }))
  // From here on the data is today's: whoever arrives now enters the calculation but has no paid
  // line.
  colecoes.funcionarios!.push(...chegaram)
  colecoes.lancamentos_previa = lancados
  const contexto = contextoDeAbril()
  const previa = { ...calcularMesDeUmaVez(contexto), competencia: '2026-04', contexto } as Previa
  const nada = () => {}
  render(<JanelaDeFechar {...{ previa, acertados }} podeRefazer aoConfirmar={nada} aoFechar={nada} />)
  // Formatted money carries a non-breaking space after R$; swapping it lets the expected phrases
  // be typed with ordinary spaces.
  return document.body.textContent!.replaceAll('\u00a0', ' ')
}

const bia = pessoa('Bia', '2026-04-25')
/**
 * Admitted on the 25th, Bia has 6 of April's 30 days: 3.000,00 / 30 × 6 = 600,00, and 555,00 is
 * what remains after 45,00 (7.5%) is taken off.
 */
const FALTA_PAGAR = 'Bia (R$ 555,00) entra nesta folha já paga, e falta pagar-lhe'

// O dia que já passou só serve a quem nele recebeu.
test.each([
  ['ninguém', '2026-05-05', [], NINGUEM_MUDOU, '05/05/2026'],
  ['Bia', '2026-05-05', [bia], `${FALTA_PAGAR}: diga acima o dia em que se lhe paga. Os outros ficam com o deles.`, ''],
  ['Bia, sem o dia dos outros', null, [bia], `${FALTA_PAGAR}.`, ''],
])('ao fechar de novo um mês pago, a janela diz quem entra: %s', (_, pagamentoEm, chegaram, frase, dia) => {
  expect(janelaDeAbril(pagamentoEm, chegaram)).toContain(frase)
  expect(screen.getByLabelText(/dia do pagamento/i)).toHaveProperty('value', dia)
  // The two messages exclude each other: nobody is told that nothing changed while someone is
  // still to be paid.
  expect(screen.queryAllByText(NINGUEM_MUDOU)).toHaveLength(chegaram.length ? 0 : 1)
})

// acertos is null in both cases and only erro tells them apart. The first pattern is a negative
// lookahead: it passes when the text does not speak of a failed reading.
test.each([
  ['ainda não chegou', null, /^(?!.*Não consegui)/],
  ['não se consegue ler', new Error('sem rede'), /Não consegui ler o que deste mês já se acertou noutras folhas/],
])('sem saber com quem já se acertou, o mês não se fecha de novo: %s', (_, erro, diz) => {
  expect(janelaDeAbril('2026-05-05', [], { acertos: null, erro })).toMatch(diz)
  // The button without the date does not depend on the day typed, so its being disabled shows that
  // the unread acertos hold it.
  for (const nome of ['Fechar sem a data', 'Fechar com esta data'])
    expect(screen.getByRole('button', { name: nome })).toHaveProperty('disabled', true)
})

test.each([
  ['já se acertou noutra folha começa sem marca, e lê-se onde', '2026-04', false],
  ['só acertou outro mês começa marcado', '2026-03', true],
])('ao fechar de novo um mês pago, quem %s', (_, referencia, marcada) => {
  const daAna = { empresaId: 'e1', funcionarioId: 'Ana' }
  // The entry sits in May's payroll, but referencia says which month it settles: 2026-04 counts
  // against Ana here, 2026-03 does not.
  const falta = { natureza: 'faltasAnteriores', origem: 'diferenca', competencia: '2026-05', referencia } as const
  const acertos = { lancamentos: [lancamentoDeTeste({ ...daAna, ...falta })], complementares: [] }
  // Added after the paid line was stored, these R$ 50,00 make Ana's line differ from it; without a
  // difference she would not be listed and there would be no checkbox.
  const reembolso = { id: 'taxi', natureza: 'reembolso', competencia: '2026-04', valorCentavos: 50_00 } as const
  const lancados = [lancamentoDeTeste({ ...daAna, ...reembolso })]
  const texto = janelaDeAbril('2026-05-05', [], { acertos, erro: null }, lancados)
  expect(screen.getByRole('checkbox', { name: /Ana/ })).toHaveProperty('checked', marcada)
  expect(texto.includes('· já se acertou na folha de 05/2026')).toBe(!marcada)
})

test('quem não vê a janela ouve, ao abri-la, quanto se paga e a quantos', () => {
  janelaDeAbril('2026-05-05', [bia])
  const ids = screen.getByRole('dialog').getAttribute('aria-describedby')!.split(' ')
  const dito = ids.map(id => document.getElementById(id)!.textContent).join(' ')
  expect(dito).toMatch(/Líquido.*R\$.*2 pessoas/)
  // Only the totals describe the dialog; the warning that names Bia stays out of what is read
  // aloud on opening.
  expect(dito).not.toContain('Bia')
})
