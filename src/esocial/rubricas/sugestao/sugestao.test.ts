/*
 * Checks the reading of abbreviated names, and then how the word rules and rubrics of the same
 * name combine into a suggestion. The second table fixes the month at 2026-05, because the natures
 * in force depend on it.
 */
import { expect, test } from 'vitest'
import { normalizarNomeDeRubrica } from './normalizarNomeDeRubrica'
import { referenciasDaEmpresa, referenciasDoArquivo, sugerirNatureza } from './sugerirNatureza'

test.each([
  ['Adic. Not. 20%', 'adicional noturno 20%'],
  ['Méd. H.E.', 'media hora extra'],
  ['1/3 Férias', 'terco ferias'],
  ['13º Salário', '13 salario'],
  ['Desc. VT', 'desconto vale transporte'],
  ['Av. Prév. Indenizado', 'aviso previo indenizado'],
  ['Ass. Méd.', 'assistencia medica'],
  ['Int. Hrs. Extras s/ faltas int', 'integracao hora extra sobre falta int'],
])('"%s" se lê "%s"', (nome, lido) => expect(normalizarNomeDeRubrica(nome)).toBe(lido))

// Expected text is nature, confidence and base. One homonym with 1099 overrules the words; a
// second with 1201 creates a tie, so 1205 wins by the words alone. 1002 yields nothing because it
// is not in force that month.
test.each<[string, string, string[], string | null]>([
  ['Adic. Not. 20%', '1', [], '1205 alta nome-e-parecida'],
  ['Adic. Not. 20%', '', [], '1205 media nome-e-parecida'],
  ['Adic. Not. 20%', '1', ['1099'], '1099 media parecida'],
  ['Adic. Not. 20%', '1', ['1099', '1201'], '1205 media nome'],
  ['Adic. Not. 20%', '3', [], null],
  ['Quebra de caixa', '1', ['1002'], null],
])('"%s" do tipo "%s", com homônimas de natureza %j', (dscRubr, tpRubr, naturezas, esperada) => {
  const homonimas = naturezas.map(natRubr => ({ dados: { codRubr: natRubr, dscRubr, natRubr, tpRubr } }))
  // Has the same code as the rubric under test and a different nature, so it would alter the
  // results if a rubric could serve as its own reference.
  const elaMesma = { dados: { codRubr: 'X', dscRubr, natRubr: '1000', tpRubr } }
  const preparadas = [...referenciasDaEmpresa([]), ...referenciasDoArquivo([elaMesma, ...homonimas])]
  const sugestao = sugerirNatureza({ codRubr: 'X', dscRubr, tpRubr }, { mes: '2026-05', preparadas })
  expect(sugestao && `${sugestao.natRubr} ${sugestao.confianca} ${sugestao.base}`).toBe(esperada)
})
