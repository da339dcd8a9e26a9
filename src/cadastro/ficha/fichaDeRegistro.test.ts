/*
 * Builds the registration sheet for one sample person and checks salary visibility, empty fields
 * and escaping. `papel` fills every input with a default that a test can override, and montarPapel
 * is used where the whole document counts, not just `corpo`.
 */
import { expect, test } from 'vitest'
import { montarPapel } from '@/data/papel/documentoLayout'
import { type DadosDaFichaDeRegistro, fichaDeRegistro } from './fichaDeRegistro'

/**
 * The markup in nome is what the last test looks for.
 */
const ANA = { id: 'ana', nome: 'Ana <b>Lima</b>', matricula: '12', salarioCentavos: 250_000 }
const papel = (outros: Partial<DadosDaFichaDeRegistro> = {}) =>
  fichaDeRegistro({
    ficha: ANA,
    lotacao: undefined,
    posto: undefined,
    comSalario: true,
    empresa: undefined,
    identidade: { nomeExibicao: 'Alfa', corPrimaria: '#112233', logoDataUrl: '' },
    emitidaPor: 'Rosana',
    agora: new Date('2024-03-01T12:00:00Z'),
    ...outros,
  })

test('a via da operação não traz o salário em lugar nenhum do papel', () => {
  const [doRh, daOperacao] = [true, false].map(comSalario => montarPapel(papel({ comSalario })))
  expect(doRh).toContain('2.500,00')
  // Formatted amount, raw centavos and the label are all ruled out, anywhere in the document.
  expect(daOperacao).not.toMatch(/2\.500|250000|Salário/)
  expect(daOperacao).toContain('via da operação — sem salário')
})

test('sem documentos profissionais a seção não sai; sem lotação, a escala sai em branco', () => {
  const { corpo } = papel()
  expect(corpo).not.toContain('Documentos profissionais')
  expect(corpo).toContain('<dt>Horário</dt><dd>—</dd>')
  expect(corpo).toContain('sem horário fixo')
  expect(papel({ ficha: { ...ANA, asoValidade: '2025-01-31' } }).corpo).toContain('31/01/2025')
})

test('o que a pessoa escreveu não vira marcação no papel', () =>
  expect(montarPapel(papel())).not.toContain('<b>Lima</b>'))
