/*
 * Fills the demonstration with rubricas already accepted by the government: for each empresa,
 * those of the padrão that its own rubricas do not cover, plus two for maternity pay. It runs
 * after convencoes/rubricas because it starts from the rubricas of the empresa found in the
 * acervo.
 */
import type { Empresa } from '@/cadastro/tipos'
import { type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Dia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { linhasDoPadrao } from './linhasDoPadrao'

/** O que o governo paga pela empresa: a guia só o deduz por uma rubrica própria. */
const DA_MATERNIDADE = [
  { codRubr: '080', dscRubr: 'Salário-maternidade', natRubr: '4050', codIncCP: '21', codIncIRRF: '11' },
  { codRubr: '081', dscRubr: 'Salário-maternidade do 13º', natRubr: '4051', codIncCP: '22', codIncIRRF: '12' },
].map(rubrica => ({ ...rubrica, tpRubr: '1', codIncFGTS: rubrica.codIncIRRF }))

function noGoverno(empresa: Empresa, acervo: Acervo, hoje: Dia) {
  const linhas = soRubricas(acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas)).filter(
    ({ empresaId }) => empresaId === empresa.id,
  )
  // The first rubrica of the empresa lends its start, origin and table identifier to the new ones,
  // so the acervo must already hold one.
  const { iniValid, origemDaLinha, dados } = linhas[0]!
  const daMaternidade = DA_MATERNIDADE.map(rubrica => ({
    iniValid,
    fimValid: null,
    origemDaLinha,
    dados: { ...rubrica, ideTabRubr: dados.ideTabRubr },
  }))
  // Replacing esocial whole drops jaNoGoverno, which inicioDasRubricas would look at first. The
  // start is then this iniValid, moved forward month by month while the natureza is not vigente.
  const doPadrao = linhasDoPadrao({ ...empresa, esocial: { iniValid } }, linhas, hoje.slice(0, 7))
  // dados comes after the spread of linha so that verba ends up null even where the padrão names
  // one.
  return [...doPadrao, ...daMaternidade].map(linha =>
    documento<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas, {
      id: `rubrica-${empresa.id}-${linha.dados.codRubr}`,
      tipo: 'rubrica',
      empresaId: empresa.id,
      codigo: linha.dados.codRubr,
      ...linha,
      dados: { ...linha.dados, verba: null },
      conferidaEm: `${iniValid}-10T13:00:00.000Z`,
      noGoverno: 'aceita',
    }),
  )
}

/** As empresas já têm no governo as rubricas do padrão, para as verbas que ainda não ligaram às suas. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['convencoes/rubricas'],
  gerar: (hoje, acervo) => acervo<Empresa>('empresas').flatMap(empresa => noGoverno(empresa, acervo, hoje)),
}
