/*
 * Opens the demonstration early on a Monday and checks that the figures describe a company in good
 * order. Each screen is read through a pattern whose captured groups become numbers, which are
 * then held to a ceiling or a range. The margin is also carried from the finance panel to the
 * income statement, where it must match.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

percurso.use({ agora: '2027-01-04 07:00' })

/**
 * Brazilian notation to a number: "1.234,5" loses the dot, swaps the comma and gives 1234.5.
 */
const emNumero = (texto: string): number => Number(texto.replace(/\./g, '').replace(',', '.'))

/** Os números que a tela diz nesta frase, depois de a ter mostrado. */
async function lerNaTela(pagina: Page, frase: RegExp): Promise<number[]> {
  const tela = pagina.locator('main')
  await expect(tela).toContainText(frase)
  return frase
    .exec((await tela.textContent())!)!
    .slice(1)
    .map(emNumero)
}

const noMaximo = (lidos: readonly number[], ...maximos: readonly number[]) => {
  // The length check comes first so that a pattern with one group too many or too few fails here
  // instead of leaving a figure unchecked.
  expect(lidos).toHaveLength(maximos.length)
  for (const [i, maximo] of maximos.entries()) expect(lidos[i]).toBeLessThanOrEqual(maximo)
}

const daMargem = (margem: number) => {
  expect(margem).toBeGreaterThanOrEqual(5)
  expect(margem).toBeLessThanOrEqual(12)
}

percurso('quem abre a demonstração na segunda-feira cedo encontra uma empresa em dia', async ({ abrir }) => {
  const inicio = await abrir('admin', '/app')
  noMaximo(await lerNaTela(inicio, /Amanhã abre com (\d+) vagas?/), 2)
  noMaximo(await lerNaTela(inicio, /(\d+) vencidos? · (\d+) vencendo/), 5, 30)
  noMaximo(await lerNaTela(inicio, /Quem cobrar · R\$\s([\d.,]+) vencido/), 120_000)
  await expect(inicio.getByText('Extrato atrasado')).toHaveCount(0)

  const painel = await abrir('admin', '/app/painel-financeiro')
  const [margem] = await lerNaTela(painel, /margem de (-?[\d.,]+)%/)
  daMargem(margem!)
  const [nota] = await lerNaTela(painel, /(\d+)\s*nota do checkup/)
  expect(nota).toBeGreaterThanOrEqual(75)
  await expect(painel.getByText('Falta lançar a folha')).toHaveCount(0)

  const dre = await abrir('admin', '/app/dre')
  const margens = dre.getByRole('row', { name: /^Margem antes dos tributos/ })
  await expect(margens).toBeVisible()
  // The first two percentages of the row are taken as November and December, so the order of the
  // columns matters.
  const [novembro, dezembro] = [...(await margens.textContent())!.matchAll(/(-?[\d.]+,\d)%/g)].map(um =>
    emNumero(um[1]!),
  )
  daMargem(novembro!)
  expect(dezembro).toBe(margem)

  const agenda = await abrir('admin', '/app/agenda-escala')
  noMaximo(await lerNaTela(agenda, /(\d+) vagas? a cobrir · (\d+) turnos? a publicar/), 5, 0)
})
