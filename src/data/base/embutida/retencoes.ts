/*
 * Lists what is withheld from a service invoice at payment, credit or issue: rates, minimum
 * amounts, exemptions, DARF codes and one deadline. Each key joins its definition (label, unit
 * and, in nearly all, the date that picks the value) to a list of dated values. `jaValia` opens a
 * value with no known start, `de` gives it an explicit one, and `aConfirmar` leaves a null value
 * in place of a number nobody has confirmed. Percentages are integers in which 10_000 is 1%, so
 * the 110_000 of INSS is 11%; amounts are in cents.
 */
import { aConfirmar, type ChavesEmbutidas, type Citacao, de, jaValia, ULTIMO_DIA_DO_PIS_COFINS } from './montagem'

/**
 * Cited next to Lei 10.833 on the 2027 line of the total rate, because that law alone does not
 * explain why the rate falls from 46_500 to 10_000. The `Citacao` annotation is needed: without it
 * the array would be inferred as `string[]`, which fits neither the tuple nor the list of known
 * ids.
 */
const FIM_DO_PIS_COFINS: Citacao = ['adct', 'art. 126, II']

/**
 * Keep the total equal to its parts: 10_000 of CSLL + 30_000 of COFINS + 6_500 of PIS = 46_500
 * until 2026-12-31. From 2027-01-01 it is 10_000, the CSLL alone, whose line has no end. The
 * single federal rate follows the same sum: 48_000 of income tax + 46_500 = 94_500. Where a value
 * changes in 2027, the new line starts the day after the old one ends, leaving neither gap nor
 * overlap. By their labels, 1_000 cents is the largest CSRF or IRRF amount waived, but the
 * smallest INSS amount withheld. An empty `valores` leaves the answer to `quemResolve`.
 */
export const CHAVES_DAS_RETENCOES: ChavesEmbutidas = {
  'retencao.csrf.aliquota_total': {
    rotulo: 'Retenção de PIS/COFINS/CSLL',
    unidade: 'percentual',
    escopos_permitidos: ['cnpj', 'servico', 'contrato'],
    dataDoFato: 'pagamento',
    valores: [
      jaValia(46_500, [['lei10833', 'arts. 30 e 31']], ULTIMO_DIA_DO_PIS_COFINS),
      de('2027-01-01', null, 10_000, [['lei10833', 'arts. 30 e 31'], FIM_DO_PIS_COFINS]),
    ],
  },
  'retencao.csrf.aliquota_csll': {
    rotulo: 'Parte da CSLL na retenção',
    unidade: 'percentual',
    dataDoFato: 'pagamento',
    valores: [jaValia(10_000, [['lei10833', 'art. 31']])],
  },
  'retencao.csrf.aliquota_cofins': {
    rotulo: 'Parte da COFINS na retenção',
    unidade: 'percentual',
    dataDoFato: 'pagamento',
    valores: [jaValia(30_000, [['lei10833', 'art. 31']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'retencao.csrf.aliquota_pis': {
    rotulo: 'Parte do PIS na retenção',
    unidade: 'percentual',
    dataDoFato: 'pagamento',
    valores: [jaValia(6_500, [['lei10833', 'art. 31']], ULTIMO_DIA_DO_PIS_COFINS)],
  },
  'retencao.csrf.dispensa_valor_minimo': {
    rotulo: 'Maior retenção de PIS/COFINS/CSLL dispensada',
    unidade: 'centavos',
    dataDoFato: 'pagamento',
    valores: [jaValia(1_000, [['lei10833', 'art. 31, § 3º']])],
  },
  'retencao.csrf.quem_nao_sofre': {
    rotulo: 'Empresa do Simples não sofre a retenção de PIS/COFINS/CSLL',
    unidade: 'booleano',
    dataDoFato: 'pagamento',
    valores: [jaValia(true, [['lei10833', 'art. 32, III']])],
  },
  'retencao.csrf.codigo_darf': {
    rotulo: 'Código do DARF da retenção de PIS/COFINS/CSLL',
    unidade: 'codigo',
    dataDoFato: 'pagamento',
    valores: [jaValia('5952', [['lei10833', 'art. 30']], ULTIMO_DIA_DO_PIS_COFINS), aConfirmar('2027-01-01')],
  },
  'retencao.geral.arredondamento_csrf_irrf': {
    rotulo: 'Arredondamento do centavo nas retenções',
    explicacao_simples: 'A lei não diz como arredondar: a escolha é do contador.',
    unidade: 'codigo',
    escopos_permitidos: ['cnpj'],
    quemResolve: 'contador',
    valores: [],
  },
  'retencao.irrf.aliquota_vigilancia_limpeza_mo': {
    rotulo: 'IRRF de vigilância, limpeza e mão de obra',
    unidade: 'percentual',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia(10_000, [['decreto9580', 'art. 716']])],
  },
  'retencao.irrf.aliquota_servicos_profissionais': {
    rotulo: 'IRRF de serviços profissionais',
    unidade: 'percentual',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia(15_000, [['decreto9580', 'art. 714']])],
  },
  'retencao.irrf.codigo_darf': {
    rotulo: 'Código do DARF do IRRF de serviços',
    unidade: 'codigo',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia('1708', [['decreto9580', 'arts. 714 e 716']])],
  },
  'retencao.irrf.dispensa_valor_minimo': {
    rotulo: 'Maior IRRF dispensado',
    unidade: 'centavos',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia(1_000, [['lei9430', 'art. 67']])],
  },
  'retencao.irrf.quem_nao_sofre': {
    rotulo: 'Empresa do Simples não sofre o IRRF de serviços',
    unidade: 'booleano',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia(true, [['in765', 'art. 1º']])],
  },
  'retencao.irrf.condominio_nao_retem': {
    rotulo: 'Condomínio não retém o IRRF',
    unidade: 'booleano',
    dataDoFato: 'pagamento_ou_credito',
    valores: [jaValia(true, [['cosit17']])],
  },
  'retencao.orgao_estadual_municipal.ir_vigilancia_limpeza_mo': {
    rotulo: 'IR retido por estado ou município',
    unidade: 'percentual',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia(48_000, [['in1234', 'art. 2º-A e Anexo I'], ['in2145']])],
  },
  'retencao.orgao_federal.percentual_vigilancia_limpeza_mo': {
    rotulo: 'Retenção única do órgão federal',
    unidade: 'percentual',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia(94_500, [['in1234', 'Anexo I']], ULTIMO_DIA_DO_PIS_COFINS), aConfirmar('2027-01-01')],
  },
  'retencao.orgao_federal.percentual_com_materiais': {
    rotulo: 'Retenção única do órgão federal, serviço com materiais',
    unidade: 'percentual',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia(58_500, [['in1234', 'Anexo I']], ULTIMO_DIA_DO_PIS_COFINS), aConfirmar('2027-01-01')],
  },
  'retencao.orgao_federal.codigo_darf_vigilancia_limpeza_mo': {
    rotulo: 'Código do DARF do órgão federal',
    unidade: 'codigo',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia('6190', [['in1234', 'Anexo I']], ULTIMO_DIA_DO_PIS_COFINS), aConfirmar('2027-01-01')],
  },
  'retencao.orgao_federal.codigo_darf_com_materiais': {
    rotulo: 'Código do DARF do órgão federal, serviço com materiais',
    unidade: 'codigo',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia('6147', [['in1234', 'Anexo I']], ULTIMO_DIA_DO_PIS_COFINS), aConfirmar('2027-01-01')],
  },
  'retencao.orgao_federal.dispensa_valor_minimo': {
    rotulo: 'Menor retenção do órgão federal fora do Siafi',
    unidade: 'centavos',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia(1_000, [['in1234', 'art. 3º, § 6º']])],
  },
  'retencao.orgao_federal.simples_nao_sofre': {
    rotulo: 'Empresa do Simples não sofre a retenção do órgão federal',
    unidade: 'booleano',
    dataDoFato: 'pagamento_adm_publica',
    valores: [jaValia(true, [['in1234', 'art. 4º, XI']])],
  },
  'retencao.inss.aliquota': {
    rotulo: 'Retenção de INSS na cessão de mão de obra',
    unidade: 'percentual',
    dataDoFato: 'emissao',
    valores: [jaValia(110_000, [['lei8212', 'art. 31']])],
  },
  'retencao.inss.dispensa_valor_minimo': {
    rotulo: 'Menor retenção de INSS',
    unidade: 'centavos',
    dataDoFato: 'emissao',
    valores: [jaValia(1_000, [['in2110']])],
  },
  'retencao.inss.prazo_recolhimento': {
    rotulo: 'Recolhimento do INSS retido',
    unidade: 'tabela',
    dataDoFato: 'emissao',
    valores: [
      jaValia({ tipoPrazo: 'dia_fixo', dia: 20, mesesDepois: 1, diaNaoUtil: 'antecipa' }, [['lei8212', 'art. 31']]),
    ],
  },
}
