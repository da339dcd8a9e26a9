/*
 * Holds the embedded deadlines of payroll and withholding filings, with the bank holiday calendar
 * and two EFD-Reinf code tables. It is plain data: de takes a start, an end, a value and its
 * citations, while jaValia takes a value and citations without a start and, optionally, a last
 * day. Where a rule changed, the entries meet without a gap: the DCTFWeb one that ends on
 * 2025-01-31 is followed by one from 2025-02-01. Many deadlines spread one of two shared
 * templates, so editing a template changes every key built on it.
 */
import { type ChavesEmbutidas, type Citacao, de, jaValia } from './montagem'

/**
 * Day 15 of the following month, moved later when it is not a business day. Entries that differ
 * spread it and override a field afterwards, because the last one written wins: the eSocial
 * closing up to 2023-09-30 swaps in 'antecipa', and EFD-Reinf adds the 'fiscal' calendar. In the
 * afastamento list the id comes before the spread, so an id added to this template would overwrite
 * the ids of those cases.
 */
const ATE_O_DIA_15 = { tipoPrazo: 'dia_fixo', dia: 15, mesesDepois: 1, diaNaoUtil: 'prorroga' }
/**
 * Day 20 of the following month, moved earlier when it is not a business day, the opposite of the
 * template above. The older FGTS entry replaces just the day with 7 and keeps the rest. Since its
 * successor starts on 2024-04-01 and validity follows the due month, the February 2024 competência
 * is due on 7 March, while March already takes day 20 of April, a Saturday, and so falls on the
 * 19th.
 */
const ATE_O_DIA_20 = { tipoPrazo: 'dia_fixo', dia: 20, mesesDepois: 1, diaNaoUtil: 'antecipa' }

/**
 * Gives the one-item citation list that de and jaValia expect, so an entry names only its eSocial
 * events. The id has to exist among the sources, because montarLinha looks up the norm and its
 * address by it.
 */
const doManual = (dispositivo: string): Citacao[] => [['manualDoEsocial', dispositivo]]

/**
 * Prazos e tabelas das declarações. Cada prazo do mês é procurado no dia 28 do mês em que vence: a vigência aqui é a
 * dos vencimentos, e não a das competências.
 */
export const CHAVES_DAS_DECLARACOES: ChavesEmbutidas = {
  'agenda.calendario.dias_nao_uteis_bancarios': {
    rotulo: 'Dias sem expediente bancário',
    unidade: 'tabela',
    valores: [
      de(
        '2024-01-01',
        null,
        {
          fixos: ['01-01', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'],
          fins_de_semana: ['sabado', 'domingo'],
          moveis_relativos_a_pascoa_em_dias: { segunda_carnaval: -48, terca_carnaval: -47, sexta_santa: -2 },
          moveis_a_confirmar_relativos_a_pascoa_em_dias: { corpus_christi: 60 },
          moveis_por_uf_relativos_a_pascoa_em_dias: { RJ: { terca_carnaval: -47 } },
        },
        [['resolucaoCmn4880', 'art. 6º'], ['lei14759'], ['lei9093', 'arts. 1º e 2º'], ['leiRj5243']],
      ),
    ],
  },
  'agenda.esocial.periodicos.entrega': {
    rotulo: 'eSocial: fechamento da folha',
    unidade: 'tabela',
    valores: [
      jaValia({ ...ATE_O_DIA_15, diaNaoUtil: 'antecipa' }, doManual('S-1200, S-1210 e S-1299'), '2023-09-30'),
      de('2023-10-01', null, ATE_O_DIA_15, doManual('S-1200, S-1210 e S-1299')),
    ],
  },
  'agenda.inss.folha.recolhimento': {
    rotulo: 'DARF do INSS da folha',
    unidade: 'tabela',
    valores: [jaValia(ATE_O_DIA_20, [['lei8212', 'art. 30, I, b, e § 2º, II']])],
  },
  'agenda.fgts.mensal.recolhimento': {
    rotulo: 'Guia do FGTS',
    unidade: 'tabela',
    valores: [
      jaValia({ ...ATE_O_DIA_20, dia: 7 }, [['lei8036', 'art. 15']], '2024-03-31'),
      de('2024-04-01', null, ATE_O_DIA_20, [['lei8036', 'art. 15'], ['lei14438']]),
    ],
  },
  'agenda.dctfweb.mensal.entrega': {
    rotulo: 'DCTFWeb: entrega da declaração',
    unidade: 'tabela',
    valores: [
      jaValia({ ...ATE_O_DIA_15, calendario: 'fiscal' }, [['in2005']], '2025-01-31'),
      de('2025-02-01', null, { tipoPrazo: 'ultimo_dia_util', mesesDepois: 1, calendario: 'fiscal' }, [
        ['in2237'],
        ['in2248'],
      ]),
    ],
  },
  'agenda.efd_reinf.entrega': {
    rotulo: 'EFD-Reinf: entrega',
    unidade: 'tabela',
    valores: [jaValia({ ...ATE_O_DIA_15, calendario: 'fiscal' }, [['in2043', 'art. 6º']])],
  },
  'agenda.esocial.admissao.entrega': {
    rotulo: 'eSocial: admissão',
    unidade: 'tabela',
    valores: [
      jaValia({ tipoPrazo: 'dias_corridos_do_evento', dias: -1, diaNaoUtil: 'nenhuma' }, doManual('S-2190 e S-2200')),
    ],
  },
  'agenda.esocial.admissao_transferencia.entrega': {
    rotulo: 'eSocial: admissão por transferência',
    unidade: 'tabela',
    valores: [jaValia(ATE_O_DIA_15, doManual('S-2200'))],
  },
  'agenda.esocial.desligamento.entrega': {
    rotulo: 'eSocial: desligamento',
    unidade: 'tabela',
    valores: [jaValia({ tipoPrazo: 'dias_corridos_do_evento', dias: 10, excluiDiaDoEvento: true }, doManual('S-2299'))],
  },
  'agenda.esocial.desligamento_transferencia.entrega': {
    rotulo: 'eSocial: desligamento por transferência ou mudança de CPF',
    unidade: 'tabela',
    valores: [jaValia({ ...ATE_O_DIA_15, motivos: ['11', '12', '13', '36'] }, doManual('S-2299'))],
  },
  'agenda.esocial.alteracao_cadastral.entrega': {
    rotulo: 'eSocial: alteração de dados cadastrais',
    unidade: 'tabela',
    valores: [jaValia(ATE_O_DIA_15, doManual('S-2205'))],
  },
  'agenda.esocial.alteracao_contratual.entrega': {
    rotulo: 'eSocial: alteração do contrato',
    unidade: 'tabela',
    valores: [jaValia({ ...ATE_O_DIA_15, antesDaFolha: true }, doManual('S-2206'))],
  },
  'agenda.esocial.prorrogacao_contrato.entrega': {
    rotulo: 'eSocial: prorrogação do contrato por prazo determinado',
    unidade: 'tabela',
    valores: [jaValia({ tipoPrazo: 'proximo_dia_util_apos_evento' }, doManual('S-2206'))],
  },
  'agenda.esocial.reintegracao.entrega': {
    rotulo: 'eSocial: reintegração',
    unidade: 'tabela',
    valores: [jaValia(ATE_O_DIA_15, doManual('S-2298'))],
  },
  'agenda.esocial.afastamento.entrega': {
    rotulo: 'eSocial: afastamento',
    unidade: 'tabela',
    valores: [
      jaValia(
        [
          { id: 'termino', ...ATE_O_DIA_15 },
          { id: 'demais', ...ATE_O_DIA_15 },
          { id: 'trabalho_ate_15_dias', ...ATE_O_DIA_15 },
          { id: 'acima_de_15_dias', duracaoAcimaDeDias: 15, tipoPrazo: 'dias_corridos_do_evento', dias: 16 },
          { id: 'mesma_doenca_em_60_dias', tipoPrazo: 'dia_em_que_completa_16_dias' },
          { id: 'recaida_apos_auxilio', tipoPrazo: 'primeiro_dia_do_afastamento' },
        ],
        doManual('S-2230'),
      ),
    ],
  },
  'reinf.tabela06.tipo_servico': {
    rotulo: 'EFD-Reinf: tipo de serviço',
    unidade: 'tabela',
    valores: [
      jaValia(
        {
          limpeza: '100000001',
          vigilancia: '100000002',
          portaria: '100000025',
          trabalho_temporario: '100000031',
        },
        [['leiautesDaReinf', 'Tabela 06']],
      ),
    ],
  },
  'reinf.tabela08.classificacao_tributaria': {
    rotulo: 'EFD-Reinf: classificação tributária',
    unidade: 'tabela',
    valores: [
      jaValia(
        {
          simples_previdenciaria_substituida: '01',
          simples_previdenciaria_nao_substituida: '02',
          simples_substituida_e_nao_substituida: '03',
          mei: '04',
          pj_em_geral: '99',
        },
        [['leiautesDaReinf', 'Tabela 08']],
      ),
    ],
  },
}
