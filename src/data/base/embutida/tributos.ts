/*
 * Holds the taxes a service company owes on its own account: ISS, IRPJ, CSLL, PIS, COFINS, the
 * Simples table and the rates of the tax reform. Every key describes itself and carries its values
 * by period, built with the same helpers as the withholdings. PIS and COFINS rates close on
 * `ULTIMO_DIA_DO_PIS_COFINS`, while the IBS and CBS keys open in 2026 or 2027. Entries of unit
 * `percentual` count 10_000 as 1%, so 320_000 is 32%. A value that also depends on a limit or a
 * second date keeps it in `complemento`.
 */
import { aConfirmar, type ChavesEmbutidas, de, jaValia, ULTIMO_DIA_DO_PIS_COFINS } from './montagem'

/**
 * Takes whole reais, so that multiplying by 100 gives exact cents: 180_000 becomes 18_000_000. The
 * rate stays text with a decimal comma, unlike the integer percentages in the rest of the table,
 * and must be parsed before any arithmetic. The deduction makes one band continue the previous
 * one: at R$ 180.000 the first gives 4,5% = 8_100, and the second gives 9% = 16_200 less 8_100,
 * again 8_100. Bands must be listed in ascending order of their upper limit to read as a
 * progressive table.
 */
const faixaDoSimples = (ateReais: number, aliquota_nominal: string, deduzirReais: number) => ({
  ate_centavos: ateReais * 100,
  aliquota_nominal,
  deduzir_centavos: deduzirReais * 100,
})

/**
 * Null and zero differ here: the municipal IBS of 2026 is a known rate of 0, while the reference
 * CBS of 2027 is null because it awaits confirmation. In 2027 and 2028 the two IBS halves, 500 +
 * 500, equal the 1_000 taken off the CBS, so they change together. The LC 224 line starts with the
 * IRPJ date; for CSLL the start is `inicio_csll`, three months later. Its limits also pair up:
 * 125_000_000 cents a quarter is 500_000_000 a year. The Simples lines write 2026-12-31 out, so
 * changing `ULTIMO_DIA_DO_PIS_COFINS` does not move them.
 */
export const CHAVES_DOS_TRIBUTOS: ChavesEmbutidas = {
  'iss.aliquota': {
    rotulo: 'Alíquota do ISS',
    unidade: 'percentual',
    dataDoFato: 'prestacao',
    dimensoes: ['municipio_ibge', 'subitem_lc116'],
    quemResolve: 'quem_digitou',
    valores: [],
  },
  'iss.aliquota.minima': {
    rotulo: 'Menor alíquota do ISS',
    unidade: 'percentual',
    dataDoFato: 'prestacao',
    valores: [jaValia(20_000, [['lc116', 'art. 8º-A']])],
  },
  'iss.aliquota.maxima': {
    rotulo: 'Maior alíquota do ISS',
    unidade: 'percentual',
    dataDoFato: 'prestacao',
    valores: [jaValia(50_000, [['lc116', 'art. 8º, II']])],
  },
  'iss.retencao.simples.aliquota': {
    rotulo: 'Mês da alíquota do ISS retido de quem é do Simples',
    unidade: 'codigo',
    dataDoFato: 'prestacao',
    valores: [
      jaValia('aliquota_efetiva_iss_do_mes_anterior', [['lc123', 'art. 21, § 4º, I']], '2026-12-31'),
      de('2027-01-01', null, 'aliquota_efetiva_iss_do_mes_da_prestacao', [['lc227', 'arts. 169 e 182, I, b']]),
    ],
  },
  'federal.presumido.presuncao_irpj_servicos_pct': {
    rotulo: 'Presunção do IRPJ para serviços',
    unidade: 'percentual',
    valores: [jaValia(320_000, [['lei9249', 'art. 15, § 1º, III']])],
  },
  'federal.presumido.presuncao_csll_servicos_pct': {
    rotulo: 'Presunção da CSLL para serviços',
    unidade: 'percentual',
    valores: [jaValia(320_000, [['lei9249', 'art. 20']])],
  },
  'federal.presumido.acrescimo_lc224': {
    rotulo: 'Acréscimo da presunção sobre a receita acima do limite',
    unidade: 'percentual',
    valores: [
      de('2026-01-01', null, 100_000, [['lc224', 'art. 4º']], {
        limite_trimestral_centavos: 125_000_000,
        limite_anual_centavos: 500_000_000,
        inicio_irpj: '2026-01-01',
        inicio_csll: '2026-04-01',
      }),
    ],
  },
  'federal.irpj.aliquota_pct': {
    rotulo: 'IRPJ',
    unidade: 'percentual',
    valores: [jaValia(150_000, [['lei9249', 'art. 3º']])],
  },
  'federal.irpj.adicional': {
    rotulo: 'Adicional do IRPJ',
    unidade: 'percentual',
    valores: [
      jaValia(100_000, [['lei9249', 'art. 3º, § 1º']], null, {
        limite_trimestral_centavos: 6_000_000,
        limite_mensal_centavos: 2_000_000,
      }),
    ],
  },
  'federal.csll.aliquota_pct': {
    rotulo: 'CSLL',
    unidade: 'percentual',
    valores: [jaValia(90_000, [['lei7689', 'art. 3º']])],
  },
  'federal.pis.cumulativo_pct': {
    rotulo: 'PIS cumulativo',
    unidade: 'percentual',
    valores: [jaValia(6_500, [['lei9715', 'art. 8º, I']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'federal.pis.nao_cumulativo_pct': {
    rotulo: 'PIS não cumulativo',
    unidade: 'percentual',
    valores: [jaValia(16_500, [['lei10637', 'art. 2º']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'federal.cofins.cumulativa_pct': {
    rotulo: 'COFINS cumulativa',
    unidade: 'percentual',
    valores: [jaValia(30_000, [['lei9718', 'art. 8º']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'federal.cofins.nao_cumulativa_pct': {
    rotulo: 'COFINS não cumulativa',
    unidade: 'percentual',
    valores: [jaValia(76_000, [['lei10833', 'art. 2º']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'federal.simples.anexo_iv.tabela': {
    rotulo: 'Tabela do Anexo IV do Simples',
    unidade: 'tabela',
    dataDoFato: 'competencia',
    valores: [
      de(
        '2018-01-01',
        '2026-12-31',
        [
          faixaDoSimples(180_000, '4,5', 0),
          faixaDoSimples(360_000, '9', 8_100),
          faixaDoSimples(720_000, '10,2', 12_420),
          faixaDoSimples(1_800_000, '14', 39_780),
          faixaDoSimples(3_600_000, '22', 183_780),
          faixaDoSimples(4_800_000, '33', 828_000),
        ],
        [['lc123', 'Anexo IV']],
      ),
      aConfirmar('2027-01-01', [['lc214']]),
    ],
  },
  'reforma.pis_cofins.extincao': {
    rotulo: 'Fim do PIS e da COFINS',
    unidade: 'data',
    valores: [jaValia('2027-01-01', [['adct', 'art. 126, II']])],
  },
  'reforma.cbs.aliquota_teste_2026': {
    rotulo: 'CBS de teste de 2026',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2026-01-01', '2026-12-31', 9_000, [['lc214', 'art. 346']])],
  },
  'reforma.ibs.aliquota_teste_2026_estadual': {
    rotulo: 'IBS de teste de 2026, parte do estado',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2026-01-01', '2026-12-31', 1_000, [['lc214', 'art. 343']])],
  },
  'reforma.ibs.aliquota_teste_2026_municipal': {
    rotulo: 'IBS de teste de 2026, parte do município',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2026-01-01', '2026-12-31', 0, [['lc214', 'art. 343']])],
  },
  'reforma.ibs.aliquota_2027_2028_estadual': {
    rotulo: 'IBS de 2027 e 2028, parte do estado',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2027-01-01', '2028-12-31', 500, [['lc214', 'art. 344']])],
  },
  'reforma.ibs.aliquota_2027_2028_municipal': {
    rotulo: 'IBS de 2027 e 2028, parte do município',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2027-01-01', '2028-12-31', 500, [['lc214', 'art. 344']])],
  },
  'reforma.cbs.reducao_2027_2028': {
    rotulo: 'Redução da CBS em 2027 e 2028',
    unidade: 'pontos_percentuais',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [de('2027-01-01', '2028-12-31', 1_000, [['lc214', 'art. 347']])],
  },
  'reforma.cbs.aliquota_referencia_2027': {
    rotulo: 'CBS de referência de 2027',
    unidade: 'percentual',
    dataDoFato: 'fato_gerador_ibscbs',
    valores: [aConfirmar('2027-01-01', [['lc214']])],
  },
  'reforma.cbs.aliquota_referencia_2027_tcu': {
    rotulo: 'CBS de referência de 2027 calculada pelo TCU',
    unidade: 'percentual',
    valores: [aConfirmar('2027-01-01', [['lc214']])],
  },
}
