/*
 * Warns when the legal tables behind the month may be out of date, or when figures typed by the
 * company disagree with them. The INSS, income tax, family allowance and minimum wage modules
 * write their own notices; the code here chooses when to ask for them and adds the comparison with
 * the typed values. An empty texto means there is nothing to warn about, so the entries are built
 * even when all is in order.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContextoDaFolha } from '../../calculo/contexto'
import { avisoDaTabelaDoSalarioFamilia, tabelaDoSalarioFamilia } from '../../familia/salarioFamilia'
import { avisoDaTabelaDoInss } from '../../tabelas/inss'
import { avisoDaTabelaDoIrrf } from '../../tabelas/irrf'
import { avisoDoSalarioMinimo, salarioMinimoDaCompetencia } from '../../tabelas/salarioMinimo'
import type { Conferencia, Conferencias } from './conferencia'

const SE_A_TABELA_MUDOU =
  'Se ela mudou, o suporte do sistema publica a nova, e o que ainda não fechou se recalcula sozinho; se não mudou, pode fechar.'

/**
 * Income tax follows each person's competenciaIrrf, which may not be the payroll month. The Set
 * gives one notice per distinct month, however many people share it.
 */
export const dasTabelas: Conferencias = ({ competencia, baseLegal }, { pessoas }) => [
  { nivel: 'ressalva', chave: 'tabela-inss', texto: avisoDaTabelaDoInss(competencia, baseLegal) },
  ...[...new Set(pessoas.map(({ r }) => r.competenciaIrrf))].map((mes): Conferencia => {
    const aviso = avisoDaTabelaDoIrrf(mes, baseLegal)
    // The closing sentence is added only to a notice that exists; otherwise it would appear alone.
    return { nivel: 'ressalva', chave: `tabela-irrf-${mes}`, texto: aviso && `${aviso} ${SE_A_TABELA_MUDOU}` }
  }),
]

function avisoDoMinimoDigitado({ config, competencia, baseLegal }: ContextoDaFolha): string | null {
  const ano = Number(competencia.slice(0, 4))
  // Missing and 0 both mean that nothing was typed.
  const minimo = config.risco?.salarioMinimoCentavos ?? 0
  if (!minimo) return null
  const oMinimo = `O salário mínimo digitado em Parâmetros DP (${formatarCentavos(minimo)})`
  const daBase = salarioMinimoDaCompetencia(competencia, baseLegal)
  // When the legal base has a value for the month, anything different from it is reported, above
  // or below.
  if (daBase)
    return minimo === daBase
      ? null
      : `${oMinimo} não é o de ${mesBr(competencia)} (${formatarCentavos(daBase)}): apague-o lá, e vale o da lei.`
  // Without a value for the month, last December's is the measure: for 2026-02 it is that of
  // 2025-12. A typed figure no higher than that is still last year's; a higher one is accepted
  // without notice.
  return minimo <= salarioMinimoDaCompetencia(`${ano - 1}-12`, baseLegal)
    ? `${oMinimo} é ainda o de ${ano - 1}: digite o de ${ano}, a valer de 01/${ano}.`
    : null
}

/** O que a empresa digitou nos parâmetros continua valendo depois de a lei mudar, até alguém o mudar ou apagar. */
export const doQueFoiDigitado: Conferencias = contexto => {
  const { config, competencia, baseLegal } = contexto
  const faixa = config.salarioFamilia
  const daLei = tabelaDoSalarioFamilia(competencia, baseLegal)
  // Ceiling and quota must both be typed and above zero; half a table does not count as one.
  const digitada = !!faixa?.tetoCentavos && !!faixa.cotaCentavos
  const difere = digitada && (faixa.tetoCentavos !== daLei.tetoCentavos || faixa.cotaCentavos !== daLei.cotaCentavos)
  // False when the legal table began in an earlier year, say 2025 for a month of 2026. A typed
  // table that differs is then not reported as wrong, since it may be the newer one.
  const daLeiDoAno = daLei.vigenteDe.slice(0, 4) >= competencia.slice(0, 4)
  // A typed minimum wage silences tabela-minimo and leaves the matter to minimo-digitado, so the
  // two never speak together.
  return [
    {
      nivel: 'ressalva',
      chave: 'tabela-minimo',
      texto: config.risco?.salarioMinimoCentavos ? null : avisoDoSalarioMinimo(competencia, baseLegal),
    },
    { nivel: 'ressalva', chave: 'minimo-digitado', texto: avisoDoMinimoDigitado(contexto) },
    // A digitada igual à da lei envelhece com ela.
    {
      nivel: 'ressalva',
      chave: 'tabela-familia',
      texto: avisoDaTabelaDoSalarioFamilia(competencia, difere ? faixa : null, baseLegal),
    },
    {
      nivel: 'ressalva',
      chave: 'familia-digitada',
      texto:
        difere && daLeiDoAno
          ? `O salário-família digitado em Parâmetros DP não é o da tabela de ${mesBr(daLei.vigenteDe)} (cota de ${formatarCentavos(daLei.cotaCentavos)} até ${formatarCentavos(daLei.tetoCentavos)}).`
          : null,
    },
  ]
}
