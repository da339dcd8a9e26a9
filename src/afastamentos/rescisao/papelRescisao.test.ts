/*
 * Checks who signs the printed termination document and how the signature places are laid out.
 * Each case calculates a termination from a shared base, renders the HTML and reads it back,
 * either as text or in a real browser. The document holds two copies, so the expectations come in
 * pairs.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { semScripts } from '@/data/papel/html'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { calcularRescisao } from './calcularRescisao'
import { papelDoTermoDeRescisao } from './papelRescisao'

/**
 * The dismissal falls on 2027-06-19, one day before the 18th birthday set by the birth date below,
 * so the base case is a minor. Moving either date changes what the cases prove.
 */
const SAIDA: EntradaDaRescisao = {
  admissao: '2025-09-10',
  desligamento: '2027-06-19',
  motivo: 'sem-justa-causa',
  remuneracaoCentavos: 1500_00,
  avosDeSalario: 19,
  aquisitivo: { de: '2026-09-10', ate: '2027-09-09', faltas: 0, diasJaGozados: 0 },
  fgts: { saldoCentavos: 600_00, estimado: false, pct: 2 },
}
const BIA = { nome: 'Bia Ramos', cargo: 'Aprendiz', dataNasc: '2009-06-20' }

/**
 * Only the name is filled in by default, so a case can leave out the birth date by not passing it.
 */
function termoDe(func: Partial<typeof BIA>, parte: Partial<EntradaDaRescisao> = {}): string {
  const entrada = { ...SAIDA, ...parte }
  const r = calcularRescisao(entrada, fonteDaBase())
  return papelDoTermoDeRescisao({ func: { nome: BIA.nome, ...func }, entrada, r }, { empresa: 'Alfa' })
}

/**
 * Captures the name and the hint beneath each signature line; it depends on the exact markup, so a
 * change there empties the matches.
 */
const LUGAR = /<div class="risco"><\/div><b>(.*?)<\/b><div class="cargo">(.*?)<\/div>/g
const PESSOA = 'Bia Ramos: Aprendiz'
const EMPRESA = 'Alfa: Empregador'
const RESPONSAVEL = 'Responsável legal: assinatura, nome e CPF (CLT, art. 439)'
const SUCESSOR = 'Dependente habilitado ou sucessor: assinatura, nome e CPF'

// In the death case the person is still under 18, yet the successor replaces both the employee and
// the legal guardian.
test.each<[string, Partial<EntradaDaRescisao>, Partial<typeof BIA>, string[]]>([
  ['na véspera dos 18 anos', {}, BIA, [PESSOA, RESPONSAVEL, EMPRESA]],
  ['no dia em que faz 18', { desligamento: '2027-06-20' }, BIA, [PESSOA, EMPRESA]],
  ['sem data de nascimento', {}, { cargo: BIA.cargo }, [PESSOA, EMPRESA]],
  ['que morreu antes dos 18', { motivo: 'morte-do-empregado' }, BIA, [SUCESSOR, EMPRESA]],
])('quem assina, nas duas vias, o acerto de quem saiu %s', (_, parte, func, assinam) => {
  const lugares = [...termoDe(func, parte).matchAll(LUGAR)].map(([, nome, dica]) => `${nome}: ${dica}`)
  // The list repeats once per copy, and the order of the signers is checked too.
  expect(lugares).toEqual([...assinam, ...assinam])
})

test('de quem morreu, a primeira via é dos dependentes, e o nome fica na tabela do contrato', () => {
  const papel = termoDe(BIA, { motivo: 'morte-do-empregado' })
  expect(papel).toContain('<b>1ª via</b> — Dependentes')
  expect(papel).toContain('<b>2ª via</b> — Empresa')
  // Two matches mean one contract table per copy still names the person, although they no longer
  // sign.
  expect(papel.match(/<td><b>Bia Ramos<\/b>/g)).toHaveLength(2)
})

test('três lugares de assinar cabem lado a lado', async () => {
  const navegador = await abrirNavegador()
  try {
    const pagina = await navegador.newPage()
    await pagina.setContent(semScripts(termoDe(BIA)))
    // Counts the distinct top positions among the places of each copy: 1 means they share a row,
    // and a wrapped place would make it 2.
    const linhas = await pagina
      .locator('.assinaturas')
      .evaluateAll(vias =>
        vias.map(via => new Set([...via.children].map(lugar => lugar.getBoundingClientRect().top)).size),
      )
    expect(linhas).toEqual([1, 1])
  } finally {
    // Runs even when an expectation fails, so no browser process is left open.
    await navegador.close()
  }
})
