/*
 * Supplies the starting values for the fiscal settings: services, municipalities, IBS/CBS rates
 * and tax regimes. lerServicosFiscais uses the lists when the document has none and takes the
 * IBS/CBS values field by field, while the regimes come from here whatever was saved. Services,
 * municipalities and rates begin unconfirmed, for an accountant to check.
 */
import { MUNICIPIOS_RJ } from '@/data/endereco/municipiosRj'
import type { ConfigDoIbsCbs, MunicipioFiscal, RegimeDaNota, ServicoFiscal } from './tipos'

export const VERSAO_DOS_SERVICOS_FISCAIS = 1

/**
 * Spread into the services that already have codes. The portaria suggestion leaves it out, since
 * its cClassTrib is still blank.
 */
const TRIBUTADO = { cClassTrib: '000001', aConfirmar: true }

/**
 * The ids are more than labels: a confirmation is stored under a key such as servico:limpeza, so
 * renaming one would detach what was confirmed. The portaria entry has sugestao and an empty
 * cTribNac, and either is enough to keep it out of the comparison with the municipal base.
 */
export const servicosFiscaisPadrao: readonly ServicoFiscal[] = [
  {
    id: 'vigilancia',
    nome: 'Vigilância e segurança patrimonial',
    itemLc116: '11.02',
    cTribNac: '110201',
    nbs: '118029000',
    descricaoPadrao: 'Serviços de vigilância e segurança patrimonial',
    incidencia: 'execucao',
    cIndOp: '030101',
    ...TRIBUTADO,
    observacao: 'Correlação oficial: vigilância é 110201, NBS 1.1802.90.00, cIndOp 030101. O contador confirma a NBS.',
  },
  {
    id: 'monitoramento',
    nome: 'Monitoramento eletrônico (alarme/CFTV)',
    itemLc116: '11.02',
    cTribNac: '110201',
    nbs: '118023000',
    descricaoPadrao: 'Serviços de monitoramento eletrônico de bens e imóveis',
    incidencia: 'execucao',
    cIndOp: '100301',
    ...TRIBUTADO,
    observacao: 'Correlação oficial: monitoramento é 110201, NBS 1.1802.30.00 (sistemas de segurança), cIndOp 100301.',
  },
  {
    id: 'escolta',
    nome: 'Escolta armada (veículos e cargas)',
    itemLc116: '11.03',
    cTribNac: '110301',
    nbs: '118025000',
    descricaoPadrao: 'Serviços de escolta, inclusive de veículos e cargas',
    incidencia: 'prestador',
    cIndOp: '030101',
    ...TRIBUTADO,
    observacao: 'Correlação oficial: escolta é 110301, NBS 1.1802.50.00, cIndOp 030101, ISS no município do prestador.',
  },
  {
    id: 'limpeza',
    nome: 'Limpeza e conservação',
    itemLc116: '7.10',
    cTribNac: '071002',
    nbs: '118031000',
    descricaoPadrao: 'Serviços de limpeza, manutenção e conservação',
    incidencia: 'execucao',
    cIndOp: '020201',
    ...TRIBUTADO,
    observacao:
      'Correlação oficial: limpeza predial é 071002 (071001 é de vias públicas), NBS 1.1803.10.00, cIndOp 020201 (serviço sobre bem imóvel).',
  },
  {
    id: 'jardinagem',
    nome: 'Jardinagem',
    itemLc116: '7.11',
    cTribNac: '071102',
    nbs: '118067000',
    descricaoPadrao: 'Serviços de decoração e jardinagem, inclusive corte e poda de árvores',
    incidencia: 'execucao',
    cIndOp: '020201',
    ...TRIBUTADO,
    observacao: 'Correlação oficial: jardinagem é 071102 (071101 é decoração), NBS 1.1806.70.00, cIndOp 020201.',
  },
  {
    id: 'mao-de-obra',
    nome: 'Fornecimento de mão de obra',
    itemLc116: '17.05',
    cTribNac: '170501',
    nbs: '118012100',
    descricaoPadrao: 'Fornecimento de mão de obra',
    incidencia: 'tomador',
    cIndOp: '100301',
    ...TRIBUTADO,
    observacao:
      'Correlação oficial: 170501, NBS 1.1801.21.00 (terceirizada; a temporária é 1.1801.22.00), cIndOp 100301, ISS no estabelecimento do tomador (LC 116, art. 3º, XX).',
  },
  {
    id: 'portaria',
    nome: 'Portaria e recepção (sugestão)',
    itemLc116: '',
    cTribNac: '',
    nbs: '',
    descricaoPadrao: 'Serviços de portaria e recepção',
    incidencia: 'execucao',
    cIndOp: '',
    cClassTrib: '',
    aConfirmar: true,
    sugestao: true,
    observacao:
      'Portaria cai em 17.05 (cessão de mão de obra) OU em 11.02, conforme o contrato — o contador decide e preenche os códigos.',
  },
]

/**
 * A null issPct means the rate isn't known, which differs from 0: it is what allows the base to
 * propose or fill in a default rate. A 0 here would count as an answer.
 */
export const MUNICIPIOS_PADRAO: readonly MunicipioFiscal[] = Object.entries(MUNICIPIOS_RJ).map(([ibge, nome]) => ({
  ibge,
  nome,
  uf: 'RJ',
  issPct: null,
}))

/**
 * The rates are percentages, not fractions: 0.9 is 0.9%. A saved blank cbsPct returns to 0.9,
 * while a saved 0 stays 0. The fields aConfirmar and fonte aren't read from the document.
 */
export const IBS_CBS_PADRAO: Readonly<ConfigDoIbsCbs> = {
  ligado: true,
  cbsPct: 0.9,
  ibsUfPct: 0.1,
  ibsMunPct: 0,
  cstPadrao: '000',
  cClassTribPadrao: '000001',
  cIndOpPadrao: '100301',
  aConfirmar: true,
  fonte: 'LC 214/2025: alíquotas do ano de teste (2026)',
}

/**
 * Several regimes share the same opSimpNac: presumido and real use 1, both Simples entries use 3.
 * The number therefore can't be turned back into a regime; keep the id.
 */
export const REGIMES_DA_NOTA: readonly RegimeDaNota[] = [
  { id: 'presumido', rotulo: 'Lucro Presumido', opSimpNac: 1 },
  { id: 'real', rotulo: 'Lucro Real', opSimpNac: 1 },
  { id: 'simples', rotulo: 'Simples Nacional', opSimpNac: 3 },
  { id: 'simples-iv', rotulo: 'Simples Nacional (anexo IV)', opSimpNac: 3 },
  { id: 'mei', rotulo: 'MEI', opSimpNac: 2 },
]
